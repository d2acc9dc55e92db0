// An editor without a toolbox of its own shows these blocks at once.
import "../blocks_common/colour";
import "../blocks_common/math";
import "../blocks_common/matrix";
import "../blocks_common/note";
import "../blocks_common/text";
import "./control";
import "./data";
import "./event";
import "./extensions";
import "./looks";
import "./motion";
import "./operators";
import "./procedures";
import "./sensing";
import "./sound";
import { Tessary } from "../core/base/tessary";

/** What lies in a block's slots, by their names. */
type Slots = Record<string, string>;

/**
 * Builds the markup of one palette block. The id defaults to the type, which keeps it the same on
 * each load; it has to be passed where it should differ. A block with STEPS: number("10") gets a
 * value element named STEPS, which holds a math_number shadow whose NUM field is 10.
 */
function block(type: string, slots: Slots = {}, id = type): string {
  // The slot contents are finished markup from the helpers below and go in as they are, in the
  // order of the object's keys. In this callback, shadow is that markup and hides the function of
  // the same name.
  const values = Object.entries(slots).map(([name, shadow]) => `<value name="${name}">${shadow}</value>`);
  return `
    <block type="${type}" id="${id}">${values.join("")}</block>`;
}

/** A menu starts with its first option, a colour with any. */
function shadow(type: string): string {
  return `<shadow type="${type}"></shadow>`;
}

/** A shadow around one field with a start value, which may be empty. */
function value(type: string, field: string, text: string, id?: string): string {
  // Without an id the attribute is left out altogether, so the same shadow can be repeated in many
  // blocks without ids that clash.
  const name = id ? ` id="${id}"` : "";
  return `<shadow type="${type}"${name}><field name="${field}">${text}</field></shadow>`;
}

/**
 * Takes a string, not a number, so that a slot can start empty with "" and "0.25" is written just
 * as given.
 */
function number(text: string, id?: string): string {
  return value("math_number", "NUM", text, id);
}

/**
 * The words land between tags without escaping, so they have to be valid XML text already.
 */
function text(words: string): string {
  return value("text", "TEXT", words);
}

/**
 * The order here is the order in the palette, and the slot names must match the inputs that
 * motion.ts defines. The coordinate shadows are the ones with ids. These have to differ from block
 * to block, because slots named X and Y recur: movex, glidex and setx all belong to an X.
 */
const motion = [
  block("motion_movesteps", { STEPS: number("10") }),
  block("motion_turnright", { DEGREES: number("15") }),
  block("motion_turnleft", { DEGREES: number("15") }),
  block("motion_pointindirection", { DIRECTION: value("math_angle", "NUM", "90") }),
  block("motion_pointtowards", { TOWARDS: shadow("motion_pointtowards_menu") }),
  block("motion_gotoxy", { X: number("0", "movex"), Y: number("0", "movey") }),
  block("motion_goto", { TO: shadow("motion_goto_menu") }),
  block("motion_glidesecstoxy", {
    SECS: number("1"),
    X: number("0", "glidex"),
    Y: number("0", "glidey"),
  }),
  block("motion_glideto", { SECS: number("1"), TO: shadow("motion_glideto_menu") }),
  block("motion_changexby", { DX: number("10") }),
  block("motion_setx", { X: number("0", "setx") }),
  block("motion_changeyby", { DY: number("10") }),
  block("motion_sety", { Y: number("0", "sety") }),
  block("motion_ifonedgebounce"),
  block("motion_setrotationstyle"),
  block("motion_xposition"),
  block("motion_yposition"),
  block("motion_direction"),
];

/**
 * Being defined in looks.ts does not put a block in this palette; it has to be listed here too.
 * The shadows named looks_costume and looks_backdrops are the menu blocks defined there, and both
 * blocks that switch the backdrop use the same one.
 */
const looks = [
  block("looks_show"),
  block("looks_hide"),
  block("looks_switchcostumeto", { COSTUME: shadow("looks_costume") }),
  block("looks_nextcostume"),
  block("looks_nextbackdrop"),
  block("looks_switchbackdropto", { BACKDROP: shadow("looks_backdrops") }),
  block("looks_switchbackdroptoandwait", { BACKDROP: shadow("looks_backdrops") }),
  block("looks_changeeffectby", { CHANGE: number("10") }),
  block("looks_seteffectto", { VALUE: number("10") }),
  block("looks_cleargraphiceffects"),
  block("looks_changesizeby", { CHANGE: number("10") }),
  block("looks_setsizeto", { SIZE: number("100") }),
  block("looks_gotofrontback"),
  block("looks_goforwardbackwardlayers", { NUM: value("math_integer", "NUM", "1") }),
  block("looks_costumenumbername"),
  block("looks_backdropnumbername"),
  block("looks_size"),
];

