import { expect, vi } from "vitest";
import type { Block } from "../../src/core/model/block";
import * as Events from "../../src/core/model/events";
import type { TopComment, Workspace } from "../../src/core/model/workspace";
import { WorkspaceComment } from "../../src/core/model/workspace_comment";
import * as Xml from "../../src/core/model/xml";
import { find, load } from "./projects";
import { setItems } from "./test_blocks";

const STEPS = 25;
const FOLLOWED_STEPS = 200;
/** An undo limit that cuts steps in the middle. */
const FEW_EVENTS = 10;
const WITH_SHADOW =
  '<block type="forward" x="10" y="500"><value name="SECONDS"><shadow type="math_number"><field name="NUM">1</field></shadow></value></block>';
const SHADOW_BELOW = '<block type="stop"><next><shadow type="stop"/></next></block>';

/** Fixed seeds, or as many new ones as SEEDS says. One that finds a fault joins the fixed ones of its test. */
export function seeds(fixed: number): number[] {
  const wanted = Number(import.meta.env.SEEDS ?? 0);
  if (wanted) return Array.from({ length: wanted }, () => Math.floor(Math.random() * 1e9));
  return Array.from({ length: fixed }, (_, index) => index + 1);
}

/** An edit that only some blocks allow. Returns what it did. */
export type FurtherEdit = (workspace: Workspace, random: (below: number) => number) => string;

/**
 * Edits a program at random, then goes back step by step and forth again, and looks for the same project at each step.
 * Needs the test blocks of the model and a stopped clock.
 * @param actions What a person does in one go: each must be one undo step or change nothing.
 */
export function expectUndoToGiveBackEverything(
  workspace: Workspace,
  seed: number,
  start = WITH_SHADOW,
  furtherEdits: FurtherEdit[] = [],
  actions: FurtherEdit[] = [],
): void {
  const hand = new Hand(workspace, seed, furtherEdits, actions);
  load(workspace, start);
  vi.runAllTimers();
  workspace.clearUndo();
  const isLimited = seed % 4 === 0;
  if (isLimited) workspace.MAX_UNDO = FEW_EVENTS;
  const fired = new Set<Events.Abstract>();
  workspace.addChangeListener((event) => fired.add(event));

  const earlier: string[] = [];
  for (let step = 0; step < STEPS; step++) {
    const before = project(workspace);
    fired.clear();
    const undone = hand.step();
    vi.runAllTimers();
    const after = project(workspace);
    const events = workspace.undoStack_.filter((event) => fired.has(event));
    const groups = new Set(events.map(({ group }, index) => group || index));
    expect(groups.size, `undo steps of one action: ${hand.edits}`).toBeLessThanOrEqual(1);
    expect(workspace.hasRedoStack(), `something to redo: ${hand.edits}`).toBe(false);
    if (!isLimited && !events.length) expectSame(after, before, `nothing recorded: ${hand.edits}`);
    if (events.length || after !== withNotesOf(after, before)) earlier.push(before);
    if (undone && workspace.hasUndoStack())
      expectSame(undone, earlier.at(-1), `undone at once: ${hand.edits}`);
  }
  const later: string[] = [];
  while (workspace.hasUndoStack()) {
    later.push(project(workspace));
    workspace.undo(false);
    // The comments of drawn blocks open a moment later.
    vi.runAllTimers();
    expectSame(project(workspace), earlier.pop(), `undone: ${hand.edits}`);
  }
  if (!isLimited) expect(earlier).toEqual([]);
  while (workspace.hasRedoStack()) {
    workspace.undo(true);
    vi.runAllTimers();
    expectSame(project(workspace), later.pop(), `redone: ${hand.edits}`);
  }
}

/** A second workspace repeats each event of the first, as it would arrive over a network, and has the same project. */
export function expectCopyToFollow(
  workspace: Workspace,
  copy: Workspace,
  seed: number,
  start = WITH_SHADOW,
  furtherEdits: FurtherEdit[] = [],
  actions: FurtherEdit[] = [],
): void {
  const hand = new Hand(workspace, seed, furtherEdits, actions);
  workspace.addChangeListener((event) => {
    Events.fromJson(JSON.parse(JSON.stringify(event.toJson())), copy).run(true);
  });
  load(workspace, start);
  for (let step = 0; step < FOLLOWED_STEPS; step++) {
    hand.step();
    vi.runAllTimers();
    expectSame(project(copy), project(workspace), `followed: ${hand.edits.slice(-10)}`);
  }
}

