/*
 * Checks how changes become events, how these are merged and delivered, and how they are undone,
 * repeated and sent as JSON. A change fires an event that waits in a queue; on delivery it reaches
 * the listeners and the undo stack. Tests therefore flush, or run fake timers, before they look at
 * either. The shared workspace starts with one block "b" at the origin and an empty undo stack.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import { Coordinate } from "../../src/core/base/coordinate";
import type { Block } from "../../src/core/model/block";
import * as eventTypes from "../../src/core/model/event_types";
import * as Events from "../../src/core/model/events";
import { Workspace } from "../../src/core/model/workspace";
import { find, flush, isQuiet, listen, load, textOf } from "../support/projects";
import { setItems } from "../support/test_blocks";

let workspace: Workspace;
let block: Block;

beforeEach(async () => {
  workspace = new Workspace();
  load(workspace, '<block type="stop" id="b" x="0" y="0"/>');
  block = find(workspace, "b");
  // The create event must have arrived before the undo stack is cleared, or it would land there
  // afterwards.
  await flush();
  workspace.clearUndo();
});

/**
 * The coordinates are set by hand and the block itself stays put, so the filter can be tested
 * without real moves.
 */
function move(from: number, to: number): Events.BlockMove {
  const event = new Events.BlockMove(block);
  event.oldCoordinate = new Coordinate(from, 0);
  event.newCoordinate = new Coordinate(to, 0);
  return event;
}

function change(element: string, name: string | null, from: Events.EventValue, to: Events.EventValue) {
  return new Events.BlockChange(block, element, name, from, to);
}

/** One short text for each event. */
function described(events: readonly Events.Abstract[]): string[] {
  return events.map((event) => {
    if (event instanceof Events.BlockMove) return `move ${event.oldCoordinate?.x}→${event.newCoordinate?.x}`;
    // Field changes show the field's name; a mutation has none, so its element stands in.
    if (event instanceof Events.BlockChange)
      return `${event.name ?? event.element} ${event.oldValue}→${event.newValue}`;
    if (event instanceof Events.Ui) return `${event.element} ${event.newValue}`;
    return event.type;
  });
}

describe("the filter", () => {
  // These return functions because the table is built before `beforeEach` has set `block`. The
  // events are made inside the test.
  const field = (name: string, from: unknown, to: unknown) => () =>
    change("field", name, String(from), String(to));
  const mutation = (from: string | null, to: string) => () => change("mutation", null, from, to);
  const ui = (element: string, value?: boolean) => () => new Events.Ui(block, element, undefined, value);

  // In the first row N 1→2 and N 2→3 merge across the moves between them, but moves merge only
  // when adjacent, giving 0→1 and 1→3. The mutation keeps N 3→1 apart from the earlier N, even
  // though it is then put in front. A change that ends where it began disappears, yet still
  // separates its neighbours. In the last row the merged event carries the click's undefined value
  // instead of true.
  it.each([
    [
      "merges what continues, and puts mutations first",
      [
        () => move(0, 1),
        field("N", 1, 2),
        () => move(1, 2),
        () => move(2, 3),
        field("N", 2, 3),
        mutation(null, "x"),
        field("N", 3, 1),
      ],
      ["mutation null→x", "move 0→1", "N 1→3", "move 1→3", "N 3→1"],
    ],
    [
      "drops what ends where it began",
      [() => move(0, 1), () => move(1, 0), field("N", 1, 2), field("N", 2, 1)],
      [],
    ],
    [
      "keeps moves apart with a null event between",
      [() => move(0, 1), field("N", 1, 1), () => move(1, 2)],
      ["move 0→1", "move 1→2"],
    ],
    [
      "keeps the order of several mutations",
      [field("N", 1, 2), mutation("a", "b"), field("N", 2, 3), mutation("b", "c")],
      ["mutation a→b", "mutation b→c", "N 1→2", "N 2→3"],
    ],
    [
      "takes a click into the bubble that it opened",
      [ui("commentOpen", true), ui("click")],
      ["commentOpen undefined"],
    ],
  ])("%s", (_what, makers, expected) => {
    expect(
      described(
        Events.filter(
          makers.map((make) => make()),
          true,
        ),
      ),
    ).toEqual(expected);
  });

  it("gives an undo the newest first", () => {
    // The list runs backwards in time, so the older event of a pair supplies the start and the
    // newer one the end: 2→3 and 1→2 become 1→3. The change of N keeps 0→1 separate.
    const newestFirst = [move(2, 3), move(1, 2), change("field", "N", "1", "2"), move(0, 1)];
    expect(described(Events.filter(newestFirst, false))).toEqual(["move 1→3", "N 1→2", "move 0→1"]);
  });
});

