import { expect, test, vi } from "vitest";
import { bodyOf, openEditor } from "../support/editor";
import { Hand } from "../support/gestures";
import { at, block, find, load, settle, stack } from "../support/test_blocks";

const workspace = openEditor({ sounds: false });

test("a step of a drag measures nothing and writes only the drag surface", async () => {
  const dragged = stack(block("forward", "a", "", at(100, 50)), block("repeat", "b"), block("stop", "c"));
  load(workspace, dragged, block("forward", "d", "", at(100, 300)), block("stop", "e", "", at(500, 300)));
  await settle(20);
  const hand = new Hand().press(bodyOf(find(workspace, "a"))).move(30, 30);

  const written = new Set<Node>();
  const observer = new MutationObserver((records) => {
    for (const { target } of records) written.add(target);
  });
  observer.observe(document, { subtree: true, attributes: true, childList: true, characterData: true });
  const measures = [
    vi.spyOn(SVGGraphicsElement.prototype, "getBBox"),
    vi.spyOn(SVGGraphicsElement.prototype, "getScreenCTM"),
    vi.spyOn(SVGTextContentElement.prototype, "getComputedTextLength"),
    vi.spyOn(window, "getComputedStyle"),
  ];
  hand.move(60, 20);
  await settle();
  expect([...written]).toEqual([workspace.getBlockDragSurface()?.SVG_]);
  for (const measure of measures) expect(measure).not.toHaveBeenCalled();
  observer.disconnect();
  hand.release();
});
