import { beforeEach, describe, expect, test } from "vitest";
import { defaultToolbox } from "../../src/blocks_vertical/default_toolbox";
import { type ColourKey, colourHelper } from "../../src/blocks_vertical/vertical_extensions";
import { type CategoryColours, Colours } from "../../src/core/base/colours";
import { OUTPUT_SHAPE_HEXAGONAL } from "../../src/core/base/constants";
import { Msg } from "../../src/core/base/msg";
import { parseXml } from "../../src/core/base/xml_text";
import type { FieldDropdown } from "../../src/core/fields/field_dropdown";
import { FieldImage } from "../../src/core/fields/field_image";
import type { Block } from "../../src/core/model/block";
import { Blocks } from "../../src/core/model/blocks";
import type { Connection } from "../../src/core/model/connection";
import type { BlockChange } from "../../src/core/model/events";
import * as Events from "../../src/core/model/events";
import { Workspace } from "../../src/core/model/workspace";
import type { MenuOption } from "../../src/core/widgets/context_menu";
import type { Menu, MenuItem } from "../../src/core/widgets/menu";
import { englishMessages } from "../../src/msg/messages";
import { find, flush, isQuiet, listen, load, textOf } from "../support/projects";
import { describeBlock } from "./describe_block";

Object.assign(Msg, englishMessages);

let workspace: Workspace;

beforeEach(() => {
  workspace = new Workspace();
});

