import { INPUT_VALUE, NEXT_STATEMENT } from "../../base/constants";
import type { Size } from "../../base/size";
import { sizes } from "../../base/sizes";
import type { Field } from "../../fields/field";
import { FieldIconMenu } from "../../fields/field_iconmenu";
import { FieldImage } from "../../fields/field_image";
import { FieldTextInput } from "../../fields/field_textinput";
import { Block } from "../../model/block";
import type { Input } from "../../model/input";
import type { BlockSvg } from "../block/block_svg";
import type { RenderedConnection } from "../block/rendered_connection";
import { classify, outlineColour, paint } from "./block_drawing";
import { installRenderer } from "./block_renderer";

// The grammar in which blocks join from left to right. A block is a square body with a picture; a number block
// hangs below it. The blocks of a stack share their bottom line. All sizes are in workspace units.

/** Height of a c-block's arm above its bay. */
const STATEMENT_BLOCK_SPACE = 12;
/** Least width of a bay, its notch included. */
const MIN_BLOCK_X = 32;
/** From the start of a block, or of the next one in a c-block, to the bay. */
const BAY_X = 24;
/** From the bottom line up to the connections, in the middle of the lower corner of a notch. */
const CONNECTION_LIFT = 8;
/** From the bottom line up to the upper end of a notch. */
const NOTCH_TOP = 50;

/** A dent on the side of what lies to its right: a block's start, a bay's end. */
const NOTCH_PATH_DOWN = "c 0,2 1,3 2,4 l 4,4 c 1,1 2,2 2,4 v 12 c 0,2 -1,3 -2,4 l -4,4 c -1,1 -2,2 -2,4";
/** A bump on the side of what lies to its left: a block's end, a bay's start. */
const NOTCH_PATH_UP =
  "c 0,-2 1,-3 2,-4 l 4,-4 c 1,-1 2,-2 2,-4 v -12 c 0,-2 -1,-3 -2,-4 l -4,-4 c -1,-1 -2,-2 -2,-4";
const TOP_LEFT_CORNER = "m 4,0 A 4,4 0 0,0 0,4";
/** Half the height of a hat, whose start is round. */
const HAT_RADIUS = 32;
const HAT_TOP_LEFT_CORNER = `m ${HAT_RADIUS},0 A ${HAT_RADIUS},${HAT_RADIUS} 0 0,0 0,${HAT_RADIUS}`;
const HAT_BOTTOM_LEFT_CORNER = `a ${HAT_RADIUS},${HAT_RADIUS} 0 0,0 ${HAT_RADIUS},${HAT_RADIUS}`;

/** The measure of a block. Two equal ones draw alike. */
interface RenderingMetrics {
  statement: Input | null;
  imageField: FieldImage | null;
  /** The text that stands for the rows of a collapsed block. */
  summary: Field | null;
  /** The block in the number slot. */
  slotBlock: BlockSvg | null;
  /** Without the bump at the end. */
  width: number;
  height: number;
  bayHeight: number;
  bayWidth: number;
  /** Whether a block can follow the last one in the bay. */
  bayNotchAtRight: boolean;
  /** Corner radius of a value block. */
  fieldRadius: number;
  /** Of a value block's field, where its place depends on it: with an arrow, and right to left. */
  fieldWidth: number;
  startHat: boolean;
  endCap: boolean;
  hasNext: boolean;
}

/** Puts this grammar in force. `sizes` holds its values from the start. */
export function installHorizontalRenderer(): void {
  installRenderer({ draw, updateColour, getHeightWidth, getBayRise });
}

function draw(block: BlockSvg): void {
  const metrics = renderCompute_(block);
  if (metricsAreEquivalent_(block.renderingMetrics_ as RenderingMetrics | null, metrics)) return;
  block.renderingMetrics_ = metrics;
  block.height = metrics.height;
  block.width = metrics.width + (metrics.hasNext ? sizes.NOTCH_WIDTH : 0);
  renderDraw_(block, metrics);
  renderClassify_(block, metrics);
}

