import type { Disconnection } from "../robot/ble_backend";
import { ble } from "./state";

let isReleasing = false;

/** Opens the device chooser. A robot that is just being freed for another tablet stays free. */
export function connectRobot(): void {
  if (!isReleasing) ble.connect();
}

export async function releaseRobot(): Promise<Disconnection> {
  isReleasing = true;
  try {
    return await ble.release();
  } finally {
    isReleasing = false;
  }
}
