// Takes blocks to every place where they can go, by quick and slow hands, and counts how many land where they were aimed.
import { fileURLToPath } from "node:url";
import { chromium } from "playwright";
import { createServer } from "vite";
import { findChromium, QUIET_FLAGS } from "../scripts/chromium.mjs";

/** @typedef {import("./drops").Drops} Drops */
/** @typedef {import("./drops").Setting} Setting */

const EDITIONS = ["horizontal", "vertical"];
/** @type {Setting[]} */
const SETTINGS = [
  { scale: 1, rtl: false, device: "mouse" },
  { scale: 0.8, rtl: false, device: "touch" },
  { scale: 0.65, rtl: true, device: "touch" },
];

// Words on the command line choose the kinds of blocks to drop, by a part of their names.
const words = process.argv.slice(2);

const server = await createServer({
  root: fileURLToPath(new URL("..", import.meta.url)),
  configFile: false,
  logLevel: "error",
  optimizeDeps: { noDiscovery: true },
  server: { hmr: false, watch: null },
});
await server.listen();
const browser = await chromium.launch({ executablePath: findChromium(), args: QUIET_FLAGS });

/** @param {string} edition @param {Setting} setting */
async function measure(edition, setting) {
  const context = await browser.newContext({ viewport: { width: 1280, height: 800 }, hasTouch: true });
  const page = await context.newPage();
  await page.goto(`${server.resolvedUrls?.local[0]}bench/drops.html?${edition}`, { timeout: 120_000 });
  await page.waitForFunction(() => "drops" in window, null, { timeout: 120_000 });
  const kinds = await page.evaluate(() => /** @type {any} */ (window).drops.kinds);
  const rows = [];
  for (const kind of /** @type {string[]} */ (kinds)) {
    if (words.length && !words.some((word) => kind.includes(word))) continue;
    /** @type {Awaited<ReturnType<Drops["measure"]>>} */
    const tallies = await page.evaluate(
      ([where, what]) => /** @type {any} */ (window).drops.measure(where, what),
      /** @type {const} */ ([setting, kind]),
    );
    for (const { hand, drops, landed, asShown, misses } of tallies) {
      const share = (/** @type {number} */ part) => `${((100 * part) / drops).toFixed(1)} %`;
      rows.push({
        edition,
        ...setting,
        kind,
        hand,
        drops,
        landed: share(landed),
        "as shown": share(asShown),
      });
      for (const miss of misses.slice(0, 3)) console.log(`${edition}, ${kind}, ${hand}: ${miss}`);
    }
  }
  await context.close();
  return rows;
}

try {
  const runs = EDITIONS.flatMap((edition) => SETTINGS.map((setting) => measure(edition, setting)));
  console.table((await Promise.all(runs)).flat());
  console.log("Aim: every drop lands, and does what was shown.");
} finally {
  await browser.close();
  await server.close();
}
