/*
 * Tests the fields whose values are picked in a drop-down: angles, notes and patterns of LEDs, and
 * whether long content can be reached on a low screen. A field is put on a block and tapped open,
 * the picker is given time to slide into place, and presses are then aimed at points measured from
 * its drawing. The results are read from the field and, for angles and notes, also from the text
 * input, which must agree with it. Conversions of typed text are tested on the field's validator
 * alone.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { FieldAngle } from "../../src/core/fields/field_angle";
import { FieldMatrix } from "../../src/core/fields/field_matrix";
import { FieldNote } from "../../src/core/fields/field_note";
import { FieldTextInput } from "../../src/core/fields/field_textinput";
import * as DropDownDiv from "../../src/core/widgets/drop_down_div";
import { Hand } from "../support/gestures";
import { bodyOf, SmallEditor } from "./editor";

let editor: SmallEditor;
beforeEach(() => {
  editor = new SmallEditor();
});

/**
 * Looks in the shared container at each call, so the picker must be open and elements from an
 * earlier opening aren't reused.
 */
function inPicker<E extends Element>(selector: string): E[] {
  return [...DropDownDiv.getContentDiv().querySelectorAll<E>(selector)];
}

/** The picker slides into its place. */
async function open<F extends FieldAngle | FieldNote | FieldMatrix>(field: F): Promise<F> {
  new Hand().tap(bodyOf(field));
  // Presses are aimed by measured positions, which would be wrong while the picker still moves.
  await new Promise((resolve) => setTimeout(resolve, 300));
  return field;
}

const inputText = () => FieldTextInput.htmlInput_?.value;

test.each([
  ["option", { type: "field_dropdown", options: [..."abcdefghijklmnopqrst"].map((one) => [one, one]) }],
  ["brightness slider", { type: "field_colour_slider", colour: "#ff0000" }],
])("the last %s can be reached on a low screen", async (_name, json) => {
  // At the scale of 0.65 these are 26, 156 and 286 pixels, so the field lies near the top, in the
  // middle and near the bottom of the 360 pixels.
  for (const y of [40, 240, 440]) {
    await open(editor.add<FieldAngle>(json, { y }));
    const content = DropDownDiv.getContentDiv();
    const container = content.parentElement?.getBoundingClientRect() as DOMRect;
    // Fractions of a pixel are lost in its size.
    expect(Math.min(container.top, 360 - container.bottom)).toBeGreaterThan(-1);
    // The content may be higher than its container; scrolled to its end, it must show the last
    // option or slider in full.
    content.scrollTop = content.scrollHeight;
    const last = [...content.querySelectorAll("[role], input")].at(-1)?.getBoundingClientRect() as DOMRect;
    expect(last.height).toBeLessThan(container.height);
    expect(last.bottom).toBeLessThanOrEqual(container.bottom);
    DropDownDiv.hideWithoutAnimation();
  }
});

