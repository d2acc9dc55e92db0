import { afterEach, beforeEach, expect, test } from "vitest";
import type { WorkspaceSvg } from "../../src/core/view/workspace/workspace_svg";
import { Rovascript2 } from "../../src/generators/rovascript2";
import { bodyOf, openEditor } from "../support/editor";
import { Hand } from "../support/gestures";
import { at, find, load, settle, stack } from "../support/test_blocks";
import "../../src/blocks_common/math";
import "../../src/blocks_custom/rovanel_ubex";
import "../../src/blocks_horizontal/control";

let workspace: WorkspaceSvg;

beforeEach(async () => {
  workspace = openEditor();
  const slot = (name: string, number: number) =>
    `<value name="${name}"><shadow type="math_number"><field name="NUM">${number}</field></shadow></value>`;
  load(
    workspace,
    stack(
      `<block type="rovanel_start" id="start" ${at(100, 100)}></block>`,
      `<block type="rovanel_forward" id="forward">${slot("SECONDS", 1)}</block>`,
      '<block type="rovanel_stop" id="stop"></block>',
    ),
    `<block type="control_repeat" id="repeat" ${at(400, 400)}>${slot("TIMES", 4)}</block>`,
  );
  await settle();
});

afterEach(() => settle());

test("the robot gets no preview, only what was dropped", () => {
  const code = () => Rovascript2.workspaceToCode(workspace);
  const before = code();
  expect(before).toBe("F(1);S\nREPEAT(4){}");

  const { x, y } = find(workspace, "forward").getRelativeToSurfaceXY();
  const hand = new Hand("touch").press(bodyOf(find(workspace, "repeat")));
  // With its mouth around the forward block.
  hand.move(x - 400 - 24, y + 5 - 400);
  expect(find(workspace, "forward").getParent()?.isInsertionMarker()).toBe(true);
  expect(code()).toBe(before);
  hand.release();
  expect(code()).toBe("REPEAT(4){F(1);S}");
});
