import { Coordinate } from "../base/coordinate";
import { Tessary } from "../base/tessary";
import { distanceFromEdge } from "../view/workspace/workspace_scrolling";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";

/** Scrolls a workspace with the pointer. All measures are pixels. */
export class WorkspaceDragger {
  private readonly workspace_: WorkspaceSvg;
  /** Measured once: the limits stay what they were when the drag began. */
  private readonly startDragMetrics_;
  private readonly startScrollXY_: Coordinate;

  constructor(workspace: WorkspaceSvg, metrics = workspace.getMetrics()) {
    this.workspace_ = workspace;
    this.startDragMetrics_ = metrics;
    this.startScrollXY_ = new Coordinate(workspace.scrollX, workspace.scrollY);
  }

  startDrag(): void {
    Tessary.selected?.unselect();
    this.workspace_.setupDragSurface();
  }

  endDrag(currentDragDeltaXY: Coordinate): void {
    this.drag(currentDragDeltaXY);
    this.workspace_.resetDragSurface();
  }

  drag(currentDragDeltaXY: Coordinate): void {
    const metrics = this.startDragMetrics_;
    if (!metrics) return;
    const scroll = Coordinate.sum(this.startScrollXY_, currentDragDeltaXY);
    this.updateScroll_(
      distanceFromEdge(scroll.x, metrics.contentLeft, metrics.contentWidth, metrics.viewWidth),
      distanceFromEdge(scroll.y, metrics.contentTop, metrics.contentHeight, metrics.viewHeight),
    );
  }

  /** Takes the distances of the view's left and top edges from those of the content. */
  protected updateScroll_(x: number, y: number): void {
    this.workspace_.scrollbar?.set(x, y);
  }
}
