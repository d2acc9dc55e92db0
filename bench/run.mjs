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

const root = fileURLToPath(new URL(".", import.meta.url));
const server = await createServer({
  root,
  publicDir: "../public",
  configFile: false,
  logLevel: "error",
  server: { fs: { allow: [".."] }, hmr: false, watch: null },
});
await server.listen();
const browser = await chromium.launch({ executablePath: findChromium(), args: QUIET_FLAGS });

try {
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 } });
  const devtools = await page.context().newCDPSession(page);
  await devtools.send("Performance.enable");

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

  /** @param {number} size */
  const measureOpening = async (size) => {
    const project = await call("project", size);
    const opening = [];
    const drawing = [];
    for (let round = 0; round < ROUNDS; round++) {
      await call("clear");
      await call("inject");
      opening.push(await cost(() => call("open", project)));
      const markup = await call("markup");
      await call("clear");
      drawing.push(await cost(() => call("showMarkup", markup)));
    }
    return [median(opening), median(drawing)];
  };

  /** @param {number} size @param {string} edition */
  const measureDragging = async (size, edition) => {
    await call("clear");
    await call("inject");
    await call("open", await call("project", size));
    await settle();
    const { x, y } = await call("grip");
    await page.mouse.move(x, y);
    await page.mouse.down();
    // Between two lines of stacks: near enough to look for connections, too far to join one, so that no preview changes.
    const gap = await call("gap");
    /** @param {number} way */
    const moveAlong = (way) =>
      edition === "horizontal" ? page.mouse.move(x + way, y + gap) : page.mouse.move(x + gap, y + way);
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
    await page.mouse.up();
    return [median(dragging), median(moving)];
  };

  const rows = [];
  const runs = EDITIONS.flatMap((edition) => SLOWDOWNS.map((rate) => ({ edition, rate })));
  for (const { edition, rate } of runs) {
    await page.goto(`${server.resolvedUrls?.local[0]}?${edition}`);
    await page.waitForFunction(() => "bench" in window);
    await devtools.send("Emulation.setCPUThrottlingRate", { rate });
    for (const size of SIZES) {
      const [opening, drawing] = await measureOpening(size);
      const [dragging, moving] = await measureDragging(size, edition);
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
  console.log("Aims: open ratio at most 2 at 500 blocks, drag ratio at most 1.3.");
} finally {
  await browser.close();
  await server.close();
}
