import { showConfirm } from "./dialogs";
import { find, type IconName, icon, need, whileBusy } from "./elements";
import { showLinkInDialog } from "./link_dialog";
import { connectRobot, releaseRobot } from "./robot_link";
import { ble } from "./state";
import { showToast } from "./toasts";

const mainButton = find("floatingLoadBtn");
const releaseButton = find<HTMLButtonElement>("floatingReleaseBtn");
const bluetoothButton = need(".connection-btn.bluetooth");
const loadButton = need<HTMLButtonElement>("#loadBtn");
const statusLine = need(".robot-status");

const DROP = [{}, { transform: "translateY(5px) scale(1.2)" }, {}];

export function setupRobotControls(): void {
  ble.onConnectionChange = onConnectionChange;
  ble.onError = onError;
  ble.onEvent = onEvent;
  setupMainButton();
  setupReleaseButton();
  setupBluetoothButton();
}

/** The controls that depend on the link, as it reports its changes. */
function onConnectionChange(connected: boolean, name: string, connecting: boolean): void {
  if (connecting) showStatus("connecting", "spinner", "Reconectando...");
  else if (connected) showStatus("", "circle", `Conectado: ${name}`);
  else showStatus("disconnected", "circle", "Desconectado");
  const isUp = connected && !connecting;
  bluetoothButton.classList.toggle("connected", isUp);
  releaseButton?.classList.toggle("show", isUp);
  if (!connecting) showLinkInDialog(connected, name);
  updateFloatingLoadBtn(connected, connecting);
}

function showStatus(look: string, picture: IconName, text: string): void {
  statusLine.className = `robot-status ${look}`.trim();
  statusLine.replaceChildren(icon(picture), text);
}

function updateFloatingLoadBtn(connected: boolean, connecting: boolean): void {
  mainButton?.classList.toggle("connect", connecting || !connected);
  if (connecting) mainButton?.replaceChildren(icon("spinner"), "Conectando...");
  else if (connected) mainButton?.replaceChildren(icon("download"), "Cargar al robot");
  else mainButton?.replaceChildren(icon("bluetooth"), "Conectar");
}

function onError(message: string): void {
  showToast("error", "Error BLE", message, 4000);
}

function onEvent(line: string): void {
  if (line.startsWith("ERR")) showToast("error", "Robot", line, 4000);
}

/** Connects first; from then on it loads the program. */
function setupMainButton(): void {
  mainButton?.addEventListener("click", () => {
    if (!ble.connected) {
      connectRobot();
      return;
    }
    loadButton.click();
    const arrow = mainButton.querySelector(".icon");
    if (arrow && loadButton.disabled) dropWhileLoading(arrow);
  });
}

/** Hidden as it is, the load button can't show that the program is on its way. */
function dropWhileLoading(arrow: Element): void {
  const drops = arrow.animate(DROP, { duration: 350, iterations: 2 });
  drops.onfinish = () => {
    if (loadButton.disabled) drops.play();
  };
}

function setupReleaseButton(): void {
  releaseButton?.addEventListener("click", async () => {
    if (!ble.connected) return;
    const isFree = await whileBusy(releaseButton, "", releaseRobot);
    if (isFree) showToast("success", "Robot liberado", "Listo para otro tablet", 2500);
    else showToast("warning", "Liberado (con aviso)", "Desconectado igual. Apaga y enciende el robot.", 3000);
  });
}

function setupBluetoothButton(): void {
  bluetoothButton.addEventListener("click", async () => {
    if (!ble.connected) {
      connectRobot();
      return;
    }
    const confirmed = await showConfirm({
      title: "Dispositivo Conectado",
      text: `Conectado a ${ble.deviceName}`,
      icon: "bluetooth",
      iconClass: "info",
      confirmText: "Desconectar",
      cancelText: "Cerrar",
      btnClass: "danger",
    });
    if (confirmed) releaseRobot();
  });
}