it("hands every event to every listener although one of them fails", async () => {
  vi.useFakeTimers();
  const failure = new Error("listener");
  // The failing listener is added first, so it would cut off the second one if its error ended the
  // delivery.
  workspace.addChangeListener(() => {
    throw failure;
  });
  const events = listen(workspace);
  Events.fire(move(0, 1));
  Events.fire(change("disabled", null, false, true));
  expect(events).toEqual([]);
  // The error still comes out of the timer, but after both events have reached the other listener.
  expect(() => vi.runAllTimers()).toThrow(failure);
  expect(described(events)).toEqual(["move 0→1", "disabled false→true"]);
  workspace.undo(false);
  // The two events have no common group, so one undo takes back the second and leaves the move on
  // the stack.
  expect(workspace.hasUndoStack()).toBe(true);
});

it("opens and closes groups in pairs, also around a failure", () => {
  const fail = () => {
    throw new Error("inside");
  };
  for (const pair of [Events.inGroup, Events.inNewGroup, Events.withoutEvents, Events.withoutUndo]) {
    expect(() => pair(fail)).toThrow("inside");
    // Whatever the helper switched on or off must be restored although the function inside threw.
    expect(isQuiet()).toBe(true);
  }
  Events.inNewGroup(() => {
    const outer = Events.getGroup();
    // An open group is joined instead of replaced, while a named group applies for the length of
    // the call and then gives way to the outer one.
    expect(Events.inGroup(Events.getGroup)).toBe(outer);
    expect(Events.withGroup("earlier", Events.getGroup)).toBe("earlier");
    expect(Events.getGroup()).toBe(outer);
  });
});

it("keeps the redo stack until something new happens", async () => {
  block.moveBy(30, 40);
  await flush();
  const events = listen(workspace);
  workspace.undo(false);
  await flush();
  // An undo is reported to listeners like a normal move, but its event must not empty the redo
  // stack.
  expect(events.map(({ type }) => type)).toEqual(["move"]);
  expect(workspace.hasRedoStack()).toBe(true);
  workspace.undo(true);
  expect(block.getRelativeToSurfaceXY()).toMatchObject({ x: 30, y: 40 });
  workspace.undo(false);
  // The redo stack is filled again by the undo just before, and this new move is what clears it.
  block.moveBy(1, 1);
  await flush();
  expect(workspace.hasRedoStack()).toBe(false);
});

it("records a new block as it was, however late somebody asks for it", () => {
  const event = new Events.BlockCreate(block);
  // The event was made first, so its markup must show the block without the disabled state set
  // here.
  block.setDisabled(true);
  expect(event.xml?.outerHTML).toBe('<block type="stop" id="b" x="0" y="0"/>');
});

it("brings back the default value under a block whose input went and came again in one step", async () => {
  load(
    workspace,
    '<block type="list" id="L"><mutation items="1"/><value name="ITEM1"><shadow type="math_number" id="S"/><block type="math_number" id="V"/></value></block>',
  );
  await flush();
  const before = textOf(workspace);
  Events.inNewGroup(() => {
    // Zero items remove the input together with V and the shadow beneath it; one item brings back
    // an empty input. The group makes both steps a single undo, which has to restore the covered
    // shadow as well.
    for (const items of [0, 1])
      Events.recordMutation(find(workspace, "L"), () => setItems(find(workspace, "L"), items));
  });
  workspace.undo(false);
  expect(textOf(workspace)).toBe(before);
});

