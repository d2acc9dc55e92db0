import { beforeEach, expect, it } from "vitest";
import type { Block } from "../../src/core/model/block";
import * as Events from "../../src/core/model/events";
import { Workspace } from "../../src/core/model/workspace";
import { WorkspaceComment } from "../../src/core/model/workspace_comment";
import { blockOf, defineTestBlocks, load, textOf } from "./program";

const RUNS = 200;
const STEPS = 25;
const WITH_SHADOW =
  '<block type="p" x="10" y="500"><value name="X"><shadow type="math_number"><field name="NUM">1</field></shadow></value></block>';

/** The same numbers for the same seed. */
function randomFrom(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

class Player {
  readonly workspace = new Workspace();
  readonly steps: string[] = [];
  private readonly random: (below: number) => number;
  private places = 0;

  constructor(seed: number) {
    this.random = randomFrom(seed);
  }

  private pick<T>(items: readonly T[]): T | undefined {
    return items[this.random(items.length)];
  }

  /** No two things at one height: their order in the project would be open. */
  private place(item: Block | WorkspaceComment): void {
    const { x, y } = item.getRelativeToSurfaceXY();
    this.places += 20;
    item.moveBy(this.random(9) - x, this.places - y);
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
    ];
    const [name, run] = edits[this.random(edits.length)];
    this.steps.push(name);
    Events.inNewGroup(run);
  }

  private create(): void {
    const type = this.pick(["s", "c", "p", "math_number", "math_number"]) ?? "";
    const [id] = load(this.workspace, type === "p" ? WITH_SHADOW : `<block type="${type}"/>`);
    this.steps.push(type);
    this.place(blockOf(this.workspace, id));
  }

  private connect(blocks: readonly Block[]): void {
    const own = this.pick(blocks);
    const connection = own?.outputConnection ?? own?.previousConnection;
    const fitting = blocks
      .filter((block) => own && !own.getDescendants(false).includes(block))
      .flatMap((block) => [block.nextConnection, ...block.inputList.map((input) => input.connection)])
      .filter((other) => !!other && other.canConnectWithReason_(connection ?? null) === 0);
    const target = this.pick(fitting);
    if (!connection || !target) return;
    this.steps.push(`${own?.type} to ${target.getSourceBlock().type}`);
    const pushedOut = target.targetBlock();
    target.connect(connection);
    if (pushedOut?.workspace && !pushedOut.getParent()) this.place(pushedOut);
  }

  private drag(block?: Block): void {
    if (!block) return;
    block.unplug(this.random(2) === 0);
    for (const top of this.workspace.getTopBlocks()) {
      if (top === block || top.getRelativeToSurfaceXY().y === 0) this.place(top);
    }
  }

  private change(): void {
    const numbers = this.workspace.getAllBlocks(true).filter((block) => block.getField("NUM"));
    this.pick(numbers)?.setFieldValue(String(this.random(100)), "NUM");
  }

  private comment(block?: Block): void {
    const comments = this.workspace.getTopComments(true) as WorkspaceComment[];
    switch (this.random(5)) {
      case 0:
        this.place(new WorkspaceComment(this.workspace, "note", 100, 150.5, false));
        break;
      case 1:
        this.pick(comments)?.setText(`text ${this.random(100)}`);
        break;
      case 2:
        this.pick(comments)?.setMinimized(this.random(2) === 0);
        break;
      case 3:
        this.pick(comments)?.dispose();
        break;
      default:
        block?.setCommentText(this.pick(["why", "how", null]) ?? null);
    }
  }
}

beforeEach(defineTestBlocks);

it.each(Array.from({ length: RUNS }, (_, index) => index + 1))(
  "gives back every earlier project (seed %i)",
  (seed) => {
    const player = new Player(seed);
    const { workspace } = player;
    load(workspace, WITH_SHADOW);
    Events.fireNow_();
    workspace.clearUndo();
    const earlier: string[] = [];
    let group = "";
    for (let step = 0; step < STEPS; step++) {
      const before = textOf(workspace);
      player.edit();
      Events.fireNow_();
      const newest = workspace.undoStack_.at(-1)?.group ?? "";
      if (newest !== group) earlier.push(before);
      else expect(textOf(workspace), `nothing recorded: ${player.steps.join(", ")}`).toBe(before);
      group = newest;
    }
    const last = textOf(workspace);
    const steps = player.steps.join(", ");
    for (const text of earlier.reverse()) {
      workspace.undo(false);
      expect(textOf(workspace), `undone after ${steps}`).toBe(text);
    }
    expect(workspace.hasUndoStack()).toBe(false);
    while (workspace.hasRedoStack()) workspace.undo(true);
    expect(textOf(workspace), `redone after ${steps}`).toBe(last);
  },
);
