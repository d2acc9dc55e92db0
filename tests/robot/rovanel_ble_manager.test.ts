import { describe, expect, test, vi } from "vitest";
import type { BluetoothLePlugin } from "../../src/robot/native_bridge";
import {
  connect,
  errors,
  events,
  finish,
  LOST,
  listen,
  manager,
  NAME,
  openPage,
  outcome,
  reports,
  robot,
  start,
  trace,
  wait,
} from "../support/robot_link";
import type { RobotStep } from "../support/virtual_robot";

const SILENT = "El robot no contesta. Enciéndelo y acércalo.";
const appPlugin = () => window.Capacitor?.Plugins?.BluetoothLe as BluetoothLePlugin;
const written = () => robot.writes.map(({ text }) => text);
const sizes = () => robot.writes.map(({ hex }) => hex.length / 2);

describe.each([{ native: false }, { native: true }])("through the platform %o", (options) => {
  test("connects, pings, loads and releases", async () => {
    start(options);
    expect(await finish(manager.connect())).toBe(true);
    expect(reports.map(([, ...report]) => report)).toEqual([
      [false, "", true],
      [true, NAME, false],
    ]);
    expect(await finish(manager.pingAwait())).toBeTypeOf("number");
    await finish(manager.sendLoad("F(1);S"));
    expect(robot.program).toBe("F(1);S");

    listen();
    expect(await finish(manager.release())).toBe(true);
    expect(robot.lines).toEqual(["PING|", "LD|F(1);S", "BYE|"]);
    expect(robot.linked).toBe(false);
    expect(trace.filter((line) => line.startsWith("ERR"))).toEqual([]);
    expect(reports.at(-1)?.slice(1)).toEqual([false, "", false]);
    expect(await finish(manager.sendPing())).toBe("No hay conexion BLE");
  });

  test("joins an answer that comes in pieces", async () => {
    await connect(options);
    robot.silent = true;
    const ping = manager.pingAwait();
    await wait(30);
    robot.notify("PO");
    robot.notify("NG\r\n");
    expect(await finish(ping)).toBe(30);
    expect(events).toEqual(["PONG"]);
    expect(robot.writes).toEqual([{ text: "PING|\n", hex: "50494e477c0a", withResponse: options.native }]);
  });

  test("tries three times to get a lost link back, and then lets go", async () => {
    start(options);
    for (let connects = 0; connects < 4; connects++) await finish(manager.connect());
    listen();
    robot.breakLink();
    await wait(20_000);
    expect(reports).toEqual([
      [0, false, NAME, true],
      [1000, false, NAME, true],
      [3000, false, NAME, true],
      [6000, false, "", false],
    ]);
    expect(errors).toEqual(["No se pudo reconectar al dispositivo"]);
  });

  test("comes back by itself, and hears each line once", async () => {
    await connect(options);
    await wait(100);
    listen();
    robot.notify("half a li");
    robot.breakLink();
    robot.comeBack();
    await wait(1000);
    expect(reports).toEqual([
      [0, false, NAME, true],
      [1000, true, NAME, false],
    ]);
    robot.sendLine("DONE");
    expect(events).toEqual(["DONE"]);
  });

  test.each(["the link comes back", "the page is opened again"])(
    "ends a broken-off load before the next command, once %s",
    async (event) => {
      await connect(options);
      await wait(100);
      robot.breakAtWrite = 2;
      expect(await finish(manager.sendLoad("F(1);".repeat(200)))).toBe(LOST);
      robot.comeBack();
      if (event === "the page is opened again") {
        await finish(manager.disconnect());
        openPage();
        await finish(manager.connect());
      }
      await wait(1000);
      robot.writes = [];
      await finish(manager.sendLoad("S"));
      await finish(manager.sendPing());
      expect(written()).toEqual(["\n", "LD|S\n", "PING|\n"]);
      expect(robot.program).toBe("S");
    },
  );

  test("stops a load for a release", async () => {
    await connect(options);
    const load = outcome(manager.sendLoad("F(1);".repeat(200)));
    await wait(30);
    await finish(manager.release());
    expect(await load).toBe(LOST);
    expect(written().slice(-2)).toEqual(["\n", "BYE|\n"]);
    expect(robot.linked).toBe(false);
  });

  test("says when the robot may still be linked after a release", async () => {
    await connect(options);
    robot.holdsLink = true;
    expect(await finish(manager.release())).toBe(false);
    expect(trace).toContain("ERR disconnect: The link could not be closed.");
  });

  test("frees a robot whose connection was not completed", async () => {
    start(options);
    robot.operationDelay = 100;
    const connecting = manager.connect();
    // The link drops while notifications start: an app's picker is followed by a pause, a browser's is not.
    await wait(options.native ? 870 : 50);
    robot.breakLink();
    robot.comeBack();
    expect(await finish(connecting)).toBe(false);
    expect(reports.map(([, ...report]) => report)).toEqual([
      [false, "", true],
      [false, "", false],
    ]);
    expect(errors).toEqual([SILENT]);
    await wait(20_000);
    expect(robot.linked).toBe(false);
    expect(reports).toHaveLength(2);
  });

  test("ends a connect that is released meanwhile", async () => {
    start(options);
    robot.connectDelay = 5000;
    const connecting = manager.connect();
    await wait(2000);
    await finish(manager.release());
    const calls = reports.length;
    expect(await finish(connecting)).toBe(false);
    expect(robot.linked).toBe(false);
    expect(reports).toHaveLength(calls);
    expect(errors).toEqual([]);
  });

  test("connects again during a release, and keeps the new link", async () => {
    await connect(options);
    const releasing = manager.release();
    await wait(10);
    expect(await finish(manager.connect())).toBe(true);
    expect(await releasing).toBe(true);
    await wait(10_000);
    expect(manager.connected).toBe(true);
    expect(robot.linked).toBe(true);
    expect(reports.map(([, ...report]) => report)).toEqual([
      [false, "", true],
      [true, NAME, false],
    ]);
    expect(await finish(manager.pingAwait())).toBeTypeOf("number");
  });

  test("a reconnection that comes too late leaves the newer link alone", async () => {
    await connect(options);
    await wait(100);
    robot.breakLink();
    robot.comeBack();
    robot.connectDelay = 5000;
    await wait(1500);
    robot.connectDelay = 0;
    expect(await finish(manager.connect())).toBe(true);
    listen();
    await wait(10_000);
    expect(reports).toEqual([]);
    expect(robot.linked).toBe(true);
  });

  test("a robot without event lines can be loaded, but not pinged", async () => {
    start(options);
    robot.missing = ["events"];
    expect(await finish(manager.connect())).toBe(true);
    await finish(manager.sendLoad("S"));
    expect(robot.program).toBe("S");
    expect(await finish(manager.pingAwait())).toBeNull();
    expect(trace).toContainEqual(expect.stringMatching(/^WARN EVT no disponible: /));
  });
});

