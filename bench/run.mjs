// Compares what the editor costs with what the browser itself needs for the same drawing. Only the ratios of one run
// mean anything: the times depend on the machine and on what else it does.
import { fileURLToPath } from "node:url";
import { chromium } from "playwright";
import { createServer } from "vite";
import { findChromium, QUIET_FLAGS } from "../scripts/chromium.mjs";

const EDITIONS = ["horizontal", "vertical"];
const SIZES = [100, 500, 2000];
const SLOWDOWNS = [1, 4];
const ROUNDS = 5;
const DRAG_STEPS = 30;

/** @typedef {import("./editor").Bench} Bench */
/** @typedef {Window & { bench: Bench }} BenchWindow */

/** @param {number[]} values */
const median = (values) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)];

// The editions as host pages load them.
await import("../scripts/build.mjs");
const root = fileURLToPath(new URL(".", import.meta.url));
const server = await createServer({
  root,
  publicDir: "../dist",
  configFile: false,
  logLevel: "error",
  server: { fs: { allow: [".."] }, hmr: false, watch: null },
});
await server.listen();
const browser = await chromium.launch({ executablePath: findChromium(), args: QUIET_FLAGS });

/**
 * A page of its own, where nothing has run yet.
 * @param {string} edition @param {number} rate How many times slower the processor is.
 */
async function openPage(edition, rate) {
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
  const devtools = await page.context().newCDPSession(page);
  // The processor's own time: what else the machine does hardly counts.
  await devtools.send("Performance.enable", { timeDomain: "threadTicks" });
  await page.goto(`${server.resolvedUrls?.local[0]}?${edition}`);
  await page.waitForFunction(() => "bench" in window);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate });

  /** Milliseconds in which the page was busy: scripts, style, layout and painting. */
  const busyTime = async () => {
    const { metrics } = await devtools.send("Performance.getMetrics");
    return 1000 * (metrics.find(({ name }) => name === "TaskDuration")?.value ?? 0);
  };

  /** Lets the page draw, and run what was set to happen at once. */
  const settle = () =>
    page.evaluate(
      () =>
        new Promise((resolve) => {
          requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(resolve, 30)));
        }),
    );

  /** @template T @param {keyof Bench} name @param {T} [argument] */
  const call = (name, argument) =>
    page.evaluate(
      ([method, value]) => /** @type {any} */ (window).bench[method](value),
      /** @type {const} */ ([name, argument]),
    );

  /** @param {() => Promise<unknown>} action */
  const cost = async (action) => {
    await settle();
    const before = await busyTime();
    await action();
    await settle();
    return (await busyTime()) - before;
  };

  return { call, cost, mouse: page.mouse, close: () => page.close() };
}

/**
 * The first project that a page opens, as a child meets it: nothing has warmed up. The browser draws the same in a new
 * page too: its first drawing takes half as long again as a later one.
 * @param {string} edition @param {number} rate @param {number} size
 */
async function measureOpening(edition, rate, size) {
  const opening = [];
  const drawing = [];
  for (let round = 0; round < ROUNDS; round++) {
    const page = await openPage(edition, rate);
    const project = await page.call("project", size);
    await page.call("inject");
    opening.push(await page.cost(() => page.call("open", project)));
    const markup = await page.call("markup");
    await page.close();

    const newPage = await openPage(edition, rate);
    await newPage.call("inject");
    await newPage.call("clear");
    drawing.push(await newPage.cost(() => newPage.call("showMarkup", markup)));
    await newPage.close();
  }
  return [median(opening), median(drawing)];
}

/** @param {string} edition @param {number} rate @param {number} size */
async function measureDragging(edition, rate, size) {
  const { call, cost, mouse, close } = await openPage(edition, rate);
  await call("inject");
  await call("open", await call("project", size));
  const { x, y } = await call("grip");
  await mouse.move(x, y);
  await mouse.down();
  // Between two lines of stacks: near enough to look for connections, too far to join one, so that no preview changes.
  const gap = await call("gap");
  /** @param {number} way */
  const moveAlong = (way) =>
    edition === "horizontal" ? mouse.move(x + way, y + gap) : mouse.move(x + gap, y + way);
  await moveAlong(20);
  if (!(await call("isDragging"))) throw new Error("The press took hold of no block.");
  const steps = async () => {
    for (let step = 0; step < DRAG_STEPS; step++) await moveAlong(30 + 5 * step);
  };
  const dragging = [];
  const moving = [];
  for (let round = 0; round < ROUNDS; round++) {
    dragging.push((await cost(steps)) / DRAG_STEPS);
    await call("moveSurfaceAlone", true);
    moving.push((await cost(steps)) / DRAG_STEPS);
    await call("moveSurfaceAlone", false);
  }
  await mouse.up();
  await close();
  return [median(dragging), median(moving)];
}

try {
  const rows = [];
  const runs = EDITIONS.flatMap((edition) => SLOWDOWNS.map((rate) => ({ edition, rate })));
  for (const { edition, rate } of runs) {
    for (const size of SIZES) {
      const [opening, drawing] = await measureOpening(edition, rate, size);
      const [dragging, moving] = await measureDragging(edition, rate, size);
      rows.push({
        edition,
        processor: rate === 1 ? "as it is" : `${rate} times slower`,
        blocks: size,
        "open (ms)": opening.toFixed(1),
        "draw markup (ms)": drawing.toFixed(1),
        "open ratio": (opening / drawing).toFixed(2),
        "drag step (ms)": dragging.toFixed(3),
        "move surface (ms)": moving.toFixed(3),
        "drag ratio": (dragging / moving).toFixed(2),
      });
    }
  }
  console.table(rows);
  console.log("Aims: open ratio at most 1.8 at 500 blocks, drag ratio at most 1.3.");
} finally {
  await browser.close();
  await server.close();
}
