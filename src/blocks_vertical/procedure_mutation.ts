// The description of a procedure, as project files, the palette and the procedure editor hand it from block to block.
import { createXmlElement } from "../core/base/xml_text";
import type { ProcedureBlock } from "./procedure_block";
import { splitProcCode } from "./procedure_code";

export function getProcCode(this: ProcedureBlock): string {
  return this.procCode_;
}

export function callerMutationToDom(this: ProcedureBlock): Element {
  return createXmlElement("mutation", {
    proccode: this.procCode_,
    argumentids: JSON.stringify(this.argumentIds_),
    warp: this.warp_,
  });
}

/** @param generateShadows Calls made from this get default values. */
export function definitionMutationToDom(this: ProcedureBlock, generateShadows = false): Element {
  return createXmlElement("mutation", {
    ...(generateShadows && { generateshadows: true }),
    proccode: this.procCode_,
    argumentids: JSON.stringify(this.argumentIds_),
    argumentnames: JSON.stringify(this.displayNames_),
    argumentdefaults: JSON.stringify(this.argumentDefaults_),
    warp: this.warp_,
  });
}

export function callerDomToMutation(this: ProcedureBlock, mutation: Element): void {
  const description = readSafely(readCall, mutation);
  if (!description) return;
  Object.assign(this, description);
  this.updateDisplay_();
}

export function definitionDomToMutation(this: ProcedureBlock, mutation: Element): void {
  const description = readSafely(readDefinition, mutation);
  if (!description) return;
  const { argumentIds_: previousIds, displayNames_: previousNames } = this;
  Object.assign(this, description);
  this.updateDisplay_();
  this.updateArgumentReporterNames_?.(previousIds, previousNames);
}

/** Null, with a warning, for a description that no inputs can be built from: the block stays as it is. */
function readSafely<T>(read: (mutation: Element) => T, mutation: Element): T | null {
  try {
    return read(mutation);
  } catch (failure) {
    console.warn(`Ignoring the description of a procedure. ${(failure as Error).message}`);
    return null;
  }
}

function readCall(mutation: Element) {
  const procCode_ = mutation.getAttribute("proccode");
  if (procCode_ === null) throw new Error("It has no procedure code.");
  const argumentIds_ = readList(mutation, "argumentids");
  // They name the inputs.
  if (new Set(argumentIds_).size < argumentIds_.length || !argumentIds_.every((id) => id)) {
    throw new Error("Its arguments need different ids.");
  }
  if (countArguments(procCode_) > argumentIds_.length) throw new Error("Some of its arguments have no id.");
  return {
    procCode_,
    argumentIds_,
    warp_: isTrue(mutation, "warp"),
    generateShadows_: isTrue(mutation, "generateshadows"),
  };
}

function readDefinition(mutation: Element) {
  const { procCode_, argumentIds_, warp_ } = readCall(mutation);
  const displayNames_ = readList(mutation, "argumentnames");
  if (countArguments(procCode_) > displayNames_.length)
    throw new Error("Some of its arguments have no name.");
  const argumentDefaults_ = readList(mutation, "argumentdefaults");
  return { procCode_, argumentIds_, displayNames_, argumentDefaults_, warp_ };
}

function countArguments(procCode: string): number {
  return splitProcCode(procCode).filter(({ type }) => type).length;
}

function readList(mutation: Element, name: string): string[] {
  const list: unknown = JSON.parse(mutation.getAttribute(name) ?? "[]");
  if (!Array.isArray(list)) throw new Error(`Its "${name}" are no list.`);
  return list.map(String);
}

function isTrue(mutation: Element, name: string): boolean {
  return mutation.getAttribute(name) === "true";
}
