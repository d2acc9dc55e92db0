import { find } from "./elements";
import { ble } from "./state";

let isReleasing = false;

/** Browsers end a page's link with the page. An app keeps it, and the robot would stay out of reach for every tablet. */
export function endLinkWithPage(): void {
  addEventListener("pagehide", () => ble.disconnect());
}

/**
 * Opens the device chooser, also in place of a connection that takes too long. A robot that is just being freed for
 * another tablet stays free.
 */
export function connectRobot(): void {
  if (!isReleasing) ble.connect();
}

/** False when the robot may still be linked. */
export async function releaseRobot(): Promise<boolean> {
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
