import { type BindData, bindEvent_, unbindEvent_ } from "../base/bind_events";
import { sizes } from "../base/sizes";
import { createHtmlElement, createSvgElement, preventDefault, windowBox } from "../base/utils";
import { Field, type FieldJson, type FieldValue } from "./field";
import { createArrow } from "./option_menu";
import { showPickerAtBlock, takeDropDown } from "./pickers";

const SIDE = 5;
const LED_COUNT = SIDE * SIDE;
const ON_COLOUR = "#FFFFFF";

/** A pattern of 5 by 5 LEDs: "0" is off, any other character on, row by row. */
export class FieldMatrix extends Field {
  // Pixels.
  static readonly THUMBNAIL_SIZE = 26;
  static readonly THUMBNAIL_NODE_SIZE = 4;
  static readonly THUMBNAIL_NODE_PAD = 1;
  static readonly ARROW_SIZE = 12;
  static readonly MATRIX_NODE_SIZE = 18;
  static readonly MATRIX_NODE_RADIUS = 4;
  static readonly MATRIX_NODE_PAD = 5;
  static readonly ZEROS = "0".repeat(LED_COUNT);
  static readonly ONES = "1".repeat(LED_COUNT);

  matrix_ = "";
  ledThumbNodes_: SVGRectElement[] = [];
  ledButtons_: SVGRectElement[] = [];
  matrixStage_: SVGSVGElement | null = null;
  arrow_: SVGImageElement | null = null;
  /** What a drag over the LEDs does: the first one it touched decides. */
  paintStyle_: "fill" | "clear" | null = null;
  private paintWrappers_: BindData[] = [];

  constructor(matrix?: string | null) {
    super(null);
    this.setValue(matrix);
  }

  static override fromJson(json: FieldJson): FieldMatrix {
    return new FieldMatrix(json.matrix as string | undefined);
  }

  override init(): void {
    const block = this.sourceBlock_;
    if (this.fieldGroup_ || !block) return;
    const { THUMBNAIL_SIZE, THUMBNAIL_NODE_SIZE, THUMBNAIL_NODE_PAD, ARROW_SIZE } = FieldMatrix;
    const padding = sizes.DROPDOWN_ARROW_PADDING;
    const group = this.createGroup_();
    block.getSvgRoot().append(group);
    this.size_.width = THUMBNAIL_SIZE + ARROW_SIZE + padding * 1.5;

    const thumbnail = createSvgElement(
      "g",
      {
        transform: `translate(${padding / 2}, ${(this.size_.height - THUMBNAIL_SIZE) / 2})`,
        "pointer-events": "bounding-box",
        cursor: "default",
      },
      group,
    );
    this.ledThumbNodes_ = createGrid(
      thumbnail,
      SIDE,
      THUMBNAIL_NODE_SIZE,
      THUMBNAIL_NODE_PAD,
      THUMBNAIL_NODE_PAD,
    );
    this.updateMatrix_();

    const arrowX = THUMBNAIL_SIZE + padding * 1.5;
    const arrowY = (this.size_.height - ARROW_SIZE) / 2;
    this.arrow_ = createArrow("dropdown-arrow.svg", { transform: `translate(${arrowX}, ${arrowY})` });
    this.arrow_.style.cursor = "default";
    group.append(this.arrow_);
    this.bindPresses_();
  }

  override getValue(): string {
    return this.matrix_;
  }

  override setValue(matrix: FieldValue): void {
    if (!matrix || matrix === this.matrix_) return;
    // Undo could not set an empty pattern again.
    this.recordChange_(this.matrix_ || FieldMatrix.ZEROS, matrix);
    this.matrix_ = String(matrix).padEnd(LED_COUNT, "0");
    this.updateMatrix_();
  }

  override showEditor_(): void {
    const block = this.sourceBlock_;
    if (!block) return;
    const { MATRIX_NODE_SIZE, MATRIX_NODE_PAD, MATRIX_NODE_RADIUS } = FieldMatrix;
    const size = `${MATRIX_NODE_SIZE * SIDE + MATRIX_NODE_PAD * (SIDE + 1)}px`;
    this.matrixStage_ = createSvgElement("svg", { height: size, width: size });
    this.ledButtons_ = createGrid(
      this.matrixStage_,
      SIDE,
      MATRIX_NODE_SIZE,
      MATRIX_NODE_PAD,
      MATRIX_NODE_RADIUS,
    );
    bindEvent_(this.matrixStage_, "mousedown", this, this.onMouseDown);

    const buttons = document.createElement("div");
    buttons.append(
      this.createButtonHalf_(block.getColourSecondary(), this.clearMatrix_),
      this.createButtonHalf_(ON_COLOUR, this.fillMatrix_),
    );
    takeDropDown().append(this.matrixStage_, buttons);
    // A finger whose LEDs are gone reports no release.
    showPickerAtBlock(this, block, () => this.onMouseUp());
    this.updateMatrix_();
  }

