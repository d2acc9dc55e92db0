import { makers } from "../base/makers";
import { checkMessageReferences, replaceMessageReferences, runAfterPageLoad } from "../base/utils";
import type { Block } from "./block";

/** Finishes a block while it is built from its description. */
export type Extension = (this: Block) => void;

type Members = Record<string, unknown>;

const MUTATOR_MEMBERS = ["domToMutation", "mutationToDom", "compose", "decompose"] as const;

export const ALL_ = new Map<string, Extension>();

export function register(name: string, initFn: Extension): void {
  if (typeof name !== "string" || !name.trim()) throw new Error(`Error: Invalid extension name "${name}"`);
  if (ALL_.has(name)) throw new Error(`Error: Extension "${name}" is already registered.`);
  if (typeof initFn !== "function") throw new Error(`Error: Extension "${name}" must be a function`);
  ALL_.set(name, initFn);
}

/** An extension that gives a block further members. */
export function registerMixin(name: string, mixinObj: object & ThisType<Block>): void {
  if (!mixinObj || !["object", "function"].includes(typeof mixinObj)) {
    throw new Error(`Error: Mixin "${name}" must be a object`);
  }
  register(name, function () {
    this.mixin(mixinObj);
  });
}

/**
 * An extension that saves and restores a block's extra shape, and may let the user change it in a dialog.
 * @param blockList The types of the blocks in that dialog's palette.
 */
export function registerMutator(
  name: string,
  mixinObj: object & ThisType<Block>,
  helperFn?: Extension | null,
  blockList?: string[],
): void {
  const errorPrefix = `Error when registering mutator "${name}": `;
  const members = mixinObj as Members;
  checkHasFunction_(errorPrefix, members.domToMutation, "domToMutation");
  checkHasFunction_(errorPrefix, members.mutationToDom, "mutationToDom");
  const hasDialog = checkMutatorDialog_(mixinObj, errorPrefix);
  if (helperFn && typeof helperFn !== "function") throw new Error(`Extension "${name}" is not a function`);
  register(name, function () {
    // The dialog needs a drawn editor.
    if (hasDialog && this.workspace?.rendered) this.setMutator(makers.mutator(blockList ?? []));
    this.mixin(mixinObj);
    helperFn?.call(this);
  });
}

export function apply(name: string, block: Block, isMutator: boolean): void {
  const extension = ALL_.get(name);
  if (!extension) throw new Error(`Error: Extension "${name}" not found.`);
  if (isMutator) checkNoMutatorProperties_(name, block);
  const before = getMutatorProperties_(block);
  extension.call(block);
  if (isMutator) {
    checkBlockHasMutatorProperties_(`Error after applying mutator "${name}": `, block);
  } else if (!mutatorPropertiesMatch_(before, block)) {
    throw new Error(
      `Error when applying extension "${name}": mutation properties changed when applying a non-mutator extension.`,
    );
  }
}

export function checkHasFunction_(errorPrefix: string, value: unknown, propertyName: string): void {
  if (!value) throw new Error(`${errorPrefix}missing required property "${propertyName}"`);
  if (typeof value !== "function") {
    throw new Error(`${errorPrefix}" required property "${propertyName}" must be a function`);
  }
}

export function checkNoMutatorProperties_(mutationName: string, block: Block): void {
  if (!getMutatorProperties_(block).length) return;
  throw new Error(
    `Error: tried to apply mutation "${mutationName}" to a block that already has mutator functions.  Block id: ${block.id}`,
  );
}

/** Whether the object has the members of a mutator dialog; it needs both or neither. */
export function checkMutatorDialog_(object: object, errorPrefix: string): boolean {
  const { compose, decompose } = object as Members;
  if (compose === undefined && decompose === undefined) return false;
  if (compose === undefined || decompose === undefined) {
    throw new Error(`${errorPrefix}Must have both or neither of "compose" and "decompose"`);
  }
  if (typeof compose !== "function") throw new Error(`${errorPrefix}compose must be a function.`);
  if (typeof decompose !== "function") throw new Error(`${errorPrefix}decompose must be a function.`);
  return true;
}

export function checkBlockHasMutatorProperties_(errorPrefix: string, block: Block): void {
  for (const name of ["domToMutation", "mutationToDom"] as const) {
    if (typeof block[name] !== "function") {
      throw new Error(`${errorPrefix}Applying a mutator didn't add "${name}"`);
    }
  }
  checkMutatorDialog_(block, errorPrefix);
}

export function getMutatorProperties_(block: Block): unknown[] {
  const properties: unknown[] = [];
  for (const name of MUTATOR_MEMBERS) {
    if (block[name] !== undefined) properties.push(block[name]);
  }
  return properties;
}

export function mutatorPropertiesMatch_(oldProperties: readonly unknown[], block: Block): boolean {
  const properties = getMutatorProperties_(block);
  return (
    properties.length === oldProperties.length &&
    properties.every((member, index) => member === oldProperties[index])
  );
}

/** A tooltip for each value of a drop-down field. */
export function buildTooltipForDropdown(
  dropdownName: string,
  lookupTable: Record<string, string>,
): Extension {
  const checkedTypes = new Set<string>();
  checkReferencesLater(Object.values(lookupTable));
  return function () {
    if (this.type && !checkedTypes.has(this.type)) {
      checkDropdownOptionsInTable_(this, dropdownName, lookupTable);
      checkedTypes.add(this.type);
    }
    this.setTooltip(() => replaceMessageReferences(lookupTable[this.getFieldValue(dropdownName) ?? ""]));
  };
}

export function checkDropdownOptionsInTable_(
  block: Block,
  dropdownName: string,
  lookupTable: Record<string, string>,
): void {
  const dropdown = block.getField(dropdownName);
  if (!dropdown?.getOptions || dropdown.isOptionListDynamic?.()) return;
  for (const [, option] of dropdown.getOptions()) {
    const value = String(option);
    if ((lookupTable[value] ?? null) !== null) continue;
    console.warn(
      `No tooltip mapping for value ${value} of field ${dropdownName} of block type ${block.type}`,
    );
  }
}

/** A tooltip with a field's value in place of "%1". */
export function buildTooltipWithFieldValue(msgTemplate: string, fieldName: string): Extension {
  checkReferencesLater([msgTemplate]);
  return function () {
    this.setTooltip(() => {
      const value = this.getFieldValue(fieldName);
      // A function, since "$&" in the value is special to `replace`.
      return value === null ? null : replaceMessageReferences(msgTemplate).replace("%1", () => value);
    });
  };
}

/** Once the page has its messages. */
function checkReferencesLater(texts: readonly string[]): void {
  if (typeof document !== "object") return;
  runAfterPageLoad(() => {
    for (const text of texts) checkMessageReferences(text);
  });
}

/** A block in a line of inputs shows the tooltip of the block around it. */
export function extensionParentTooltip_(this: Block): void {
  this.tooltipWhenNotConnected_ = this.tooltip;
  this.setTooltip(() => {
    const parent = this.getParent();
    return (parent?.getInputsInline() && parent.tooltip) || this.tooltipWhenNotConnected_;
  });
}

register("parent_tooltip_when_inline", extensionParentTooltip_);
