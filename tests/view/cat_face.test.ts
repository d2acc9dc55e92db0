import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { Themes } from "../../src/core/base/constants";
import { Tessary } from "../../src/core/base/tessary";
import * as utils from "../../src/core/base/utils";
import type { BlockSvg } from "../../src/core/view/block/block_svg";
import type { CatFace } from "../../src/core/view/renderers/cat_face";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { openEditor } from "../support/editor";
import { at, block, find, load } from "../support/test_blocks";

const RIGHT_EAR_UP = "c1.9,-2.3 14.7,-17.2 18.4,-15.4c3.1,1.5 9.4,12.3 8.4,24.8";
const LEFT_EAR_UP = "c-1,-12.5 5.3,-23.3 8.4,-24.8c3.7,-1.8 16.5,13.1 18.4,15.4";
const EARS_UP = `m 0,0 ${LEFT_EAR_UP} h 9 ${RIGHT_EAR_UP} z`;

let workspace: WorkspaceSvg;
let hat: BlockSvg;
let face: CatFace;

/** A hat as a renderer with ears and faces leaves it. */
function openHat(rtl = false): void {
  workspace = openEditor({ rtl });
  load(workspace, block("start", "hat", "", at(100, 100)));
  hat = find(workspace, "hat");
  face = hat.catFace_ as CatFace;
  hat.startHat_ = true;
  hat.initCatStuff();
  face.body.setAttribute("d", EARS_UP);
  for (const name of ["eye", "eye2", "closedEye", "closedEye2"] as const) {
    face[name] = utils.createSvgElement("path", {}, face.face);
  }
}

function enter(element: Element | null): void {
  element?.dispatchEvent(new MouseEvent("mouseenter"));
}

function movePointer(clientX: number, clientY: number): void {
  document.dispatchEvent(new MouseEvent("mousemove", { clientX, clientY }));
}

beforeEach(() => {
  vi.useFakeTimers();
  Tessary.setTheme(Themes.CAT_BLOCKS);
  window.CAT_CHASE_MOUSE = true;
});

afterEach(() => {
  Tessary.setTheme(Themes.CLASSIC);
  window.CAT_CHASE_MOUSE = undefined;
});

test("the outline is the body, drawn as ever; ears come once", () => {
  openHat();
  hat.initCatStuff();
  expect(hat.blockFrameElement_).toBe(face.body);
  expect([...face.outline.children]).toEqual([face.body, face.face, face.ear, face.ear2]);
});

test("the eyes blink for a moment", () => {
  openHat();
  enter(face.outline);
  const opacities = () => [face.eye, face.closedEye2].map((eye) => eye?.getAttribute("fill-opacity"));
  expect(opacities()).toEqual(["0", "0.6"]);
  vi.advanceTimersByTime(100);
  expect(opacities()).toEqual(["0.6", "0"]);
});

test("only the ear that was entered last is folded", () => {
  openHat();
  const shape = () => {
    const path = face.body.getAttribute("d") ?? "";
    return [path.includes(LEFT_EAR_UP), path.includes(RIGHT_EAR_UP)];
  };
  enter(face.ear);
  expect(shape()).toEqual([true, false]);
  vi.advanceTimersByTime(20);
  enter(face.ear2);
  expect(shape()).toEqual([false, true]);
  vi.advanceTimersByTime(49);
  expect(shape()).toEqual([false, true]);
  vi.advanceTimersByTime(1);
  expect(face.body.getAttribute("d")).toBe(EARS_UP);
});

describe("the face turns towards the pointer", () => {
  function turnOfFace(): number[] {
    return (face.face.style.transform.match(/[-\d.e]+(?=px)/g) ?? []).map(Number);
  }

  test.each([
    ["to the side", 1e6, 0, 5, 0],
    ["down", 0, 1e6, 0, 2],
    ["not at all on the spot", 0, 0, 0, 0],
  ])("%s", (_name, dx, dy, x, y) => {
    openHat();
    // The pointer stands on whole pixels.
    hat.moveBy(0.5, 0);
    const from = hat.getCatFacePosition();
    movePointer(from.x + dx, from.y + dy);
    expect(turnOfFace()[0]).toBeCloseTo(x, 2);
    expect(turnOfFace()[1]).toBeCloseTo(y, 2);
  });

  test("not more often than every 60 ms, and not while its stack runs", () => {
    openHat();
    movePointer(5000, 100);
    const first = face.face.style.transform;
    vi.advanceTimersByTime(30);
    movePointer(0, 5000);
    expect(face.face.style.transform).toBe(first);
    vi.advanceTimersByTime(30);
    movePointer(0, 5000);
    expect(face.face.style.transform).not.toBe(first);

    hat.setGlowStack(true);
    vi.advanceTimersByTime(100);
    movePointer(5000, 100);
    expect(face.face.style.transform).toBe("");
  });

  test("a mirrored face has its own resting place", () => {
    openHat(true);
    expect(face.face.style.transform).toBe("translate(-87px, 0px)");
    expect(face.ear?.getAttribute("transform")).toBe("scale(-1 1)");
  });
});
