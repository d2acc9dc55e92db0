import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { findChromium, QUIET_FLAGS } from "./scripts/chromium.mjs";

const viewport = { width: 1280, height: 800 };

// A cache for each run: runs side by side would replace each other's files while a browser loads them.
const cacheDir = mkdtempSync(join(tmpdir(), "vitest-"));
process.on("exit", () => rmSync(cacheDir, { recursive: true, force: true }));

export default defineConfig({
  cacheDir,
  // What the tests read from the command line's environment.
  envPrefix: "SEEDS",
  // The tests import no packages; without the search for some, one broken file can't make the others reload.
  optimizeDeps: { noDiscovery: true },
  test: {
    include: ["tests/**/*.test.ts"],
    exclude: ["tests/page/**"],
    restoreMocks: true,
    silent: "passed-only",
    // For a busy machine; only what fails needs that long.
    testTimeout: 120_000,
    expect: { poll: { timeout: 30_000 } },
    setupFiles: ["tests/support/setup.ts"],
    browser: {
      enabled: true,
      headless: true,
      screenshotFailures: false,
      connectTimeout: 600_000,
      viewport,
      provider: playwright({
        launchOptions: { executablePath: findChromium(), args: QUIET_FLAGS },
        contextOptions: { viewport, hasTouch: true },
      }),
      instances: [{ browser: "chromium" }],
    },
  },
});