const NOTE_PLACES = /(?<=<comment [^>]* [xy]=")[^"]*/g;

function expectSame(actual: string, expected: string | undefined, message: string): void {
  expect(actual, message).toEqual(withNotesOf(actual, expected));
}

/** Redone, a note lies on whole numbers: the expected project, with each note that is at most a unit off where it lies. */
function withNotesOf(actual: string, expected = ""): string {
  const places = actual.match(NOTE_PLACES) ?? [];
  return expected.replace(NOTE_PLACES, (place) => {
    const present = places.shift() ?? "";
    return Math.abs(Number(present) - Number(place)) <= 1 ? present : place;
  });
}

/** Sorted: the order of two stacks at one place is open, and so is that of the variables. */
function project(workspace: Workspace): string {
  expect(workspace.getTopBlocks().filter((block) => block.isShadow())).toEqual([]);
  const xml = Xml.workspaceToDom(workspace);
  // Covered by a block, a default value finds its message by name once the one of its id is gone.
  for (const field of xml.querySelectorAll("shadow:has(+ block) field[id]")) field.removeAttribute("id");
  const parts = xml.querySelectorAll(":scope > :not(variables), variable");
  return [...parts].map(Xml.domToText).sort().join("\n");
}

/** The same numbers for the same seed. */
export function randomFrom(seed: number): (below: number) => number {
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
    private readonly actions: FurtherEdit[],
  ) {
    this.random = randomFrom(seed);
  }

  private pick<T>(items: readonly T[]): T | undefined {
    return items[this.random(items.length)];
  }

  /** An action, or one or more edits. Now and then it is undone at once and done again; returns the project between. */
  step(): string | null {
    const action = this.random(2) ? this.pick(this.actions) : undefined;
    if (action) this.edits.push(action(this.workspace, this.random));
    else {
      Events.inNewGroup(() => {
        // A note keeps its distance from the end of its block, and a replay begins with the longer lists: never both.
        const excluded = this.random(2) ? "comment" : "lengthen";
        do this.edit(excluded);
        while (this.random(4) === 0);
      });
    }
    if (this.random(5)) return null;
    this.edits.push("undone at once");
    this.workspace.undo(false);
    vi.runAllTimers();
    const between = project(this.workspace);
    this.workspace.undo(true);
    return between;
  }

  private edit(excluded: string): void {
    const blocks = this.workspace.getAllBlocks(true).filter((block) => !block.isShadow());
    const all: [string, () => void][] = [
      ["create", () => this.create()],
      ["connect", () => this.connect(blocks)],
      ["connect", () => this.connect(blocks)],
      ["move", () => this.drag(this.pick(blocks))],
      ["change", () => this.change()],
      ["lengthen", () => this.lengthen(this.pick(blocks.filter(({ type }) => type === "list")))],
      ["delete", () => this.pick(blocks)?.dispose(this.random(2) === 0)],
      ["comment", () => this.comment(this.pick(blocks))],
      ...this.furtherEdits.map((edit): [string, () => void] => [
        "further",
        () => this.edits.push(edit(this.workspace, this.random)),
      ]),
    ];
    const edits = all.filter(([name]) => name !== excluded);
    const [name, run] = edits[this.random(edits.length)];
    this.edits.push(name);
    run();
  }

  private create(): void {
    const project =
      this.pick([
        WITH_SHADOW,
        SHADOW_BELOW,
        ...["stop", "repeat", "list", "math_number", "math_number"].map((type) => `<block type="${type}"/>`),
      ]) ?? "";
    const [id] = load(this.workspace, project);
    this.edits.push(project);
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

  private lengthen(list?: Block): void {
    if (list) Events.recordMutation(list, () => setItems(list, this.random(4)));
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
