import { beforeEach, describe, expect, it, vi } from "vitest";
import { createXmlElement } from "../../src/core/base/xml_text";
import { type BlockDefinition, Blocks } from "../../src/core/model/blocks";
import type { Connection } from "../../src/core/model/connection";
import * as Events from "../../src/core/model/events";
import { Workspace } from "../../src/core/model/workspace";
import * as Xml from "../../src/core/model/xml";
import { find, flush, isQuiet, listen, load, normalised, textOf } from "../support/projects";
import "../support/test_blocks";

const NUMBER = '<shadow type="math_number" id="S"><field name="NUM">1</field></shadow>';
const WITH_SHADOW = `<variables/><block type="forward" id="P" x="40" y="200"><value name="SECONDS">${NUMBER}</value></block>`;

let workspace: Workspace;

beforeEach(() => {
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
        '<block type="set" id="B" x="0" y="0"><field name="VAR" id="V1" variabletype="">a &amp; b</field></block>',
    ],
    [
      "flags, texts and nesting",
      '<variables/><block type="repeat" id="C" inline="false" collapsed="true" disabled="true" deletable="false" ' +
        'movable="false" editable="false" x="-5" y="7"><comment>two\nlines</comment><data>&lt;any&gt;</data>' +
        '<statement name="SUBSTACK"><block type="stop" id="S1"/></statement><next><block type="stop" id="S2"/></next></block>',
    ],
    [
      "a comment on the canvas",
      '<variables/><comment id="N" minimized="true" x="1" y="2" h="187" w="80">note</comment>',
    ],
  ])("%s", (_what, project) => {
    load(workspace, project);
    expect(textOf(workspace)).toBe(normalised(project));
  });

  it("holds the same place, however its block came there", () => {
    load(workspace, '<block type="stop" id="A" x="0" y="0"/>');
    for (const dx of [0.1, 4.1, 0.3]) find(workspace, "A").moveBy(dx, 1);
    expect(textOf(workspace)).toContain('x="5" y="3"');
    load(workspace, '<block type="stop" id="B" x="0" y="0"/>');
    // As a host page reads them from its own inputs.
    find(workspace, "B").moveBy("7" as never, "8" as never);
    expect(textOf(workspace)).toContain('x="7" y="8"');
  });

  it("leaves out ids where asked", () => {
    load(workspace, WITH_SHADOW);
    expect(Xml.domToText(Xml.blockToDom(find(workspace, "P"), true))).toBe(
      '<block type="forward"><value name="SECONDS"><shadow type="math_number"><field name="NUM">1</field></shadow></value></block>',
    );
  });

  it("reads what a page's own markup makes of it", () => {
    const page = document.createElement("div");
    page.innerHTML = `<xml><block type="forward" id="P"><value name="SECONDS">${NUMBER}
      <block type="math_number" id="V"></block></value></block></xml>`;
    Xml.domToWorkspace(page.firstElementChild as Element, workspace);
    const text = Xml.domToText(Xml.blockToDom(find(workspace, "P")));
    expect(text).toBe(
      `<block type="forward" id="P"><value name="SECONDS">${NUMBER}<block type="math_number" id="V"><field name="NUM">0</field></block></value></block>`,
    );
  });

  it("is written with one tag a line for people", () => {
    load(workspace, WITH_SHADOW);
    expect(Xml.domToPrettyText(Xml.blockToDom(find(workspace, "P")))).toBe(
      [
        '<block type="forward" id="P">',
        '  <value name="SECONDS">',
        '    <shadow type="math_number" id="S">',
        '      <field name="NUM">1</field>',
        "    </shadow>",
        "  </value>",
        "</block>",
      ].join("\n"),
    );
  });
});

it("writes no default value that lost its place: nobody could open the project again", () => {
  workspace.newBlock("stop").setShadow(true);
  expect(textOf(workspace)).toBe(normalised("<variables/>"));
});

it("keeps what a shadow held while another block covers it", () => {
  load(workspace, WITH_SHADOW);
  const p = find(workspace, "P");
  find(workspace, "S").setFieldValue("7", "NUM");
  const real = workspace.newBlock("math_number", "V");
  real.setFieldValue("3", "NUM");
  p.getInput("SECONDS")?.connection?.connect(real.outputConnection);
  expect(Xml.domToText(Xml.blockToDom(p))).toContain(
    '<value name="SECONDS"><shadow type="math_number" id="S"><field name="NUM">7</field></shadow>' +
      '<block type="math_number" id="V"><field name="NUM">3</field></block></value>',
  );
  real.unplug();
  const shadow = p.getInputTargetBlock("SECONDS");
  expect([shadow?.isShadow(), shadow?.id, shadow?.getFieldValue("NUM")]).toEqual([true, "S", "7"]);
});

it("lets a host's block keep its mutation, and change it later", async () => {
  const keeper: BlockDefinition & { own?: Element } = {
    init() {
      this.jsonInit({
        message0: "%1",
        args0: [{ type: "field_input", name: "TEXT" }],
        previousStatement: null,
      });
    },
    mutationToDom: () => keeper.own ?? null,
    domToMutation(mutation) {
      mutation.remove();
      keeper.own = mutation;
    },
  };
  Blocks.keeper = keeper;
  load(workspace, '<block type="keeper" id="K"><mutation n="1"/><field name="TEXT">hi</field></block>');
  expect(find(workspace, "K").getFieldValue("TEXT")).toBe("hi");
  find(workspace, "K").dispose();
  keeper.own?.setAttribute("n", "2");
  await flush();
  workspace.undo(false);
  expect(keeper.own?.getAttribute("n")).toBe("1");
});

