import type { Flyout } from "../palette/flyout_base";
import { WorkspaceDragger } from "./workspace_dragger";

/** Scrolls a palette, which has a single scrollbar, with the pointer. */
export class FlyoutDragger extends WorkspaceDragger {
  private readonly scrollbar_;
  private readonly horizontalLayout_: boolean;

  constructor(flyout: Flyout) {
    const metrics = flyout.getWorkspace().getMetrics();
    // A palette scrolls from the edge of its margin, not from its first item: or each drag would begin with a jump.
    super(flyout.getWorkspace(), metrics && { ...metrics, contentLeft: 0, contentTop: 0 });
    this.scrollbar_ = flyout.scrollbar_;
    this.horizontalLayout_ = flyout.horizontalLayout_;
  }

  protected override updateScroll_(x: number, y: number): void {
    this.scrollbar_?.set(this.horizontalLayout_ ? x : y);
  }
}