describe("an angle", () => {
  // Angles are wrapped into the range above -180 up to 180: 181 - 360 is -179, and 1000 - 3 × 360
  // is -80. Empty text counts as 0, but text without a number and a number too large to be finite
  // are refused.
  test.each([
    ["45", "45"],
    ["180", "180"],
    ["-180", "180"],
    ["181", "-179"],
    ["-181", "179"],
    ["-360", "0"],
    ["540", "180"],
    ["1e3", "-80"],
    ["12abc", "12"],
    ["", "0"],
    ["abc", null],
    ["-", null],
    ["1e999", null],
  ])("%s is kept as %s", (text, angle) => {
    expect(new FieldAngle(0).classValidator(text)).toBe(angle);
  });

  test("is set by dragging the handle round the dial", async () => {
    const field = await open(editor.add<FieldAngle>({ type: "field_angle", angle: 45 }));
    const { left, top } = inPicker("svg")[0].getBoundingClientRect();
    // The centre of the dial lies 60 pixels from the left and the top of the drawing.
    const centre = { x: left + 60, y: top + 60 };
    const hand = new Hand().press(inPicker(".tessaryAngleDragHandle")[0]);
    // Right, up, down and left of the centre: 0 points up and angles grow clockwise, so left is
    // -90 rather than 270.
    const seen = [
      [40, 0],
      [0, -40],
      [0, 40],
      [-40, 0],
    ].map(([dx, dy]) => {
      hand.moveTo({ x: centre.x + dx, y: centre.y + dy }, 1);
      return [field.getValue(), inputText()];
    });
    expect(seen).toEqual(["90", "0", "180", "-90"].map((text) => [text, text]));
    // Pointing right would mean 90. The refusal must hold back the input as well as the value.
    field.setValidator(() => null);
    hand.moveTo({ x: centre.x + 40, y: centre.y }, 1);
    expect([field.getValue(), inputText()]).toEqual(["-90", "-90"]);
    field.setValidator(null);
    // Enter closes the editor while the handle is still held. Pointing up would give 0, so the
    // kept -90 shows that the drag ended, as the validator is gone by now.
    await userEvent.keyboard("{Enter}");
    hand.moveTo({ x: centre.x, y: centre.y - 40 }, 1).release();
    expect(field.getValue()).toBe("-90");
  });

  test("is as before when Escape follows a drag", async () => {
    const field = await open(editor.add<FieldAngle>({ type: "field_angle", angle: 45 }));
    new Hand().press(inPicker(".tessaryAngleDragHandle")[0]).move(0, 60).release();
    expect(field.getValue()).not.toBe("45");
    // The drag has already written to the field, so Escape has to restore the value from the
    // opening.
    await userEvent.keyboard("{Escape}");
    expect(field.getValue()).toBe("45");
  });

  test("follows the typed text before it is tested", async () => {
    const field = await open(editor.add<FieldAngle>({ type: "field_angle" }));
    await userEvent.keyboard("270");
    // In the path of an arc the first 1 asks for the larger part of the circle, as 270 is more
    // than a half turn. Only Enter then wraps the number to -90.
    expect(inPicker(".tessaryAngleGauge")[0].getAttribute("d")).toContain(" A 47,47 0 1 1 ");
    await userEvent.keyboard("{Enter}");
    expect(field.getValue()).toBe("-90");
  });
});

describe("a note", () => {
  const texts = () => inPicker("text").map((text) => text.textContent);
  // White keys are 40 pixels wide, so 20 is the middle of the first. With the keys starting at 60,
  // index 1 is note 62 and index 2 is 64.
  const whiteKeyAt = (index: number) => {
    const { left, top } = inPicker("svg")[0].getBoundingClientRect();
    return { x: left + 20 + 40 * index, y: top + 90 };
  };

  // Notes are held between 0 and 130 rather than wrapped, so even an infinite number becomes 130.
  // Fractions stay.
  test.each([
    ["60.5", "60.5"],
    ["61abc", "61"],
    ["", "0"],
    ["-5", "0"],
    ["131", "130"],
    ["1e999", "130"],
    ["abc", null],
  ])("%s is kept as %s", (text, note) => {
    expect(new FieldNote(0).classValidator(text)).toBe(note);
  });

  test("is picked on the keys, also by drawing the mouse across them", async () => {
    const played: string[] = [];
    // Notes down what would sound instead of playing it.
    vi.spyOn(FieldNote, "playNote_").mockImplementation((note, category) =>
      played.push(`${note} ${category}`),
    );
    const field = await open(editor.add<FieldNote>({ type: "field_note", note: 60 }));
    expect(texts()).toEqual(["C (60)", "C(60)", "C(72)"]);
    // The press plays the second key, the move plays the third, and the last move comes after the
    // release and does nothing.
    new Hand().press(whiteKeyAt(1)).moveTo(whiteKeyAt(2), 1).release().moveTo(whiteKeyAt(3), 1);
    expect([field.getValue(), inputText(), played]).toEqual(["64", "64", ["62 motion", "64 motion"]]);
    field.setValidator(() => null);
    new Hand().tap(whiteKeyAt(0));
    expect([field.getValue(), inputText()]).toEqual(["64", "64"]);
  });

  test("moves by an octave with its keys", async () => {
    const play = vi.spyOn(FieldNote, "playNote_").mockImplementation(() => {});
    const field = await open(editor.add<FieldNote>({ type: "field_note", note: 62 }));
    const [down, up] = inPicker("image");
    new Hand().tap(up);
    // 62 + 12 is 74. The keys now run from 72 to 84, and the label above them names the new note.
    expect([field.getValue(), texts()]).toEqual(["74", ["D (74)", "C(72)", "C(84)"]]);
    // The note sounds only after the keys have slid, so the call is waited for.
    await expect.poll(() => play.mock.calls.length).toBe(1);
    // 119 + 12 would be 131, which is held at 130.
    field.setValue("119");
    new Hand().tap(up);
    expect(field.getValue()).toBe("130");
    await editor.takeChanges();
    new Hand().tap(up);
    // At the top a further press changes neither the note nor the octave.
    expect([field.getValue(), field.displayedOctave_]).toEqual(["130", 10]);
    new Hand().tap(down);
    await userEvent.keyboard("{Enter}");
    await new Promise((resolve) => setTimeout(resolve, 50));
    // The two slides under way ended with the editor.
    expect(play).toHaveBeenCalledTimes(1);
  });
});

