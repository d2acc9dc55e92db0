import { Coordinate } from "../base/coordinate";
import { restoreElement } from "./block_events";
import { COMMENT_CHANGE, COMMENT_CREATE, COMMENT_DELETE, COMMENT_MOVE } from "./event_types";
import {
  Abstract,
  type CommentContents,
  coordinateFromText,
  coordinateToJson,
  type EventJson,
  elementFromText,
  elementToText,
  registerEvent,
} from "./events_abstract";
import type { TopComment } from "./workspace";
import { WorkspaceComment } from "./workspace_comment";

export abstract class CommentBase extends Abstract {
  commentId?: string;

  constructor(comment: TopComment | null) {
    super(!comment);
    if (!comment) return;
    this.commentId = comment.id;
    this.workspaceId = comment.workspace?.id;
    this.blockId = comment instanceof WorkspaceComment ? null : comment.blockId;
  }

  getComment_(): TopComment | null {
    return this.getEventWorkspace_().getCommentById(this.commentId ?? "");
  }

  /** The comment, or null with a warning. */
  protected findComment(action: string): TopComment | null {
    const comment = this.getComment_();
    if (!comment) console.warn(`Can't ${action} non-existent comment: ${this.commentId}`);
    return comment;
  }
}

/** The text, the size or the minimised state changed. */
export class CommentChange extends CommentBase {
  readonly type = COMMENT_CHANGE;
  oldContents_?: CommentContents;
  newContents_?: CommentContents;

  constructor(comment: TopComment | null, oldContents?: CommentContents, newContents?: CommentContents) {
    super(comment);
    if (!comment) return;
    this.oldContents_ = oldContents;
    this.newContents_ = newContents;
  }

  override toJson(): EventJson {
    return { ...super.toJson(), newContents: this.newContents_ };
  }

  override fromJson(json: EventJson): void {
    super.fromJson(json);
    this.newContents_ = json.newContents;
  }

  override isNull(): boolean {
    return this.oldContents_ === this.newContents_;
  }

  protected override run_(forward: boolean): void {
    const comment = this.findComment("change");
    if (!comment) return;
    const { minimized, width, height, text } = (forward ? this.newContents_ : this.oldContents_) ?? {};
    if (minimized !== undefined) comment.setMinimized(minimized);
    if (width !== undefined && height !== undefined) comment.setSize(width, height);
    if (text !== undefined) comment.setText(text);
  }
}

/** Holds everything that makes a comment, so that either direction can bring it back. */
abstract class CommentExistence extends CommentBase {
  text?: string;
  xy?: Coordinate;
  /** From where reading starts: right to left, a zoom or a wider view moves all places. */
  private startX_?: number;
  width?: number;
  height?: number;
  minimized?: boolean;
  xml?: Element;

  constructor(comment: TopComment | null) {
    super(comment);
    if (!comment) return;
    this.text = comment.getText();
    this.xy = comment.getXY();
    this.startX_ = comment.workspace?.mirrored(this.xy.x);
    const { width, height } = comment.getHeightWidth();
    this.width = width;
    this.height = height;
    this.minimized = comment.isMinimized() || false;
    this.xml = comment.toXmlWithXY();
  }

  protected restore(): void {
    if (this.blockId) this.restoreOnBlock(this.blockId);
    else restoreElement(this, this.xml);
    // The element of a comment keeps whole numbers only.
    if (this.width && this.height) this.getComment_()?.setSize(this.width, this.height);
  }

  private restoreOnBlock(blockId: string): void {
    const workspace = this.getEventWorkspace_();
    const block = workspace.getBlockById(blockId);
    if (!block) return;
    const x = this.startX_ === undefined ? undefined : workspace.mirrored(this.startX_);
    // An event read from JSON has the element only.
    const text = this.text ?? this.xml?.textContent ?? "";
    block.setCommentText(text, this.commentId, x, this.xy?.y, this.minimized);
  }
}

export class CommentCreate extends CommentExistence {
  readonly type = COMMENT_CREATE;

  override toJson(): EventJson {
    return { ...super.toJson(), xml: elementToText(this.xml) };
  }

  override fromJson(json: EventJson): void {
    super.fromJson(json);
    this.xml = elementFromText(json.xml as string);
  }

  protected override run_(forward: boolean): void {
    if (forward) this.restore();
    else this.findComment("uncreate")?.dispose();
  }
}

export class CommentDelete extends CommentExistence {
  readonly type = COMMENT_DELETE;

  protected override run_(forward: boolean): void {
    if (forward) this.findComment("delete")?.dispose();
    else this.restore();
  }
}

/** Made before the move; `recordNew` completes it afterwards. */
export class CommentMove extends CommentBase {
  readonly type = COMMENT_MOVE;
  /** Held until the new place is recorded. */
  comment_: TopComment | null = null;
  /** Right to left, places are kept as distances from the right edge that the workspace had at this time. */
  workspaceWidth_ = 0;
  oldCoordinate_?: Coordinate;
  newCoordinate_: Coordinate | null = null;

  constructor(comment: TopComment | null) {
    super(comment);
    if (!comment) return;
    this.comment_ = comment;
    this.workspaceWidth_ = comment.workspace?.getWidth() ?? 0;
    this.oldCoordinate_ = this.currentLocation_(comment);
  }

  recordNew(): void {
    if (!this.comment_) {
      throw new Error("Tried to record the new position of a comment on the same event twice.");
    }
    this.newCoordinate_ = this.currentLocation_(this.comment_);
    this.comment_ = null;
  }

  /** For a drag, which knows where it began. */
  setOldCoordinate(xy: Coordinate): void {
    this.oldCoordinate_ = this.mirrored(xy, this.comment_?.workspace?.RTL);
  }

  currentLocation_(comment: TopComment): Coordinate {
    return this.mirrored(comment.getXY(), comment.workspace?.RTL);
  }

  private mirrored({ x, y }: Coordinate, rightToLeft = false): Coordinate {
    return new Coordinate(rightToLeft ? this.workspaceWidth_ - x : x, y);
  }

  override toJson(): EventJson {
    return { ...super.toJson(), ...coordinateToJson(this.newCoordinate_) };
  }

  override fromJson(json: EventJson): void {
    super.fromJson(json);
    this.newCoordinate_ = coordinateFromText(json.newCoordinate) ?? null;
  }

  override isNull(): boolean {
    return Coordinate.equals(this.oldCoordinate_, this.newCoordinate_);
  }

  protected override run_(forward: boolean): void {
    const comment = this.findComment("move");
    const recorded = forward ? this.newCoordinate_ : this.oldCoordinate_;
    if (!comment || !recorded) return;
    // By the width of now: the content has moved with it.
    const target = new Coordinate(comment.workspace?.mirrored(recorded.x) ?? recorded.x, recorded.y);
    if (comment instanceof WorkspaceComment) {
      const current = comment.getXY();
      comment.moveBy(target.x - current.x, target.y - current.y);
    } else {
      comment.moveTo(target.x, target.y);
    }
  }
}

registerEvent(COMMENT_CHANGE, CommentChange, ["commentId", "blockId"]);
registerEvent(COMMENT_CREATE, CommentCreate, ["commentId", "blockId"]);
registerEvent(COMMENT_DELETE, CommentDelete, ["commentId", "blockId"]);
registerEvent(COMMENT_MOVE, CommentMove, ["commentId", "blockId"]);