describe("connecting", () => {
  test("a chooser closed without a choice is no error", async () => {
    start();
    robot.chooserClosed = true;
    expect(await finish(manager.connect())).toBe(false);
    expect(reports).toEqual([
      [0, false, "", true],
      [0, false, "", false],
    ]);
    expect(errors).toEqual([]);
  });

  test("tells when there is no Bluetooth", async () => {
    start();
    Object.defineProperty(navigator, "bluetooth", { configurable: true, value: undefined });
    expect(await finish(manager.connect())).toBe(false);
    expect(errors).toEqual([
      "Bluetooth no disponible. Abre la app desde HTTPS, localhost o instalala como APK.",
    ]);
  });

  test("tells when the browser can't search, though it calls that a closed chooser", async () => {
    start();
    const refusal = new DOMException("Bluetooth adapter not available.", "NotFoundError");
    vi.spyOn(navigator.bluetooth, "requestDevice").mockRejectedValue(refusal);
    expect(await finish(manager.connect())).toBe(false);
    expect(errors).toEqual(["Activa el Bluetooth y permite buscar robots."]);
  });

  test("a second connect shares the first one's chooser and result", async () => {
    start();
    robot.connectDelay = 100;
    const results = Promise.all([manager.connect(), manager.connect()]);
    expect(await finish(results)).toEqual([true, true]);
    expect(robot.choosersOpened).toBe(1);
  });

  test.each<RobotStep>(["choice", "connection", "notifications"])(
    "a later connect takes the place of one that waits for the %s",
    async (step) => {
      start();
      robot.hangsAt = [step];
      const first = manager.connect();
      await wait(1000);
      const second = manager.connect();
      await wait(0);
      expect(robot.choosersOpened).toBe(2);
      robot.answer();
      expect(await finish(second)).toBe(true);
      expect(await first).toBe(false);
      expect(errors).toEqual([]);
      expect(robot.linked).toBe(true);
    },
  );

  test("an app opens one picker, however often it was asked before it was ready", async () => {
    start({ native: true });
    robot.hangsAt = ["initialisation"];
    manager.connect();
    await wait(1000);
    const connecting = manager.connect();
    await wait(0);
    robot.answer();
    expect(await finish(connecting)).toBe(true);
    expect(robot.choosersOpened).toBe(1);
  });

  test("a connect that is released at once opens no chooser", async () => {
    start();
    const connecting = manager.connect();
    await finish(manager.release());
    expect(await connecting).toBe(false);
    expect(robot.choosersOpened).toBe(0);
  });

  test("frees a robot that is found but can't be used", async () => {
    start();
    robot.missing = ["commands"];
    expect(await finish(manager.connect())).toBe(false);
    expect(errors).toEqual([SILENT]);
    expect(robot.linked).toBe(false);
  });

  test("frees a robot that comes back unusable", async () => {
    await connect();
    robot.missing = ["commands"];
    robot.breakLink();
    robot.comeBack();
    await wait(5999);
    expect(robot.linked).toBe(true);
    await wait(1);
    expect(robot.linked).toBe(false);
    expect(errors).toEqual(["No se pudo reconectar al dispositivo"]);
  });

  test("frees the earlier robot before another one is chosen", async () => {
    await connect();
    robot.chooserClosed = true;
    expect(await finish(manager.connect())).toBe(false);
    expect(robot.linked).toBe(false);
    expect(manager.connected).toBe(false);
  });

  test("a connect ends the reconnections before it", async () => {
    await connect();
    robot.breakLink();
    await wait(500);
    robot.comeBack();
    expect(await finish(manager.connect())).toBe(true);
    const calls = reports.length;
    await wait(10_000);
    expect(reports).toHaveLength(calls);
    expect(manager.connected).toBe(true);
  });

  test("a nameless robot gets a name", async () => {
    await connect({ name: "", native: true });
    expect(manager.deviceName).toBe("ROVANEL-????");
  });

  test("an app's connection is tried three times", async () => {
    start({ native: true });
    robot.breakLink();
    const connecting = manager.connect();
    await wait(4 * 800 - 1);
    expect(errors).toEqual([]);
    await wait(1);
    expect(await connecting).toBe(false);
    expect(errors).toEqual([SILENT]);
    expect(trace).toContain("ERR Connect (3 intentos): Bluetooth Device is no longer in range.");
  });

  test.each([810, 900])("an app's listeners end with a link given up after %i ms", async (lifetime) => {
    start({ native: true });
    const plugin = appPlugin();
    const { addListener } = plugin;
    let listeners = 0;
    plugin.addListener = async (eventName, handler) => {
      await new Promise((resolve) => setTimeout(resolve, 1000));
      await addListener(eventName, handler);
      listeners++;
      return { remove: async () => void listeners-- };
    };
    manager.connect();
    await wait(lifetime);
    await finish(manager.release());
    await wait(2000);
    expect(listeners).toBe(0);
  });

  test.each([
    ["requestDevice cancelled.", []],
    ["No device found.", [SILENT]],
    ["Permission denied.", ["Activa el Bluetooth y permite buscar robots."]],
  ])("an app's picker that ends with %j is told in Spanish or not at all", async (message, advice) => {
    start({ native: true });
    vi.spyOn(appPlugin(), "requestDevice").mockRejectedValue({ message });
    await finish(manager.connect());
    expect(errors).toEqual(advice);
  });
});

