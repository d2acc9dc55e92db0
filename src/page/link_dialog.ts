import { find, need } from "./elements";
import { connectRobot, releaseRobot } from "./robot_link";
import { ble } from "./state";

const dialog = need("#bleModal");
const connectButton = need("#bleConnectBtn");
const cancelButton = need("#bleCancelBtn");
const disconnectButton = need("#bleDisconnectBtn");

export function setupLinkDialog(): void {
  connectButton.addEventListener("click", () => {
    hideBleModal();
    connectRobot();
  });
  cancelButton.addEventListener("click", hideBleModal);
  disconnectButton.addEventListener("click", () => {
    releaseRobot();
    hideBleModal();
  });
  dialog.addEventListener("click", ({ target }) => {
    if (target === dialog) hideBleModal();
  });
}

export function showBleModal(): void {
  showParts(ble.connected);
  connectButton.hidden = ble.connected;
  dialog.classList.add("show");
}

export function hideBleModal(): void {
  dialog.classList.remove("show");
}

/** Keeps the dialog true to the link, also while it is closed. */
export function showLinkInDialog(connected: boolean, name: string): void {
  const nameElement = find("bleDeviceName");
  if (connected && nameElement) nameElement.textContent = name;
  showParts(connected);
}

function showParts(connected: boolean): void {
  find("bleConnectedInfo")?.classList.toggle("show", connected);
  const scanSection = find("bleScanSection");
  if (scanSection) scanSection.hidden = connected;
}
