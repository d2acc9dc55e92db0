import { execSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { findChromium } from "./chromium.mjs";

process.chdir(fileURLToPath(new URL("..", import.meta.url)));

/** @param {string} command */
function run(command) {
  execSync(command, { stdio: ["ignore", "inherit", "inherit"] });
}

/** @param {string} lockFile @returns {Record<string, { version: string, optional?: boolean }>} */
function packagesIn(lockFile) {
  return existsSync(lockFile) ? JSON.parse(readFileSync(lockFile, "utf8")).packages : {};
}

/** Installs the packages unless the locked versions are there. */
export function installPackages() {
  const installed = packagesIn("node_modules/.package-lock.json");
  const isMissing = Object.entries(packagesIn("package-lock.json")).some(
    ([path, { version, optional }]) => path && !optional && installed[path]?.version !== version,
  );
  if (isMissing) run("npm ci --include=dev --no-audit --no-fund");
}

/** Brings a browser for the tests unless the machine has one. */
export async function installChromium() {
  if (findChromium()) return;
  const { chromium } = await import("playwright");
  if (existsSync(chromium.executablePath())) return;
  const isRoot = process.getuid?.() === 0;
  try {
    run("npx playwright install chromium");
    // The download lacks the system's libraries that it needs.
    if (isRoot) run("npx playwright install-deps chromium");
  } catch (error) {
    if (!isRoot || !existsSync("/usr/bin/apt-get")) throw error;
    run(
      "apt-get update && DEBIAN_FRONTEND=noninteractive apt-get install --yes --no-install-recommends chromium",
    );
  }
}
