/*
 * Checks how extensions are registered by name, applied to a block and used for tooltips.
 * Registering puts a function into a map shared by the whole module, and applying looks it up
 * there and checks the block against a flag that tells whether a mutator is expected. The map is
 * emptied before each test, because a name left over would make the next registration of it fail.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import "../../src/core/fields/field_dropdown";
import { replaceMsg } from "../../src/core/base/msg";
import type { Block } from "../../src/core/model/block";
import { Blocks } from "../../src/core/model/blocks";
import * as Extensions from "../../src/core/model/extensions";
import { Workspace } from "../../src/core/model/workspace";
import { build } from "./stacks";

let workspace: Workspace;
let block: Block;

beforeEach(() => {
  Extensions.ALL_.clear();
  workspace = new Workspace();
  block = workspace.newBlock("stop", "B");
});

/**
 * These two functions are what makes a mixin a mutator. The dialog pair below is optional but must
 * come complete.
 */
const hooks = { domToMutation() {}, mutationToDom: () => null };
const dialog = { compose() {}, decompose: () => block };

describe("a registration", () => {
  it("keeps the first extension of a name", () => {
    const first = () => {};
    Extensions.register("taken", first);
    expect(() => Extensions.register("taken", () => {})).toThrow(
      'Error: Extension "taken" is already registered.',
    );
    // The failed second attempt must leave the first function in the map.
    expect(Extensions.ALL_.get("taken")).toBe(first);
  });

  // The registration is wrapped in a function so that it runs, and throws, inside the expectation.
  // The helper is loosely typed to let the number 7 through.
  const mutator = (mixin: object, helper?: unknown) => () =>
    Extensions.registerMutator("m", mixin, helper as Extensions.Extension);
  const prefix = 'Error when registering mutator "m": ';

  // The checks run in order: `{ compose: 1 }` is refused for the missing domToMutation before its
  // compose is looked at. In the row with `compose: null` the later property overrides the one
  // from `dialog`, so the pair counts as present and the type is what fails.
  it.each<[string, () => void]>([
    ['Error: Invalid extension name "  "', () => Extensions.register("  ", () => {})],
    ['Error: Extension "e" must be a function', () => Extensions.register("e", {} as never)],
    ['Error: Mixin "" must be a object', () => Extensions.registerMixin("", null as never)],
    [`${prefix}missing required property "domToMutation"`, mutator({ compose: 1 })],
    [`${prefix}" required property "domToMutation" must be a function`, mutator({ domToMutation: 1 })],
    [`${prefix}Must have both or neither of "compose" and "decompose"`, mutator({ ...hooks, compose() {} })],
    [`${prefix}compose must be a function.`, mutator({ ...hooks, ...dialog, compose: null })],
    ['Extension "m" is not a function', mutator(hooks, 7)],
  ])("fails: %s", (message, register) => {
    expect(register).toThrow(new Error(message));
    // A refused registration must leave no entry, or a corrected second attempt would find the
    // name taken.
    expect(Extensions.ALL_.size).toBe(0);
  });
});

describe("an application", () => {
  it("gives a mutator's members once, then its helper finishes the block", () => {
    Extensions.registerMutator("m", { ...hooks, ...dialog }, function () {
      this.setTooltip("helped");
    });
    Extensions.apply("m", block, true);
    // The helper runs with the block as `this`, and the block carries the very function from the
    // mixin.
    expect([block.tooltip, block.mutationToDom]).toEqual(["helped", hooks.mutationToDom]);
    expect(() => Extensions.apply("m", block, true)).toThrow(
      'Error: tried to apply mutation "m" to a block that already has mutator functions.  Block id: B',
    );
  });

  it("refuses what isn't there, and what is of the other kind", () => {
    Extensions.registerMixin("plain", { extra: 1 });
    // A plain mixin may be registered with mutator functions; the mismatch is noticed when it is
    // applied with the flag false. The opposite case, "plain" applied with true, fails because
    // nothing added them.
    Extensions.registerMixin("disguised", hooks);
    expect(() => Extensions.apply("none", block, false)).toThrow('Error: Extension "none" not found.');
    expect(() => Extensions.apply("plain", block, true)).toThrow(
      'Error after applying mutator "plain": Applying a mutator didn\'t add "domToMutation"',
    );
    expect(() => Extensions.apply("disguised", block, false)).toThrow(
      'Error when applying extension "disguised": mutation properties changed when applying a non-mutator extension.',
    );
  });
});

function tooltipOf(shown: Block): unknown {
  let tooltip: unknown = shown.tooltip;
  // A tooltip can be a function that returns another one, so this goes on until a value remains.
  while (typeof tooltip === "function") tooltip = tooltip();
  return tooltip;
}

describe("a tooltip", () => {
  it("follows the value of a menu or any other field", () => {
    const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
    replaceMsg({ TIP: "drive %1" });
    const options = [..."abc"].map((name) => [name, name]);
    Blocks.menu = {
      init() {
        this.jsonInit({ message0: "%1", args0: [{ type: "field_dropdown", name: "M", options }] });
      },
    };
    // The value "c" is left out on purpose, to bring about the warning.
    const byMenu = Extensions.buildTooltipForDropdown("M", { a: "first", b: "%{TSY_TIP}" });
    const [menu, second] = [workspace.newBlock("menu"), workspace.newBlock("menu")];
    byMenu.call(menu);
    byMenu.call(second);
    // Two blocks of the same type were set up, but the missing value is reported once.
    expect(warn.mock.calls).toEqual([["No tooltip mapping for value c of field M of block type menu"]]);
    const shown = [..."abc"].map((value) => {
      menu.setFieldValue(value, "M");
      // The tooltip is read after each change, which shows that it follows the field instead of
      // keeping its first value. "c" gives undefined.
      return tooltipOf(menu);
    });
    expect(shown).toEqual(["first", "drive %1", undefined]);

    // The menu still stands at "c" from the loop, which replaces %1 in the message.
    Extensions.buildTooltipWithFieldValue("%{TSY_TIP}", "M").call(menu);
    expect(tooltipOf(menu)).toBe("drive c");
    Extensions.buildTooltipWithFieldValue("%{TSY_TIP}", "MISSING").call(menu);
    expect(tooltipOf(menu)).toBeFalsy();
  });

  it("comes from the block around it when that has its inputs in line", () => {
    build(workspace, "p1(v1)");
    const [parent, child] = ["p1", "v1"].map((id) => workspace.getBlockById(id) as Block);
    child.setTooltip("own");
    Extensions.extensionParentTooltip_.call(child);
    expect(tooltipOf(child)).toBe("own");
    // This is set after the extension was applied, so the child must ask its parent each time.
    // Before it, the child's own text served.
    parent.setTooltip(() => "parent's");
    expect(tooltipOf(child)).toBe("parent's");
    // Without inputs in line the parent's tooltip is passed over, although it is still set.
    parent.setInputsInline(false);
    expect(tooltipOf(child)).toBe("own");
  });
});
