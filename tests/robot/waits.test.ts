import { expect, test } from "vitest";
import {
  connect,
  errors,
  finish,
  listen,
  manager,
  NAME,
  reports,
  robot,
  start,
  wait,
} from "../support/robot_link";
import type { RobotStep } from "../support/virtual_robot";

const LONG_PROGRAM = "F(1);".repeat(100);

async function expectWorkingLink(): Promise<void> {
  expect(await finish(manager.connect())).toBe(true);
  await finish(manager.sendLoad(LONG_PROGRAM));
  expect(robot.program).toBe(LONG_PROGRAM);
}

test.each<[platform: string, limit: number, ...steps: RobotStep[]]>([
  ["a browser", 25_000, "connection"],
  ["a browser", 25_000, "service"],
  ["a browser", 25_000, "commands"],
  ["a browser", 25_000, "notifications"],
  // After its picker an app pauses for 800 ms, and again after each of its three tries.
  ["an app", 800 + 3 * 25_800, "connection"],
  ["an app", 800 + 3 * 27_300 + 1500, "connection", "disconnection"],
  ["an app", 800 + 25_000, "notifications"],
])(
  "connecting through %s ends after %i ms without an answer to the %s",
  async (platform, limit, ...steps) => {
    start({ native: platform === "an app" });
    robot.hangsAt = steps;
    manager.connect();
    await wait(limit - 1);
    expect(reports).toEqual([[0, false, "", true]]);
    await wait(1);
    expect(reports.slice(1)).toEqual([[limit, false, "", false]]);
    expect(errors).toEqual([expect.stringContaining("El robot no contesta.")]);

    expect(robot.sought).toBe(false);
    robot.answer();
    await wait(0);
    expect(robot.linked).toBe(false);
    await expectWorkingLink();
  },
);

test.each([{ native: false }, { native: true }])(
  "the search for a lost robot ends when it never answers (%o)",
  async (options) => {
    await connect(options);
    await wait(100);
    robot.hangsAt = ["connection"];
    listen();
    robot.breakLink();
    await wait(100_000);
    expect(reports).toEqual([
      [0, false, NAME, true],
      [26_000, false, NAME, true],
      [53_000, false, NAME, true],
      [81_000, false, "", false],
    ]);
    expect(errors).toEqual(["No se pudo reconectar al dispositivo"]);
  },
);

test("a robot that is chosen while the page still looks for it is linked as soon as it answers", async () => {
  await connect();
  robot.hangsAt = ["connection"];
  robot.breakLink();
  robot.comeBack();
  await wait(1500);
  const connecting = manager.connect();
  await wait(1000);
  robot.answer();
  expect(await finish(connecting)).toBe(true);
  expect(errors).toEqual([]);
  expect(robot.linked).toBe(true);
});

test("an app that never gets ready opens its picker all the same", async () => {
  start({ native: true });
  robot.hangsAt = ["initialisation"];
  expect(await finish(manager.connect())).toBe(true);
});

test.each([
  ["a short", "a browser", "S"],
  ["a long", "a browser", LONG_PROGRAM],
  ["a short", "an app", "S"],
])("%s load through %s fails when a write hangs", async (_length, platform, program) => {
  await connect({ native: platform === "an app" });
  robot.hangsAt = ["write"];
  const since = performance.now();
  const advice = "El robot no contesta. Apágalo y enciéndelo.";
  expect(await finish(manager.sendLoad(program))).toBe(advice);
  expect(performance.now() - since).toBe(5000);
  expect(await finish(manager.sendLoad(program))).toBe(advice);

  await finish(manager.release());
  robot.answer();
  await expectWorkingLink();
});

test.each([236, 237, 241, 508])("a program of %i bytes arrives whole", async (size) => {
  await connect();
  const program = "S".repeat(size);
  await finish(manager.sendLoad(program));
  expect(robot.program).toBe(program);
});
