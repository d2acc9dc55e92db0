import * as Xml from "../core/model/xml";
import type { WorkspaceSvg } from "../core/view/workspace/workspace_svg";
import { find, onClick } from "./elements";
import {
  finishEditing,
  replaceProject,
  setProjectName,
  trimmedProjectName,
  workspaceToXmlString,
} from "./project";
import { state } from "./state";
import { presentProgram, storeSavedProject } from "./store_project";
import { showToast } from "./toasts";

const LONGEST_FILE_NAME = 80;
const DOWNLOAD_MS = 100;
/** What may stand before the root of an XML file. */
const PROLOG = /^(\s|<\?.*?\?>|<!--.*?-->)+/s;

export function setupProjectFiles(): void {
  onClick("savefile", downloadXmlFile);
  onClick("savefileMobile", downloadXmlFile);
  const input = find<HTMLInputElement>("openfileInput");
  if (!input) return;
  onClick("openfile", () => input.click());
  input.addEventListener("change", () => {
    const file = input.files?.[0];
    if (file && state.workspace) openFile(file, state.workspace);
    // So that choosing the same file again is a change again.
    input.value = "";
  });
}

function downloadXmlFile(): void {
  // An early tap would store an empty project over the one that is about to be restored.
  if (!state.workspace) return;
  try {
    finishEditing(state.workspace);
    const name = trimmedProjectName();
    const text = workspaceToXmlString();
    const hostInput = find<HTMLInputElement>("code_xml");
    if (hostInput && presentProgram() !== state.sitePart) {
      hostInput.value = text;
      state.sitePart = "";
    }
    storeSavedProject({ text, name });
    offerDownload(text, `${sanitizeFileName(name)}.xml`);
    showToast("success", "Guardado", "XML descargado", 2000);
  } catch (failure) {
    console.warn(failure);
    showToast("error", "Error", "No se pudo guardar", 3000);
  }
}

function sanitizeFileName(name: string): string {
  return (name || "proyecto").replace(/[\\/:*?"<>|]+/g, "_").slice(0, LONGEST_FILE_NAME);
}

function offerDownload(text: string, fileName: string): void {
  const link = document.createElement("a");
  link.href = URL.createObjectURL(new Blob([text], { type: "application/xml" }));
  link.download = fileName;
  document.body.append(link);
  link.click();
  setTimeout(() => {
    URL.revokeObjectURL(link.href);
    link.remove();
  }, DOWNLOAD_MS);
}

async function openFile(file: File, workspace: WorkspaceSvg): Promise<void> {
  let text: string;
  try {
    text = await file.text();
  } catch {
    showToast("error", "Error", "No se pudo leer el archivo", 3000);
    return;
  }
  try {
    replaceProject(workspace, readProject(text));
    setProjectName(file.name.replace(/\.xml$/i, ""));
    showToast("success", "Abierto", "Proyecto cargado", 2000);
  } catch {
    showToast("error", "Error", "XML no valido", 3000);
  }
}

/** Other programs write a comment before the project, and files of their own that begin as ours do. */
function readProject(text: string): Element {
  const xml = Xml.textToDom(text.replace(PROLOG, ""));
  const isReadable = [...xml.children].some(({ nodeName }) => /^(variables|comment|block)$/i.test(nodeName));
  if (!isReadable && xml.innerHTML.trim()) throw new Error("Nothing in the file belongs to a project.");
  return xml;
}
