import { within } from "../core/base/waiting";
import type { Bytes, LineHandler } from "./framing";
import { bleLog } from "./trace";

export interface ServiceOptions {
  serviceUuid: string;
  cmdUuid: string;
}

export interface ConnectOptions extends ServiceOptions {
  namePrefix: string;
}

export const NO_CONNECTION = "No conexion BLE";
export const NO_EARLIER_DEVICE = "Sin dispositivo previo";

/** How long a robot may take to be connected, and then to start its event lines. */
export const ANSWER_LIMIT_MS = 25_000;
export const DISCONNECT_LIMIT_MS = 1500;

/** A robot that is off, out of reach or taken by another tablet: the platform can't tell which. */
export const ROBOT_SILENT = "El robot no contesta. Enciéndelo y acércalo.";
export const SEARCH_REFUSED = "Activa el Bluetooth y permite buscar robots.";

/** So browsers name the failure of a chooser that was closed without a choice, which is no error to anyone. */
export const NOTHING_CHOSEN = "NotFoundError";

/** A failure in words that help the user. The platform's own are English and technical: they go to the trace. */
export function advise(advice: string, reason: string): Error {
  bleLog("ERR", reason);
  return new Error(advice);
}

/** Waits for the robot. Browsers and apps do that for ever when it is out of reach. */
export function answered<T>(work: Promise<T>): Promise<T> {
  const advised = work.catch((failure) => {
    throw advise(ROBOT_SILENT, failureReason(failure));
  });
  return within(ANSWER_LIMIT_MS, advised, ROBOT_SILENT);
}

/** One way to a robot. A backend serves one link and its reconnections. */
export interface BleBackend {
  /** Called when the link drops without having been ended from here. */
  onDisconnected: (() => void) | null;
  /** A display name for the trace. */
  name(): string;
  /** Lets the user choose a robot, and connects it. */
  requestAndConnect(options: ConnectOptions): Promise<{ deviceName: string }>;
  supportsWriteWithoutResponse(): boolean;
  /** The most bytes that one `write` carries. */
  maxSingleWriteLength?(): number;
  write(bytes: Bytes, useNoResponse: boolean): Promise<void>;
  /** Delivers the robot's lines from now on, to this handler alone. */
  startEvtNotifications(serviceUuid: string, evtUuid: string, onLine: LineHandler): Promise<void>;
  /** Ends the link, also one that is still being made. Never fails; false when the robot may still be linked. */
  disconnect(): Promise<boolean>;
  isConnected(): boolean;
  /** Connects the robot of the last `requestAndConnect` again. */
  reconnect(options: ServiceOptions): Promise<{ deviceName: string }>;
}

/**
 * The backend that last connected each robot, under whatever the platform knows the robot by. All backends share the
 * platform's one connection to a robot, so an old backend must not end what is by now the link of a newer one.
 */
const lastUsers = new Map<unknown, BleBackend>();

export function claimRobot(robot: unknown, backend: BleBackend): void {
  lastUsers.set(robot, backend);
}

export function isLastUser(robot: unknown, backend: BleBackend): boolean {
  return lastUsers.get(robot) === backend;
}

/** What a failed call says of itself. Bridges reject with plain records as well as with errors. */
export function failureReason(failure: unknown, fallback = ""): string {
  const { message, errorMessage, name } = (failure ?? {}) as Record<string, string | undefined>;
  return message || errorMessage || name || fallback;
}
