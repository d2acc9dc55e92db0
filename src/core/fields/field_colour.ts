import { Size } from "../base/size";
import { sizes } from "../base/sizes";
import * as Events from "../model/events";
import { Field, type FieldJson, type FieldValidator, type FieldValue } from "../model/field";
import { ColourPicker, simpleColours } from "../widgets/colour_picker";
import * as WidgetDiv from "../widgets/widget_div";
import { shortColour } from "./colour_text";
import { fireFieldChange } from "./field_change";
import { openWidgetPicker } from "./pickers";

/** A colour, chosen from a grid; its block is filled with it. */
export class FieldColour extends Field {
  static COLOURS = simpleColours();
  static COLUMNS = 7;

  override CURSOR = "default";
  colour_ = "";
  /** The field's own grid; null and 0 stand for those of the class. */
  private colours_: string[] | null = null;
  private columns_ = 0;

  constructor(colour: string, validator?: FieldValidator | null) {
    super(null, validator);
    this.setValue(colour);
    this.addArgType("colour");
  }

  static override fromJson(json: FieldJson): FieldColour {
    return new FieldColour(json.colour as string);
  }

  override init(): void {
    if (this.fieldGroup_) return;
    super.init();
    this.setValue(this.colour_);
  }

  override getValue(): string {
    return this.colour_;
  }

  override setValue(colour: FieldValue): void {
    if (colour == null) return;
    const newColour = String(colour);
    if (newColour !== this.colour_) fireFieldChange(this, this.colour_, newColour);
    this.colour_ = newColour;
    this.sourceBlock_?.setColour(newColour, newColour, newColour, newColour);
  }

  override getText(): string {
    return shortColour(this.colour_);
  }

  override getSize(): Size {
    return new Size(sizes.FIELD_WIDTH, sizes.FIELD_HEIGHT);
  }

  setColours(colours: string[] | null): this {
    this.colours_ = colours;
    return this;
  }

  setColumns(columns: number): this {
    this.columns_ = columns;
    return this;
  }

  override showEditor_(): void {
    openWidgetPicker(this, () => this.createWidget_(), FieldColour.widgetDispose_);
  }

  createWidget_(): ColourPicker {
    const colours = this.colours_ ?? FieldColour.COLOURS;
    const picker = new ColourPicker(colours, this.columns_ || FieldColour.COLUMNS, this.colour_);
    picker.render(WidgetDiv.DIV);
    return picker;
  }

  /** What the widget container runs when it closes the picker. */
  static widgetDispose_(): void {
    Events.setGroup(false);
  }
}

Field.register("field_colour", FieldColour);
