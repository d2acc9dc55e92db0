import { createSparkles, showAchievement } from "./celebration";
import { showConfirm } from "./dialogs";
import { startEditor } from "./editor";
import { onClick } from "./elements";
import { setupLinkDialog, showBleModal } from "./link_dialog";
import { setupSendButtons } from "./program_load";
import { setupProjectFiles } from "./project_files";
import { setupRobotControls } from "./robot_controls";
import { endLinkWithPage } from "./robot_link";
import { state } from "./state";
import { startAutosave } from "./store_project";
import { answerBesideThumb } from "./taps";
import { showToast } from "./toasts";
import { setupVisibilityToggle } from "./visibility";
import { watchVisit } from "./visit";

setupRobotControls();
setupLinkDialog();
setupVisibilityToggle();
setupProjectFiles();
startAutosave();
watchVisit();
setupSendButtons();
endLinkWithPage();
answerBesideThumb();
onClick("backBtn", () => {
  if (history.length > 1) history.back();
});
document.addEventListener("DOMContentLoaded", startEditor);

/** For an app or a page around the editor: its state, and what no control of its own opens. */
const rovanelPage = { state, showToast, showConfirm, showBleModal, showAchievement, createSparkles };

declare global {
  interface Window {
    rovanelPage: typeof rovanelPage;
  }
}
window.rovanelPage = rovanelPage;
