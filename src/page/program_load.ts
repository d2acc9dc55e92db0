import { now } from "../core/base/clock";
import type { Block } from "../core/model/block";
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
    const hasSpares = hasSpareRows();
    if (!program) {
      showToast("info", "Sin bloques", "Arrastra bloques primero");
      return;
    }
    await whileBusy(loadButton, "Cargando...", () => ble.sendLoad(program));
    if (hasSpares) {
      showToast("info", "Hay bloques sueltos", "El robot solo hace lo que sigue a la bandera.", 5000);
    }
  } catch (failure) {
    showToast("error", "Cargar", failureReason(failure, "No se pudo enviar"), 3000);
  }
}

/** The program as one line: the robot takes a line feed for the end, and would drop the rows after it. */
function generateRovascript(): string {
  if (!state.workspace) return "";
  const program = programText(state.workspace).split("\n").filter(Boolean).join(";");
  if (/NaN|Infinity/.test(program)) throw new Error("A un bloque le falta su número. Tócalo y escríbelo.");
  return program.replace(/[\d.]+e[+-]\d+/g, writeOut);
}

function programText(workspace: WorkspaceSvg): string {
  try {
    return Rovascript2.workspaceToCode(workspace, rowsToLoad(workspace));
  } catch (failure) {
    console.warn(failure);
    throw new Error("El robot no conoce uno de los bloques. Quítalo y carga otra vez.");
  }
}

/** Those with a flag, so that blocks put aside don't drive the robot. While no flag leads anything, all rows. */
function rowsToLoad(workspace: WorkspaceSvg): Block[] {
  const rows = workspace.getTopBlocks(true);
  const withFlag = rows.filter(({ type }) => type === "rovanel_start");
  return withFlag.some((flag) => flag.getNextBlock()) ? withFlag : rows;
}

function hasSpareRows(): boolean {
  const { workspace } = state;
  return !!workspace && rowsToLoad(workspace).length < workspace.getTopBlocks(false).length;
}

/** Very large and very small numbers have an exponent, which the robot can't read. */
function writeOut(number: string): string {
  // English, whatever the tablet speaks: the robot knows no decimal comma.
  return Number(number).toLocaleString("en", { maximumSignificantDigits: 17, useGrouping: false });
}
