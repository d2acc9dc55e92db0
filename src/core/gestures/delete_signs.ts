import { DELETE_AREA_NONE, DELETE_AREA_TOOLBOX, DELETE_AREA_TRASH, type DeleteArea } from "../base/constants";
import type { WorkspaceSvg } from "../view/workspace/workspace_svg";

/** Milliseconds between a drop on the trash can and the closing of its lid. */
const TRASH_CLOSE_DELAY = 100;

/** How the workspace shows, for the length of one drag, that a drop would delete what is dragged. */
export class DeleteSigns {
  /** The class of the toolbox, which chooses the pointer there. */
  private readonly pointerStyle_: string;
  /** What was just taken out of the palette isn't thrown away as long as it hasn't left it. */
  private wasOnCanvas_ = false;
  private isOnPalette_ = false;

  constructor(
    private readonly workspace_: WorkspaceSvg,
    dragged: { isDeletable(): boolean },
  ) {
    this.pointerStyle_ = dragged.isDeletable() ? "tessaryToolboxDelete" : "tessaryToolboxGrab";
  }

  begin(): void {
    this.workspace_.getToolbox()?.addStyle(this.pointerStyle_);
  }

  update(wouldDelete: boolean, deleteArea: DeleteArea): void {
    const { trashcan } = this.workspace_;
    if (!wouldDelete) trashcan?.setOpen_(false);
    else if (deleteArea === DELETE_AREA_TRASH) trashcan?.setOpen_(true);
    if (deleteArea === DELETE_AREA_NONE) this.wasOnCanvas_ = true;
    this.showOnPalette_(wouldDelete && deleteArea === DELETE_AREA_TOOLBOX && this.wasOnCanvas_);
  }

  /** After the drop; when something was deleted, the lid stays open for a moment. */
  end(hasDeleted: boolean): void {
    const { trashcan } = this.workspace_;
    if (!hasDeleted) trashcan?.close();
    else if (trashcan) setTimeout(() => trashcan.close(), TRASH_CLOSE_DELAY);
    this.showOnPalette_(false);
    this.workspace_.getToolbox()?.removeStyle(this.pointerStyle_);
  }

  private showOnPalette_(deletes: boolean): void {
    if (deletes === this.isOnPalette_) return;
    this.isOnPalette_ = deletes;
    for (const palette of [this.workspace_.getFlyout(), this.workspace_.getToolbox()]) {
      if (deletes) palette?.addStyle("tessaryDeletes");
      else palette?.removeStyle("tessaryDeletes");
    }
  }
}