function metricsAreEquivalent_(first: RenderingMetrics | null, second: RenderingMetrics): boolean {
  if (!first) return false;
  return (Object.keys(second) as (keyof RenderingMetrics)[]).every((key) => first[key] === second[key]);
}

/** The small value block below a block: its default, or what was dropped in its place. */
function getSlotBlock(block: BlockSvg): BlockSvg | null {
  for (const input of block.inputList) {
    const slotBlock = input.type === INPUT_VALUE && input.isVisible() && input.connection?.targetBlock();
    if (slotBlock) return slotBlock as BlockSvg;
  }
  return null;
}

// Measuring

function renderCompute_(block: BlockSvg): RenderingMetrics {
  const metrics = emptyMetrics(block);
  measureRows(block, metrics);
  if (block.outputConnection) {
    metrics.width = sizes.FIELD_WIDTH;
    metrics.height = sizes.FIELD_HEIGHT;
  }
  if (metrics.statement) {
    metrics.width += metrics.bayWidth + 4 * sizes.CORNER_RADIUS + 2 * sizes.GRID_UNIT;
    metrics.height = metrics.bayHeight + STATEMENT_BLOCK_SPACE;
  }
  if (metrics.summary) {
    const textWidth = metrics.summary.getSize().width;
    metrics.width = Math.max(metrics.width, sizes.NOTCH_WIDTH + textWidth + 2 * sizes.SEP_SPACE_X);
  }
  metrics.endCap = !!block.previousConnection && !metrics.hasNext && !metrics.statement;
  if (metrics.startHat || metrics.endCap) metrics.width += sizes.GRID_UNIT;
  return metrics;
}

/** Of a block that holds nothing but a picture. */
function emptyMetrics(block: BlockSvg): RenderingMetrics {
  const hasNext = !!block.nextConnection;
  const startHat = hasNext && !block.previousConnection;
  return {
    statement: null,
    imageField: null,
    summary: block.getInput(Block.COLLAPSED_INPUT_NAME)?.fieldRow[0] ?? null,
    slotBlock: getSlotBlock(block),
    width: 2 * sizes.SEP_SPACE_X + sizes.IMAGE_FIELD_WIDTH,
    height: startHat ? 2 * HAT_RADIUS : 2 * sizes.SEP_SPACE_Y + sizes.IMAGE_FIELD_HEIGHT,
    bayHeight: 0,
    bayWidth: 0,
    bayNotchAtRight: true,
    fieldRadius: 0,
    fieldWidth: 0,
    startHat,
    endCap: false,
    hasNext,
  };
}

function measureRows(block: BlockSvg, metrics: RenderingMetrics): void {
  let iconMenu: FieldIconMenu | null = null;
  for (const input of block.inputList) {
    if (!input.isVisible()) continue;
    if (input.type === NEXT_STATEMENT) measureBay(input, metrics);
    for (const field of input.fieldRow) {
      if (field instanceof FieldImage) metrics.imageField = field;
      if (field instanceof FieldIconMenu) iconMenu = field;
      metrics.fieldRadius =
        field instanceof FieldTextInput ? field.getBorderRadius() : sizes.FIELD_DEFAULT_CORNER_RADIUS;
      // Also a statement's field: it lays out its box and its arrow when it is asked for its size.
      const hasParts = !!field.box_ || !!field.positionArrow;
      const fieldWidth = hasParts || block.RTL ? field.getSize().width : 0;
      if (block.outputConnection) metrics.fieldWidth = fieldWidth;
    }
  }
  if (iconMenu) showInParent(iconMenu);
}

function measureBay(input: Input, metrics: RenderingMetrics): void {
  metrics.statement = input;
  metrics.bayHeight = sizes.MIN_BLOCK_Y;
  metrics.bayWidth = MIN_BLOCK_X;
  const first = input.connection?.targetBlock() as BlockSvg | null;
  if (first) {
    const { height, width } = first.getHeightWidth(true);
    metrics.bayHeight = Math.max(metrics.bayHeight, height);
    metrics.bayWidth = Math.max(metrics.bayWidth, width);
  }
  metrics.bayNotchAtRight = !first || !!first.lastConnectionInStack();
  if (metrics.bayNotchAtRight) metrics.bayWidth -= sizes.NOTCH_WIDTH;
}