describe("an event as JSON", () => {
  it("holds a move's new place in whole numbers, and runs forwards from it", async () => {
    const events = listen(workspace);
    block.moveBy(10.5, -2.5);
    await flush();
    const json = events[0].toJson();
    // Halves round upwards, so 10.5 becomes 11 and -2.5 becomes -2. Running the event again moves
    // the block to the rounded place.
    expect(JSON.stringify(json)).toBe('{"type":"move","blockId":"b","newCoordinate":"11,-2"}');
    Events.fromJson(json, workspace).run(true);
    expect(block.getRelativeToSurfaceXY()).toMatchObject({ x: 11, y: -2 });
  });

  it("leaves out what is not set, but no value that is empty", () => {
    // A new value of false or null and an empty variable type are kept, since they carry meaning.
    // A missing block id and an `isOutside` of false are left out.
    const made = [
      change("disabled", null, true, false),
      change("comment", null, "why", null),
      Object.assign(new Events.DragBlockOutside(block), { isOutside: false }),
      new Events.Ui(null, "selected", "b", null),
      new Events.VarCreate(workspace.createVariable("v", "", "V")),
    ];
    expect(made.map((event) => JSON.stringify(event.toJson()))).toEqual([
      '{"type":"change","blockId":"b","element":"disabled","newValue":false}',
      '{"type":"change","blockId":"b","element":"comment","newValue":null}',
      '{"type":"dragOutside","blockId":"b"}',
      '{"type":"ui","element":"selected","newValue":null}',
      '{"type":"var_create","varId":"V","varType":"","varName":"v","isLocal":false,"isCloud":false}',
    ]);
  });

  it("of a host page's own kind holds what the class that it extends has set", () => {
    // The class adds nothing but its type; the block id in the JSON comes from the base class, and
    // reading it back into an empty event works the same way.
    class Praise extends Events.BlockBase {
      readonly type = "praise";
    }
    class Share extends Events.VarBase {
      readonly type = "share";
    }
    const made = [new Praise(block), new Share(workspace.createVariable("v", "", "V"))];
    const texts = made.map((event) => JSON.stringify(event.toJson()));
    expect(texts).toEqual(['{"type":"praise","blockId":"b"}', '{"type":"share","varId":"V"}']);
    const read = new Praise(null);
    read.fromJson(JSON.parse(texts[0]));
    expect(read.blockId).toBe("b");
  });

  it("repeats everything that was done in another workspace", async () => {
    const copy = new Workspace();
    // The copy needs the same block "b" from the start, because the events refer to blocks by id.
    load(copy, '<block type="stop" id="b" x="0" y="0"/>');
    const events = listen(workspace);
    load(
      workspace,
      '<variables><variable type="" id="V">v</variable></variables><comment id="N" x="1" y="2">note</comment>' +
        '<block type="forward" id="P" x="5" y="5"><value name="SECONDS"><shadow type="math_number" id="S"/></value></block>',
    );
    find(workspace, "S").setFieldValue("5", "NUM");
    block.nextConnection?.connect(find(workspace, "P").previousConnection);
    block.setCommentText("why");
    workspace.getCommentById("N")?.setText("other");
    workspace.renameVariableById("V", "w");
    await flush();
    // Going through text proves that nothing but plain JSON is needed to repeat the changes in
    // order.
    for (const event of events) Events.fromJson(JSON.parse(JSON.stringify(event.toJson())), copy).run(true);
    expect(textOf(copy)).toBe(textOf(workspace));
  });

  it("is read for every type, and refused when its type is unknown", () => {
    for (const type of Object.values(eventTypes)) {
      // An event with nothing but a type must be readable, so a new type constant also needs its
      // reader.
      expect(Events.fromJson({ type }, workspace).type).toBe(type);
    }
    expect(() => Events.fromJson({ type: "other" }, workspace)).toThrow("Unknown event type.");
    const drag = Events.fromJson({ type: "endDrag", blockId: "b", isOutside: true }, workspace);
    expect(drag).toMatchObject({ type: "endDrag", blockId: "b", isOutside: true, recordUndo: false });
  });
});

it("disables blocks that hang on nothing, without events of its own", async () => {
  workspace.addChangeListener(Events.disableOrphans);
  load(workspace, '<block type="repeat" id="C"><next><block type="stop" id="N"/></next></block>');
  await flush();
  const [c, next] = ["C", "N"].map((id) => find(workspace, id));
  expect([c.disabled, next.disabled]).toEqual([true, true]);
  // Enabling "b" without events means that the join alone prompts the listener to enable the two
  // blocks again.
  Events.withoutEvents(() => block.setDisabled(false));
  block.nextConnection?.connect(c.previousConnection);
  await flush();
  expect([c.disabled, next.disabled]).toEqual([false, false]);
});
