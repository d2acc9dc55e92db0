import { assert } from "../base/assert";
import { DUMMY_INPUT, INPUT_VALUE } from "../base/constants";
import type { Block } from "./block";
import type { Input } from "./input";

/** For a block that leaves it open whether its value inputs stand in one line. */
export function areInputsInline(inputs: readonly Input[]): boolean {
  const hasPair = (first: number, second: number) =>
    inputs.some((input, index) => input.type === first && inputs[index + 1]?.type === second);
  return !hasPair(DUMMY_INPUT, DUMMY_INPUT) && hasPair(INPUT_VALUE, DUMMY_INPUT);
}

export function moveRowBefore(block: Block, name: string, refName: string | null): void {
  if (name === refName) return;
  const indexOf = (rowName: string) => block.inputList.findIndex((input) => input.name === rowName);
  const inputIndex = indexOf(name);
  const refIndex = refName ? indexOf(refName) : block.inputList.length;
  assert(inputIndex !== -1, 'Named input "%s" not found.', name);
  assert(refIndex !== -1, 'Reference input "%s" not found.', refName);
  block.moveNumberedInputBefore(inputIndex, refIndex);
}

export function moveRow(block: Block, inputIndex: number, refIndex: number): void {
  const { inputList } = block;
  assert(inputIndex !== refIndex, "Can't move input to itself.");
  assert(inputIndex < inputList.length, "Input index %s out of bounds.", inputIndex);
  assert(refIndex <= inputList.length, "Reference input %s out of bounds.", refIndex);
  const [input] = inputList.splice(inputIndex, 1);
  inputList.splice(inputIndex < refIndex ? refIndex - 1 : refIndex, 0, input);
}

/** A shadow in the row goes with it; any other block becomes a top block. */
export function removeRow(block: Block, name: string, quiet: boolean): void {
  const input = block.getInput(name);
  assert(input || quiet, 'Input "%s" not found.', name);
  if (!input) return;
  const child = input.connection?.targetBlock();
  // Or a new shadow would fill the row again.
  if (child) input.connection?.setShadowDom(null);
  if (child?.isShadow()) child.dispose();
  else child?.unplug();
  input.dispose();
  block.inputList.splice(block.inputList.indexOf(input), 1);
}
