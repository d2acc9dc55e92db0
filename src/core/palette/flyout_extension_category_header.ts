/*
 * Draws a category heading in which only the picture, not the text, answers presses. Creating the
 * DOM draws and measures the text first, since the picture's place can depend on its width, then
 * picks the picture for the extension's current state and lays a larger touch area over it. Later
 * refreshes swap the picture in place. The host page supplies the state by replacing the static
 * method.
 */
import { bindEventWithChecks_ } from "../base/bind_events";
import { StatusButtonState } from "../base/constants";
import { mediaFile, Tessary } from "../base/tessary";
import { createSvgElement, createSvgImage, setImageUrl } from "../base/utils";
import type { ButtonCallback, WorkspaceSvg } from "../view/workspace/workspace_svg";
import { FlyoutButton } from "./flyout_button";

const IMAGE_SIZE = 30;
/** Between the image and the palette's edge. */
const MARGIN_X = 20;
const MARGIN_Y = 5;
const TOUCH_PADDING = 16;

/** The heading of a category that needs an extension, with a picture at the palette's edge that shows its state. */
export class FlyoutExtensionCategoryHeader extends FlyoutButton {
  readonly extensionId: string;
  private readonly flyoutWidth_: number;
  private imageSrc_ = "";
  private imageElement_: SVGImageElement | null = null;

  constructor(workspace: WorkspaceSvg, targetWorkspace: WorkspaceSvg, element: Element) {
    super(workspace, targetWorkspace, element, false);
    this.isCategoryLabel_ = true;
    this.extensionId = element.getAttribute("id") ?? "";
    this.flyoutWidth_ = targetWorkspace.getFlyout()?.getWidth() ?? 0;
  }

  /** For the host page to replace. */
  static getExtensionState(_extensionId: string): string {
    return StatusButtonState.NOT_READY;
  }

  protected override findCallback_(): ButtonCallback {
    // The base constructor calls this method before `extensionId` is assigned, so the id is read
    // only on a press.
    return () => Tessary.statusButtonCallback(this.extensionId, this);
  }

  override createDom(): SVGGElement {
    const group = this.createGroup_("tessaryFlyoutLabel");
    this.addTextSvg(true);
    this.refreshStatus();
    // A state other than ready or not ready sets no source, which leaves a heading without picture
    // or listener.
    if (!this.imageSrc_) return group;

    const x = this.placeImage_();
    const image = { class: "tessaryFlyoutButton", height: px(IMAGE_SIZE), width: px(IMAGE_SIZE) };
    this.imageElement_ = createSvgImage(this.imageSrc_, { ...image, x: px(x), y: px(MARGIN_Y) }, group);
    const touchSize = px(IMAGE_SIZE + 2 * TOUCH_PADDING);
    const touchTarget = createSvgElement(
      "rect",
      {
        class: "tessaryTouchTargetBackground",
        height: touchSize,
        width: touchSize,
        x: px(x - TOUCH_PADDING),
        y: px(MARGIN_Y - TOUCH_PADDING),
      },
      group,
    );
    this.onMouseUpWrapper_ = bindEventWithChecks_(touchTarget, "mouseup", this, this.onMouseUp_);
    return group;
  }

  /** From the start of the text to the image. */
  private placeImage_(): number {
    if (!this.flyoutWidth_) {
      // In a row the image follows the text and takes room like it.
      const x = this.width + MARGIN_X;
      // The row layout reads this width after drawing: a text of 100 puts the image at 120 and
      // makes the heading 150 wide.
      this.width = x + IMAGE_SIZE;
      return x;
    }
    const x = (this.flyoutWidth_ - IMAGE_SIZE - MARGIN_X) / this.workspace_.scale;
    // Mirrored within the text's width: with a text of 100, x = 200 becomes -130, left of the
    // text.
    return this.workspace_.RTL ? this.width - x - IMAGE_SIZE : x;
  }

  refreshStatus(): void {
    const state = FlyoutExtensionCategoryHeader.getExtensionState(this.extensionId);
    if (state === StatusButtonState.READY) this.setImageSrc(mediaFile("status-ready.svg"));
    else if (state === StatusButtonState.NOT_READY) this.setImageSrc(mediaFile("status-not-ready.svg"));
  }

  setImageSrc(source: string | null): void {
    if (source === null) return;
    this.imageSrc_ = source;
    // Before the image exists, the stored source is enough: `createDom` builds the image from it.
    if (this.imageElement_) setImageUrl(this.imageElement_, source);
  }
}

function px(length: number): string {
  return `${length}px`;
}
