import { describe, expect, test } from "vitest";
import type { BlockSvg } from "../../src/core/view/block/block_svg";
import type { RenderedConnection } from "../../src/core/view/block/rendered_connection";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { openEditor } from "../support/editor";
import { at, block, find, load, number, settle, slotBlock, stack, transformOf } from "../support/test_blocks";

let workspace: WorkspaceSvg;

const DENT = "c 0,2 1,3 2,4 l 4,4 c 1,1 2,2 2,4 v 12 c 0,2 -1,3 -2,4 l -4,4 c -1,1 -2,2 -2,4";
const BUMP = "c 0,-2 1,-3 2,-4 l 4,-4 c 1,-1 2,-2 2,-4 v -12 c 0,-2 -1,-3 -2,-4 l -4,-4 c -1,-1 -2,-2 -2,-4";

function outline(drawn: BlockSvg): string | null {
  return drawn.blockFrameElement_.getAttribute("d");
}

function picture(drawn: BlockSvg): string | null | undefined {
  return drawn.getSvgRoot().querySelector(":scope > g > image")?.parentElement?.getAttribute("transform");
}

function place(connection: RenderedConnection | null): [number, number] | null {
  return connection && [connection.x_, connection.y_];
}

describe("a single block", () => {
  test.each([
    {
      type: "forward",
      d: `m 4,0 A 4,4 0 0,0 0,4 V 14 ${DENT} V 60 a 4,4 0 0,0 4,4 H 60 a 4,4 0 0,0 4,-4 v -10 ${BUMP} V 4 a 4,4 0 0,0 -4,-4 z`,
      size: [88, 72],
      bare: [64, 72],
      picture: "translate(16,12) scale(1 1)",
      slot: "translate(8,56)",
      previous: [100, 106],
      next: [164, 106],
      shapes: "stack",
    },
    {
      type: "start",
      d: `m 32,0 A 32,32 0 0,0 0,32 a 32,32 0 0,0 32,32 H 64 a 4,4 0 0,0 4,-4 v -10 ${BUMP} V 4 a 4,4 0 0,0 -4,-4 z`,
      size: [64, 76],
      bare: [64, 76],
      picture: "translate(0,-8) scale(1 1)",
      previous: null,
      next: [168, 106],
      shapes: "hat",
    },
    {
      type: "end",
      d: `m 4,0 A 4,4 0 0,0 0,4 V 14 ${DENT} V 60 a 4,4 0 0,0 4,4 H 64 a 4,4 0 0,0 4,-4 v -10 V 4 a 4,4 0 0,0 -4,-4 z`,
      size: [64, 68],
      bare: [64, 68],
      picture: "translate(16,12) scale(1 1)",
      previous: [100, 106],
      next: null,
      shapes: "stack end",
    },
    {
      type: "repeat",
      d: `m 4,0 A 4,4 0 0,0 0,4 V 26 ${DENT} V 72 a 4,4 0 0,0 4,4 h 16 a 4,4 0 0,0 4,-4 v -10 ${BUMP} v -10 a 4,4 0 0,1 4,-4 h 16 a 4,4 0 0,1 4,4 v 10 ${DENT} V 72 a 4,4 0 0,0 4,4 H 108 a 4,4 0 0,0 4,-4 v -10 ${BUMP} V 4 a 4,4 0 0,0 -4,-4 z`,
      size: [100, 120],
      bare: [76, 120],
      picture: "translate(64,24) scale(1 1)",
      slot: "translate(56,68)",
      previous: [100, 118],
      next: [212, 118],
      shapes: "c-block",
    },
  ])("$type", ({ type, d, size, bare, picture: pictureAt, slot, previous, next, shapes }) => {
    workspace = openEditor();
    load(workspace, block(type, "a", "", at(100, 50)));
    const drawn = find(workspace, "a");
    expect(outline(drawn)).toBe(d);
    expect(drawn.getHeightWidth()).toEqual({ height: size[0], width: size[1] });
    expect(drawn.getHeightWidth(true)).toEqual({ height: bare[0], width: bare[1] });
    expect(picture(drawn)).toBe(pictureAt);
    expect(transformOf(slotBlock(drawn))).toBe(slot);
    expect(place(drawn.previousConnection)).toEqual(previous);
    expect(place(drawn.nextConnection)).toEqual(next);
    expect(drawn.getSvgRoot().dataset.shapes).toBe(shapes);
  });

  test("a number in its slot", () => {
    workspace = openEditor();
    load(workspace, block("forward"));
    const slot = slotBlock(find(workspace, "forward")) as BlockSvg;
    expect(outline(slot)).toBe(
      "m 16,0 A 16,16 0 0,0 0,16 V 16 a 16,16 0 0,0 16,16 H 32 a 16,16 0 0,0 16,-16 v 0 a 16,16 0 0,0 -16,-16 z",
    );
    expect(slot.getSvgRoot().dataset.shapes).toBe("argument");
    expect(slot.blockFrameElement_.getAttribute("stroke")).toBe(
      find(workspace, "forward").getColourTertiary(),
    );
  });

  test("a loose number is drawn, moved and joined like any other block", () => {
    workspace = openEditor();
    load(workspace, block("forward", "a", "", at(10, 10)), number(3, "block"));
    const loose = workspace.getTopBlocks(false)[1] as BlockSvg;
    expect(outline(loose)).toBe(outline(slotBlock(find(workspace, "a")) as BlockSvg));
    expect(loose.blockFrameElement_.getAttribute("stroke")).not.toBe(loose.getColour());
    expect(loose.getSvgRoot().querySelector(".tessaryEditableLabel, rect")).toBeNull();
    find(workspace, "a").getInput("SECONDS")?.connection?.connect(loose.outputConnection);
    expect(transformOf(loose)).toBe("translate(8,56)");
    expect(workspace.getTopBlocks(false)).toHaveLength(1);
  });
});

