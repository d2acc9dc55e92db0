import { beforeEach, describe, expect, test, vi } from "vitest";
import { TOOLBOX_AT_BOTTOM, TOOLBOX_AT_LEFT, TOOLBOX_AT_RIGHT } from "../../src/core/base/constants";
import type { Flyout } from "../../src/core/palette/flyout_base";
import type { Options } from "../../src/core/view/options";
import { Scrollbar } from "../../src/core/view/workspace/scrollbar";
import type { Metrics } from "../../src/core/view/workspace/workspace_metrics";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { openBareWorkspace } from "./bare_workspace";

Object.assign(Scrollbar, { scrollbarThickness: 11 });

const VIEW = { viewWidth: 1000, viewHeight: 600, absoluteLeft: 0, absoluteTop: 0 } as Metrics;
const zoomOptions = {
  controls: true,
  wheel: false,
  startScale: 0.9,
  maxScale: 3,
  minScale: 0.3,
  scaleSpeed: 1.2,
};

function open(options: Partial<Options>): WorkspaceSvg {
  const workspace = openBareWorkspace({ pathToMedia: "m/", getMetrics: () => VIEW, ...options });
  workspace.trashcan?.position();
  workspace.zoomControls_?.position();
  return workspace;
}

function placeOf(className: string): string | null | undefined {
  return document.querySelector(className)?.getAttribute("transform");
}

describe("the lower corner", () => {
  test.each<[string, Partial<Options>, string | undefined, string | undefined]>([
    ["trash can", { hasTrashcan: true }, "translate(922,509)", undefined],
    ["zoom buttons", { zoomOptions }, undefined, "translate(941,453)"],
    ["both", { hasTrashcan: true, zoomOptions }, "translate(922,509)", "translate(941,373)"],
  ])("%s", (_name, options, trashcan, zoom) => {
    open(options);
    expect([placeOf(".tessaryTrash"), placeOf(".tessaryZoom")]).toEqual([trashcan, zoom]);
  });

  test.each([
    { toolboxPosition: TOOLBOX_AT_LEFT, RTL: true, place: "translate(281,509)" },
    { toolboxPosition: TOOLBOX_AT_LEFT, RTL: false, place: "translate(922,509)" },
    { toolboxPosition: TOOLBOX_AT_RIGHT, RTL: false, place: "translate(672,509)" },
    { toolboxPosition: TOOLBOX_AT_BOTTOM, RTL: false, place: "translate(922,409)" },
  ])("is clear of a palette there: $toolboxPosition, right to left $RTL", ({ place, ...options }) => {
    const workspace = open({ hasTrashcan: true, ...options });
    const palette = { isVisible: () => true, getWorkspace: () => null, width_: 250, height_: 100 };
    workspace.flyout_ = palette as unknown as Flyout;
    workspace.trashcan?.position();
    expect(placeOf(".tessaryTrash")).toBe(place);
    workspace.flyout_ = null;
  });
});

describe("the trash can", () => {
  let workspace: WorkspaceSvg;
  const look = () => {
    const [, lid] = document.querySelectorAll(".tessaryTrash image");
    const opacity = document.querySelector<SVGElement>(".tessaryTrash")?.style.opacity;
    return [lid?.getAttribute("transform"), opacity];
  };

  beforeEach(() => {
    vi.useFakeTimers();
    workspace = open({ hasTrashcan: true });
  });

  test("opens its lid in steps and can change its mind", () => {
    expect(look()).toEqual(["rotate(0,43,14)", "0.4"]);
    workspace.trashcan?.setOpen_(true);
    expect(look()[0]).toBe("rotate(9,43,14)");
    workspace.trashcan?.setOpen_(true);
    vi.advanceTimersByTime(20);
    expect(look()[0]).toBe("rotate(18,43,14)");
    workspace.trashcan?.close();
    expect(look()[0]).toBe("rotate(9,43,14)");
    workspace.trashcan?.setOpen_(true);
    vi.advanceTimersByTime(60);
    expect(look()).toEqual(["rotate(45,43,14)", "0.8"]);
    expect(vi.getTimerCount()).toBe(0);
  });

  test("deletes around itself, wherever it stands", () => {
    const svg = workspace.getParentSvg().getBoundingClientRect();
    const expected = { left: svg.left + 912, top: svg.top + 499, width: 67, height: 80 };
    expect(workspace.trashcan?.getClientRect()).toMatchObject(expected);
  });

  test("moves no lid once it is gone", () => {
    const { trashcan } = workspace;
    trashcan?.setOpen_(true);
    trashcan?.dispose();
    trashcan?.close();
    expect(vi.getTimerCount()).toBe(0);
    expect(trashcan?.getClientRect()).toBeNull();
  });
});

test("the zoom buttons zoom in, out and back", () => {
  const workspace = open({ zoomOptions });
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const press = (picture: string) =>
    document
      .querySelector(`.tessaryZoom image[*|href="m/${picture}"]`)
      ?.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
  const scales = ["zoom-in.svg", "zoom-out.svg", "zoom-out.svg", "zoom-reset.svg"].map((picture) => {
    press(picture);
    return Number(workspace.scale.toFixed(3));
  });
  expect(scales).toEqual([1.2, 1, 0.833, 0.9]);
});
