import { type BindData, bindEvent_, unbindEvent_ } from "../base/bind_events";
import { clamp } from "../base/utils";
import { Field, type FieldJson, type FieldValidator, type FieldValue } from "./field";
import { FieldTextInput } from "./field_textinput";
import { NotePiano } from "./note_piano";
import { initialNumberText, leadingNumber } from "./number_text";
import { holderOf, keepFocus, showPickerAtBlock, takeDropDown } from "./pickers";

const NOTES_IN_OCTAVE = 12;

/** A musical note, by its MIDI number: typed, or picked on a piano. */
export class FieldNote extends FieldTextInput {
  static readonly MAX_NOTE = 130;
  /** A host page may sound the picked notes here; the category tells what plays them. */
  static playNote_: (note: string, category: string | null) => void = () => {};

  /** The octave on the keys. It stays until a note leaves it, also from one opening to the next. */
  displayedOctave_: number | null = null;
  piano_: NotePiano | null = null;
  /** A key is held, so the mouse plays each key that it enters. */
  mouseIsDown_ = false;
  mouseUpWrapper_: BindData = [];

  constructor(value?: string | number | null, validator?: FieldValidator | null) {
    super(initialNumberText(value), validator);
    this.addArgType("note");
  }

  static override fromJson(json: FieldJson): FieldNote {
    return new FieldNote(json.note as string | number | undefined);
  }

  override classValidator(text: string | null): string | null {
    if (text === null) return null;
    const note = leadingNumber(text);
    return Number.isNaN(note) ? null : String(clamp(note, 0, FieldNote.MAX_NOTE));
  }

  override setText(text: FieldValue): void {
    super.setText(text);
    if (!this.textElement_) return;
    this.updateSelection_();
    this.size_.width = 0;
  }

  override showEditor_(): void {
    const block = this.sourceBlock_;
    if (!block) return;
    super.showEditor_(this.useTouchInteraction_);
    this.piano_ = new NotePiano(block.getColourTertiary(), {
      pressKey: (pitch) => this.onMouseDownOnKey_(pitch),
      enterKey: (pitch) => this.onMouseEnter_(pitch),
      changeOctave: (octaves) => this.changeOctaveBy_(octaves),
    });
    keepFocus(this.piano_.element);
    takeDropDown().append(this.piano_.element);
    showPickerAtBlock(this, block);
    this.updateSelection_();
  }

  /** Shows the text's note on the keys, and the octave that begins with it when it lies outside the shown one. */
  updateSelection_(): void {
    const note = Number(this.getText());
    const lowC = this.lowC_();
    const isShown = this.displayedOctave_ !== null && note >= lowC && note <= lowC + NOTES_IN_OCTAVE;
    if (!Number.isNaN(note) && !isShown) this.displayedOctave_ = Math.floor(note / NOTES_IN_OCTAVE);
    this.displayedOctave_ ??= 0;
    this.piano_?.select(Math.floor(note), this.lowC_());
  }

  /** The lowest note on the keys. */
  private lowC_(): number {
    return (this.displayedOctave_ ?? 0) * NOTES_IN_OCTAVE;
  }

  onMouseDownOnKey_(pitch: number): void {
    this.onMouseUp_();
    this.mouseIsDown_ = true;
    this.mouseUpWrapper_ = bindEvent_(document.body, "mouseup", this, this.onMouseUp_);
    this.selectKey_(pitch);
  }

  onMouseUp_(): void {
    this.mouseIsDown_ = false;
    unbindEvent_(this.mouseUpWrapper_);
  }

  onMouseEnter_(pitch: number): void {
    if (this.mouseIsDown_) this.selectKey_(pitch);
  }

  private selectKey_(pitch: number): void {
    if (!this.sourceBlock_) return;
    this.pickValue_(this.lowC_() + pitch);
    this.playNoteInternal_();
  }

  playNoteInternal_(): void {
    if (this.sourceBlock_) FieldNote.playNote_(this.getText(), holderOf(this.sourceBlock_).getCategory());
  }

  changeOctaveBy_(octaves: number): void {
    if (!this.sourceBlock_) return;
    const octave = (this.displayedOctave_ ?? 0) + octaves;
    this.displayedOctave_ = clamp(octave, 0, Math.floor(FieldNote.MAX_NOTE / NOTES_IN_OCTAVE));
    if (this.displayedOctave_ !== octave) return;
    this.pickValue_(Number(this.getText()) + octaves * NOTES_IN_OCTAVE);
    this.piano_?.slide(octaves, () => this.playNoteInternal_());
  }

  override widgetDispose_(): () => void {
    const closeText = super.widgetDispose_();
    return () => {
      closeText();
      this.onMouseUp_();
      this.piano_?.close();
      this.piano_ = null;
    };
  }
}

Field.register("field_note", FieldNote);