describe("sending", () => {
  test("cuts a command to what an app's link carries", async () => {
    await connect({ native: true });
    const program = "é".repeat(498);
    await finish(manager.sendLoad(program));
    expect(sizes()).toEqual(Array(50).fill(20));
    expect(robot.lines).toEqual([`LD|${program}`]);
    expect(robot.writes.map(({ hex }) => hex).join("")).toMatch(/^4c447c(c3a9){498}0a$/);

    robot.writes = [];
    await finish(manager.sendLoad(program));
    expect(sizes()).toEqual([240, 240, 240, 240, 40]);
    expect(robot.program).toBe(program);
  });

  test("sends a line that the browser refuses as a whole in chunks", async () => {
    await connect();
    const progress: number[] = [];
    manager.onSendProgress = (percentage) => progress.push(percentage);
    await finish(manager.sendLoad("S".repeat(596)));
    expect(sizes()).toEqual([240, 240, 120]);
    expect(progress).toEqual([40, 80, 100]);
    await finish(manager.sendPing());
    expect(written().at(-1)).toBe("PING|\n");
    expect(progress).toEqual([40, 80, 100, 100]);
  });

  test("goes on after a failed command, in order", async () => {
    await connect({ native: true });
    robot.refusals = 1;
    robot.operationDelay = 10;
    const outcomes = await finish(
      Promise.allSettled([manager.sendLoad("F(1)"), manager.sendLoad("F(2)"), manager.sendPing()]),
    );
    expect(outcomes).toMatchObject([
      { status: "rejected" },
      { status: "fulfilled" },
      { status: "fulfilled" },
    ]);
    expect(written()).toEqual(["LD|F(2)\n", "PING|\n"]);
  });

  test("a command never goes on over a newer link", async () => {
    await connect();
    const load = outcome(manager.sendLoad("F(1);".repeat(200)));
    const ping = outcome(manager.sendPing());
    await wait(10);
    expect(await finish(manager.connect())).toBe(true);
    await wait(100);
    expect(await load).toBe(LOST);
    expect(await ping).toBe(LOST);
    expect(sizes()).toEqual([240]);
  });

  test("a command that waits when the link drops is not sent", async () => {
    await connect();
    robot.operationDelay = 100;
    const load = outcome(manager.sendLoad("S"));
    const ping = outcome(manager.sendPing());
    await wait(10);
    robot.breakLink();
    expect(await finish(load)).toBe(LOST);
    expect(await ping).toBe("No hay conexion BLE");
  });
});