/**
 * Both playing blocks call their slot SOUND_MENU and share one menu type. The volume change starts
 * at -10, so using the block untouched turns the sound down from what it was.
 */
const sound = [
  block("sound_play", { SOUND_MENU: shadow("sound_sounds_menu") }),
  block("sound_playuntildone", { SOUND_MENU: shadow("sound_sounds_menu") }),
  block("sound_stopallsounds"),
  block("sound_changeeffectby", { VALUE: number("10") }),
  block("sound_seteffectto", { VALUE: number("100") }),
  block("sound_cleareffects"),
  block("sound_changevolumeby", { VOLUME: number("-10") }),
  block("sound_setvolumeto", { VOLUME: number("100") }),
  block("sound_volume"),
];

/**
 * Most hats need no slots here, since their menus are fields of the block itself. The threshold of
 * event_whengreaterthan and the message of the two broadcasting blocks are value slots, and so get
 * shadows.
 */
const events = [
  block("event_whenflagclicked"),
  block("event_whenkeypressed"),
  block("event_whenthisspriteclicked"),
  block("event_whenbackdropswitchesto"),
  block("event_whengreaterthan", { VALUE: number("10") }),
  block("event_whenbroadcastreceived"),
  block("event_broadcast", { BROADCAST_INPUT: shadow("event_broadcast_menu") }),
  block("event_broadcastandwait", { BROADCAST_INPUT: shadow("event_broadcast_menu") }),
];

/**
 * The shadow type decides which numbers can be typed: the wait takes a math_positive_number and
 * the repeat a math_whole_number. The text still goes into a field called NUM in both.
 */
const control = [
  block("control_wait", { DURATION: value("math_positive_number", "NUM", "1") }),
  block("control_repeat", { TIMES: value("math_whole_number", "NUM", "10") }),
  block("control_forever"),
  block("control_if"),
  block("control_if_else"),
  block("control_wait_until"),
  block("control_repeat_until"),
  block("control_stop"),
  block("control_start_as_clone"),
  block("control_create_clone_of", { CLONE_OPTION: shadow("control_create_clone_of_menu") }),
  block("control_delete_this_clone"),
];

/**
 * The colour slots name no start value. The block that compares two colours gets two separate
 * shadows, one for each slot, so they can be set apart from each other.
 */
const sensing = [
  block("sensing_touchingobject", { TOUCHINGOBJECTMENU: shadow("sensing_touchingobjectmenu") }),
  block("sensing_touchingcolor", { COLOR: shadow("colour_picker") }),
  block("sensing_coloristouchingcolor", { COLOR: shadow("colour_picker"), COLOR2: shadow("colour_picker") }),
  block("sensing_distanceto", { DISTANCETOMENU: shadow("sensing_distancetomenu") }),
  block("sensing_keypressed", { KEY_OPTION: shadow("sensing_keyoptions") }),
  block("sensing_mousedown"),
  block("sensing_mousex"),
  block("sensing_mousey"),
  block("sensing_setdragmode"),
  block("sensing_loudness"),
  block("sensing_timer"),
  block("sensing_resettimer"),
  block("sensing_of", { OBJECT: shadow("sensing_of_object_menu") }),
  block("sensing_current"),
  block("sensing_dayssince2000"),
];

/**
 * Operands start empty where no value is more likely than another, while the random range begins
 * as 1 to 10. The comparisons take text shadows instead of number ones, so words can be typed into
 * them as well.
 */
