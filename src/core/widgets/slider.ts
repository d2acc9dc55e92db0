export interface SliderOptions {
  minimum: number;
  maximum: number;
  step?: number;
  /** By how much an arrow key moves the thumb; a step when not given. */
  unitIncrement?: number;
}

/** A horizontal slider. A press on its track moves the thumb there. */
export class Slider {
  readonly element = document.createElement("input");
  /** Called after every change, also after one by `setValue`. */
  onChange?: () => void;

  constructor({ minimum, maximum, step = 1, unitIncrement = step }: SliderOptions) {
    const { element } = this;
    element.type = "range";
    element.className = "tessarySlider";
    // Everywhere: its owner may paint a scale on the track.
    element.dir = "ltr";
    element.min = String(minimum);
    element.max = String(maximum);
    element.step = String(step);
    element.addEventListener("input", () => this.onChange?.());
    element.addEventListener("keydown", (event) => {
      const direction = ARROWS[event.key];
      if (!direction) return;
      event.preventDefault();
      this.setValue(this.getValue() + direction * unitIncrement);
    });
  }

  render(parent: Element): void {
    parent.append(this.element);
  }

  getValue(): number {
    return this.element.valueAsNumber;
  }

  setValue(value: number): void {
    const before = this.element.value;
    this.element.value = String(value);
    if (this.element.value !== before) this.onChange?.();
  }
}

const ARROWS: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowDown: -1, ArrowRight: 1, ArrowUp: 1 };
