import type { Disconnection } from "../robot/ble_backend";
import { find } from "./elements";
import { ble } from "./state";

let isReleasing = false;

/** Opens the device chooser. A robot that is just being freed for another tablet stays free. */
export function connectRobot(): void {
  if (!isReleasing) ble.connect();
}

export async function releaseRobot(): Promise<Disconnection> {
  showReleasing(true);
  try {
    return await ble.release();
  } finally {
    showReleasing(false);
  }
}

function showReleasing(value: boolean): void {
  isReleasing = value;
  find("floatingLoadBtn")?.classList.toggle("busy", value);
}
