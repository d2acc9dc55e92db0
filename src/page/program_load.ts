import { now } from "../core/base/clock";
import type { WorkspaceSvg } from "../core/view/workspace/workspace_svg";
import { Rovascript2 } from "../generators/rovascript2";
import { failureReason } from "../robot/ble_backend";
import { need, whileBusy } from "./elements";
import { finishEditing } from "./project";
import { ble, state } from "./state";
import { showToast } from "./toasts";

const SEND_COOLDOWN_MS = 500;

const pingButton = need<HTMLButtonElement>("#pingBtn");
const loadButton = need<HTMLButtonElement>("#loadBtn");

let lastSendAt = Number.NEGATIVE_INFINITY;

export function setupSendButtons(): void {
  pingButton.addEventListener("click", ping);
  loadButton.addEventListener("click", load);
}

/** Whether enough time has passed since the last click that counted; then this one counts. */
function canSend(): boolean {
  const time = now();
  if (time - lastSendAt < SEND_COOLDOWN_MS) return false;
  lastSendAt = time;
  return true;
}

function hasRobot(): boolean {
  if (!ble.connected) showToast("warning", "Sin robot", "Conecta primero", 2500);
  return ble.connected;
}

async function ping(): Promise<void> {
  if (!canSend() || !hasRobot()) return;
  try {
    const answerTime = await whileBusy(pingButton, "Ping...", () => ble.pingAwait(2000));
    if (answerTime === null) showToast("warning", "Sin respuesta", "Sin PONG en 2s", 2500);
  } catch (failure) {
    showToast("error", "Ping", failureReason(failure, "No se pudo enviar"), 3000);
  }
}

async function load(): Promise<void> {
  if (!canSend() || !hasRobot()) return;
  try {
    // The block in the hand and the number that is being typed belong to the program.
    if (state.workspace) finishEditing(state.workspace);
    const program = generateRovascript();
    if (!program) showToast("info", "Sin bloques", "Arrastra bloques primero");
    else await whileBusy(loadButton, "Cargando...", () => ble.sendLoad(program));
  } catch (failure) {
    showToast("error", "Cargar", failureReason(failure, "No se pudo enviar"), 3000);
  }
}

/** The program as one line: the robot takes a line feed for the end, and would drop the stacks after it. */
function generateRovascript(): string {
  if (!state.workspace) return "";
  const program = programText(state.workspace).split("\n").filter(Boolean).join(";");
  if (/NaN|Infinity/.test(program)) throw new Error("A un bloque le falta su número. Tócalo y escríbelo.");
  return program;
}

function programText(workspace: WorkspaceSvg): string {
  try {
    return Rovascript2.workspaceToCode(workspace);
  } catch (failure) {
    console.warn(failure);
    throw new Error("El robot no conoce uno de los bloques. Quítalo y carga otra vez.");
  }
}