  private createButtonHalf_(colour: string, onClick: (event: MouseEvent) => void): HTMLDivElement {
    const half = createHtmlElement("div", "zorbicMatrixButtonDiv", this.createButton_(colour));
    // All of it: the picture alone is small for a finger.
    bindEvent_(half, "click", this, onClick);
    return half;
  }

  /** A small picture of LEDs that all have one colour. */
  createButton_(colour: string): SVGSVGElement {
    const size = FieldMatrix.MATRIX_NODE_SIZE;
    const button = createSvgElement("svg", { height: `${size}px`, width: `${size}px` });
    for (const node of createGrid(button, 3, size / 4, size / 16, size / 16))
      node.setAttribute("fill", colour);
    return button;
  }

  updateMatrix_(): void {
    const block = this.sourceBlock_;
    if (!block) return;
    [...(this.matrix_ || FieldMatrix.ZEROS)].forEach((led, index) => {
      const isOff = led === "0";
      this.fillMatrixNode_(this.ledButtons_, index, isOff ? block.getColourSecondary() : ON_COLOUR);
      this.fillMatrixNode_(this.ledThumbNodes_, index, isOff ? block.getColour() : ON_COLOUR);
    });
  }

  fillMatrixNode_(nodes: SVGRectElement[], index: number, colour: string): void {
    nodes[index]?.setAttribute("fill", colour);
  }

  clearMatrix_(event: MouseEvent): void {
    if (event.button === 0 && this.sourceBlock_) this.setValue(FieldMatrix.ZEROS);
  }

  fillMatrix_(event: MouseEvent): void {
    if (event.button === 0 && this.sourceBlock_) this.setValue(FieldMatrix.ONES);
  }

  setLEDNode_(index: number, state: "0" | "1"): void {
    if (index < 0 || index >= LED_COUNT || !this.sourceBlock_) return;
    const pattern = this.matrix_.padEnd(LED_COUNT, "0");
    this.setValue(pattern.slice(0, index) + state + pattern.slice(index + 1));
  }

  fillLEDNode_(index: number): void {
    this.setLEDNode_(index, "1");
  }

  clearLEDNode_(index: number): void {
    this.setLEDNode_(index, "0");
  }

  toggleLEDNode_(index: number): void {
    this.setLEDNode_(index, this.isOff_(index) ? "1" : "0");
  }

  /** An LED that was never set is off. */
  private isOff_(index: number): boolean {
    return (this.matrix_[index] ?? "0") === "0";
  }

  onMouseDown(event: MouseEvent): void {
    // A second finger: the drag of the first one ends.
    this.onMouseUp();
    this.paintWrappers_ = [
      bindEvent_(document.body, "mousemove", this, this.onMouseMove),
      bindEvent_(document.body, "mouseup", this, this.onMouseUp),
    ];
    const index = this.checkForLED_(event);
    if (index < 0) return;
    this.paintStyle_ = this.isOff_(index) ? "fill" : "clear";
    this.toggleLEDNode_(index);
  }

  onMouseMove(event: MouseEvent): void {
    preventDefault(event);
    if (this.paintStyle_ === "fill") this.fillLEDNode_(this.checkForLED_(event));
    else if (this.paintStyle_ === "clear") this.clearLEDNode_(this.checkForLED_(event));
  }

  onMouseUp(): void {
    this.paintWrappers_.forEach(unbindEvent_);
    this.paintWrappers_ = [];
    this.paintStyle_ = null;
  }

  /** The LED under the pointer, or -1. Each LED also answers for half of the gap around it. */
  checkForLED_(event: MouseEvent): number {
    if (!this.matrixStage_?.isConnected) return -1;
    const { left, top, width } = windowBox(this.matrixStage_);
    const { MATRIX_NODE_SIZE, MATRIX_NODE_PAD } = FieldMatrix;
    const zone = MATRIX_NODE_SIZE + MATRIX_NODE_PAD;
    const zoom = width / (zone * SIDE + MATRIX_NODE_PAD);
    const indexAt = (way: number) => Math.floor((way / zoom - MATRIX_NODE_PAD / 2) / zone);
    const column = indexAt(event.clientX - left);
    const row = indexAt(event.clientY - top);
    const isLed = column >= 0 && column < SIDE && row >= 0 && row < SIDE;
    return isLed ? row * SIDE + column : -1;
  }
}

/** Squares in rows, with a gap around each. */
function createGrid(
  parent: Element,
  side: number,
  size: number,
  gap: number,
  radius: number,
): SVGRectElement[] {
  return Array.from({ length: side * side }, (_, index) => {
    const x = (size + gap) * (index % side) + gap;
    const y = (size + gap) * Math.floor(index / side) + gap;
    return createSvgElement("rect", { x, y, width: size, height: size, rx: radius, ry: radius }, parent);
  });
}

Field.register("field_matrix", FieldMatrix);
