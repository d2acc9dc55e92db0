import { Coordinate } from "../base/coordinate";
import type { Block } from "./block";
import { commentsBelow } from "./xml";

/** The exact place of a stack and its notes. Elements have whole pixels, which would add up over several undo steps. */
export class StackPlace {
  /** Right to left, x counts from the right edge. */
  private readonly stack: Coordinate;
  /** By the id of the note: its way from the stack. */
  private readonly offsets: ReadonlyMap<string, Coordinate>;

  constructor(block: Block) {
    const place = block.getRelativeToSurfaceXY();
    this.stack = new Coordinate(block.workspace?.mirrored(place.x) ?? place.x, place.y);
    this.offsets = new Map(
      commentsBelow(block).map((comment) => [comment.id, Coordinate.difference(comment.getXY(), place)]),
    );
  }

  /** For the stack as it was read again from its element. */
  putBack(block: Block): void {
    const { x, y } = block.getRelativeToSurfaceXY();
    const place = new Coordinate(block.workspace?.mirrored(this.stack.x) ?? x, this.stack.y);
    if (place.x !== x || place.y !== y) block.moveBy(place.x - x, place.y - y);
    for (const comment of commentsBelow(block)) {
      const offset = this.offsets.get(comment.id);
      if (offset) comment.moveTo(place.x + offset.x, place.y + offset.y);
    }
  }
}
