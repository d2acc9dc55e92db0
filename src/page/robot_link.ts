import type { Disconnection } from "../robot/ble_backend";
import { find } from "./elements";
import { ble } from "./state";

let isReleasing = false;

/** Opens the device chooser. A robot that is just being freed for another tablet stays free. */
export function connectRobot(): void {
  if (!isReleasing) ble.connect();
}

export async function releaseRobot(): Promise<Disconnection> {
  const pressed = document.activeElement;
  showReleasing(true);
  try {
    return await ble.release();
  } finally {
    showReleasing(false);
    // The pressed button is hidden by now. Whoever has gone on to something else keeps the focus there.
    const { activeElement } = document;
    if (activeElement === pressed || activeElement === document.body) find("floatingLoadBtn")?.focus();
  }
}

function showReleasing(value: boolean): void {
  isReleasing = value;
  find("floatingLoadBtn")?.classList.toggle("busy", value);
}