test("the blocks of a program share their bottom line", () => {
  workspace = openEditor();
  const program = stack(
    block("start"),
    block("forward"),
    block("repeat", "repeat", block("forward", "left")),
    block("stop"),
  );
  load(workspace, program.replace('id="start"', `id="start" ${at(40, 100)}`));
  const [start, forward, repeat, left, stop] = ["start", "forward", "repeat", "left", "stop"].map((id) =>
    find(workspace, id),
  );
  expect([start, forward, repeat, left, stop].map(transformOf)).toEqual([
    "translate(40,100)",
    "translate(68,0)",
    "translate(64,-12)",
    "translate(24,12)",
    "translate(152,12)",
  ]);
  expect(transformOf(slotBlock(forward))).toBe("translate(8,56)");
  expect(transformOf(slotBlock(repeat))).toBe("translate(96,68)");
  const statements = [start, forward, repeat, left, stop].flatMap((each) => [
    each.previousConnection,
    each.nextConnection,
    each.getFirstStatementConnection(),
  ]);
  expect(new Set(statements.flatMap((connection) => connection?.y_ ?? []))).toEqual(new Set([156]));
  expect(start.getHeightWidth()).toEqual({ height: 100, width: 356 });
});

describe("a bay", () => {
  test.each([
    ["holds one block", block("repeat", "a", block("stop")), 152, 76, true],
    ["ends closed", block("forever", "a", stack(block("stop"), block("end"))), 220, 76, false],
    ["holds a bay", block("repeat", "a", block("repeat", "b")), 200, 88, true],
  ])("%s", (_name, text, width, height, isOpen) => {
    workspace = openEditor();
    load(workspace, text);
    const drawn = find(workspace, "a");
    expect([drawn.width - (drawn.nextConnection ? 8 : 0), drawn.height]).toEqual([width, height]);
    expect(outline(drawn)?.split(DENT)).toHaveLength(isOpen ? 3 : 2);
  });

  test("gets its other wall when only the end of its stack changes", () => {
    workspace = openEditor();
    load(
      workspace,
      block("forever", "a", block("repeat", "open")),
      block("forever", "closed", "", at(500, 300)),
    );
    const drawn = find(workspace, "a");
    find(workspace, "open").unplug();
    drawn.getFirstStatementConnection()?.connect(find(workspace, "closed").previousConnection);
    expect(outline(drawn)?.split(DENT)).toHaveLength(2);
  });
});

