import {
  PROCEDURE_CATEGORY_NAME,
  PROCEDURES_CALL_BLOCK_TYPE,
  PROCEDURES_DEFINITION_BLOCK_TYPE,
  PROCEDURES_PROTOTYPE_BLOCK_TYPE,
} from "../base/constants";
import { message } from "../base/msg";
import { nextName } from "../base/names";
import { onceForAll } from "../base/once_for_all";
import { type MutationCallback, Tessary } from "../base/tessary";
import { createXmlElement } from "../base/xml_text";
import type { Field } from "../fields/field";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";
import type { MenuOption } from "../widgets/context_menu";
import type { Block } from "./block";
import { compareStrings } from "./blocks_utils";
import * as Events from "./events";
import type { Workspace } from "./workspace";
import { domToBlock } from "./xml";

// A procedure is a definition block that holds its signature block, and the call blocks. They share the procedure's
// code text, and each carries the signature, or its part of it, in its mutation.

export const NAME_TYPE = PROCEDURE_CATEGORY_NAME;

const PALETTE_GAP = 16;

/** Name, parameter names, and whether it returns a value. */
type ProcedureTuple = [string, string[], boolean];

/** What a host's own procedure blocks may bring along. */
interface ProcedureBlock extends Block {
  getProcedureDef?(): ProcedureTuple | null;
  renameProcedure?(oldName: string, newName: string): void;
}

function blocksOf(workspace: Workspace): ProcedureBlock[] {
  return workspace.getAllBlocks(false);
}

/** All procedures without a return value, then all with one. */
export function allProcedures(workspace: Workspace): [ProcedureTuple[], ProcedureTuple[]] {
  const procedures = blocksOf(workspace)
    .map((block) => block.getProcedureDef?.())
    .filter((tuple) => !!tuple)
    .sort(procTupleComparator_);
  return [procedures.filter(([, , returns]) => !returns), procedures.filter(([, , returns]) => returns)];
}

export function allProcedureMutations(workspace: Workspace): Element[] {
  return workspace
    .getAllBlocks(false)
    .filter((block) => block.type === PROCEDURES_PROTOTYPE_BLOCK_TYPE)
    .map((block) => block.mutationToDom?.(true))
    .filter((mutation) => !!mutation);
}

export function sortProcedureMutations_(mutations: readonly Element[]): Element[] {
  const codeOf = (mutation: Element) => mutation.getAttribute("proccode") ?? "";
  return [...mutations].sort((a, b) => compareStrings(codeOf(a), codeOf(b)));
}

export function procTupleComparator_([first]: ProcedureTuple, [second]: ProcedureTuple): number {
  return compareStrings(first, second);
}

/** The name, or its next free successor: do, do2, do3. */
export function findLegalName(name: string, block: Block): string {
  let legal = name;
  // A palette may show several procedures of one name.
  while (!block.isInFlyout && block.workspace && isNameUsed(legal, block.workspace, block)) {
    legal = nextName(legal);
  }
  return legal;
}

export function isLegalName_(name: string, workspace: Workspace, except?: Block): boolean {
  return !isNameUsed(name, workspace, except);
}

export function isNameUsed(name: string, workspace: Workspace, except?: Block): boolean {
  return blocksOf(workspace).some((block) => {
    const [used] = (block !== except && block.getProcedureDef?.()) || [];
    return used?.toLowerCase() === name.toLowerCase();
  });
}

/** Validator of a field that holds a procedure's name. */
export function rename(this: Field, name: string): string {
  const trimmed = name.trim();
  const block = this.sourceBlock_;
  if (!block?.workspace) return trimmed;
  const legal = findLegalName(trimmed, block);
  const oldName = this.getText();
  if (oldName !== trimmed && oldName !== legal) {
    for (const caller of blocksOf(block.workspace)) caller.renameProcedure?.(oldName, legal);
  }
  return legal;
}

/** The markup of the procedures palette: a button that makes one, and a call block for each. */
export function flyoutCategory(workspace: WorkspaceSvg): Element[] {
  const list: Element[] = [];
  followProcedures(workspace);
  addCreateButton_(workspace, list);
  for (const mutation of sortProcedureMutations_(allProcedureMutations(workspace))) {
    const attributes = { type: PROCEDURES_CALL_BLOCK_TYPE, gap: PALETTE_GAP };
    list.push(createXmlElement("block", attributes, mutation));
  }
  return list;
}

/** The workspaces whose palettes list procedures. */
const followed = new WeakSet<Workspace>();

