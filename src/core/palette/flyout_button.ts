import { type BindData, bindEventWithChecks_, unbindEvent_ } from "../base/bind_events";
import { Coordinate } from "../base/coordinate";
import { isReleasedOn, type PointerLikeEvent } from "../base/touch";
import { createSvgElement, replaceMessageReferences } from "../base/utils";
import { Field } from "../fields/field";
import type { ButtonCallback, WorkspaceSvg } from "../view/workspace/workspace_svg";

/** A line of text in a palette: a button that runs a handler of the target workspace, or a label that only shows. */
export class FlyoutButton {
  /** Room left and right of a button's text. */
  static readonly MARGIN = 40;

  /** Measured when it is drawn. */
  width = 0;
  readonly height = 40;
  svgGroup_: SVGGElement | null = null;
  /** Further style classes, from the markup. */
  readonly cssClass_: string | null;
  protected isCategoryLabel_: boolean;
  protected callback_: ButtonCallback | null;
  protected onMouseUpWrapper_: BindData | null = null;
  private readonly text_: string;
  private readonly position_ = new Coordinate();

  constructor(
    protected readonly workspace_: WorkspaceSvg,
    protected readonly targetWorkspace_: WorkspaceSvg,
    element: Element,
    protected readonly isLabel_: boolean,
  ) {
    this.text_ = element.getAttribute("text") ?? "";
    this.isCategoryLabel_ = element.getAttribute("category-label") === "true";
    this.cssClass_ = element.getAttribute("web-class") || null;
    this.callback_ = this.findCallback_(element);
  }

  protected findCallback_(element: Element): ButtonCallback | null {
    const key = element.getAttribute("callbackKey");
    if (this.isLabel_) {
      if (key) console.warn(`Labels should not have callbacks. Label text: ${this.text_}`);
      return null;
    }
    const findCallback = () => (key ? this.targetWorkspace_.getButtonCallback(key) : null);
    const isMissing = () => !!this.svgGroup_ && !findCallback();
    warnIfStill(
      this.targetWorkspace_,
      isMissing,
      `Buttons should have callbacks. Button text: ${this.text_}`,
    );
    return () => findCallback()?.(this);
  }

  createDom(): SVGGElement {
    const ownClass = this.isLabel_ ? "tessaryFlyoutLabel" : "tessaryFlyoutButton";
    const group = this.createGroup_(this.cssClass_ ? `${ownClass} ${this.cssClass_}` : ownClass);
    this.addTextSvg(this.isLabel_);
    this.onMouseUpWrapper_ = bindEventWithChecks_(group, "mouseup", this, this.onMouseUp_);
    return group;
  }

  protected createGroup_(className: string): SVGGElement {
    this.svgGroup_ = createSvgElement("g", { class: className });
    // Beneath the blocks: the labels of groups reach into them, and would catch the presses on their upper part.
    this.workspace_.getCanvas().prepend(this.svgGroup_);
    return this.svgGroup_;
  }

  /** Draws the text on its background and measures it. */
  addTextSvg(isLabel: boolean): void {
    const group = this.svgGroup_;
    const corners = { rx: 4, ry: 4 };
    const shadow = { class: "tessaryFlyoutButtonShadow", ...corners, x: 1, y: 1 };
    const background = {
      class: isLabel ? "tessaryFlyoutLabelBackground" : "tessaryFlyoutButtonBackground",
      ...corners,
    };
    const rects = [
      ...(isLabel ? [] : [createSvgElement("rect", shadow, group)]),
      createSvgElement("rect", background, group),
    ];
    const text = createSvgElement(
      "text",
      { class: isLabel ? "tessaryFlyoutLabelText" : "tessaryText", "text-anchor": "middle" },
      group,
    );
    text.textContent = replaceMessageReferences(this.text_);

    this.width = Field.getCachedWidth(text) + (isLabel ? 0 : 2 * FlyoutButton.MARGIN);
    for (const rect of rects) {
      rect.setAttribute("width", String(this.width));
      rect.setAttribute("height", String(this.height));
    }
    text.setAttribute("dominant-baseline", "central");
    text.setAttribute("dy", "0");
    text.setAttribute("x", String(this.width / 2));
    text.setAttribute("y", String(this.height / 2));
  }

  show(): void {
    this.updateTransform_();
    this.svgGroup_?.setAttribute("display", "block");
  }

  private updateTransform_(): void {
    this.svgGroup_?.setAttribute("transform", `translate(${this.position_.x},${this.position_.y})`);
  }

  moveTo(x: number, y: number): void {
    Object.assign(this.position_, { x, y });
    this.updateTransform_();
  }

  getTargetWorkspace(): WorkspaceSvg {
    return this.targetWorkspace_;
  }

  getIsCategoryLabel(): boolean {
    return this.isCategoryLabel_;
  }

  /** As the markup has it, with message references. */
  getText(): string {
    return this.text_;
  }

  getPosition(): Coordinate {
    return this.position_;
  }

  dispose(): void {
    if (this.onMouseUpWrapper_) unbindEvent_(this.onMouseUpWrapper_);
    this.svgGroup_?.remove();
    this.svgGroup_ = null;
  }

  onMouseUp_(event: PointerLikeEvent): void {
    const gesture = this.targetWorkspace_.getGesture(event);
    // The palette was scrolled by this button.
    if (gesture?.isDragging()) return;
    gesture?.cancel();
    if (this.svgGroup_ && isReleasedOn(this.svgGroup_, event)) this.callback_?.(this);
  }
}

/** Warns once the page has had its turn: only after `inject` has filled the palette can it register what that one calls. */
export function warnIfStill(target: WorkspaceSvg, isMissing: () => boolean, warning: string): void {
  setTimeout(() => {
    if (target.rendered && isMissing()) console.warn(warning);
  });
}