describe("drawing again", () => {
  test("writes nothing when nothing changed", async () => {
    workspace = openEditor();
    load(workspace, stack(block("start"), block("repeat", "repeat", block("forward"))));
    await settle();
    const changes: MutationRecord[] = [];
    const observer = new MutationObserver((records) => changes.push(...records));
    observer.observe(workspace.getCanvas(), { subtree: true, attributes: true, childList: true });
    for (const each of workspace.getAllBlocks(false)) (each as BlockSvg).render();
    await settle();
    observer.disconnect();
    expect(changes).toEqual([]);
  });

  test("shows another shape of the same size", () => {
    workspace = openEditor();
    load(workspace, block("forever"));
    const drawn = find(workspace, "forever");
    expect(outline(drawn)?.split(DENT)).toHaveLength(3);
    drawn.setPreviousStatement(false);
    expect(outline(drawn)?.split(DENT)).toHaveLength(2);
  });

  test("puts the default number back into its slot", () => {
    workspace = openEditor();
    const times = `<value name="TIMES">${number(4)}${number(9, "block")}</value>`;
    load(workspace, `<block type="repeat" id="a">${times}</block>`);
    const drawn = find(workspace, "a");
    const real = slotBlock(drawn) as BlockSvg;
    expect(transformOf(real)).toBe("translate(56,68)");
    real.unplug();
    const shadow = slotBlock(drawn) as BlockSvg;
    expect(shadow).not.toBe(real);
    expect(transformOf(shadow)).toBe("translate(56,68)");
  });
});

test("a collapsed block is one line of text", () => {
  workspace = openEditor();
  load(workspace, stack(block("repeat", "a", block("repeat", "b", block("forward"))), block("stop", "c")));
  const drawn = find(workspace, "a");
  drawn.setCollapsed(true);
  expect(drawn.getHeightWidth(false).height).toBe(64);
  const text = drawn.getSvgRoot().querySelector(":scope > text")?.getBoundingClientRect() as DOMRect;
  const body = drawn.blockFrameElement_.getBoundingClientRect();
  expect(text.width).toBeGreaterThan(0);
  expect([text.left > body.left, text.right < body.right]).toEqual([true, true]);
  expect(transformOf(find(workspace, "c"))).toBe(`translate(${drawn.width - 8},0)`);
});

test("right to left, everything is mirrored about the block's end corner", () => {
  workspace = openEditor({ rtl: true });
  load(workspace, stack(block("forward", "a"), block("flipped", "b")), block("repeat", "c"));
  const drawn = find(workspace, "a");
  const { x } = drawn.getRelativeToSurfaceXY();
  expect(drawn.blockFrameElement_.getAttribute("transform")).toBe("scale(-1 1)");
  const slot = slotBlock(drawn) as BlockSvg;
  expect(transformOf(slot)).toBe("translate(-8,56)");
  for (const text of ["1", "-1.5"]) {
    slot.inputList[0].fieldRow[0].setText(text);
    const shown = slot.getSvgRoot().querySelector("text")?.getBoundingClientRect() as DOMRect;
    const body = slot.blockFrameElement_.getBoundingClientRect();
    expect(Math.abs(shown.left + shown.right - body.left - body.right)).toBeLessThan(2);
  }
  expect(drawn.nextConnection?.x_).toBe(x - 64);
  expect(picture(drawn)).toBe("translate(-56,12) scale(1 1)");
  expect(picture(find(workspace, "b"))).toBe("translate(-16,12) scale(-1 1)");
  const repeat = find(workspace, "c");
  expect(repeat.getFirstStatementConnection()?.x_).toBe(repeat.getRelativeToSurfaceXY().x - 24);
});