/** Each category with the key of its colours and its blocks as people read them. */
const LIBRARY: [category: string, colours: ColourKey, blocks: string][] = [
  [
    "motion",
    "motion",
    `
    motion_movesteps: stack move (STEPS) steps
    motion_turnright: stack turn *rotate-right* (DEGREES) degrees
    motion_turnleft: stack turn *rotate-left* (DEGREES) degrees
    motion_pointindirection: stack point in direction (DIRECTION)
    motion_pointtowards: stack point towards (TOWARDS)
    motion_gotoxy: stack go to x: (X) y: (Y)
    motion_goto: stack go to (TO)
    motion_glidesecstoxy: stack glide (SECS) secs to x: (X) y: (Y)
    motion_glideto: stack glide (SECS) secs to (TO)
    motion_changexby: stack change x by (DX)
    motion_setx: stack set x to (X)
    motion_changeyby: stack change y by (DY)
    motion_sety: stack set y to (Y)
    motion_ifonedgebounce: stack if on edge, bounce
    motion_setrotationstyle: stack set rotation style [STYLE]
    motion_xposition: Number x position
    motion_yposition: Number y position
    motion_direction: Number direction
    motion_scroll_right: stack scroll right (DISTANCE)
    motion_scroll_up: stack scroll up (DISTANCE)
    motion_align_scene: stack align scene [ALIGNMENT]
    motion_xscroll: Number x scroll
    motion_yscroll: Number y scroll
    `,
  ],
  [
    "looks",
    "looks",
    `
    looks_sayforsecs: stack say (MESSAGE) for (SECS) seconds
    looks_say: stack say (MESSAGE)
    looks_thinkforsecs: stack think (MESSAGE) for (SECS) seconds
    looks_think: stack think (MESSAGE)
    looks_show: stack show
    looks_hide: stack hide
    looks_hideallsprites: stack hide all sprites
    looks_changeeffectby: stack change [EFFECT] effect by (CHANGE)
    looks_seteffectto: stack set [EFFECT] effect to (VALUE)
    looks_cleargraphiceffects: stack clear graphic effects
    looks_changesizeby: stack change size by (CHANGE)
    looks_setsizeto: stack set size to (SIZE) %
    looks_size: Number size
    looks_changestretchby: stack change stretch by (CHANGE)
    looks_setstretchto: stack set stretch to (STRETCH) %
    looks_switchcostumeto: stack switch costume to (COSTUME)
    looks_nextcostume: stack next costume
    looks_switchbackdropto: stack switch backdrop to (BACKDROP)
    looks_gotofrontback: stack go to [FRONT_BACK] layer
    looks_goforwardbackwardlayers: stack go [FORWARD_BACKWARD] (NUM) layers
    looks_backdropnumbername: Number backdrop [NUMBER_NAME]
    looks_costumenumbername: Number costume [NUMBER_NAME]
    looks_switchbackdroptoandwait: stack switch backdrop to (BACKDROP) and wait
    looks_nextbackdrop: stack next backdrop
    `,
  ],
  [
    "sounds",
    "sounds",
    `
    sound_play: stack start sound (SOUND_MENU)
    sound_playuntildone: stack play sound (SOUND_MENU) until done
    sound_stopallsounds: stack stop all sounds
    sound_seteffectto: stack set [EFFECT] effect to (VALUE)
    sound_changeeffectby: stack change [EFFECT] effect by (VALUE)
    sound_cleareffects: stack clear sound effects
    sound_changevolumeby: stack change volume by (VOLUME)
    sound_setvolumeto: stack set volume to (VOLUME) %
    sound_volume: Number volume
    `,
  ],
  [
    "events",
    "event",
    `
    event_whentouchingobject: hat when this sprite touches (TOUCHINGOBJECTMENU)
    event_whenflagclicked: hat when *green-flag* clicked
    event_whenthisspriteclicked: hat when this sprite clicked
    event_whenstageclicked: hat when stage clicked
    event_whenbroadcastreceived: hat when I receive [BROADCAST_OPTION]
    event_whenbackdropswitchesto: hat when backdrop switches to [BACKDROP]
    event_whengreaterthan: hat when [WHENGREATERTHANMENU] > (VALUE)
    event_broadcast: stack broadcast (BROADCAST_INPUT)
    event_broadcastandwait: stack broadcast (BROADCAST_INPUT) and wait
    event_whenkeypressed: hat when [KEY_OPTION] key pressed
    `,
  ],
  [
    "control",
    "control",
    `
    control_forever: cap forever {SUBSTACK} *repeat*
    control_repeat: stack repeat (TIMES) {SUBSTACK} *repeat*
    control_if: stack if <CONDITION> then {SUBSTACK}
    control_if_else: stack if <CONDITION> then {SUBSTACK} else {SUBSTACK2}
    control_stop: cap stop [STOP_OPTION]
    control_wait: stack wait (DURATION) seconds
    control_wait_until: stack wait until <CONDITION>
    control_repeat_until: stack repeat until <CONDITION> {SUBSTACK} *repeat*
    control_while: stack while <CONDITION> {SUBSTACK} *repeat*
    control_for_each: stack for each [VARIABLE] in (VALUE) {SUBSTACK}
    control_start_as_clone: hat when I start as a clone
    control_create_clone_of: stack create clone of (CLONE_OPTION)
    control_delete_this_clone: cap delete this clone
    control_get_counter: Number counter
    control_incr_counter: stack increment counter
    control_clear_counter: stack clear counter
    control_all_at_once: stack all at once {SUBSTACK}
    `,
  ],
  [
    "sensing",
    "sensing",
    `
    sensing_touchingobject: Boolean touching (TOUCHINGOBJECTMENU) ?
    sensing_touchingcolor: Boolean touching color (COLOR) ?
    sensing_coloristouchingcolor: Boolean color (COLOR) is touching (COLOR2) ?
    sensing_distanceto: Number distance to (DISTANCETOMENU)
    sensing_askandwait: stack ask (QUESTION) and wait
    sensing_answer: Number answer
    sensing_keypressed: Boolean key (KEY_OPTION) pressed?
    sensing_mousedown: Boolean mouse down?
    sensing_mousex: Number mouse x
    sensing_mousey: Number mouse y
    sensing_setdragmode: stack set drag mode [DRAG_MODE]
    sensing_loudness: Number loudness
    sensing_loud: Boolean loud?
    sensing_timer: Number timer
    sensing_resettimer: stack reset timer
    sensing_of_object_menu: String [OBJECT]
    sensing_of: any [PROPERTY] of (OBJECT)
    sensing_current: Number current [CURRENTMENU]
    sensing_dayssince2000: Number days since 2000
    sensing_online: Boolean online?
    sensing_username: Number username
    sensing_userid: Number user id
    `,
  ],
  [
    "operators",
    "operators",
    `
    operator_add: Number (NUM1) + (NUM2)
    operator_subtract: Number (NUM1) - (NUM2)
    operator_multiply: Number (NUM1) * (NUM2)
    operator_divide: Number (NUM1) / (NUM2)
    operator_random: Number pick random (FROM) to (TO)
    operator_lt: Boolean (OPERAND1) < (OPERAND2)
    operator_equals: Boolean (OPERAND1) = (OPERAND2)
    operator_gt: Boolean (OPERAND1) > (OPERAND2)
    operator_and: Boolean <OPERAND1> and <OPERAND2>
    operator_or: Boolean <OPERAND1> or <OPERAND2>
    operator_not: Boolean not <OPERAND>
    operator_join: String join (STRING1) (STRING2)
    operator_letter_of: String letter (LETTER) of (STRING)
    operator_length: String length of (STRING)
    operator_contains: Boolean (STRING1) contains (STRING2) ?
    operator_mod: Number (NUM1) mod (NUM2)
    operator_round: Number round (NUM)
    operator_mathop: Number [OPERATOR] of (NUM)
    `,
  ],
  [
    "data",
    "data",
    `
    data_variable: String [VARIABLE]
    data_setvariableto: stack set [VARIABLE] to (VALUE)
    data_changevariableby: stack change [VARIABLE] by (VALUE)
    data_showvariable: stack show variable [VARIABLE]
    data_hidevariable: stack hide variable [VARIABLE]
    `,
  ],
  [
    "data-lists",
    "data_lists",
    `
    data_listcontents: String [LIST]
    data_addtolist: stack add (ITEM) to [LIST]
    data_deleteoflist: stack delete (INDEX) of [LIST]
    data_deletealloflist: stack delete all of [LIST]
    data_insertatlist: stack insert (ITEM) at (INDEX) of [LIST]
    data_replaceitemoflist: stack replace item (INDEX) of [LIST] with (ITEM)
    data_itemoflist: any item (INDEX) of [LIST]
    data_itemnumoflist: any item # of (ITEM) in [LIST]
    data_lengthoflist: Number length of [LIST]
    data_listcontainsitem: Boolean [LIST] contains (ITEM) ?
    data_showlist: stack show list [LIST]
    data_hidelist: stack hide list [LIST]
    `,
  ],
  [
    "more",
    "more",
    `
    extension_pen_down: stack *pen-block-icon* | pen down
    extension_music_drum: stack *music-block-icon* | play drum (NUMBER)
    extension_karvo_motor: stack *karvo2-block-icon* | turn a motor *rotate-right*
    extension_karvo_hat: hat *karvo2-block-icon* | when I am wearing a hat
    extension_karvo_boolean: Boolean *karvo2-block-icon* | O RLY?
    extension_karvo_tilt_reporter: Number *karvo2-block-icon* | tilt angle (TILT)
    extension_music_reporter: Number *music-block-icon* | tempo
    `,
  ],
  [
    "pen",
    "pen",
    `
    extension_dastrel_display: stack *dastrel-block-icon* | display (MATRIX)
    extension_music_play_note: stack *music-block-icon* | play note (NOTE) for (BEATS) beats
    `,
  ],
];

