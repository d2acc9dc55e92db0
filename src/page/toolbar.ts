import type { WorkspaceSvg } from "../core/view/workspace/workspace_svg";
import { showConfirm } from "./dialogs";
import { onClick } from "./elements";
import { state } from "./state";
import { showToast } from "./toasts";
import { updateZoomDisplay } from "./viewport";

const FIT_SCALE = 0.9;

export function setupToolbarButtons(): void {
  onEditorClick("undoBtn", (workspace) => workspace.undo(false));
  onEditorClick("redoBtn", (workspace) => workspace.undo(true));
  onEditorClick("zoomOutBtn", (workspace) => workspace.zoom(0, 0, -1));
  onEditorClick("zoomInBtn", (workspace) => workspace.zoom(0, 0, 1));
  onEditorClick("zoomFitBtn", (workspace) => {
    workspace.setScale(FIT_SCALE);
    workspace.scrollCenter();
  });
  onEditorClick("clearBtn", clearAfterQuestion);
}

function onEditorClick(id: string, action: (workspace: WorkspaceSvg) => void): void {
  onClick(id, () => {
    if (!state.workspace) return;
    action(state.workspace);
    updateZoomDisplay();
  });
}

async function clearAfterQuestion(workspace: WorkspaceSvg): Promise<void> {
  const confirmed = await showConfirm({
    title: "¿Limpiar todo?",
    text: "Se eliminaran todos los bloques del area de trabajo. Esta accion no se puede deshacer.",
    icon: "trash",
    iconClass: "danger",
    confirmText: "Si, limpiar",
    cancelText: "Cancelar",
    btnClass: "danger",
  });
  if (!confirmed) return;
  workspace.clear();
  showToast("success", "Limpiado", "Area de trabajo despejada", 2000);
}
