import { bindEventWithChecks_ } from "../base/bind_events";
import { hexToHsv, hsvToHex } from "../base/colour_math";
import { message } from "../base/msg";
import { mediaFile } from "../base/tessary";
import { createHtmlElement } from "../base/utils";
import type { Block } from "../model/block";
import { blockColour } from "../model/block_colour";
import * as DropDownDiv from "../widgets/drop_down_div";
import { Slider, type SliderOptions } from "../widgets/slider";
import { Field, type FieldJson } from "./field";
import { FieldColourBase } from "./field_colour_base";
import { holderOf, takeDropDown } from "./pickers";

/** Degrees; 0 to 1; 0 to 255. */
type Hsv = { hue: number; saturation: number; brightness: number };
type Channel = keyof Hsv;

const SLIDERS: Record<Channel, SliderOptions & { label: string }> = {
  hue: { label: "COLOUR_HUE_LABEL", minimum: 0, maximum: 360, unitIncrement: 5 },
  saturation: {
    label: "COLOUR_SATURATION_LABEL",
    minimum: 0,
    maximum: 1,
    step: 0.001,
    unitIncrement: 0.01,
  },
  brightness: { label: "COLOUR_BRIGHTNESS_LABEL", minimum: 0, maximum: 255, unitIncrement: 2 },
};
const CHANNELS = Object.keys(SLIDERS) as Channel[];
const GRADIENT_STOPS = 18;

/** A colour, mixed with three sliders; its block is filled with it. */
export class FieldColourSlider extends FieldColourBase {
  /** A host page that can pick colours off the screen sets this; the editor then offers it. */
  static activateEyedropper_: ((picked: (colour: string) => void) => void) | null = null;
  static readonly EYEDROPPER_PATH = "eyedropper.svg";

  /** Kept beside the colour, which can't tell the hue of a grey: moving one slider leaves the others in place. */
  private hsv_: Hsv = { hue: 0, saturation: 0, brightness: 0 };
  private sliders_ = new Map<Channel, { slider: Slider; readout: HTMLElement }>();
  /** False while the field itself places the thumbs. */
  private sliderCallbacksEnabled_ = false;

  static override fromJson(json: FieldJson): FieldColourSlider {
    return new FieldColourSlider(json.colour as string);
  }

  protected override showColour_(block: Block): void {
    block.setColour(this.colour_, this.colour_, block.getColourTertiary(), block.getColourQuaternary());
    this.updateSliderHandles_();
    this.updateDom_();
  }

  /** The colours that a slider gives from its left end to its right one. */
  createColourStops_(channel: Channel): string[] {
    return Array.from({ length: GRADIENT_STOPS + 1 }, (_, stop) => {
      const value = (SLIDERS[channel].maximum * stop) / GRADIENT_STOPS;
      return toHex({ ...this.hsv_, [channel]: value });
    });
  }

  setGradient_(element: HTMLElement, channel: Channel): void {
    element.style.background = `linear-gradient(to right, ${this.createColourStops_(channel).join(", ")})`;
  }

  updateDom_(): void {
    this.sliders_.forEach(({ slider, readout }, channel) => {
      this.setGradient_(slider.element, channel);
      readout.textContent = String(Math.floor((100 * this.hsv_[channel]) / SLIDERS[channel].maximum));
    });
  }

  updateSliderHandles_(): void {
    if (!this.sliders_.size) return;
    this.sliderCallbacksEnabled_ = false;
    for (const [channel, { slider }] of this.sliders_) slider.setValue(this.hsv_[channel]);
    this.sliderCallbacksEnabled_ = true;
  }

  createLabelDom_(text: string): [label: HTMLElement, readout: HTMLElement] {
    const name = createHtmlElement("span", "zorbicColourPickerLabelText", text);
    const readout = createHtmlElement("span", "zorbicColourPickerReadout");
    return [createHtmlElement("div", "zorbicColourPickerLabel", name, readout), readout];
  }

  override showEditor_(): void {
    const block = this.sourceBlock_;
    if (!block) return;
    const content = takeDropDown();
    this.setHsv_(this.colour_);
    for (const channel of CHANNELS) {
      const slider = new Slider(SLIDERS[channel]);
      const [label, readout] = this.createLabelDom_(message(SLIDERS[channel].label));
      content.append(label);
      slider.render(content);
      slider.onChange = () => this.onSlide_(channel, slider.getValue());
      this.sliders_.set(channel, { slider, readout });
    }
    if (FieldColourSlider.activateEyedropper_) content.append(this.createEyedropper_());
    DropDownDiv.setColour("#ffffff", "#dddddd");
    DropDownDiv.setCategory(holderOf(block).getCategory());
    DropDownDiv.showPositionedByBlock(this, block, () => this.sliders_.clear());
    this.updateSliderHandles_();
    this.updateDom_();
  }

  private setHsv_(colour: string): void {
    const [hue, saturation, brightness] = hexToHsv(colour);
    this.hsv_ = { hue, saturation, brightness };
  }

  private onSlide_(channel: Channel, value: number): void {
    if (!this.sliderCallbacksEnabled_ || !this.sourceBlock_) return;
    this.hsv_[channel] = value;
    const colour = this.callValidator(toHex(this.hsv_));
    if (colour !== null) this.setValue(colour);
  }

  private createEyedropper_(): HTMLButtonElement {
    const picture = document.createElement("img");
    picture.src = mediaFile(FieldColourSlider.EYEDROPPER_PATH);
    picture.alt = "";
    const button = createHtmlElement("button", "zorbicEyedropper", picture);
    bindEventWithChecks_(button, "click", this, this.activateEyedropperInternal_);
    return button;
  }

  activateEyedropperInternal_(): void {
    FieldColourSlider.activateEyedropper_?.((picked) => {
      if (!this.sourceBlock_) return;
      // Refuses other forms before the field takes them: a project that holds one couldn't be opened again.
      const colour = blockColour(picked);
      this.setHsv_(colour);
      this.setValue(colour);
    });
  }
}

function toHex({ hue, saturation, brightness }: Hsv): string {
  return hsvToHex(hue, saturation, brightness);
}

Field.register("field_colour_slider", FieldColourSlider);