describe("pinging", () => {
  test("one answer is for the oldest ping; the other runs out of time", async () => {
    await connect();
    robot.silent = true;
    const pings = [manager.pingAwait(0), manager.pingAwait(500)];
    await wait(100);
    robot.notify("ERR bateria\nPONG 1\n");
    expect(await finish(pings[0])).toBe(100);
    expect(await finish(pings[1])).toBeNull();
    robot.sendLine("PONG");
    expect(events).toEqual(["ERR bateria", "PONG 1", "PONG"]);
  });

  test("waits two seconds unless told otherwise", async () => {
    await connect();
    robot.answerDelay = 1990;
    expect(await finish(manager.pingAwait(0))).toBe(1990);
    robot.answerDelay = 2010;
    expect(await finish(manager.pingAwait(0))).toBeNull();
  });

  test("fails at once without a link", async () => {
    start();
    expect(await finish(manager.pingAwait())).toBe("No hay conexion BLE");
  });
});

describe("releasing", () => {
  test("a load that hangs fails before the robot is free", async () => {
    await connect();
    robot.hangsAt = ["write"];
    const order: string[] = [];
    const load = outcome(manager.sendLoad("S")).then((message) => order.push(String(message)));
    await wait(10);
    await finish(manager.release().then(() => order.push("free")));
    await load;
    expect(order).toEqual([LOST, "free"]);
  });

  test("doesn't wait for ever for a write that hangs", async () => {
    await connect();
    robot.operationDelay = 60_000;
    const since = performance.now();
    await finish(manager.release());
    expect(performance.now() - since).toBe(800);
    expect(trace).toContain("WARN BYE fallo (BYE timeout), igual desconecto");
    expect(robot.linked).toBe(false);
  });

  test("an app that never ends a link doesn't disturb the next one", async () => {
    await connect({ native: true });
    await wait(100);
    const plugin = appPlugin();
    const { disconnect } = plugin;
    plugin.disconnect = () => new Promise(() => {});
    const oldBackend = manager.backend;
    expect(await finish(manager.release())).toBe(false);
    plugin.disconnect = disconnect;
    expect(await finish(manager.connect())).toBe(true);
    await wait(100);
    listen();
    oldBackend?.onDisconnected?.();
    expect(reports).toEqual([]);
    robot.sendLine("DONE");
    robot.breakLink();
    expect(events).toEqual(["DONE"]);
    expect(reports).toEqual([[0, false, NAME, true]]);
    expect(trace.filter((line) => line === "RX DONE")).toHaveLength(1);
  });

  test("without a robot it only reports", async () => {
    start();
    expect(await finish(manager.release())).toBe(true);
    expect(reports).toEqual([[0, false, "", false]]);
    expect(trace).toEqual(["CONN release: iniciado", "CONN disconnect manual"]);
  });

  test("a manual disconnect starts no reconnection", async () => {
    await connect();
    await finish(manager.disconnect());
    manager.backend?.onDisconnected?.();
    await wait(10_000);
    expect(reports).toEqual([
      [0, false, "", false],
      [0, false, "", false],
    ]);
    expect(robot.linked).toBe(false);
  });
});
