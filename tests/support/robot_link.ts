import { beforeEach, expect, vi } from "vitest";
import { RovanelBleManager } from "../../src/robot/rovanel_ble_manager";
import { installVirtualRobot, type VirtualRobot, type VirtualRobotOptions } from "./virtual_robot";

// A link to the virtual robot on a stopped clock. Each test begins with `start` or `connect`.

export let robot: VirtualRobot;
export let manager: RovanelBleManager;
/** What the page was told, with the milliseconds since `listen`. */
export let reports: [time: number, connected: boolean, name: string, connecting: boolean][];
export let errors: string[];
export let events: string[];
export let trace: string[];

export const NAME = "ROVANEL-0001";
export const LOST = "Conexion perdida durante envio";

beforeEach(() => {
  vi.useFakeTimers();
  trace = [];
  vi.spyOn(console, "log").mockImplementation((line) => void trace.push(line.replace(/^\[.*?\] /, "")));
});

export function start(options?: VirtualRobotOptions): void {
  localStorage.clear();
  robot = installVirtualRobot(options);
  openPage();
}

/** The robot stays as it was, and the tablet's storage too. */
export function openPage(): void {
  manager = new RovanelBleManager();
  listen();
}

export function listen(): void {
  const since = performance.now();
  reports = [];
  errors = [];
  events = [];
  manager.onConnectionChange = (...report) => reports.push([performance.now() - since, ...report]);
  manager.onError = (message) => errors.push(message);
  manager.onEvent = (line) => events.push(line);
}

/** The result of some work, or the message of its failure. */
export function outcome<T>(work: Promise<T>): Promise<T | string> {
  return work.catch((failure: Error) => failure.message);
}

/** Lets the clock run until the work is done. */
export async function finish<T>(work: Promise<T>): Promise<T | string> {
  let done = false;
  const result = outcome(work).finally(() => {
    done = true;
  });
  await wait(0);
  while (!done && vi.getTimerCount()) await vi.advanceTimersToNextTimerAsync();
  return result;
}

export async function connect(options?: VirtualRobotOptions): Promise<void> {
  start(options);
  expect(await finish(manager.connect())).toBe(true);
  listen();
}

export const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
