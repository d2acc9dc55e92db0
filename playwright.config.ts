import { defineConfig } from "@playwright/test";
import { findChromium, QUIET_FLAGS } from "./scripts/chromium.mjs";

export default defineConfig({
  testDir: "tests/page",
  fullyParallel: true,
  // For a busy machine; only what fails needs that long.
  timeout: 120_000,
  expect: { timeout: 30_000 },
  use: {
    viewport: { width: 1280, height: 800 },
    hasTouch: true,
    launchOptions: { executablePath: findChromium(), args: QUIET_FLAGS },
  },
});
