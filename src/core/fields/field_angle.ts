import { type BindData, bindEvent_, unbindEvent_ } from "../base/bind_events";
import { mediaFile } from "../base/tessary";
import {
  createSvgElement,
  createSvgImage,
  preventDefault,
  toDegrees,
  toRadians,
  windowBox,
} from "../base/utils";
import { Field, type FieldJson, type FieldValidator, type FieldValue } from "./field";
import { FieldTextInput } from "./field_textinput";
import { initialNumberText, leadingNumber } from "./number_text";
import { keepFocus, showPickerAtBlock, takeDropDown } from "./pickers";

const { cos, sin } = Math;

/** Degrees, typed or set on a dial. 0 points up, and angles grow clockwise. */
export class FieldAngle extends FieldTextInput {
  /** Degrees between two places at which the handle stops; 0 lets it go anywhere. */
  static ROUND = 15;
  /** Half the side of the dial's drawing, in pixels as all lengths here. */
  static HALF = 120 / 2;
  static CLOCKWISE = true;
  /** Where 0 degrees lies: an angle that grows against the clock, from the right. */
  static OFFSET = 90;
  /** The largest angle; a larger one is written as a negative one. */
  static WRAP = 180;
  static HANDLE_RADIUS = 10;
  static ARROW_WIDTH = FieldAngle.HANDLE_RADIUS;
  /** Half of the handle's outline. */
  static HANDLE_GLOW_WIDTH = 3;
  static RADIUS = FieldAngle.HALF - FieldAngle.HANDLE_RADIUS - FieldAngle.HANDLE_GLOW_WIDTH;
  static CENTER_RADIUS = 2;
  static ARROW_SVG_PATH = "icons/arrow.svg";

  /** The sector between 0 and the angle. It exists while the dial is open. */
  gauge_: SVGPathElement | null = null;
  line_: SVGLineElement | null = null;
  handle_: SVGGElement | null = null;
  arrowSvg_: SVGImageElement | null = null;
  private handleMouseDownWrapper_: BindData = [];
  /** While the handle is held. */
  private dragWrappers_: BindData[] = [];

  constructor(value?: string | number | null, validator?: FieldValidator | null) {
    super(initialNumberText(value), validator, /[\d.eE-]/);
    this.addArgType("angle");
  }

  static override fromJson(json: FieldJson): FieldAngle {
    return new FieldAngle(json.angle as string | number | undefined);
  }

  override classValidator(text: string | null): string | null {
    if (text === null) return null;
    let angle = leadingNumber(text) % 360;
    if (Number.isNaN(angle)) return null;
    if (angle < 0) angle += 360;
    if (angle > FieldAngle.WRAP) angle -= 360;
    return String(angle);
  }

  override setText(text: FieldValue): void {
    super.setText(text);
    if (!this.textElement_) return;
    this.updateGraph_();
    this.size_.width = 0;
  }

  override showEditor_(): void {
    const block = this.sourceBlock_;
    if (!block) return;
    super.showEditor_(this.useTouchInteraction_);
    takeDropDown().append(this.createDial_());
    showPickerAtBlock(this, block);
    this.handleMouseDownWrapper_ = bindEvent_(
      this.handle_ as SVGGElement,
      "mousedown",
      this,
      this.onMouseDown,
    );
    this.updateGraph_();
  }