/** Lets the palette show each change of them, an undone one too. */
function followProcedures(workspace: Workspace): void {
  if (followed.has(workspace)) return;
  followed.add(workspace);
  const refresh = onceForAll(() => workspace.refreshToolboxSelection_());
  workspace.addChangeListener((event) => {
    if (changesProcedures(event, workspace)) refresh();
  });
}

function changesProcedures(event: Events.Abstract, workspace: Workspace): boolean {
  if (event instanceof Events.BlockChange) {
    const block = event.element === "mutation" && workspace.getBlockById(event.blockId ?? "");
    return !!block && block.type === PROCEDURES_PROTOTYPE_BLOCK_TYPE;
  }
  const isAboutTree = event instanceof Events.BlockCreate || event instanceof Events.BlockDelete;
  return isAboutTree && event.blockType === PROCEDURES_DEFINITION_BLOCK_TYPE;
}

export function addCreateButton_(workspace: WorkspaceSvg, list: Element[]): void {
  const callbackKey = "CREATE_PROCEDURE";
  // All editors of a page share the callback.
  workspace.registerButtonCallback(callbackKey, (button) =>
    createProcedureDefCallback_(button.getTargetWorkspace()),
  );
  list.push(createXmlElement("button", { text: message("NEW_PROCEDURE"), callbackKey }));
}

/** Without recursive calls, those in the definition's own stack are left out. */
export function getCallers(
  procCode: string,
  workspace: Workspace,
  definitionRoot: Block,
  allowRecursive: boolean,
): Block[] {
  return workspace
    .getTopBlocks(false)
    .filter((top) => allowRecursive || top.id !== definitionRoot.id)
    .flatMap((top) => top.getDescendants(false))
    .filter(
      (block) =>
        block.type === PROCEDURES_CALL_BLOCK_TYPE && !!procCode && block.getProcCode?.() === procCode,
    );
}

export function getDefineBlock(procCode: string, workspace: Workspace): Block | null {
  return getDefineBlocks(procCode, workspace)[0] ?? null;
}

/** Nothing keeps people from making two procedures of one name. The calls belong to the first. */
function getDefineBlocks(procCode: string, workspace: Workspace): Block[] {
  const defines = (block: Block) =>
    block.type === PROCEDURES_DEFINITION_BLOCK_TYPE && signatureIn(block)?.getProcCode?.() === procCode;
  return workspace.getTopBlocks(false).filter(defines);
}

export function getPrototypeBlock(procCode: string, workspace: Workspace): Block | null {
  const definition = getDefineBlock(procCode, workspace);
  return definition && signatureIn(definition);
}

function signatureIn(definition: Block): Block | null {
  return definition.getInput("custom_block")?.connection?.targetBlock() ?? null;
}

/** Gives a procedure another signature everywhere. */
export function mutateCallersAndPrototype(procCode: string, workspace: Workspace, mutation: Element): void {
  const definition = getDefineBlock(procCode, workspace);
  const signature = getPrototypeBlock(procCode, workspace);
  if (!definition?.workspace || !signature) {
    Tessary.alert("No define block on workspace");
    return;
  }
  // The signature block last: by its code text the callers are found.
  const blocks = [...getCallers(procCode, definition.workspace, definition, true), signature];
  changeMutations(blocks, mutation);
}

function changeMutations(blocks: readonly Block[], mutation: Element): void {
  // Without any text, the calls of a procedure would never be found again.
  if (!mutation.getAttribute("proccode")?.trim()) return;
  Events.inNewGroup(() => {
    for (const block of blocks) Events.recordMutation(block, () => block.domToMutation?.(mutation));
  });
}

export function newProcedureMutation(): Element {
  return createXmlElement("mutation", {
    proccode: message("PROCEDURE_DEFAULT_NAME"),
    argumentids: "[]",
    argumentnames: "[]",
    argumentdefaults: "[]",
    warp: false,
  });
}

export function createProcedureDefCallback_(workspace: Workspace): void {
  Tessary.Procedures.externalProcedureDefCallback(
    newProcedureMutation(),
    createProcedureCallbackFactory_(workspace),
  );
}

export function createProcedureCallbackFactory_(workspace: Workspace): MutationCallback {
  return (mutation) => {
    if (!mutation) return;
    const definition = Events.withoutEvents(() => domToBlock(definitionElement(mutation), workspace));
    // Nobody could find its calls. A description that can't be read leaves no text either.
    if (!signatureIn(definition)?.getProcCode?.().trim()) {
      Events.withoutEvents(() => definition.dispose());
      return;
    }
    Events.inNewGroup(() => {
      Events.fire(new Events.BlockCreate(definition));
      workspace.placeInCorner_(definition);
    });
  };
}