it("writes stacks of any length", () => {
  const top = workspace.newBlock("stop");
  let last = top;
  for (let count = 1; count < 6000; count++) {
    const next = workspace.newBlock("stop");
    last.nextConnection?.connect(next.previousConnection as Connection);
    last = next;
  }
  expect(Xml.blockToDom(top).getElementsByTagName("block")).toHaveLength(5999);
});

describe("a bad file", () => {
  it.each(["", "no XML", "<xml><block></xml>", "<project/>", "<xml/><!-- more -->"])(
    "is no project: %s",
    (text) => {
      expect(() => Xml.textToDom(text)).toThrow("Tessary.Xml.textToDom did not obtain a valid XML tree.");
    },
  );

  it.each([
    ['<block type="stop"><next><block type="nope"/></next></block>', 'Error: Unknown block type "nope".'],
    ["<block/>", "Block type unspecified: <block"],
    [
      '<block type="stop"><next><block type="math_number"/></next></block>',
      "Next block does not have previous statement.",
    ],
    ['<block type="math_number"><next><block type="stop"/></next></block>', "Next statement does not exist."],
    [
      '<block type="stop"><next><block type="stop"/></next><next><block type="stop"/></next></block>',
      "Next statement is already connected.",
    ],
    [
      '<block type="repeat"><statement name="SUBSTACK"><block type="math_number"/></statement></block>',
      "incompatible types",
    ],
    [
      '<block type="forward"><value name="SECONDS"><shadow type="forward"><next><block type="stop"/></next></shadow></value></block>',
      "Shadow block not allowed non-shadow child.",
    ],
    ['<shadow type="stop"/>', "Shadow block cannot be a top-level block."],
    ["<variables/>", "'variables' tag must exist once before block and shadow tag elements"],
  ])("fails without leaving a half-built block: %s", async (bad, message) => {
    const events = listen(workspace);
    expect(() => load(workspace, `<block type="stop" id="GOOD"/>${bad}`)).toThrow(message);
    expect(workspace.getAllBlocks().map(({ id }) => id)).toEqual(["GOOD"]);
    expect([...workspace.blockDB_.keys()]).toEqual(["GOOD"]);
    expect(isQuiet()).toBe(true);
    await flush();
    expect(events.map(({ type }) => type)).toEqual(["create", "move"]);
  });

  it("leaves nothing of a tree that is nested too deeply, and goes on working", () => {
    const project = createXmlElement("xml");
    let innermost = project;
    for (let depth = 0; depth < 10000; depth++) {
      const slot = createXmlElement("value", { name: "VALUE" });
      innermost.append(createXmlElement("block", { type: "minus" }, slot));
      innermost = slot;
    }
    expect(() => Xml.domToWorkspace(project, workspace)).toThrow(RangeError);
    expect([workspace.getAllBlocks().length, workspace.blockDB_.size, isQuiet()]).toEqual([0, 0, true]);
  });

  it("keeps both blocks that it gives to one input, each with its event", async () => {
    const value = (id: string) =>
      `<value name="SECONDS"><block type="math_number" id="${id}"><field name="NUM">1</field></block></value>`;
    const events = listen(workspace);
    load(workspace, `<block type="forward" id="P">${value("A")}${value("B")}</block>`);
    expect(find(workspace, "P").getInputTargetBlock("SECONDS")?.id).toBe("B");
    await flush();
    const created = events.filter((event) => event instanceof Events.BlockCreate);
    expect(created.map(({ ids }) => ids)).toEqual([["P", "B"], ["A"]]);
    workspace.undo(false);
    expect(workspace.getAllBlocks()).toEqual([]);
  });

  it("puts what lies beyond any canvas at its origin", () => {
    load(workspace, '<block type="stop" id="P" x="12345678" y="-99999999999999999999"/>');
    expect(find(workspace, "P").getRelativeToSurfaceXY()).toMatchObject({ x: 0, y: 0 });
  });

  it("loads what it can of a block with unknown parts", () => {
    const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
    load(
      workspace,
      `<block type="forward" id="P" x="a" y="3">text<!-- note --><field name="NO">1</field><extra/>
        <value name="NO"><block type="nope"/></value>
        <value name="SECONDS"><block type="math_number"><title name="NUM">4</title></block></value></block>`,
    );
    const p = find(workspace, "P");
    expect(p.getInputTargetBlock("SECONDS")?.getFieldValue("NUM")).toBe("4");
    expect(p.getRelativeToSurfaceXY()).toMatchObject({ x: 0, y: 0 });
    expect(warn.mock.calls.flat()).toEqual([
      "Ignoring non-existent field NO in block forward",
      "Ignoring unknown tag: extra",
      "Ignoring non-existent input NO in block forward",
    ]);
  });
});

it("puts all events of a load into one undo step, and gives taken ids anew", async () => {
  load(workspace, '<block type="stop" id="A" x="1" y="1"/>');
  await flush();
  const events = listen(workspace);
  const [copy] = load(workspace, '<block type="set" id="A"/><comment x="3" y="4">note</comment>');
  expect(copy).toHaveLength(20);
  await flush();
  expect(events.map(({ type }) => type)).toEqual(["var_create", "create", "move", "comment_create"]);
  expect(new Set(events.map(({ group }) => group)).size).toBe(1);
  workspace.undo(false);
  expect(textOf(workspace)).toBe(normalised('<variables/><block type="stop" id="A" x="1" y="1"/>'));
});

it("builds silently while events are off", async () => {
  const events = listen(workspace);
  Events.withoutEvents(() => load(workspace, WITH_SHADOW));
  await flush();
  expect(events).toEqual([]);
});
