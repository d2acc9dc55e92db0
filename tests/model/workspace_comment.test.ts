import { beforeEach, expect, it } from "vitest";
import { Workspace } from "../../src/core/model/workspace";
import { WorkspaceComment } from "../../src/core/model/workspace_comment";
import * as Xml from "../../src/core/model/xml";
import { flush, listen, load, textOf } from "../support/projects";

let workspace: Workspace;

beforeEach(() => {
  workspace = new Workspace();
});

it("reads sizes and places, and falls back where they are no numbers", () => {
  load(
    workspace,
    '<comment id="A" h="" w="12.7px" x="3">a</comment><comment id="A" h="tall" x="10.5" y="-2.5"/>',
  );
  const [first, second] = workspace.getTopComments() as WorkspaceComment[];
  expect(Xml.domToText(first.toXmlWithXY())).toBe('<comment id="A" x="0" y="0" h="100" w="12">a</comment>');
  expect(Xml.domToText(second.toXmlWithXY(true))).toBe('<comment x="10" y="-2" h="100" w="100"/>');
  expect(second.id).toHaveLength(20);
});

it("announces itself once, in its final place, and can be undone in every change", async () => {
  const events = listen(workspace);
  load(workspace, '<comment id="A" x="3" y="4">a</comment>');
  await flush();
  expect(events.map(({ type }) => type)).toEqual(["comment_create"]);
  const comment = workspace.getCommentById("A") as WorkspaceComment;
  const texts = [textOf(workspace)];
  for (const change of [
    () => comment.setText("b"),
    () => comment.setText("b"),
    () => comment.setSize(50.5, 60),
    () => comment.setMinimized(true),
    () => comment.moveBy(5, 5),
    () => comment.dispose(),
  ]) {
    change();
    await flush();
    if (textOf(workspace) !== texts[0]) texts.unshift(textOf(workspace));
  }
  expect(events).toHaveLength(6);
  for (const text of texts.slice(1)) {
    workspace.undo(false);
    expect(textOf(workspace)).toBe(text);
  }
});

it.each([
  [false, "abcdefghijkl", "abcdefghijkl"],
  [false, "abcdefghijklm", "abcdefghijkl…"],
  [true, "abcdefghijklm", "…abcdefghijkl"],
  [false, "abcdefghijk🤖m", "abcdefghijk…"],
])("shortens its label (right to left: %s)", (RTL, text, label) => {
  const comment = new WorkspaceComment(new Workspace({ RTL }), text, 100, 100, false);
  expect(comment.getLabelText()).toBe(label);
});

it("can't be deleted or moved in a read-only workspace", () => {
  const comment = new WorkspaceComment(new Workspace({ readOnly: true }), "", 100, 100, false);
  expect([comment.isDeletable(), comment.isMovable()]).toEqual([false, false]);
});
