import { Colours } from "../../base/colours";
import {
  ALIGN_CENTRE,
  ALIGN_RIGHT,
  INPUT_VALUE,
  NEXT_STATEMENT,
  OUTPUT_SHAPE_HEXAGONAL,
  OUTPUT_SHAPE_ROUND,
} from "../../base/constants";
import { Size } from "../../base/size";
import { sizes } from "../../base/sizes";
import { updateAttribute } from "../../base/utils";
import type { Field } from "../../fields/field";
import { FieldColourBase } from "../../fields/field_colour_base";
import { FieldImage } from "../../fields/field_image";
import { FieldLabel } from "../../fields/field_label";
import { FieldVerticalSeparator } from "../../fields/field_vertical_separator";
import { BlockSvg } from "../block/block_svg";
import type { RenderedConnection } from "../block/rendered_connection";
import { classify, outlineColour, paint } from "./block_drawing";
import { installRenderer } from "./block_renderer";
import { drawCatFace } from "./vertical_cat_face";
import {
  isDefinitionHat,
  isDrawnAsShadow,
  type MeasuredField,
  type MeasuredInput,
  type Measurement,
  type Row,
  renderCompute_,
} from "./vertical_measure";
import {
  BOTTOM_LEFT_CORNER,
  BOTTOM_RIGHT_CORNER,
  CAT_DEFINE_HAT_PATH,
  CAT_HAT_PATH,
  drawEdgeShape,
  drawStatementInputFromTopRight_,
  getInputShapeInfo_,
  NOTCH_PATH_RIGHT,
  START_HAT_PATH,
  type Steps,
  TOP_LEFT_CORNER,
  TOP_LEFT_CORNER_DEFINE_HAT,
  TOP_LEFT_CORNER_START,
  TOP_RIGHT_CORNER,
  TOP_RIGHT_CORNER_DEFINE_HAT,
} from "./vertical_outline";
import {
  DEFINE_BLOCK_PADDING_RIGHT,
  DEFINE_HAT_CORNER_RADIUS,
  INPUT_AND_FIELD_MIN_X,
  installVerticalSizes,
  MIN_STATEMENT_INPUT_HEIGHT,
  NOTCH_HEIGHT,
  NOTCH_START_PADDING,
  NOTCH_WIDTH,
} from "./vertical_sizes";

// The grammar in which blocks stack from top to bottom. All drawing runs from left to right, from the block's top left
// corner; right to left the outline is mirrored, and each place on the block.

/** Puts this grammar in force. */
export function installVerticalRenderer(): void {
  installVerticalSizes();
  installRenderer({ draw, updateColour, getHeightWidth, getBayRise: () => 0 });
}

function draw(block: BlockSvg): void {
  const measurement = renderCompute_(block, placeIcons(block));
  const rightEdge = renderDraw_(block, measurement);
  renderClassify_(block, measurement);
  // A comment has no icon: its line begins at the block's end, beside the first row.
  block.comment?.renderIcon(block.RTL ? -rightEdge : rightEdge, measurement.rows[0].height / 2);
}

/** Returns the room that they take at the start of the first row. */
function placeIcons(block: BlockSvg): number {
  const start = block.RTL ? -sizes.SEP_SPACE_X : sizes.SEP_SPACE_X;
  let cursor = start;
  for (const icon of block.getIcons()) {
    if (icon !== block.comment) cursor = icon.renderIcon(cursor);
  }
  // The picture of an add-on needs more room in a rounded block.
  const margin = block.isZorbicExtension && block.outputConnection ? sizes.GRID_UNIT : 0;
  return Math.abs(cursor - start) + margin;
}

function getHeightWidth(first: BlockSvg): Size {
  const size = new Size(0, NOTCH_HEIGHT);
  for (let block: BlockSvg | null = first; block; block = block.getNextBlock()) {
    size.height += block.height - NOTCH_HEIGHT;
    size.width = Math.max(size.width, block.width);
  }
  return size;
}

// Drawing

