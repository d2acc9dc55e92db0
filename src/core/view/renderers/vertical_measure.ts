import {
  NEXT_STATEMENT,
  OUTPUT_SHAPE_HEXAGONAL,
  OUTPUT_SHAPE_SQUARE,
  PROCEDURES_DEFINITION_BLOCK_TYPE,
} from "../../base/constants";
import { Size } from "../../base/size";
import { sizes } from "../../base/sizes";
import type { Field } from "../../fields/field";
import { isShadowArgumentReporter } from "../../model/blocks_utils";
import { BlockSvg } from "../block/block_svg";
import type { RenderedInput } from "../block/rendered_input";
import { endOfNotchAbove, getInputShapeInfo_ } from "./vertical_outline";
import {
  EXTENSION_ROOM_Y,
  EXTRA_STATEMENT_ROW_Y,
  INLINE_PADDING_Y,
  MIN_BLOCK_X,
  MIN_BLOCK_X_HAT,
  MIN_BLOCK_X_OUTPUT,
  MIN_BLOCK_X_SHADOW_OUTPUT,
  MIN_BLOCK_X_WITH_STATEMENT,
  MIN_BLOCK_Y_REPORTER,
  MIN_BLOCK_Y_SINGLE_FIELD_OUTPUT,
  MIN_STATEMENT_INPUT_HEIGHT,
  NOTCH_HEIGHT,
  SHAPE_IN_SHAPE_PADDING,
  STATEMENT_INPUT_EDGE_WIDTH,
} from "./vertical_sizes";

// All measures are taken from left to right; the drawing mirrors them.

export interface MeasuredField {
  field: Field;
  renderWidth: number;
  /** Additional room before it, between two fields that can be edited. */
  renderSep: number;
}

export interface MeasuredInput {
  input: RenderedInput;
  fields: MeasuredField[];
  /** Of the fields with the gaps between them. */
  fieldWidth: number;
  /** Of the block in a slot, or of the empty slot. */
  renderWidth: number;
  renderHeight: number;
}

/** What lies side by side: a run of values and texts, or one mouth. */
export interface Row {
  /** `BlockSvg.INLINE`, or `NEXT_STATEMENT` for a mouth. */
  type: number;
  inputs: MeasuredInput[];
  height: number;
  paddingStart: number;
  paddingEnd: number;
  /** Whether a block can follow the last one in the mouth. */
  statementNotchAtBottom: boolean;
}

export interface Measurement {
  rows: Row[];
  /** Taken by icons at the start of the first row. */
  iconSpace: number;
  /** The least one: a row may reach further. */
  rightEdge: number;
  /** The height of all rows. */
  bottomEdge: number;
  /** Where the inner walls of the mouths stand. */
  statementEdge: number;
  /** How far the stacks in the mouths reach. */
  stackEdge: number;
}

/** Drawn around the signature of a procedure, even while it has none. */
export function isDefinitionHat(block: BlockSvg): boolean {
  return block.type === PROCEDURES_DEFINITION_BLOCK_TYPE;
}

/** A value that is typed or chosen in a slot. The arguments in a procedure's definition look like other blocks. */
export function isDrawnAsShadow(block: BlockSvg): boolean {
  return block.isShadow() && !isShadowArgumentReporter(block);
}

export function renderCompute_(block: BlockSvg, iconSpace: number): Measurement {
  const rows = layOutRows(block);
  if (rows.length === 1) computeOutputPadding_(block, rows[0]);
  const mouths = rows.filter(({ type }) => type === NEXT_STATEMENT);
  const besideMouths = mouths.map((row) => row.inputs[0].fieldWidth + (row === rows[0] ? iconSpace : 0));
  const statementEdge = STATEMENT_INPUT_EDGE_WIDTH + Math.max(0, ...besideMouths);
  return {
    rows,
    iconSpace,
    rightEdge: computeRightEdge_(block, mouths.length ? leastBar(block, statementEdge) : 0),
    bottomEdge: rows.reduce((sum, { height }) => sum + height, 0),
    statementEdge,
    stackEdge: statementEdge + Math.max(0, ...mouths.map((row) => row.inputs[0].renderWidth)),
  };
}

function layOutRows(block: BlockSvg): Row[] {
  const rows: Row[] = [];
  let previousRow: Row | undefined;
  for (const input of block.inputList) {
    if (!input.isVisible()) continue;
    const row = rowFor(block, input, rows);
    const measured = measureInput(input, computeInputHeight_(block, row, previousRow));
    row.inputs.push(measured);
    const fieldHeights = input.fieldRow.map((field) => field.getSize().height);
    row.height = Math.max(row.height, measured.renderHeight, ...fieldHeights);
    if (input.type === NEXT_STATEMENT) row.statementNotchAtBottom = !endsClosed(input);
    previousRow = row;
  }
  if (previousRow?.type === NEXT_STATEMENT && !isDefinitionHat(block)) rows.push(createBar());
  // All inputs may be hidden, or there are none.
  if (!rows.length) rows.push({ ...createRow(BlockSvg.INLINE), height: sizes.MIN_BLOCK_Y });
  return rows;
}

function rowFor(block: BlockSvg, input: RenderedInput, rows: Row[]): Row {
  const current = rows[rows.length - 1] as Row | undefined;
  const type = input.type === NEXT_STATEMENT ? NEXT_STATEMENT : BlockSvg.INLINE;
  const isDefinition = isDefinitionHat(block);
  // In some languages a definition has words after the signature.
  if (current && type === BlockSvg.INLINE && (isDefinition || current.type === type)) return current;
  const row = createRow(type);
  if (type === NEXT_STATEMENT && current?.type !== BlockSvg.INLINE && !isDefinition) rows.push(createBar());
  rows.push(row);
  return row;
}