describe("a pattern of LEDs", () => {
  test("is filled up with LEDs that are off", () => {
    const field = editor.add<FieldMatrix>({ type: "field_matrix" });
    // A pattern has 25 digits; the three given ones stay in front and 22 zeros follow.
    field.setValue("101");
    expect(field.getValue()).toBe(`101${"0".repeat(22)}`);
  });

  test("is painted as the first LED decides", async () => {
    const field = await open(editor.add<FieldMatrix>({ type: "field_matrix" }));
    const { left, top } = inPicker("svg")[0].getBoundingClientRect();
    const at = (x: number, y: number) => ({ x: left + x, y: top + y });
    // The LEDs are 23 pixels apart, so 14 to 106 spans all five of a row. The 20 steps keep the
    // hand from jumping over one. The first LED is off, so the drag turns on.
    new Hand().press(at(14, 14)).moveTo(at(106, 14), 20).release();
    expect(field.getValue()).toBe("1".repeat(5) + "0".repeat(20));
    // This drag starts on a lit LED and so turns off: the third goes dark, and those below it
    // already are.
    new Hand().press(at(60, 14)).moveTo(at(60, 106), 20).release();
    expect(field.getValue()).toBe(`11011${"0".repeat(20)}`);
    // At 1 pixel from the edge there is no LED, so no painting starts although the hand then
    // crosses a whole row.
    new Hand().press(at(1, 60)).moveTo(at(106, 60), 20).release();
    expect(field.getValue()).toBe(`11011${"0".repeat(20)}`);
    // The right button must not work the first button, while a plain tap on the second lights all
    // LEDs.
    new Hand().tap(inPicker(".zorbicMatrixButtonDiv svg")[0], 2);
    expect(field.getValue()).toBe(`11011${"0".repeat(20)}`);
    new Hand().tap(inPicker(".zorbicMatrixButtonDiv svg")[1]);
    expect(field.getValue()).toBe(FieldMatrix.ONES);
  });

  test("stops being painted when its LEDs close under the finger", async () => {
    const field = await open(editor.add<FieldMatrix>({ type: "field_matrix", matrix: FieldMatrix.ZEROS }));
    const { left, top } = inPicker("svg")[0].getBoundingClientRect();
    const finger = new Hand("touch").press({ x: left + 14, y: top + 14 });
    DropDownDiv.hideWithoutAnimation();
    // The finger is still down when the picker closes; its way over the next LEDs must leave only
    // the first one lit.
    finger.move(0, 40).release();
    const painted = field.getValue();
    field.showEditor_();
    await new Promise((resolve) => setTimeout(resolve, 300));
    // Moves without a press: a painting state left over from before would light LEDs here.
    new Hand().moveTo({ x: left + 60, y: top + 60 }).moveTo({ x: left + 106, y: top + 60 });
    expect([painted, field.getValue()]).toEqual([`1${"0".repeat(24)}`, painted]);
  });

  test("is dark again when its first LED is undone", async () => {
    const field = await open(editor.add<FieldMatrix>({ type: "field_matrix" }));
    // The field was made without a pattern, so undoing this must lead back to a full row of zeros,
    // not to an empty value.
    field.toggleLEDNode_(3);
    await editor.takeChanges();
    editor.workspace.undo(false);
    expect(field.getValue()).toBe(FieldMatrix.ZEROS);
  });

  test("a second finger leaves nothing painting", async () => {
    const field = await open(editor.add<FieldMatrix>({ type: "field_matrix", matrix: FieldMatrix.ZEROS }));
    const { left, top } = inPicker("svg")[0].getBoundingClientRect();
    const first = new Hand("touch").press({ x: left + 14, y: top + 14 });
    const second = new Hand("touch").press({ x: left + 14, y: top + 106 });
    first.release();
    second.release();
    const painted = field.getValue();
    // Starts beside the LEDs, so it may paint only if the two fingers before it left a painting
    // state behind. The mouse then passes without a press for the same reason.
    new Hand("touch")
      .press({ x: left + 1, y: top + 60 })
      .move(105, 0)
      .release();
    new Hand().moveTo({ x: left + 60, y: top + 60 });
    expect(field.getValue()).toBe(painted);
  });
});