function definitionElement(mutation: Element): Element {
  const copy = mutation.cloneNode(true) as Element;
  const signature = createXmlElement("shadow", { type: PROCEDURES_PROTOTYPE_BLOCK_TYPE }, copy);
  const statement = createXmlElement("statement", { name: "custom_block" }, signature);
  return createXmlElement("block", { type: PROCEDURES_DEFINITION_BLOCK_TYPE }, statement);
}

/** Opens the procedure editor for a definition, a signature or a call. */
export function editProcedureCallback_(block: Block): void {
  const signature = signatureToEdit(block);
  const mutation = signature?.mutationToDom?.();
  if (signature && mutation) {
    Tessary.Procedures.externalProcedureDefCallback(mutation, editProcedureCallbackFactory_(signature));
  }
}

function signatureToEdit(block: Block): Block | null {
  if (block.type === PROCEDURES_DEFINITION_BLOCK_TYPE) return signatureOfDefinition(block);
  if (block.type !== PROCEDURES_CALL_BLOCK_TYPE) return block;
  const { workspace } = block;
  const home = workspace?.isFlyout ? workspace.targetWorkspace : workspace;
  const signature = home && getPrototypeBlock(block.getProcCode?.() ?? "", home);
  if (!signature) Tessary.alert("No define block on workspace");
  return signature;
}

function signatureOfDefinition(definition: Block): Block | null {
  const input = definition.getInput("custom_block");
  const signature = input?.connection?.targetBlock();
  if (!input) Tessary.alert("Bad input");
  else if (!input.connection) Tessary.alert("Bad connection");
  else if (signature?.type !== PROCEDURES_PROTOTYPE_BLOCK_TYPE) Tessary.alert("Bad inner block");
  else return signature;
  return null;
}

export function editProcedureCallbackFactory_(signature: Block): MutationCallback {
  return (mutation) => {
    if (!mutation || !signature.workspace) return;
    // Read now: the signature may have changed while the editor was open.
    const procCode = signature.getProcCode?.() ?? "";
    const first = getPrototypeBlock(procCode, signature.workspace);
    if (!first || first === signature) mutateCallersAndPrototype(procCode, signature.workspace, mutation);
    else changeMutations([signature], mutation);
  };
}

export function makeEditOption(block: Block): MenuOption {
  return { enabled: true, text: message("EDIT_PROCEDURE"), callback: () => editProcedureCallback_(block) };
}

export function showProcedureDefCallback_(block: Block): void {
  const procCode = block.getProcCode?.();
  Tessary.alert(`Showing the procedure definition is not available (procCode was "${procCode}")`);
}

export function makeShowDefinitionOption(block: Block): MenuOption {
  const text = message("SHOW_PROCEDURE_DEFINITION");
  return { enabled: true, text, callback: () => showProcedureDefCallback_(block) };
}

/** False, and nothing happens, while the procedure is still called. */
export function deleteProcedureDefCallback(procCode: string, definitionRoot: Block): boolean {
  const { workspace } = definitionRoot;
  if (!workspace || isNeeded(procCode, definitionRoot, workspace)) return false;
  Events.inNewGroup(() => definitionRoot.dispose(false));
  workspace.refreshToolboxSelection_();
  return true;
}

/** Whether calls in other stacks would be left without a definition. */
function isNeeded(procCode: string, definitionRoot: Block, workspace: Workspace): boolean {
  const isOnlyOne = getDefineBlocks(procCode, workspace).length < 2;
  return isOnlyOne && getCallers(procCode, workspace, definitionRoot, false).length > 0;
}

/** Whether the block is a definition that has to stay. */
export function isStillCalled(block: Block): boolean {
  const { workspace } = block;
  const procCode = isProcedureDefinition(block) ? signatureIn(block)?.getProcCode?.() : null;
  return !!workspace && !!procCode && isNeeded(procCode, block, workspace);
}

/** A definition hat that has lost its signature is a block like any other. */
export function isProcedureDefinition(block: Block): boolean {
  return block.type === PROCEDURES_DEFINITION_BLOCK_TYPE && !!signatureIn(block);
}

/** What people do to delete a definition ends here. Says so while the procedure is still called; returns whether it went. */
export function deleteDefinition(definition: Block): boolean {
  const isDeleted = deleteProcedureDefCallback(signatureIn(definition)?.getProcCode?.() ?? "", definition);
  if (!isDeleted) Tessary.alert(message("PROCEDURE_USED"));
  return isDeleted;
}
