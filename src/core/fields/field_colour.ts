import { Size } from "../base/size";
import { sizes } from "../base/sizes";
import type { Block } from "../model/block";
import * as Events from "../model/events";
import { ColourPicker, simpleColours } from "../widgets/colour_picker";
import * as WidgetDiv from "../widgets/widget_div";
import { Field, type FieldJson } from "./field";
import { FieldColourBase } from "./field_colour_base";
import { openWidgetPicker } from "./pickers";

/** A colour, chosen from a grid; its block is filled with it. */
export class FieldColour extends FieldColourBase {
  static COLOURS = simpleColours();
  static COLUMNS = 7;

  override CURSOR = "default";
  /** The field's own grid; null and 0 stand for those of the class. */
  private colours_: string[] | null = null;
  private columns_ = 0;

  static override fromJson(json: FieldJson): FieldColour {
    return new FieldColour(json.colour as string);
  }

  protected override showColour_(block: Block): void {
    const colour = this.colour_;
    block.setColour(colour, colour, colour, colour);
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
