import { expect, vi } from "vitest";
import type { Block } from "../../src/core/model/block";
import * as Events from "../../src/core/model/events";
import type { TopComment, Workspace } from "../../src/core/model/workspace";
import { WorkspaceComment } from "../../src/core/model/workspace_comment";
import * as Xml from "../../src/core/model/xml";
import { find, load } from "./projects";
import "./test_blocks";

const EDITS = 25;
const WITH_SHADOW =
  '<block type="forward" x="10" y="500"><value name="SECONDS"><shadow type="math_number"><field name="NUM">1</field></shadow></value></block>';

/** An edit that only some blocks allow. Returns what it did. */
export type FurtherEdit = (workspace: Workspace, random: (below: number) => number) => string;

/**
 * Edits a program at random, then undoes it step by step and looks for every earlier project, then redoes it.
 * Needs the test blocks of the model and a stopped clock.
 */
export function expectUndoToGiveBackEverything(
  workspace: Workspace,
  seed: number,
  start = WITH_SHADOW,
  furtherEdits: FurtherEdit[] = [],
): void {
  const hand = new Hand(workspace, seed, furtherEdits);
  load(workspace, start);
  vi.runAllTimers();
  workspace.clearUndo();
  const earlier: string[] = [];
  let group = "";
  for (let edit = 0; edit < EDITS; edit++) {
    const before = project(workspace);
    hand.edit();
    vi.runAllTimers();
    const newest = workspace.undoStack_.at(-1)?.group ?? "";
    if (newest !== group) earlier.push(before);
    else expect(project(workspace), `nothing recorded: ${hand.edits}`).toEqual(before);
    group = newest;
  }
  const last = project(workspace);
  for (const before of earlier.reverse()) {
    workspace.undo(false);
    // The comments of drawn blocks open a moment later.
    vi.runAllTimers();
    expect(project(workspace), `undone: ${hand.edits}`).toEqual(before);
  }
  expect(workspace.hasUndoStack()).toBe(false);
  while (workspace.hasRedoStack()) workspace.undo(true);
  vi.runAllTimers();
  expect(project(workspace), `redone: ${hand.edits}`).toEqual(last);
  vi.runAllTimers();
}

/** Sorted: the order of two stacks at one place is open. */
function project(workspace: Workspace): string {
  return [...Xml.workspaceToDom(workspace).children].map(Xml.domToText).sort().join("\n");
}

/** The same numbers for the same seed. */
function randomFrom(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

class Hand {
  readonly edits: string[] = [];
  private readonly random: (below: number) => number;

  constructor(
    private readonly workspace: Workspace,
    seed: number,
    private readonly furtherEdits: FurtherEdit[],
  ) {
    this.random = randomFrom(seed);
  }

  private pick<T>(items: readonly T[]): T | undefined {
    return items[this.random(items.length)];
  }

  edit(): void {
    const blocks = this.workspace.getAllBlocks(true).filter((block) => !block.isShadow());
    const edits: [string, () => void][] = [
      ["create", () => this.create()],
      ["connect", () => this.connect(blocks)],
      ["connect", () => this.connect(blocks)],
      ["move", () => this.drag(this.pick(blocks))],
      ["change", () => this.change()],
      ["delete", () => this.pick(blocks)?.dispose(this.random(2) === 0)],
      ["comment", () => this.comment(this.pick(blocks))],
      ...this.furtherEdits.map((edit): [string, () => void] => [
        "further",
        () => this.edits.push(edit(this.workspace, this.random)),
      ]),
    ];
    const [name, run] = edits[this.random(edits.length)];
    this.edits.push(name);
    Events.inNewGroup(run);
  }

  private create(): void {
    const type = this.pick(["stop", "repeat", "forward", "math_number", "math_number"]) ?? "";
    const [id] = load(this.workspace, type === "forward" ? WITH_SHADOW : `<block type="${type}"/>`);
    this.edits.push(type);
    this.place(find(this.workspace, id));
  }

  private place(item: Block): void {
    item.moveBy(this.random(100) - 50.5, this.random(100) - 50);
  }

  private connect(blocks: readonly Block[]): void {
    const child = this.pick(blocks);
    const connection = child?.outputConnection ?? child?.previousConnection;
    const fitting = blocks
      .filter((block) => !child?.getDescendants(false).includes(block))
      .flatMap((block) => [block.nextConnection, ...block.inputList.map((input) => input.connection)])
      .filter((other) => other?.canConnectWithReason_(connection ?? null) === 0);
    const target = this.pick(fitting);
    if (!connection || !target) return;
    this.edits.push(`${child?.type} to ${target.getSourceBlock().type}`);
    target.connect(connection);
  }

  private drag(block?: Block): void {
    block?.unplug(this.random(2) === 0);
    if (block) this.place(block);
  }

  private change(): void {
    const numbers = this.workspace.getAllBlocks(true).filter((block) => block.getField("NUM"));
    this.pick(numbers)?.setFieldValue(String(this.random(100)), "NUM");
  }

  private comment(block?: Block): void {
    const comment = this.pick(this.workspace.getTopComments(true));
    const edits: [string, () => void][] = [
      ["note", () => load(this.workspace, `<comment x="${this.random(100)}" y="9" h="150">note</comment>`)],
      ["text", () => comment?.setText(`text ${this.random(100)}`)],
      ["minimized", () => comment?.setMinimized(this.random(2) === 0)],
      ["size", () => comment?.setSize(100 + this.random(100), 150)],
      ["place", () => comment && placeComment(comment, this.random(100), this.random(100))],
      ["end", () => comment?.dispose()],
      ["block", () => block?.setCommentText(this.pick(["why", "how", null]) ?? null)],
    ];
    const [name, run] = edits[this.random(edits.length)];
    this.edits.push(name);
    run();
  }
}

function placeComment(comment: TopComment, x: number, y: number): void {
  if (comment instanceof WorkspaceComment) comment.moveBy(x - 50, y - 50);
  else comment.moveTo(x, y);
}