/** What closes a mouth where no other row does. */
function createBar(): Row {
  return { ...createRow(BlockSvg.INLINE), height: EXTRA_STATEMENT_ROW_Y };
}

function createRow(type: number): Row {
  const { SEP_SPACE_X } = sizes;
  return {
    type,
    inputs: [],
    height: 0,
    paddingStart: SEP_SPACE_X,
    paddingEnd: SEP_SPACE_X,
    statementNotchAtBottom: true,
  };
}

function endsClosed(input: RenderedInput): boolean {
  const first = input.connection?.targetBlock();
  return !!first && !first.lastConnectionInStack();
}

function measureInput(input: RenderedInput, leastHeight: number): MeasuredInput {
  const fields = measureFields(input.fieldRow);
  const gaps = sizes.SEP_SPACE_X * Math.max(0, fields.length - 1);
  const content = measureContent(input);
  return {
    input,
    fields,
    fieldWidth: fields.reduce((sum, { renderWidth, renderSep }) => sum + renderWidth + renderSep, gaps),
    renderWidth: content.width,
    renderHeight: Math.max(leastHeight, content.height),
  };
}

function measureFields(fieldRow: Field[]): MeasuredField[] {
  return fieldRow.map((field, index) => ({
    field,
    renderWidth: field.getSize().width,
    renderSep: field.EDITABLE && fieldRow[index - 1]?.EDITABLE ? sizes.SEP_SPACE_X : 0,
  }));
}

/** The room that an input needs for what lies in it, or for its empty slot. */
function measureContent(input: RenderedInput): Size {
  const { connection, type } = input;
  if (!connection) return new Size(0, 0);
  const child = connection.targetBlock();
  const { width, height } = child?.getHeightWidth() ?? new Size(0, sizes.FIELD_HEIGHT);
  if (type === NEXT_STATEMENT) return new Size(width, height - (endsClosed(input) ? 0 : NOTCH_HEIGHT));
  const slotWidth = child ? width : getInputShapeInfo_(connection.getOutputShape()).width;
  return new Size(slotWidth, height + 2 * INLINE_PADDING_Y);
}

/** @param previousRow Of the input before this one, which may be the same row. */
function computeInputHeight_(block: BlockSvg, row: Row, previousRow: Row | undefined): number {
  const extensionRoom = block.isZorbicExtension ? EXTENSION_ROOM_Y : 0;
  if (block.outputConnection) {
    const isSingleField = block.inputList.length === 1 && isDrawnAsShadow(block);
    return isSingleField ? MIN_BLOCK_Y_SINGLE_FIELD_OUTPUT : MIN_BLOCK_Y_REPORTER + extensionRoom;
  }
  if (row.type === NEXT_STATEMENT) return MIN_STATEMENT_INPUT_HEIGHT;
  if (previousRow?.type === NEXT_STATEMENT) return EXTRA_STATEMENT_ROW_Y;
  return sizes.MIN_BLOCK_Y + (block.previousConnection ? extensionRoom : 0);
}

/** The least one for a block with these connections. */
function computeRightEdge_(block: BlockSvg, bar: number): number {
  return Math.max(
    leastWidth(block),
    bar,
    // The preview of a drop is as wide as the dragged block, although it is empty.
    block.insertionMarkerMinWidth_,
  );
}

/** The least width of the bar above a mouth: a long text beside the mouth pushes the notch there far out. */
function leastBar(block: BlockSvg, statementEdge: number): number {
  if (isDefinitionHat(block)) return MIN_BLOCK_X_WITH_STATEMENT;
  return Math.max(MIN_BLOCK_X_WITH_STATEMENT, endOfNotchAbove(statementEdge) + sizes.CORNER_RADIUS);
}

function leastWidth(block: BlockSvg): number {
  if (block.previousConnection) return MIN_BLOCK_X;
  if (!block.outputConnection) return MIN_BLOCK_X_HAT;
  return isDrawnAsShadow(block) ? MIN_BLOCK_X_SHADOW_OUTPUT : MIN_BLOCK_X_OUTPUT;
}

/** Lets nested values lie as close to the sides as their outlines allow. */
function computeOutputPadding_(block: BlockSvg, row: Row): void {
  const outer = block.getOutputShape();
  if (!outer || !block.outputConnection || isDrawnAsShadow(block)) return;
  const first = row.inputs[0];
  const last = row.inputs[row.inputs.length - 1];
  if (!first) return;
  row.paddingStart = sidePadding(outer, first, first.fields.length ? FIELD : shapeInside(first.input));
  row.paddingEnd = sidePadding(outer, last, shapeInside(last.input));
}

/** What lies at a side of a row, where it is no value and no slot. */
const FIELD = 0;

function shapeInside({ connection }: RenderedInput): number {
  if (!connection) return FIELD;
  const child = connection.targetBlock();
  // Without an outline of its own a value is drawn as a rectangle.
  return child ? child.getOutputShape() || OUTPUT_SHAPE_SQUARE : connection.getOutputShape();
}

function sidePadding(outer: number, { renderHeight }: MeasuredInput, inner: number): number {
  const padding = SHAPE_IN_SHAPE_PADDING[outer][inner];
  // The higher a hexagon, the more its sides slope.
  const isSteeper = outer === OUTPUT_SHAPE_HEXAGONAL && inner !== OUTPUT_SHAPE_HEXAGONAL && inner !== FIELD;
  return isSteeper ? padding + (renderHeight - MIN_BLOCK_Y_REPORTER) / 2 : padding;
}