  private createDial_(): SVGSVGElement {
    const { HALF, RADIUS, ARROW_WIDTH } = FieldAngle;
    const size = `${HALF * 2}px`;
    const dial = createSvgElement("svg", { version: "1.1", height: size, width: size });
    keepFocus(dial);
    const circle = (className: string, r: number) =>
      createSvgElement("circle", { cx: HALF, cy: HALF, r, class: className }, dial);
    const lineFromCentre = (x2: number, y2: number) =>
      createSvgElement("line", { x1: HALF, y1: HALF, x2, y2, class: "tessaryAngleLine" }, dial);

    circle("tessaryAngleCircle", RADIUS);
    this.gauge_ = createSvgElement("path", { class: "tessaryAngleGauge" }, dial);
    this.line_ = lineFromCentre(HALF, HALF);
    const zero = toRadians(FieldAngle.OFFSET);
    lineFromCentre(HALF + RADIUS * cos(zero), HALF - RADIUS * sin(zero));
    for (let angle = 0; angle < 360; angle += 15) {
      const ends = { x1: HALF + RADIUS - 13, y1: HALF, x2: HALF + RADIUS - 7, y2: HALF };
      const transform = `rotate(${angle},${HALF},${HALF})`;
      createSvgElement("line", { ...ends, transform, class: "tessaryAngleMarks" }, dial);
    }
    circle("tessaryAngleCenterPoint", FieldAngle.CENTER_RADIUS);

    this.handle_ = createSvgElement("g", {}, dial);
    const handleCircle = { cx: 0, cy: 0, r: FieldAngle.HANDLE_RADIUS, class: "tessaryAngleDragHandle" };
    createSvgElement("circle", handleCircle, this.handle_);
    const corner = -ARROW_WIDTH / 2;
    const arrow = {
      width: ARROW_WIDTH,
      height: ARROW_WIDTH,
      x: corner,
      y: corner,
      class: "tessaryAngleDragArrow",
    };
    this.arrowSvg_ = createSvgImage(mediaFile(FieldAngle.ARROW_SVG_PATH), arrow, this.handle_);
    return dial;
  }

  onMouseDown(): void {
    this.onMouseUp();
    this.dragWrappers_ = [
      bindEvent_(document.body, "mousemove", this, this.onMouseMove),
      bindEvent_(document.body, "mouseup", this, this.onMouseUp),
    ];
  }

  onMouseUp(): void {
    this.dragWrappers_.forEach(unbindEvent_);
    this.dragWrappers_ = [];
  }

  onMouseMove(event: MouseEvent): void {
    preventDefault(event);
    const dial = this.gauge_?.ownerSVGElement;
    if (!dial?.isConnected || !this.sourceBlock_) return;
    const { left, top, width, height } = windowBox(dial);
    const dx = event.clientX - left - width / 2;
    const dy = event.clientY - top - height / 2;
    // Nor does a second finger have one place.
    if (!(Math.hypot(dx, dy) > 0)) return;
    let angle = (toDegrees(Math.atan2(-dy, dx)) + 360) % 360;
    angle = FieldAngle.CLOCKWISE ? FieldAngle.OFFSET + 360 - angle : angle - FieldAngle.OFFSET;
    if (FieldAngle.ROUND) angle = Math.round(angle / FieldAngle.ROUND) * FieldAngle.ROUND;
    this.pickValue_(angle);
  }

  /** Draws the sector, the line and the handle at the angle of the text, which may still be untested. */
  updateGraph_(): void {
    if (!this.gauge_) return;
    const { HALF, RADIUS, OFFSET, CLOCKWISE } = FieldAngle;
    const angle = (Number(this.getText()) % 360) + OFFSET;
    let path = `M ${HALF},${HALF}`;
    let x2 = HALF;
    let y2 = HALF;
    if (!Number.isNaN(angle)) {
      const zero = toRadians(OFFSET);
      const direction = CLOCKWISE ? 2 * zero - toRadians(angle) : toRadians(angle);
      x2 += RADIUS * cos(direction);
      y2 -= RADIUS * sin(direction);
      const largeArc = Number(Math.abs(angle - OFFSET) > 180);
      const sweep = Number(CLOCKWISE !== angle < OFFSET);
      path +=
        ` l ${RADIUS * cos(zero)},${-RADIUS * sin(zero)}` +
        ` A ${RADIUS},${RADIUS} 0 ${largeArc} ${sweep} ${x2},${y2} z`;
      this.arrowSvg_?.setAttribute("transform", `rotate(${CLOCKWISE ? angle + 2 * OFFSET : -angle})`);
    }
    this.gauge_.setAttribute("d", path);
    this.line_?.setAttribute("x2", String(x2));
    this.line_?.setAttribute("y2", String(y2));
    this.handle_?.setAttribute("transform", `translate(${x2},${y2})`);
  }

  override widgetDispose_(): () => void {
    const closeText = super.widgetDispose_();
    return () => {
      closeText();
      this.gauge_ = null;
      unbindEvent_(this.handleMouseDownWrapper_);
      this.onMouseUp();
    };
  }
}

Field.register("field_angle", FieldAngle);
