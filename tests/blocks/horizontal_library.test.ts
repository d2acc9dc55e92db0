import "../../src/blocks_common/colour";
import "../../src/blocks_common/math";
import "../../src/blocks_common/matrix";
import "../../src/blocks_common/note";
import "../../src/blocks_common/text";
import "../../src/blocks_custom/horizontal_setup";
import "../../src/blocks_custom/rovanel_ubex";
import { beforeEach, describe, expect, test } from "vitest";
import { defaultToolbox, defaultToolboxSimple } from "../../src/blocks_horizontal/default_toolbox";
import { Colours } from "../../src/core/base/colours";
import { Msg } from "../../src/core/base/msg";
import { FieldIconMenu } from "../../src/core/fields/field_iconmenu";
import { FieldImage } from "../../src/core/fields/field_image";
import type { Block } from "../../src/core/model/block";
import { Blocks } from "../../src/core/model/blocks";
import { Workspace } from "../../src/core/model/workspace";
import { load, textOf } from "../support/projects";

let workspace: Workspace;

beforeEach(() => {
  workspace = new Workspace();
});

function pictureOf(block: Block): FieldImage | undefined {
  return block.inputList
    .flatMap(({ fieldRow }) => fieldRow)
    .find((field): field is FieldImage => field instanceof FieldImage);
}

/** "^" a block may stand above, "v" one below, "o" it gives a value; then its rows, a picture as its alternative text. */
function shapeOf(block: Block): string {
  const rows = block.inputList.map(({ name, fieldRow }) =>
    [...fieldRow.map((field) => field.getText()), name].filter(Boolean).join(" "),
  );
  const connections = [
    block.previousConnection && "^",
    block.nextConnection && "v",
    block.outputConnection && "o",
  ];
  return `${connections.filter(Boolean).join("")} ${rows.join(", ")}`;
}

describe("a picture block", () => {
  test.each([
    ["rovanel_start", "v Al Ejecutar", Colours.event, "events"],
    ["rovanel_forward", "^v Avanzar SECONDS", Colours.motion, "motion"],
    ["rovanel_stop", "^v Detener", Colours.motion, "motion"],
    ["control_repeat", "^v SUBSTACK, * TIMES", Colours.control, "control"],
    ["control_forever", "^ SUBSTACK, *", Colours.control, "control"],
    ["control_stop", "^ Stop", Colours.control, "control"],
    ["control_wait", "^v Wait DURATION", Colours.control, "control"],
    ["event_whenflagclicked", "v When green flag clicked", Colours.event, "events"],
    ["event_whenbroadcastreceived", "v Broadcast received CHOICE", Colours.event, "events"],
    ["event_broadcast", "^v Broadcast CHOICE", Colours.event, "events"],
    ["karvo_setcolor", "^v Set LED Color CHOICE", Colours.looks, "looks"],
    ["karvo_motorclockwise", "^v Turn motor clockwise DURATION", Colours.motion, "motion"],
    ["karvo_whentilt", "v When tilted CHOICE", Colours.event, "events"],
  ])("%s: %s", (type, shape, colours, category) => {
    const block = workspace.newBlock(type);
    expect(shapeOf(block)).toBe(shape);
    expect(block.getCategory()).toBe(category);
    const { primary, secondary, tertiary, quaternary } = colours;
    expect([
      block.getColour(),
      block.getColourSecondary(),
      block.getColourTertiary(),
      block.getColourQuaternary(),
    ]).toEqual([primary, secondary, tertiary, quaternary]);
  });

  test("takes the robot's words as they are when it is built", () => {
    const early = workspace.newBlock("rovanel_left");
    const text = Msg.ROVANEL_LEFT_ALT;
    Msg.ROVANEL_LEFT_ALT = "";
    const late = workspace.newBlock("rovanel_left");
    Msg.ROVANEL_LEFT_ALT = text;
    expect(pictureOf(early)?.getText()).toBe("Girar Izquierda");
    expect(pictureOf(late)?.getText()).toBe("Girar Izquierda (vueltas)");
  });

  test("accepts numbers only where it counts", () => {
    const slot = workspace.newBlock("rovanel_forward").getInput("SECONDS")?.connection;
    const fits = (type: string) => {
      const { outputConnection } = workspace.newBlock(type);
      return outputConnection && slot?.checkType_(outputConnection);
    };
    expect(["math_angle", "note", "dropdown_broadcast"].map(fits)).toEqual([true, true, true]);
    expect(["text", "colour_picker"].map(fits)).toEqual([false, false]);
  });
});

describe("a value block", () => {
  test.each([
    ["math_number", "0"],
    ["math_integer", "0"],
    ["math_whole_number", "0"],
    ["math_positive_number", "0"],
    ["math_angle", "90"],
    ["note", "60"],
    ["text", ""],
    ["dropdown_broadcast", "blue"],
    ["dropdown_karvo_motorspeed", "slow"],
    ["dropdown_karvo_whentilt", ""],
  ])("%s starts with %j", (type, value) => {
    const [field] = workspace.newBlock(type).inputList[0].fieldRow;
    expect(field.getValue()).toBe(value);
  });

  test("of a colour starts with any", () => {
    const colours = Array.from({ length: 50 }, () =>
      workspace.newBlock("colour_picker").getFieldValue("COLOUR"),
    );
    for (const colour of colours) expect(colour).toMatch(/^#[0-9a-f]{6}$/);
    expect(new Set(colours).size).toBeGreaterThan(1);
  });

  test("of LEDs needs the colours of the other grammar", () => {
    expect(() => workspace.newBlock("matrix")).toThrow('Error: Extension "colours_pen" not found.');
  });
});

test("the default toolboxes hold nothing that can't be built", () => {
  const parse = (text: string) => new DOMParser().parseFromString(text.trim(), "text/xml").documentElement;
  const categories = [...parse(defaultToolbox).children];
  expect(categories.map((category) => category.getAttribute("name"))).toEqual(["Events", "Control", "Karvo"]);
  for (const category of categories) load(workspace, category.innerHTML);
  expect(workspace.getTopBlocks(false)).toHaveLength(13);
  expect(textOf(workspace)).toContain('<field name="CHOICE">forward</field>');
  expect(parse(defaultToolboxSimple).innerHTML.replace(/\s+/g, "")).toBe(
    [categories[0].innerHTML, categories[1].innerHTML].join("").replace(/\s+/g, ""),
  );
});

test("every picture of the library lies in the media folder", async () => {
  const files = new Set<string>();
  for (const type of Object.keys(Blocks).filter((type) =>
    /^(rovanel|control|event|karvo|dropdown)_/.test(type),
  )) {
    const block = workspace.newBlock(type);
    files.add(pictureOf(block)?.getValue() ?? "");
    const menu = block.getField("CHOICE");
    if (!(menu instanceof FieldIconMenu)) continue;
    for (const icon of menu.icons_) if (icon.type !== "placeholder") files.add(icon.src);
  }
  files.delete("");
  const pictures = import.meta.glob("../../public/devices/rovanel-ubex/zorbic/media/icons/*.svg");
  const shipped = Object.keys(pictures).map((path) => path.replace(/.*\/media\//, "media/"));
  expect([...files].filter((file) => !shipped.includes(file))).toEqual([]);
});
