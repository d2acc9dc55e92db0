import { Coordinate } from "../base/coordinate";
import type { Size } from "../base/size";
import { type Attributes, genUid, positionOf, roundPlace, setAttributes, wholeNumberOf } from "../base/utils";
import { createXmlElement } from "../base/xml_text";
import * as Events from "./events";
import type { Workspace } from "./workspace";

const DEFAULT_SIZE = 100;

/** A size from a file or an event, where it may be no number. */
export function finiteSize(size: number): number {
  return Number.isFinite(size) ? size : DEFAULT_SIZE;
}

/** What a minimised comment shows of its text. */
export function shortLabel(text: string, rightToLeft: boolean): string {
  if (text.length <= WorkspaceComment.MAX_LABEL_LENGTH) return text;
  // Not half an emoji.
  const start = text.slice(0, WorkspaceComment.MAX_LABEL_LENGTH).replace(/[\uD800-\uDBFF]$/, "");
  return rightToLeft ? `…${start}` : `${start}…`;
}

/** A note on the canvas that belongs to no block. */
export class WorkspaceComment {
  /** Characters of its label. */
  static readonly MAX_LABEL_LENGTH = 12;
  /** How much its editor takes; a project file may hold more. */
  static readonly COMMENT_TEXT_LIMIT = 8000;

  readonly isComment = true;
  readonly id: string;
  readonly RTL: boolean;
  workspace: Workspace | null;
  xy_ = new Coordinate();
  deletable_ = true;
  movable_ = true;

  constructor(
    workspace: Workspace,
    public content_: string,
    public height_: number,
    public width_: number,
    public isMinimized_: boolean,
    id?: string | null,
  ) {
    this.workspace = workspace;
    this.RTL = workspace.RTL;
    this.id = id && !workspace.getCommentById(id) ? id : genUid();
    this.prepare_();
    workspace.addTopComment(this);
    WorkspaceComment.fireCreateEvent(this);
  }

  /** Runs before anything else that a subclass may override. */
  prepare_(): void {}

  dispose(): void {
    if (!this.workspace) return;
    if (Events.isEnabled()) Events.fire(new Events.CommentDelete(this));
    this.workspace.removeTopComment(this);
    this.workspace = null;
  }

  getHeight(): number {
    return this.height_;
  }

  setHeight(height: number): void {
    this.height_ = height;
  }

  getWidth(): number {
    return this.width_;
  }

  setWidth(width: number): void {
    this.width_ = width;
  }

  getHeightWidth(): Size {
    return { height: this.height_, width: this.width_ };
  }

  setSize(width: number, height: number): void {
    if (width === this.width_ && height === this.height_) return;
    const before = { width: this.width_, height: this.height_ };
    Events.fire(new Events.CommentChange(this, before, { width, height }));
    this.width_ = width;
    this.height_ = height;
  }

  getXY(): Coordinate {
    return this.xy_.clone();
  }

  getRelativeToSurfaceXY(): Coordinate {
    return this.getXY();
  }

  moveBy(dx: number, dy: number): void {
    const event = new Events.CommentMove(this);
    this.xy_.translate(dx, dy);
    event.recordNew();
    Events.fire(event);
  }

  isDeletable(): boolean {
    return this.deletable_ && !this.workspace?.options.readOnly;
  }

  setDeletable(deletable: boolean): void {
    this.deletable_ = deletable;
  }

  isMovable(): boolean {
    return this.movable_ && !this.workspace?.options.readOnly;
  }

  setMovable(movable: boolean): void {
    this.movable_ = movable;
  }

  getText(): string {
    return this.content_;
  }

  setText(text: string): void {
    if (text === this.content_) return;
    Events.fire(new Events.CommentChange(this, { text: this.content_ }, { text }));
    this.content_ = text;
  }

  isMinimized(): boolean {
    return this.isMinimized_;
  }

  toggleMinimize_(): void {
    this.setMinimized(!this.isMinimized_);
  }

  setMinimized(minimized: boolean): void {
    if (minimized === this.isMinimized_) return;
    Events.fire(new Events.CommentChange(this, { minimized: this.isMinimized_ }, { minimized }));
    this.isMinimized_ = minimized;
  }

  toXmlWithXY(skipId?: boolean): Element {
    const element = this.toXml(skipId);
    const { x, y } = this.getXY();
    setAttributes(element, { x: roundPlace(x), y: roundPlace(y), h: this.height_, w: this.width_ });
    return element;
  }

  getLabelText(): string {
    return shortLabel(this.getText(), this.RTL);
  }

  toXml(skipId?: boolean): Element {
    const attributes: Attributes = {};
    if (!skipId) attributes.id = this.id;
    if (this.isMinimized_) attributes.minimized = true;
    return createXmlElement("comment", attributes, this.getText());
  }

  static fireCreateEvent(comment: WorkspaceComment): void {
    if (Events.isEnabled()) Events.inGroup(() => Events.fire(new Events.CommentCreate(comment)));
  }

  static fromXml(element: Element, workspace: Workspace): WorkspaceComment {
    const { content, h, w, x, y, minimized, id } = WorkspaceComment.parseAttributes(element);
    const comment = Events.withoutEvents(() => {
      const made = new WorkspaceComment(workspace, content, h, w, minimized, id);
      if (!Number.isNaN(x) && !Number.isNaN(y)) made.moveBy(x, y);
      return made;
    });
    WorkspaceComment.fireCreateEvent(comment);
    return comment;
  }

  /** `x` and `y` are not-a-number where the element gives no place. */
  static parseAttributes(element: Element) {
    return {
      id: element.getAttribute("id"),
      h: finiteSize(wholeNumberOf(element, "h")),
      w: finiteSize(wholeNumberOf(element, "w")),
      x: positionOf(element, "x"),
      y: positionOf(element, "y"),
      minimized: element.getAttribute("minimized") === "true",
      content: element.textContent ?? "",
    };
  }
}