/** The block around an icon menu shows the chosen icon. */
function showInParent(iconMenu: FieldIconMenu): void {
  const src = iconMenu.getSrcForValue(iconMenu.getValue());
  if (src) iconMenu.setParentFieldImage(src);
}

function getHeightWidth(first: BlockSvg, ignoreFields: boolean): Size {
  const size = { height: 0, width: sizes.NOTCH_WIDTH };
  for (let block: BlockSvg | null = first; block; block = block.getNextBlock()) {
    const slotHeight = !ignoreFields && getSlotBlock(block) ? sizes.FIELD_Y_OFFSET + sizes.FIELD_HEIGHT : 0;
    size.height = Math.max(size.height, block.height + slotHeight);
    size.width += block.width - sizes.NOTCH_WIDTH;
  }
  return size;
}

function getBayRise(first: BlockSvg): number {
  return first.getHeightWidth(true).height - sizes.MIN_BLOCK_Y;
}

// Drawing

function renderDraw_(block: BlockSvg, metrics: RenderingMetrics): void {
  const steps: (string | number)[] = [];
  renderDrawLeft_(steps, block, metrics);
  renderDrawBottom_(steps, block, metrics);
  renderDrawRight_(steps, block, metrics);
  renderDrawTop_(steps, block, metrics);
  const outline = block.blockFrameElement_;
  outline.setAttribute("d", steps.join(" "));
  if (block.RTL) outline.setAttribute("transform", "scale(-1 1)");
  placeConnections(block, metrics);
  if (metrics.imageField) placePicture(block, metrics.imageField, metrics);
  if (metrics.summary) placeSummary(block, metrics.summary, metrics);
  else if (metrics.fieldWidth) placeFields(block, metrics);
}

/** A number is as round when it lies there loose as in its slot. */
function hasFieldCorners(block: BlockSvg): boolean {
  return block.isShadow() || !!block.outputConnection;
}

function renderDrawLeft_(steps: (string | number)[], block: BlockSvg, metrics: RenderingMetrics): void {
  const { height, fieldRadius: r } = metrics;
  if (metrics.startHat) steps.push(HAT_TOP_LEFT_CORNER);
  else if (block.previousConnection) {
    steps.push(TOP_LEFT_CORNER, "V", height - NOTCH_TOP, NOTCH_PATH_DOWN, "V", height - sizes.CORNER_RADIUS);
  } else steps.push(`m ${r},0 A ${r},${r} 0 0,0 0,${r} V`, height - r);
}

function renderDrawBottom_(steps: (string | number)[], block: BlockSvg, metrics: RenderingMetrics): void {
  const { fieldRadius: r } = metrics;
  if (metrics.startHat) steps.push(HAT_BOTTOM_LEFT_CORNER);
  else if (block.previousConnection) steps.push("a 4,4 0 0,0 4,4");
  else steps.push(`a ${r},${r} 0 0,0 ${r},${r}`);
  if (metrics.statement) drawBay(steps, metrics);
  steps.push("H", metrics.width - (hasFieldCorners(block) ? r : sizes.CORNER_RADIUS));
}

/** Up its start wall, across the ceiling and down its end wall. */
function drawBay(
  steps: (string | number)[],
  { bayHeight, bayWidth, bayNotchAtRight }: RenderingMetrics,
): void {
  const wallAboveNotch = bayHeight - NOTCH_TOP - sizes.CORNER_RADIUS;
  steps.push("h 16 a 4,4 0 0,0 4,-4 v -10", NOTCH_PATH_UP, "v", -wallAboveNotch, "a 4,4 0 0,1 4,-4");
  steps.push("h", bayWidth - 2 * sizes.CORNER_RADIUS, "a 4,4 0 0,1 4,4");
  if (bayNotchAtRight) steps.push("v", wallAboveNotch, NOTCH_PATH_DOWN);
  steps.push("V", bayHeight + STATEMENT_BLOCK_SPACE - sizes.CORNER_RADIUS, "a 4,4 0 0,0 4,4");
}

