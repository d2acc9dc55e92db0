import { bindEventWithChecks_ } from "../base/bind_events";
import { message } from "../base/msg";
import { type Corners, cornersOf } from "../base/rect";
import { mediaFile } from "../base/tessary";
import { isReleasedOn, type PointerLikeEvent } from "../base/touch";
import { createSvgElement, setAttributes, setImageUrl } from "../base/utils";
import { WorkspaceComment } from "../model/workspace_comment";
import { hideChaff } from "../widgets/chaff";
import { createResizeHandle } from "./pointer_resize";
import { createTextArea, type TextArea } from "./text_area";

// The look that comments on blocks and on the canvas share. Workspace units, unless it says otherwise.
export const BORDER_WIDTH = 1;
export const TOP_BAR_HEIGHT = 32;
/** A minimised comment is its top bar, this wide. */
export const MINIMIZE_WIDTH = 200;
/** Least width of an open comment. */
export const MIN_WIDTH = 2 * BORDER_WIDTH + 50;
export const CORNER_RADIUS = 4 * BORDER_WIDTH;
/** Side of the two buttons in the bar. */
const ICON_SIZE = 32;
const RESIZE_SIZE = 16;
/** How far the handle can be pressed outside the corner, and inside before its strokes. */
const RESIZE_CORNER_PAD = 4;
const RESIZE_OUTER_PAD = 8;
/** Pixels of the page. */
const TEXTAREA_OFFSET = 12;

export function createCommentEditor(rtl: boolean): TextArea {
  const editor = createTextArea({ x: BORDER_WIDTH, y: BORDER_WIDTH + TOP_BAR_HEIGHT }, rtl);
  const { foreignObject, textarea } = editor;
  foreignObject.setAttribute("class", "zorbicCommentForeignObject");
  foreignObject.firstElementChild?.classList.add("zorbicCommentBody");
  textarea.className = "zorbicCommentTextarea zorbicCommentText";
  textarea.maxLength = WorkspaceComment.COMMENT_TEXT_LIMIT;
  textarea.placeholder = message("WORKSPACE_COMMENT_DEFAULT_TEXT");
  textarea.style.margin = `${TEXTAREA_OFFSET}px`;
  bindEventWithChecks_(textarea, "mousedown", null, keepPress, true, true);
  return editor;
}

/** No gesture begins, or the comment would be dragged: so the popups that a gesture closes are closed here. */
function keepPress(event: PointerLikeEvent): void {
  event.stopPropagation();
  hideChaff();
}

/** Fits the editor into a comment of this size, with this left edge. */
export function resizeCommentEditor(editor: TextArea, width: number, height: number, left = 0): void {
  const innerWidth = Math.max(0, width - 2 * BORDER_WIDTH);
  const innerHeight = Math.max(0, height - 2 * BORDER_WIDTH - TOP_BAR_HEIGHT);
  setAttributes(editor.foreignObject, { x: left + BORDER_WIDTH, width: innerWidth, height: innerHeight });
  editor.textarea.style.width = `${Math.max(0, width - 2 * TEXTAREA_OFFSET)}px`;
  editor.textarea.style.height = `${Math.max(0, innerHeight - 2 * TEXTAREA_OFFSET)}px`;
}

/** By which a comment with this corner and width is dragged: its bar, without the button at each end. */
export function gripOfBar(left: number, top: number, width: number): Corners {
  const inset = Math.min(ICON_SIZE, width / 2);
  return cornersOf(left + inset, top, width - 2 * inset, TOP_BAR_HEIGHT);
}

/** The drawing of a comment: a top bar with a button at each end, and under it the text. */
export class CommentBox {
  readonly back: SVGRectElement;
  readonly topBar = createSvgElement("rect", {
    class: "tessaryDraggable zorbicCommentTopBar",
    y: 0,
    rx: BORDER_WIDTH,
    ry: BORDER_WIDTH,
    height: TOP_BAR_HEIGHT,
  });
  readonly minimizeArrow = createButton();
  readonly deleteIcon = createButton();
  /** The start of the text, in the bar of a minimised comment. */
  readonly label = createSvgElement("text", {
    class: "zorbicCommentText",
    y: TOP_BAR_HEIGHT / 2,
    "text-anchor": "middle",
    "dominant-baseline": "middle",
    // The bar under it is what is dragged.
    "pointer-events": "none",
  });
  readonly resizeHandle: SVGGElement;

  constructor(
    backClass: string,
    private readonly editor: Element,
    private readonly rtl: boolean,
  ) {
    this.back = createSvgElement("rect", { class: backClass, y: 0, rx: CORNER_RADIUS, ry: CORNER_RADIUS });
    setPicture(this.deleteIcon, "delete-x.svg");
    const [near, far] = [-RESIZE_OUTER_PAD, RESIZE_SIZE + RESIZE_CORNER_PAD];
    this.resizeHandle = createResizeHandle(
      rtl ? "zorbicCommentResizeSW" : "zorbicCommentResizeSE",
      RESIZE_SIZE,
      `${near} ${far} ${far} ${far} ${far} ${near}`,
    );
  }

  /** @param left The box's left edge; its top edge is at 0. */
  setSize(width: number, height: number, left = 0): void {
    setAttributes(this.back, { x: left, width, height });
    setAttributes(this.topBar, { x: left, width });
    setAttributes(this.label, { x: left + width / 2 });
    const right = left + width - ICON_SIZE;
    setAttributes(this.minimizeArrow, { x: this.rtl ? right : left });
    setAttributes(this.deleteIcon, { x: this.rtl ? left : right });
    const inset = 2 * BORDER_WIDTH + RESIZE_SIZE;
    const corner = this.rtl
      ? `translate(${left + inset},${height - inset}) scale(-1,1)`
      : `translate(${left + width - inset},${height - inset})`;
    setAttributes(this.resizeHandle, { transform: corner });
  }

  /** Shows the bar alone, with a label, or the whole comment. The size is set apart. */
  setMinimized(minimized: boolean, label?: string): void {
    setPicture(this.minimizeArrow, minimized ? "comment-arrow-up.svg" : "comment-arrow-down.svg");
    if (label !== undefined) this.label.textContent = label;
    setShown(this.label, minimized);
    setShown(this.editor, !minimized);
    setShown(this.resizeHandle, !minimized);
  }
}

function createButton(): SVGImageElement {
  const y = (TOP_BAR_HEIGHT - ICON_SIZE) / 2 + BORDER_WIDTH;
  return createSvgElement("image", { y, width: ICON_SIZE, height: ICON_SIZE });
}

function setPicture(image: SVGImageElement, fileName: string): void {
  setImageUrl(image, mediaFile(fileName));
}

function setShown(element: Element, isShown: boolean): void {
  if (isShown) element.removeAttribute("display");
  else element.setAttribute("display", "none");
}

/** The action follows a press and a release on the same button, unless the mouse left it in between. */
export function bindButton(button: Element, action: () => void): void {
  let isPressed = false;
  const press = (event: PointerLikeEvent) => {
    isPressed = true;
    keepPress(event);
  };
  const release = (event: PointerLikeEvent) => {
    // What began elsewhere, as a drag that ends here, goes on to where it is followed.
    if (!isPressed) return;
    isPressed = false;
    event.stopPropagation();
    if (isReleasedOn(button, event)) action();
  };
  bindEventWithChecks_(button, "mousedown", null, press, true);
  bindEventWithChecks_(button, "mouseout", null, () => (isPressed = false), true);
  bindEventWithChecks_(button, "mouseup", null, release, true);
}
