import { beforeEach, describe, expect, it, vi } from "vitest";
import * as Events from "../../src/core/model/events";
import { Workspace } from "../../src/core/model/workspace";
import * as Xml from "../../src/core/model/xml";
import {
  defineTestBlocks,
  find,
  flush,
  isQuiet,
  listen,
  load,
  normalised,
  textOf,
} from "../support/projects";

const NUMBER = '<shadow type="math_number" id="S"><field name="NUM">1</field></shadow>';
const WITH_SHADOW = `<variables/><block type="p" id="P" x="40" y="200"><value name="X">${NUMBER}</value></block>`;

let workspace: Workspace;

beforeEach(() => {
  defineTestBlocks();
  workspace = new Workspace();
});

describe("a project read and written again", () => {
  it.each([
    ["nothing", "<variables/>"],
    ["a shadow in an input", WITH_SHADOW],
    [
      "variables and a field that refers to one",
      '<variables><variable type="" id="V1" islocal="false" iscloud="false">a &amp; b</variable>' +
        '<variable type="list" id="V2" islocal="true" iscloud="false">a &amp; b</variable></variables>' +
        '<block type="v" id="B" x="0" y="0"><field name="VAR" id="V1" variabletype="">a &amp; b</field></block>',
    ],
    [
      "flags, texts and nesting",
      '<variables/><block type="c" id="C" inline="false" collapsed="true" disabled="true" deletable="false" ' +
        'movable="false" editable="false" x="-5" y="7"><comment>two\nlines</comment><data>&lt;any&gt;</data>' +
        '<statement name="DO"><block type="s" id="S1"/></statement><next><block type="s" id="S2"/></next></block>',
    ],
    [
      "a comment on the canvas",
      '<variables/><comment id="N" minimized="true" x="1" y="2" h="187" w="80">note</comment>',
    ],
  ])("%s", (_what, project) => {
    load(workspace, project);
    expect(textOf(workspace)).toBe(normalised(project));
  });

  it("leaves out ids where asked", () => {
    load(workspace, WITH_SHADOW);
    expect(Xml.domToText(Xml.blockToDom(find(workspace, "P"), true))).toBe(
      '<block type="p"><value name="X"><shadow type="math_number"><field name="NUM">1</field></shadow></value></block>',
    );
  });

  it("reads what a page's own markup makes of it", () => {
    const page = document.createElement("div");
    page.innerHTML = `<xml><block type="p" id="P"><value name="X">${NUMBER}
      <block type="math_number" id="V"></block></value></block></xml>`;
    Xml.domToWorkspace(page.firstElementChild as Element, workspace);
    const text = Xml.domToText(Xml.blockToDom(find(workspace, "P")));
    expect(text).toBe(
      `<block type="p" id="P"><value name="X">${NUMBER}<block type="math_number" id="V"><field name="NUM">0</field></block></value></block>`,
    );
  });

  it("is written with one tag a line for people", () => {
    load(workspace, WITH_SHADOW);
    expect(Xml.domToPrettyText(Xml.blockToDom(find(workspace, "P")))).toBe(
      [
        '<block type="p" id="P">',
        '  <value name="X">',
        '    <shadow type="math_number" id="S">',
        '      <field name="NUM">1</field>',
        "    </shadow>",
        "  </value>",
        "</block>",
      ].join("\n"),
    );
  });
});

it("keeps what a shadow held while another block covers it", () => {
  load(workspace, WITH_SHADOW);
  const p = find(workspace, "P");
  find(workspace, "S").setFieldValue("7", "NUM");
  const real = workspace.newBlock("math_number", "V");
  real.setFieldValue("3", "NUM");
  p.getInput("X")?.connection?.connect(real.outputConnection);
  expect(Xml.domToText(Xml.blockToDom(p))).toContain(
    '<value name="X"><shadow type="math_number" id="S"><field name="NUM">7</field></shadow>' +
      '<block type="math_number" id="V"><field name="NUM">3</field></block></value>',
  );
  real.unplug();
  const shadow = p.getInputTargetBlock("X");
  expect([shadow?.isShadow(), shadow?.id, shadow?.getFieldValue("NUM")]).toEqual([true, "S", "7"]);
});