function renderDrawRight_(steps: (string | number)[], block: BlockSvg, metrics: RenderingMetrics): void {
  const { height, fieldRadius: r } = metrics;
  if (hasFieldCorners(block)) steps.push(`a ${r},${r} 0 0,0 ${r},${-r} v`, 2 * r - height);
  else steps.push("a 4,4 0 0,0 4,-4 v -10");
  if (metrics.hasNext) steps.push(NOTCH_PATH_UP);
  if (metrics.hasNext || !hasFieldCorners(block)) steps.push("V 4");
}

function renderDrawTop_(
  steps: (string | number)[],
  block: BlockSvg,
  { fieldRadius: r }: RenderingMetrics,
): void {
  steps.push(hasFieldCorners(block) ? `a ${r},${r} 0 0,0 -${r},-${r} z` : "a 4,4 0 0,0 -4,-4 z");
}

function placeConnections(block: BlockSvg, metrics: RenderingMetrics): void {
  const { width, height, bayWidth } = metrics;
  const direction = block.RTL ? -1 : 1;
  const y = height - CONNECTION_LIFT;
  block.previousConnection?.setOffsetInBlock(0, y);
  block.nextConnection?.setOffsetInBlock(direction * width, y);

  let slotX = sizes.NOTCH_WIDTH + (bayWidth ? bayWidth + BAY_X : 0);
  if (metrics.startHat) slotX += 2 * sizes.GRID_UNIT;
  const slotY = height + sizes.FIELD_Y_OFFSET;
  for (const input of block.inputList) {
    const connection = input.connection as RenderedConnection | null;
    if (input.type === NEXT_STATEMENT) connection?.setOffsetInBlock(direction * BAY_X, y);
    else connection?.setOffsetInBlock(direction * slotX, slotY);
  }
}

function placePicture(block: BlockSvg, picture: FieldImage, metrics: RenderingMetrics): void {
  const root = picture.getSvgRoot();
  const { width, height } = picture.getSize();
  if (!root) return;
  const margin = sizes.SEP_SPACE_X / 1.5;
  const isFlipped = block.RTL && picture.getFlipRTL();
  let x = metrics.width - width - margin;
  if (isFlipped) x = -x;
  else if (block.RTL) x = margin - metrics.width;
  else if (metrics.endCap) x -= sizes.GRID_UNIT;
  const y = metrics.height - height - sizes.SEP_SPACE_Y;
  if (block.isInsertionMarker()) root.setAttribute("display", "none");
  root.setAttribute("transform", `translate(${x},${y}) scale(${isFlipped ? -1 : 1} 1)`);
}

function placeSummary(block: BlockSvg, summary: Field, { width, height }: RenderingMetrics): void {
  const margin = (width + sizes.NOTCH_WIDTH - summary.getSize().width) / 2;
  const x = block.RTL ? margin - sizes.NOTCH_WIDTH - width : margin;
  summary.getSvgRoot()?.setAttribute("transform", `translate(${x},${height / 2})`);
}

/** Right to left, a value block lies before its origin, where its field would begin. */
function placeFields(block: BlockSvg, { width, fieldWidth }: RenderingMetrics): void {
  for (const field of block.inputList.flatMap((input) => input.fieldRow)) {
    // A text alone has found its middle by itself.
    const margin = field.positionArrow ? Math.max(0, (width - fieldWidth) / 2) : 0;
    field
      .getSvgRoot()
      ?.setAttribute("transform", `translate(${block.RTL ? -fieldWidth - margin : margin},0)`);
  }
}

function renderClassify_(block: BlockSvg, metrics: RenderingMetrics): void {
  const shapes: string[] = [];
  if (block.isShadow()) shapes.push("argument");
  else {
    if (metrics.statement) shapes.push("c-block");
    if (metrics.startHat) shapes.push("hat");
    else if (!metrics.statement) shapes.push("stack");
    if (!metrics.hasNext) shapes.push("end");
  }
  classify(block, shapes);
}

function updateColour(block: BlockSvg): void {
  paint(block, outlineColour(block), block.isGlowingBlock_ ? block.getColourSecondary() : block.getColour());
}
