// Installs what is missing, then checks, builds and tests everything. Fails when any step fails or no test ran.
import { spawnSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { installChromium, installPackages } from "./install.mjs";

installPackages();
await installChromium();

const reports = mkdtempSync(join(tmpdir(), "test-reports-"));
const unitReport = join(reports, "unit.json");
const pageReport = join(reports, "page.json");

/** @type {[name: string, command: string][]} */
const STEPS = [
  ["format and lint", "biome ci --error-on-warnings"],
  ["types", "tsc && tsc --project src"],
  ["import direction", "node scripts/check_rooms.mjs"],
  ["build", "node scripts/build.mjs"],
  ["tests", `vitest run --reporter=default --reporter=json --outputFile.json=${unitReport}`],
  ["page tests", "playwright test --reporter=list,json"],
];

const failedSteps = STEPS.filter(([name, command]) => {
  console.log(`\n── ${name}`);
  const { status } = spawnSync(command, {
    shell: true,
    stdio: ["ignore", "inherit", "inherit"],
    env: { ...process.env, PLAYWRIGHT_JSON_OUTPUT_FILE: pageReport },
  });
  return status !== 0;
}).map(([name]) => name);

/** A runner that broke off leaves no report: its step has failed already. @param {string} file */
function read(file) {
  try {
    return JSON.parse(readFileSync(file, "utf8"));
  } catch {
    return {};
  }
}

const { numPassedTests = 0, numFailedTests = 0, testResults = [] } = read(unitReport);
const { expected = 0, unexpected = 0 } = read(pageReport).stats ?? {};
// A file that could not even be loaded has no tests to count.
const brokenFiles = testResults.filter(
  (/** @type {{ status: string, assertionResults: unknown[] }} */ file) =>
    file.status === "failed" && file.assertionResults.length === 0,
);
const passed = numPassedTests + expected;
const failed = numFailedTests + brokenFiles.length + unexpected;
rmSync(reports, { recursive: true, force: true });

console.log();
if (failedSteps.length) console.log(`Failed: ${failedSteps.join(", ")}`);
if (passed + failed === 0) console.log("No test ran");
console.log(`${passed} passed, ${failed} failed`);
process.exitCode = failedSteps.length || passed + failed === 0 ? 1 : 0;
