import {
  BROADCAST_MESSAGE_VARIABLE_TYPE,
  LIST_VARIABLE_TYPE,
  VARIABLE_CATEGORY_NAME,
} from "../base/constants";
import { fillMessage, message } from "../base/msg";
import { Tessary } from "../base/tessary";
import { createXmlElement, serializeXml } from "../base/xml_text";
import { Block } from "./block";
import * as Events from "./events";
import type { VariableModel } from "./variable_model";
import { Workspace } from "./workspace";

export const NAME_TYPE = VARIABLE_CATEGORY_NAME;
/** How the name of every cloud variable begins. */
export const CLOUD_PREFIX = "\u2601 ";

type IdCallback = (id: string | null) => void;

/** The names of the variables that blocks refer to, one for all its spellings in upper and lower case. */
export function allUsedVariables(root: Block | Workspace): string[] {
  const names = new Map<string, string>();
  for (const block of blocksOf(root)) {
    for (const variable of block.getVarModels()) {
      const key = variable.name.toLowerCase();
      if (variable.getId() && key !== noVariableText().toLowerCase()) names.set(key, variable.name);
    }
  }
  return [...names.values()];
}

function blocksOf(root: Block | Workspace): Block[] {
  if (root instanceof Block) return root.getDescendants(false);
  if (root instanceof Workspace) return root.getAllBlocks(false);
  throw new Error(`Not Block or Workspace: ${root}`);
}

export function allVariables(root: Workspace | Block): VariableModel[] {
  if (root instanceof Workspace) return root.getAllVariables();
  console.warn(
    "Deprecated call to Tessary.Variables.allVariables with a block instead of a workspace.  You may want Tessary.Variables.allUsedVariables",
  );
  return [];
}

/** Names that program text declares and no user sees. */
export function allDeveloperVariables(workspace: Workspace): string[] {
  return [...new Set(workspace.getAllBlocks(false).flatMap((block) => block.getDeveloperVars?.() ?? []))];
}

export function noVariableText(): string {
  return "No variable selected";
}

// Without "l", which looks like a 1.
const NAME_LETTERS = "ijkmnopqrstuvwxyzabcdefgh";

/** i, j, k ... h, i2, j2 ...: the first that no variable of any type has. */
export function generateUniqueName(workspace: Workspace): string {
  const taken = new Set(workspace.getAllVariables().map(({ name }) => name.toLowerCase()));
  for (let suffix = 1; ; suffix++) {
    for (const letter of NAME_LETTERS) {
      const name = suffix === 1 ? letter : `${letter}${suffix}`;
      if (!taken.has(name)) return name;
    }
  }
}

/**
 * Makes a variable that so far only the palette's blocks name a real one of the main workspace.
 * @param checkReal A real variable of that name and type takes its place.
 * @param id The one that it had before it was undone.
 */
export function realizePotentialVar(
  name: string,
  type: string,
  paletteWorkspace: Workspace,
  checkReal: boolean,
  id?: string | null,
): VariableModel | null {
  const potentialMap = paletteWorkspace.getPotentialVariableMap();
  const target = targetOf(paletteWorkspace);
  if (!potentialMap || !target) {
    console.warn(
      "Called Tessary.Variables.realizePotentialVar with incorrect workspace. The provided workspace does not have a potential variable map.",
    );
    return null;
  }
  const real = checkReal ? getVariable(target, null, name, type) : null;
  const potential = potentialMap.getVariable(name, type);
  if (!potential) return null;
  potentialMap.deleteVariable(potential);
  const freeId = id && !target.getVariableById(id) ? id : potential.getId();
  const variable = real ?? target.createVariable(name, type, freeId);
  Events.withoutEvents(() => {
    for (const block of paletteWorkspace.getAllBlocks()) {
      block.renameVarById(potential.getId(), variable.getId());
    }
  });
  return variable;
}

/** The workspace that a palette's blocks go to. */
function targetOf(workspace: Workspace): Workspace | null {
  return workspace.isFlyout ? workspace.targetWorkspace : null;
}

/** Asks for the name of a new variable and makes it. The callback receives its id, or null when there is none. */
export function createVariable(workspace: Workspace, callback?: IdCallback | null, type = ""): void {
  const [question, title] = newVariableTexts(type);
  Tessary.prompt(
    message(question),
    "",
    (text, furtherNames = [], { scope, isCloud = false } = {}) => {
      const isLocal = scope === "local";
      const name = nameValidator_(type, text, workspace, isLocal ? [] : furtherNames, isCloud, callback);
      if (!name) {
        callback?.(null);
        return;
      }
      // A list or message that the palette already names becomes real; a plain variable is always new.
      const potential = type && workspace.getPotentialVariableMap();
      // With what the callback does: a host's dialog may answer long after the menu has ended its own undo step.
      Events.inGroup(() => {
        const variable =
          (potential && realizePotentialVar(name, type, workspace, false)) ||
          workspace.createVariable(name, type, null, isLocal, isCloud);
        tickInPalette(workspace, variable);
        callback?.(variable.getId());
      });
    },
    message(title),
    type,
  );
}

function newVariableTexts(type: string): [question: string, title: string] {
  switch (type) {
    case BROADCAST_MESSAGE_VARIABLE_TYPE:
      return ["NEW_BROADCAST_MESSAGE_TITLE", "BROADCAST_MODAL_TITLE"];
    case LIST_VARIABLE_TYPE:
      return ["NEW_LIST_TITLE", "LIST_MODAL_TITLE"];
    default:
      return ["NEW_VARIABLE_TITLE", "VARIABLE_MODAL_TITLE"];
  }
}