/** An outline in the making. */
interface Outline {
  readonly block: BlockSvg;
  readonly measurement: Measurement;
  readonly steps: Steps;
  /** The outline of a value that is rounded or pointed at its sides, and how far that reaches in. */
  readonly edgeShape: number | null;
  readonly edgeShapeWidth: number;
  readonly isDefinition: boolean;
  /** Grows with the rows: one that is wider than those above it steps outwards. */
  rightEdge: number;
}

/** Returns where the outline ends; a stack in a mouth may reach further. */
function renderDraw_(block: BlockSvg, measurement: Measurement): number {
  const edgeShape = edgeShapeOf(block, measurement);
  const outline: Outline = {
    block,
    measurement,
    steps: [],
    edgeShape,
    edgeShapeWidth: edgeShape ? measurement.bottomEdge / 2 : 0,
    isDefinition: isDefinitionHat(block) && measurement.rows[0].type === NEXT_STATEMENT,
    rightEdge: measurement.rightEdge,
  };
  block.startHat_ = !block.outputConnection && !block.previousConnection;
  renderDrawTop_(outline);
  const bottom = renderDrawRight_(outline);
  renderDrawBottom_(outline, bottom);
  renderDrawLeft_(outline);
  block.width = Math.max(outline.rightEdge, measurement.stackEdge);

  const frame = block.blockFrameElement_;
  updateAttribute(frame, "d", outline.steps.join(" "));
  if (block.RTL) updateAttribute(frame, "transform", "scale(-1 1)");
  if (block.startHat_ && block.catFace_ && !block.isInsertionMarker()) drawCatFace(block.catFace_);
  return outline.rightEdge;
}

function edgeShapeOf(block: BlockSvg, { rows }: Measurement): number | null {
  const shape = block.getOutputShape();
  const hasEdgeShape = shape === OUTPUT_SHAPE_HEXAGONAL || shape === OUTPUT_SHAPE_ROUND;
  // A mouth has no place between round or pointed sides.
  return block.outputConnection && hasEdgeShape && rows.length === 1 ? shape : null;
}

function renderDrawTop_({ block, steps, edgeShapeWidth, isDefinition }: Outline): void {
  // The hat follows the elements of the block, which keeps them when the theme changes.
  const isCat = !!block.catFace_;
  if (isDefinition) steps.push("M 0,0", isCat ? CAT_DEFINE_HAT_PATH : TOP_LEFT_CORNER_DEFINE_HAT);
  else if (block.startHat_) steps.push("M 0,0", isCat ? CAT_HAT_PATH : START_HAT_PATH);
  else if (edgeShapeWidth) steps.push("M", edgeShapeWidth, 0);
  else steps.push(TOP_LEFT_CORNER_START, TOP_LEFT_CORNER);
  if (!block.previousConnection) return;
  steps.push("H", NOTCH_START_PADDING, sizes.NOTCH_PATH_LEFT);
  placeConnection(block.previousConnection, NOTCH_WIDTH, 0);
}

/** Draws row by row, and returns where the bottom line lies. */
function renderDrawRight_(outline: Outline): number {
  const { steps, edgeShape, edgeShapeWidth, measurement } = outline;
  let y = 0;
  for (const [index, row] of measurement.rows.entries()) {
    const start = row.paddingStart + (index ? 0 : measurement.iconSpace);
    if (row.type === BlockSvg.INLINE) drawInlineRow(outline, row, start, y);
    else if (outline.isDefinition) return renderDefineBlock_(outline, row, start);
    else drawMouth(outline, row, start, y);
    y += row.height;
  }
  if (edgeShape) drawEdgeShape(steps, edgeShape, edgeShapeWidth, false);
  return y;
}