/** Blocks that are a menu for another block's slot, in the first or second colour of its category; and their values. */
const MENUS: [type: string, colours: ColourKey, shade: "primary" | "secondary", values: string][] = [
  ["motion_pointtowards_menu", "motion", "secondary", "TOWARDS: _mouse_, _random_"],
  ["motion_goto_menu", "motion", "secondary", "TO: _mouse_, _random_"],
  ["motion_glideto_menu", "motion", "secondary", "TO: _mouse_, _random_"],
  ["looks_costume", "looks", "secondary", "COSTUME: COSTUME1, COSTUME2"],
  ["looks_backdrops", "looks", "secondary", "BACKDROP: BACKDROP1"],
  ["event_touchingobjectmenu", "event", "primary", "TOUCHINGOBJECTMENU: _mouse_, _edge_"],
  ["control_create_clone_of_menu", "control", "primary", "CLONE_OPTION: _myself_"],
  ["sensing_touchingobjectmenu", "sensing", "primary", "TOUCHINGOBJECTMENU: _mouse_, _edge_"],
  ["sensing_distancetomenu", "sensing", "primary", "DISTANCETOMENU: _mouse_"],
  ["extension_karvo_tilt_menu", "more", "primary", "TILT: Any, Whirl, South, Back in time"],
];