/** A palette with check-boxes shows the new variable as watched. Its block there has the variable's id. */
function tickInPalette(workspace: Workspace, variable: VariableModel): void {
  if (!workspace.isFlyout) workspace.getFlyout()?.setCheckboxState(variable.getId(), true);
}

/**
 * The name to use, or null when there is none or it is taken, which the user is told. For a message that already
 * exists, the callback receives its id instead.
 */
export function nameValidator_(
  type: string,
  text: string | null,
  workspace: Workspace,
  furtherNames: readonly string[],
  isCloud: boolean,
  callback?: IdCallback | null,
): string | null {
  if (type === BROADCAST_MESSAGE_VARIABLE_TYPE) {
    return validateBroadcastMessageName_(text, workspace, callback);
  }
  const isList = type === LIST_VARIABLE_TYPE;
  const alreadyExists = message(isList ? "LIST_ALREADY_EXISTS" : "VARIABLE_ALREADY_EXISTS");
  return validateScalarVarOrListName_(text, workspace, furtherNames, isCloud && !isList, type, alreadyExists);
}

export function validateBroadcastMessageName_(
  name: string | null,
  workspace: Workspace,
  callback?: IdCallback | null,
): string | null {
  if (!name) return null;
  const existing = workspace.getVariable(name, BROADCAST_MESSAGE_VARIABLE_TYPE);
  if (!existing) return name;
  callback?.(existing.getId());
  return null;
}

export function validateScalarVarOrListName_(
  text: string | null,
  workspace: Workspace,
  furtherNames: readonly string[],
  isCloud: boolean,
  type: string,
  alreadyExists: string,
): string | null {
  const trimmed = trimName_(text);
  if (!trimmed) return null;
  const name = isCloud ? CLOUD_PREFIX + trimmed : trimmed;
  if (!workspace.getVariable(name, type) && !furtherNames.includes(name)) return name;
  Tessary.alert(fillMessage(alreadyExists, name));
  return null;
}

/** Asks for another name and applies it. The callback receives the name as entered, or null. */
export function renameVariable(
  workspace: Workspace,
  variable: VariableModel,
  callback?: ((name: string | null) => void) | null,
): void {
  const { name: oldName, type, isCloud, isLocal } = variable;
  if (type === BROADCAST_MESSAGE_VARIABLE_TYPE) {
    console.warn(
      `Unexpected attempt to rename a broadcast message with id: ${variable.getId()} and name: ${oldName}`,
    );
    return;
  }
  const withoutPrefix = (text: string) =>
    isCloud && text.startsWith(CLOUD_PREFIX) ? text.slice(CLOUD_PREFIX.length) : text;
  const [question, title] =
    type === LIST_VARIABLE_TYPE
      ? ["RENAME_LIST_TITLE", "RENAME_LIST_MODAL_TITLE"]
      : ["RENAME_VARIABLE_TITLE", "RENAME_VARIABLE_MODAL_TITLE"];
  Tessary.prompt(
    fillMessage(message(question), oldName),
    withoutPrefix(oldName),
    (text, furtherNames = []) => {
      const entered = text && withoutPrefix(text);
      const name = nameValidator_(type, entered, workspace, isLocal ? [] : furtherNames, isCloud);
      if (name) workspace.renameVariableById(variable.getId(), name);
      callback?.(name ? entered : null);
    },
    message(title),
    type,
  );
}

export function trimName_(text: string | null): string | null {
  return text ? text.trim() : text;
}

/** A palette's markup for a field that shows this variable. */
export function generateVariableFieldXml_(variable: VariableModel, fieldName = "VARIABLE"): string {
  const attributes = { name: fieldName, id: variable.getId(), variabletype: variable.type || "''" };
  return serializeXml(createXmlElement("field", attributes, variable.name));
}

export function getOrCreateVariablePackage(
  workspace: Workspace,
  id: string | null,
  name?: string,
  type?: string,
): VariableModel {
  return getVariable(workspace, id, name, type) ?? createVariable_(workspace, id, name, type);
}

/** Looks among the real variables, then among the palette's potential ones; by id when there is one. */
export function getVariable(
  workspace: Workspace,
  id: string | null,
  name?: string,
  type?: string | null,
): VariableModel | null {
  const potentialMap = workspace.getPotentialVariableMap();
  if (id) return workspace.getVariableById(id) ?? potentialMap?.getVariableById(id) ?? null;
  if (!name) return null;
  if (type === undefined || type === null) {
    throw new Error("Tried to look up a variable by name without a type");
  }
  return workspace.getVariable(name, type) ?? potentialMap?.getVariable(name, type) ?? null;
}

/** The variable that a field is to show. */
export function needVariable(workspace: Workspace, id: string): VariableModel {
  const variable = getVariable(workspace, id);
  if (!variable) throw new Error(`Variable id doesn't point to a real variable!  ID was ${id}`);
  return variable;
}

export function createVariable_(
  workspace: Workspace,
  id: string | null,
  name?: string,
  type?: string,
): VariableModel {
  const uniqueName = name || generateUniqueName(targetOf(workspace) ?? workspace);
  return (workspace.getPotentialVariableMap() ?? workspace).createVariable(uniqueName, type, id);
}

export function getAddedVariables(workspace: Workspace, before: readonly VariableModel[]): VariableModel[] {
  const now = workspace.getAllVariables();
  if (now.length === before.length) return [];
  const known = new Set(before);
  return now.filter((variable) => !known.has(variable));
}