describe("a bad file", () => {
  it.each(["", "no XML", "<xml><block></xml>", "<project/>", "<xml/><!-- more -->"])(
    "is no project: %s",
    (text) => {
      expect(() => Xml.textToDom(text)).toThrow("Tessary.Xml.textToDom did not obtain a valid XML tree.");
    },
  );

  it.each([
    ['<block type="s"><next><block type="nope"/></next></block>', 'Error: Unknown block type "nope".'],
    ["<block/>", "Block type unspecified: <block"],
    [
      '<block type="s"><next><block type="math_number"/></next></block>',
      "Next block does not have previous statement.",
    ],
    ['<block type="math_number"><next><block type="s"/></next></block>', "Next statement does not exist."],
    [
      '<block type="s"><next><block type="s"/></next><next><block type="s"/></next></block>',
      "Next statement is already connected.",
    ],
    [
      '<block type="c"><statement name="DO"><block type="math_number"/></statement></block>',
      "incompatible types",
    ],
    [
      '<block type="p"><value name="X"><shadow type="p"><next><block type="s"/></next></shadow></value></block>',
      "Shadow block not allowed non-shadow child.",
    ],
    ['<shadow type="s"/>', "Shadow block cannot be a top-level block."],
    ["<variables/>", "'variables' tag must exist once before block and shadow tag elements"],
  ])("fails without leaving a half-built block: %s", async (bad, message) => {
    const events = listen(workspace);
    expect(() => load(workspace, `<block type="s" id="GOOD"/>${bad}`)).toThrow(message);
    expect(workspace.getAllBlocks().map(({ id }) => id)).toEqual(["GOOD"]);
    expect([...workspace.blockDB_.keys()]).toEqual(["GOOD"]);
    expect(isQuiet()).toBe(true);
    await flush();
    expect(events.map(({ type }) => type)).toEqual(["create", "move"]);
  });

  it("loads what it can of a block with unknown parts", () => {
    const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
    load(
      workspace,
      `<block type="p" id="P" x="a" y="3">text<!-- note --><field name="NO">1</field><extra/>
        <value name="NO"><block type="nope"/></value>
        <value name="X"><block type="math_number"><title name="NUM">4</title></block></value></block>`,
    );
    const p = find(workspace, "P");
    expect(p.getInputTargetBlock("X")?.getFieldValue("NUM")).toBe("4");
    expect(p.getRelativeToSurfaceXY()).toMatchObject({ x: 0, y: 0 });
    expect(warn.mock.calls.flat()).toEqual([
      "Ignoring non-existent field NO in block p",
      "Ignoring unknown tag: extra",
      "Ignoring non-existent input NO in block p",
    ]);
  });
});

it("puts all events of a load into one undo step, and gives taken ids anew", async () => {
  load(workspace, '<block type="s" id="A" x="1" y="1"/>');
  await flush();
  const events = listen(workspace);
  const [copy] = load(workspace, '<block type="v" id="A"/><comment x="3" y="4">note</comment>');
  expect(copy).toHaveLength(20);
  await flush();
  expect(events.map(({ type }) => type)).toEqual(["var_create", "create", "move", "comment_create"]);
  expect(new Set(events.map(({ group }) => group)).size).toBe(1);
  workspace.undo(false);
  expect(textOf(workspace)).toBe(normalised('<variables/><block type="s" id="A" x="1" y="1"/>'));
});

it("builds silently while events are off", async () => {
  const events = listen(workspace);
  Events.withoutEvents(() => load(workspace, WITH_SHADOW));
  await flush();
  expect(events).toEqual([]);
});