function drawInlineRow(outline: Outline, row: Row, start: number, y: number): void {
  const { block, steps, edgeShape, edgeShapeWidth } = outline;
  const middle = y + row.height / 2;
  let cursor = start;
  for (const measured of row.inputs) {
    const { input, renderWidth } = measured;
    cursor = renderFields_(
      block,
      measured.fields,
      getAlignedCursor_(cursor, measured, outline.rightEdge),
      middle,
    );
    if (input.type !== INPUT_VALUE) continue;
    if (block.previousConnection) cursor = Math.max(cursor, INPUT_AND_FIELD_MIN_X);
    placeConnection(input.connection, cursor, middle);
    renderInputShape_(measured, cursor, middle);
    cursor += renderWidth + sizes.SEP_SPACE_X;
  }
  outline.rightEdge = Math.max(outline.rightEdge, cursor - sizes.SEP_SPACE_X + row.paddingEnd);
  if (edgeShape) steps.push("H", outline.rightEdge - edgeShapeWidth);
  else {
    steps.push("H", outline.rightEdge - sizes.CORNER_RADIUS, TOP_RIGHT_CORNER);
    steps.push("v", row.height - 2 * sizes.CORNER_RADIUS);
  }
}

/** Where the fields of an input begin. */
function getAlignedCursor_(x: number, { input, fieldWidth }: MeasuredInput, rightEdge: number): number {
  if (input.align === ALIGN_RIGHT) return x + rightEdge - fieldWidth - 2 * sizes.SEP_SPACE_X;
  if (input.align === ALIGN_CENTRE) return Math.max(x, (rightEdge - fieldWidth) / 2);
  return x;
}

function drawMouth({ block, steps, measurement }: Outline, row: Row, start: number, y: number): void {
  const [{ input, fields }] = row.inputs;
  const { statementEdge } = measurement;
  renderFields_(block, fields, start, y + MIN_STATEMENT_INPUT_HEIGHT);
  placeConnection(input.connection, statementEdge + NOTCH_WIDTH, y);
  drawStatementInputFromTopRight_(steps, statementEdge, row);
}

/** The definition of a procedure wraps its signature. In some languages it has words after it. */
function renderDefineBlock_(outline: Outline, row: Row, start: number): number {
  const { block, steps, measurement } = outline;
  const [{ input, fields, renderWidth }, following] = row.inputs;
  const { statementEdge } = measurement;
  renderFields_(block, fields, start, MIN_STATEMENT_INPUT_HEIGHT);
  placeConnection(input.connection, statementEdge + NOTCH_WIDTH, 0);

  // The preview of a drop has no signature.
  let right = renderWidth ? statementEdge + renderWidth + DEFINE_BLOCK_PADDING_RIGHT : outline.rightEdge;
  if (following) {
    const x = right + sizes.GRID_UNIT;
    right = renderFields_(block, following.fields, x, MIN_STATEMENT_INPUT_HEIGHT) + sizes.GRID_UNIT;
  }
  const height = row.height + 3 * sizes.GRID_UNIT;
  steps.push("H", right - DEFINE_HAT_CORNER_RADIUS, TOP_RIGHT_CORNER_DEFINE_HAT, "v", height);
  outline.rightEdge = Math.max(outline.rightEdge, right);
  return height + sizes.CORNER_RADIUS;
}

function renderDrawBottom_({ block, steps, edgeShape, edgeShapeWidth }: Outline, y: number): void {
  block.height = y;
  if (!edgeShape) steps.push(BOTTOM_RIGHT_CORNER);
  if (block.nextConnection) {
    steps.push("H", NOTCH_WIDTH + NOTCH_START_PADDING + sizes.CORNER_RADIUS, NOTCH_PATH_RIGHT);
    placeConnection(block.nextConnection, NOTCH_WIDTH, y);
    block.height += NOTCH_HEIGHT;
  }
  if (edgeShape) steps.push("H", edgeShapeWidth);
  else steps.push("H", sizes.CORNER_RADIUS, BOTTOM_LEFT_CORNER);
}

function renderDrawLeft_({ block, steps, edgeShape, edgeShapeWidth }: Outline): void {
  placeConnection(block.outputConnection, 0, block.height / 2);
  if (edgeShape) drawEdgeShape(steps, edgeShape, edgeShapeWidth, true);
  steps.push("z");
}

// What lies on the block

function placeConnection(connection: RenderedConnection | null, x: number, y: number): void {
  connection?.setOffsetInBlock(connection.sourceBlock_.RTL ? -x : x, y);
}