const operators = [
  block("operator_add", { NUM1: number(""), NUM2: number("") }),
  block("operator_subtract", { NUM1: number(""), NUM2: number("") }),
  block("operator_multiply", { NUM1: number(""), NUM2: number("") }),
  block("operator_divide", { NUM1: number(""), NUM2: number("") }),
  block("operator_random", { FROM: number("1"), TO: number("10") }),
  block("operator_lt", { OPERAND1: text(""), OPERAND2: text("") }),
  block("operator_equals", { OPERAND1: text(""), OPERAND2: text("") }),
  block("operator_gt", { OPERAND1: text(""), OPERAND2: text("") }),
  block("operator_and"),
  block("operator_or"),
  block("operator_not"),
  block("operator_join", { STRING1: text("hello"), STRING2: text("world") }),
  block("operator_letter_of", { LETTER: value("math_whole_number", "NUM", "1"), STRING: text("world") }),
  block("operator_length", { STRING: text("world") }),
  block("operator_contains", { STRING1: text("hello"), STRING2: text("world") }),
  block("operator_mod", { NUM1: number(""), NUM2: number("") }),
  block("operator_round", { NUM: number("") }),
  block("operator_mathop", { NUM: number("") }),
];

/**
 * Five rows of five digits, joined to one string of 25 characters. The ones draw the outline; the
 * digit for a row and column, both from 0, stands at row * 5 + column.
 */
const HEART = ["01010", "10101", "10001", "01010", "00100"].join("");

/**
 * These come from two groups of definitions, "more" and "pen", so blocks of different colours
 * stand together in this category. The tilt reporter passes its id itself, as it differs from the
 * type.
 */
const extensions = [
  block("extension_pen_down"),
  block("extension_music_drum", { NUMBER: number("1") }),
  block("extension_karvo_motor"),
  block("extension_karvo_hat"),
  block("extension_karvo_boolean"),
  block(
    "extension_karvo_tilt_reporter",
    { TILT: shadow("extension_karvo_tilt_menu") },
    "extension_karvo_reporter",
  ),
  block("extension_music_reporter"),
  block("extension_dastrel_display", { MATRIX: value("matrix", "MATRIX", HEART) }),
  block("extension_music_play_note", { NOTE: value("note", "NOTE", "60"), BEATS: number("0.25") }),
];

/**
 * A category with its colours in the menu, the second one for the rim of its bubble. They are the menu's own: some are
 * brighter than the blocks, and they stay when a host page gives the blocks other colours.
 */
function category(
  name: string,
  colour: string,
  rim: string,
  attributes: string,
  blocks: string[] = [],
): string {
  // The attributes are raw markup, which lets one string carry an id alone or several settings.
  // Variables and procedures pass no blocks, so their categories are written empty, with a custom
  // attribute that names what they hold.
  return `
  <category name="${name}" colour="${colour}" secondaryColour="${rim}" ${attributes}>${blocks.join("")}</category>`;
}

/** What an editor shows that is given no toolbox. */
export const defaultToolbox = `
<xml id="toolbox-categories" style="display: none">${[
  category("%{TSY_CATEGORY_MOTION}", "#4C97FF", "#3373CC", 'id="motion"', motion),
  category("%{TSY_CATEGORY_LOOKS}", "#9966FF", "#774DCB", 'id="looks"', looks),
  category("%{TSY_CATEGORY_SOUND}", "#D65CD6", "#BD42BD", 'id="sound"', sound),
  category("%{TSY_CATEGORY_EVENTS}", "#FFD500", "#CC9900", 'id="events"', events),
  category("%{TSY_CATEGORY_CONTROL}", "#FFAB19", "#CF8B17", 'id="control"', control),
  category("%{TSY_CATEGORY_SENSING}", "#4CBFE6", "#2E8EB8", 'id="sensing"', sensing),
  category("%{TSY_CATEGORY_OPERATORS}", "#40BF4A", "#389438", 'id="operators"', operators),
  category("%{TSY_CATEGORY_VARIABLES}", "#FF8C1A", "#DB6E00", 'id="data" custom="VARIABLE"'),
  category("%{TSY_CATEGORY_MYBLOCKS}", "#FF6680", "#FF4D6A", 'id="more" custom="PROCEDURE"'),
  category(
    "Extensions",
    "#FF6680",
    "#FF4D6A",
    'id="extensions" iconURI="../media/extensions/karvo2-block-icon.svg" showStatusButton="true"',
    extensions,
  ),
].join("")}
</xml>`;

// Importing this module is enough to set the default. The string is built once, at that moment,
// and still holds references such as %{TSY_CATEGORY_MOTION} in place of translated names.
Tessary.defaultToolbox = defaultToolbox;