const WATCHABLE = `
  data_listcontents data_variable looks_backdropnumbername looks_costumenumbername looks_size motion_direction
  motion_xposition motion_yposition sensing_answer sensing_current sensing_loudness sensing_online sensing_timer
  sensing_username sound_volume`;

function coloursOf(block: Block): CategoryColours {
  return {
    primary: block.getColour(),
    secondary: block.getColourSecondary(),
    tertiary: block.getColourTertiary(),
    quaternary: block.getColourQuaternary(),
  };
}

function menuOf(block: Block, name: string): FieldDropdown {
  return block.getField(name) as FieldDropdown;
}

function valuesOf(block: Block, name: string): string[] {
  return menuOf(block, name)
    .getOptions()
    .map(([, value]) => String(value));
}

describe("the library", () => {
  test.each(LIBRARY)("has the blocks of %s", (category, colours, lines) => {
    const expected = lines.trim().split(/\s*\n\s*/);
    const blocks = expected.map((line) => workspace.newBlock(line.split(":")[0]));
    expect(blocks.map(describeBlock)).toEqual(expected);
    for (const block of blocks) {
      expect([block.type, block.getCategory(), coloursOf(block)]).toEqual([
        block.type,
        category,
        Colours[colours],
      ]);
      const isHexagonal = block.outputConnection?.check_?.[0] === "Boolean";
      expect(block.getOutputShape() === OUTPUT_SHAPE_HEXAGONAL, block.type).toBe(isHexagonal);
    }
  });

  test.each(MENUS)("has the menu %s", (type, colours, shade, values) => {
    const block = workspace.newBlock(type);
    const [name] = values.split(":");
    expect(describeBlock(block)).toBe(`${type}: String [${name}]`);
    expect(`${name}: ${valuesOf(block, name).join(", ")}`).toBe(values);
    expect(coloursOf(block)).toEqual({ ...Colours[colours], primary: Colours[colours][shade] });
    expect(block.getCategory()).toBeNull();
  });

  test("lets these values be watched", () => {
    const types = Object.keys(Blocks).filter((type) => workspace.newBlock(type).hasCheckboxInFlyout());
    expect(types.sort()).toEqual(WATCHABLE.trim().split(/\s+/));
  });

  test.each([
    [
      "event_whenkeypressed",
      "KEY_OPTION",
      42,
      "space, up arrow, down arrow, right arrow, left arrow, any, a",
    ],
    ["sensing_keyoptions", "KEY_OPTION", 42, "space, up arrow, down arrow, right arrow, left arrow, any, a"],
    ["event_whengreaterthan", "WHENGREATERTHANMENU", 2, "LOUDNESS, TIMER"],
    ["looks_seteffectto", "EFFECT", 7, "COLOR, FISHEYE, WHIRL, PIXELATE, MOSAIC, BRIGHTNESS, GHOST"],
    ["sound_seteffectto", "EFFECT", 2, "PITCH, PAN"],
    ["sound_sounds_menu", "SOUND_MENU", 11, "0, 1, 2, 3, 4, 5, 6, 7, 8, 9, "],
    ["motion_setrotationstyle", "STYLE", 3, "left-right, don't rotate, all around"],
    [
      "operator_mathop",
      "OPERATOR",
      14,
      "abs, floor, ceiling, sqrt, sin, cos, tan, asin, acos, atan, ln, log",
    ],
    ["sensing_of", "PROPERTY", 9, "x position, y position, direction, costume #, costume name, size, volume"],
    ["sensing_of_object_menu", "OBJECT", 2, "Sprite1, _stage_"],
    ["sensing_current", "CURRENTMENU", 7, "YEAR, MONTH, DATE, DAYOFWEEK, HOUR, MINUTE, SECOND"],
  ])("saves the choice of %s as it was saved before", (type, name, count, values) => {
    const options = valuesOf(workspace.newBlock(type), name);
    expect(options).toHaveLength(count);
    expect(options.join(", ").slice(0, values.length)).toBe(values);
  });

  test("speaks the language of the moment", () => {
    const early = workspace.newBlock("motion_setrotationstyle");
    const { MOTION_SETROTATIONSTYLE, MOTION_SETROTATIONSTYLE_LEFTRIGHT } = englishMessages;
    Object.assign(Msg, {
      MOTION_SETROTATIONSTYLE: "estilo $& %1",
      MOTION_SETROTATIONSTYLE_LEFTRIGHT: "izquierda-derecha",
    });
    const late = workspace.newBlock("motion_setrotationstyle");
    Object.assign(Msg, { MOTION_SETROTATIONSTYLE, MOTION_SETROTATIONSTYLE_LEFTRIGHT });
    expect([early, late].map((block) => block.toString())).toEqual([
      "set rotation style left-right",
      "estilo $& izquierda-derecha",
    ]);
    expect(late.getFieldValue("STYLE")).toBe("left-right");
  });

  test("takes the colours that the host page sets, also after it is loaded", () => {
    const { primary } = Colours.more;
    Colours.overrideColours({ more: { primary: "#123456" } });
    expect(workspace.newBlock("extension_pen_down").getColour()).toBe("#123456");
    Colours.overrideColours({ more: { primary } });
    expect(() => colourHelper("text")).toThrow('Could not find colours for category "text"');
  });

  test("finds its pictures before there is an editor", async () => {
    const shipped = import.meta.glob("../../public/devices/rovanel-ubex/zorbic/media/**/*.svg");
    const files = new Set(Object.keys(shipped).map((path) => path.replace(/.*\/media\//, "media/")));
    const pictures = Object.keys(Blocks).flatMap((type) =>
      workspace
        .newBlock(type)
        .getFields_()
        .filter((field) => field instanceof FieldImage)
        .map((field) => field.getValue()),
    );
    expect(new Set(pictures).size).toBe(8);
    expect(pictures.filter((picture) => !files.has(picture))).toEqual([]);
  });
});

describe("the stop block", () => {
  function choose(stop: Block, option: string): void {
    const menu = menuOf(stop, "STOP_OPTION");
    menu.onItemSelected({} as Menu, { value: option } as unknown as MenuItem);
  }
  const state = (stop: Block) =>
    `${stop.getFieldValue("STOP_OPTION")}${stop.nextConnection ? ", goes on" : ""}`;

  test("goes on after stopping the others; one undo takes back both", async () => {
    const stop = workspace.newBlock("control_stop");
    await flush();
    expect(state(stop)).toBe("all");
    expect(valuesOf(stop, "STOP_OPTION")).toEqual(["all", "this script", "other scripts in sprite"]);
    const events = listen(workspace);
    choose(stop, "other scripts in sprite");
    await flush();
    expect(state(stop)).toBe("other scripts in sprite, goes on");
    expect(events.map((event) => (event as BlockChange).element)).toEqual(["mutation", "field"]);
    workspace.undo(false);
    expect(state(stop)).toBe("all");
    workspace.undo(true);
    expect(state(stop)).toBe("other scripts in sprite, goes on");
    expect(isQuiet()).toBe(true);
  });

  test("never lets go of the blocks below it", async () => {
    const stop = workspace.newBlock("control_stop");
    choose(stop, "other scripts in sprite");
    await flush();
    // Not recorded, so that the undo finds the block still there.
    const below = Events.withoutEvents(() => workspace.newBlock("looks_show"));
    Events.withoutEvents(() => stop.nextConnection?.connect(below.previousConnection as Connection));
    expect(valuesOf(stop, "STOP_OPTION")).toEqual(["other scripts in sprite"]);
    workspace.undo(false);
    expect(stop.getNextBlock()).toBe(below);
  });

  test("comes back as it was saved", () => {
    const saved = (option: string, hasNext: boolean, next = "") =>
      `<block type="control_stop" id="stop" x="0" y="0"><mutation hasnext="${hasNext}"/>` +
      `<field name="STOP_OPTION">${option}</field>${next}</block>`;
    const project = saved("all", true, '<next><block type="looks_show" id="show"/></next>');
    load(workspace, project);
    expect(textOf(workspace)).toBe(`<variables/>${project}`);
  });
});

describe("the context menu of a variable", () => {
  function menuTexts(block: Block): string[] {
    const options: MenuOption[] = [];
    block.customContextMenu?.(options);
    return options.map(({ text }) => text);
  }

  test("offers the others of its kind in the order of their names", async () => {
    for (const name of ["b", "a10", "A2", "c"]) workspace.createVariable(name, "", name);
    workspace.createVariable("fruit", "list", "fruit");
    load(
      workspace,
      '<block type="data_variable" id="x"><field name="VARIABLE" id="c" variabletype="">c</field></block>',
    );
    const block = find(workspace, "x");
    expect(menuTexts(block)).toEqual(["A2", "a10", "b"]);
    const options: MenuOption[] = [];
    block.customContextMenu?.(options);
    options[1].callback(new Event("mouseup"));
    expect(block.toString()).toBe("a10");
    block.setCollapsed(true);
    expect(menuTexts(block)).toEqual([]);
  });

  test("manages the variable in a palette, whatever its name", () => {
    workspace.isFlyout = true;
    workspace.createVariable("$& %1 <b>", "list", "odd");
    load(
      workspace,
      '<block type="data_listcontents" id="x"><field name="LIST" id="odd" variabletype="list"/></block>',
    );
    expect(menuTexts(find(workspace, "x"))).toEqual(["Rename list", 'Delete the "$& %1 <b>" list']);
  });
});

test("a variable's block can be made in a workspace that is not drawn", () => {
  for (const type of ["data_variable", "data_listcontents", "control_for_each"]) workspace.newBlock(type);
  expect(workspace.getAllVariables().map(({ name, type }) => `${name} ${type}`)).toEqual([
    "i ",
    "k ",
    "j list",
  ]);
  const again = new Workspace();
  load(again, textOf(workspace));
  expect(textOf(again)).toBe(textOf(workspace));
});

test("the default toolbox can be built whole", () => {
  const categories = [...(parseXml(defaultToolbox.trim())?.documentElement.children ?? [])];
  expect(categories.map((category) => category.children.length)).toEqual([18, 17, 9, 8, 11, 15, 18, 0, 0, 9]);
  for (const category of categories) load(workspace, category.innerHTML);
  expect(workspace.getTopBlocks(false)).toHaveLength(105);
  expect(workspace.getAllBlocks(false).filter((block) => !block.isShadow())).toHaveLength(105);
  const texts = ["operator_join", "motion_glideto"].map((id) => find(workspace, id).toString());
  expect(texts).toEqual(["join hello world", "glide 1 secs to mouse-pointer"]);
  expect(find(workspace, "operator_add").getChildren(true)[0].getFieldValue("NUM")).toBe("");
});