/** Places fields side by side, their middles on a line, and returns where the next thing begins. */
function renderFields_(block: BlockSvg, fields: MeasuredField[], x: number, y: number): number {
  let cursor = x;
  for (const { field, renderWidth, renderSep } of fields) {
    const root = field.getSvgRoot();
    if (!root) continue;
    const keepsClearOfNotch = !(field instanceof FieldLabel || field instanceof FieldImage);
    if (block.previousConnection && keepsClearOfNotch) cursor = Math.max(cursor, INPUT_AND_FIELD_MIN_X);
    if (field instanceof FieldVerticalSeparator && block.isZorbicExtension && block.startHat_) {
      // Clear of the hat's lower edge.
      field.setLineHeight(sizes.ICON_SEPARATOR_HEIGHT - sizes.GRID_UNIT);
    }
    cursor += renderSep;
    const drop = isIconBelowNotch(block, field) ? sizes.GRID_UNIT : 0;
    const top = y - field.getSize().height / 2 + drop;
    updateAttribute(root, "transform", placeOfField(block, field, cursor, renderWidth, top));
    if (renderWidth) cursor += renderWidth + sizes.SEP_SPACE_X;
  }
  return cursor;
}

function placeOfField(block: BlockSvg, field: Field, x: number, width: number, y: number): string {
  if (!block.RTL) return `translate(${x},${y})`;
  if (field instanceof FieldImage && field.getFlipRTL()) return `translate(${-x},${y}) scale(-1 1)`;
  return `translate(${-x - width},${y})`;
}

/** The icon of an add-on stands a little below the middle, clear of the notch. */
function isIconBelowNotch(block: BlockSvg, field: Field): boolean {
  const isIcon = field instanceof FieldImage && field === block.inputList[0].fieldRow[0];
  return isIcon && block.isZorbicExtension && !!block.previousConnection;
}

/** Draws an empty slot for values. */
function renderInputShape_({ input, renderWidth }: MeasuredInput, x: number, y: number): void {
  const { connection } = input;
  if (!connection) return;
  const isEmpty = !connection.isConnected();
  if (input.outlinePath) input.outlinePath.style.visibility = isEmpty ? "visible" : "hidden";
  const slot = isEmpty && input.initOutlinePath();
  if (!slot) return;
  const { path, argType } = getInputShapeInfo_(connection.getOutputShape());
  const left = connection.sourceBlock_.RTL ? -x - renderWidth : x;
  updateAttribute(slot, "d", path);
  updateAttribute(slot, "transform", `translate(${left},${y - sizes.FIELD_HEIGHT / 2})`);
  updateAttribute(slot, "data-argument-type", argType);
}

function renderClassify_(block: BlockSvg, measurement: Measurement): void {
  const shapes: string[] = [];
  const edgeShape = edgeShapeOf(block, measurement);
  if (block.outputConnection) {
    shapes.push(block.isShadow() ? "argument" : "reporter");
    if (edgeShape) shapes.push(edgeShape === OUTPUT_SHAPE_HEXAGONAL ? "boolean" : "round");
  } else {
    const mouths = block.inputList.filter(({ type }) => type === NEXT_STATEMENT).length;
    if (mouths) shapes.push("c-block", `c-${mouths}`);
    if (block.startHat_) shapes.push("hat");
    else if (!mouths) shapes.push("stack");
    if (!block.nextConnection) shapes.push("end");
  }
  classify(block, shapes);
}

// Colours

function updateColour(block: BlockSvg): void {
  const isShadow = isDrawnAsShadow(block);
  const shaded = block.getShadowColour() ?? block.getColourSecondary();
  paint(block, strokeOf(block), isShadow || block.isGlowingBlock_ ? shaded : block.getColour());
  for (const { outlinePath } of block.inputList) outlinePath?.setAttribute("fill", block.getColourTertiary());
  for (const icon of block.getIcons()) icon.updateColour();
}

/** A value in a slot has its outline from the block around it, but a colour stands out in white. */
function strokeOf(block: BlockSvg): string {
  const parent = block.getParent();
  if (!isDrawnAsShadow(block) || !parent) return outlineColour(block);
  const isColour = block.inputList[0]?.fieldRow[0] instanceof FieldColourBase;
  return isColour ? Colours.colourPickerStroke : parent.getColourTertiary();
}
