import type { Flyout } from "../palette/flyout_base";
import { WorkspaceDragger } from "./workspace_dragger";

/** Scrolls a palette, which has a single scrollbar, with the pointer. */
export class FlyoutDragger extends WorkspaceDragger {
  private readonly scrollbar_;
  private readonly horizontalLayout_: boolean;

  constructor(flyout: Flyout) {
    super(flyout.getWorkspace());
    this.scrollbar_ = flyout.scrollbar_;
    this.horizontalLayout_ = flyout.horizontalLayout_;
  }

  protected override updateScroll_(x: number, y: number): void {
    this.scrollbar_?.set(this.horizontalLayout_ ? x : y);
  }
}
