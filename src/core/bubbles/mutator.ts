import { BUMP_DELAY, TOOLBOX_AT_LEFT, TOOLBOX_AT_RIGHT } from "../base/constants";
import { makers } from "../base/makers";
import type { PointerLikeEvent } from "../base/touch";
import { createSvgElement, genUid } from "../base/utils";
import { createXmlElement } from "../base/xml_text";
import type { Block } from "../model/block";
import type { Connection } from "../model/connection";
import * as Events from "../model/events";
import type { ChangeListener } from "../model/workspace";
import type { BlockSvg } from "../view/block/block_svg";
import type { Metrics } from "../view/workspace/workspace_metrics";
import { WorkspaceSvg } from "../view/workspace/workspace_svg";
import { Bubble } from "./bubble";
import { Icon } from "./icon";

/** Around the sub-blocks. */
const PADDING = 6 * Bubble.BORDER_WIDTH;
/** Below the palette's last block. */
const PALETTE_PADDING = 20;
/** Smaller changes leave the bubble alone, so that it doesn't shudder while blocks move. */
const LEAST_GROWTH = 2 * Bubble.BORDER_WIDTH;
/** No sub-block ends above this line: there it could no longer be taken hold of. */
const TOP_MARGIN = 20;

/** The gear on a block whose bubble is a small editor: its blocks stand for the parts of the block. */
export class Mutator extends Icon {
  // While the bubble is open.
  private svgDialog_: SVGSVGElement | null = null;
  private workspace_: WorkspaceSvg | null = null;
  rootBlock_: BlockSvg | null = null;
  private sourceListener_: ChangeListener | null = null;
  private workspaceWidth_ = 0;
  private workspaceHeight_ = 0;

  /** @param quarkNames_ The types of the blocks in the small editor's palette. */
  constructor(private readonly quarkNames_: readonly string[] = []) {
    super(null);
  }

  protected override drawIcon_(group: SVGGElement): void {
    createSvgElement("rect", { class: "tessaryIconShape", rx: 4, ry: 4, height: 16, width: 16 }, group);
    const gear =
      "m4.203,7.296 0,1.368 -0.92,0.677 -0.11,0.41 0.9,1.559 0.41," +
      "0.11 1.043,-0.457 1.187,0.683 0.127,1.134 0.3,0.3 1.8,0 0.3," +
      "-0.299 0.127,-1.138 1.185,-0.682 1.046,0.458 0.409,-0.11 0.9," +
      "-1.559 -0.11,-0.41 -0.92,-0.677 0,-1.366 0.92,-0.677 0.11," +
      "-0.41 -0.9,-1.559 -0.409,-0.109 -1.046,0.458 -1.185,-0.682 " +
      "-0.127,-1.138 -0.3,-0.299 -1.8,0 -0.3,0.3 -0.126,1.135 -1.187," +
      "0.682 -1.043,-0.457 -0.41,0.11 -0.899,1.559 0.108,0.409z";
    createSvgElement("path", { class: "tessaryIconSymbol", d: gear }, group);
    createSvgElement("circle", { class: "tessaryIconShape", r: 2.7, cx: 8, cy: 8 }, group);
  }

  override iconClick_(event: PointerLikeEvent): void {
    if (this.block_.isEditable()) super.iconClick_(event);
  }

  override updateEditable(): void {
    if (!this.block_.isInFlyout) {
      const isEditable = this.block_.isEditable();
      if (!isEditable) this.setVisible(false);
      this.iconGroup_?.classList.toggle("tessaryIconGroupReadonly", !isEditable);
    }
    super.updateEditable();
  }

  override setVisible(visible: boolean): void {
    if (visible === this.isVisible()) return;
    Events.fire(new Events.Ui(this.block_, "mutatorOpen", !visible, visible));
    if (visible) this.open_();
    else this.close_();
  }

  private open_(): void {
    const block = this.block_;
    const workspace = this.createWorkspace_();
    this.workspace_ = workspace;
    this.svgDialog_ = createSvgElement("svg", { x: Bubble.BORDER_WIDTH, y: Bubble.BORDER_WIDTH });
    this.svgDialog_.append(drawWorkspace(workspace));
    this.bubble_ = new Bubble(block.workspace, this.svgDialog_, block.svgPath_, this.getIconLocation());
    const { flyout_: flyout } = workspace;
    const { languageTree } = workspace.options;
    if (flyout && languageTree) {
      flyout.init(workspace);
      flyout.show(Array.from(languageTree.children));
    }
    this.rootBlock_ = Events.withoutUndo(() => this.decompose_(workspace));
    this.resizeBubble_();
    workspace.addChangeListener(() => this.workspaceChanged_());
    this.updateColour();
  }

  private close_(): void {
    this.workspace_?.dispose();
    this.bubble_?.dispose();
    if (this.sourceListener_) this.block_.workspace.removeChangeListener(this.sourceListener_);
    this.svgDialog_ = this.workspace_ = this.rootBlock_ = this.bubble_ = this.sourceListener_ = null;
    this.workspaceWidth_ = this.workspaceHeight_ = 0;
  }

  /** Its scale stays 1: it is shown at the zoom of the workspace around it. */
  private createWorkspace_(): WorkspaceSvg {
    const { RTL, workspace: parentWorkspace } = this.block_;
    const workspace = new WorkspaceSvg({
      languageTree: this.createPaletteMarkup_(),
      parentWorkspace,
      pathToMedia: parentWorkspace.options.pathToMedia,
      RTL,
      toolboxPosition: RTL ? TOOLBOX_AT_RIGHT : TOOLBOX_AT_LEFT,
      horizontalLayout: false,
      getMetrics: () => this.getFlyoutMetrics_(),
      setMetrics: null,
    });
    workspace.isMutator = true;
    return workspace;
  }

  private createPaletteMarkup_(): Element | null {
    if (!this.quarkNames_.length) return null;
    const xml = createXmlElement("xml");
    for (const type of this.quarkNames_) {
      if (!type) break;
      xml.append(createXmlElement("block", { type }));
    }
    return xml;
  }

  /** All that the palette asks for. */
  getFlyoutMetrics_(): Metrics {
    const { workspaceHeight_: viewHeight, workspaceWidth_: viewWidth } = this;
    return { viewHeight, viewWidth, absoluteTop: 0, absoluteLeft: 0 } as Metrics;
  }

  /** Lays the block's parts out beside the palette. */
  private decompose_(workspace: WorkspaceSvg): BlockSvg {
    const block = this.block_;
    const root = block.decompose?.(workspace) as BlockSvg;
    for (const each of root.getDescendants(false).reverse()) each.render(false);
    root.setMovable(false);
    root.setDeletable(false);
    const { width_: paletteWidth = 0, CORNER_RADIUS: corner = 0 } = workspace.flyout_ ?? {};
    const x = paletteWidth + 2 * corner;
    root.moveBy(block.RTL ? -x : x, 2 * corner);
    if (block.saveConnections) {
      const saveConnections = () => block.saveConnections?.(root);
      saveConnections();
      this.sourceListener_ = block.workspace.addChangeListener(saveConnections);
    }
    return root;
  }

  workspaceChanged_(): void {
    const { workspace_: workspace, rootBlock_: root } = this;
    if (!workspace || !root) return;
    if (!workspace.isDragging()) workspace.getTopBlocks().forEach(keepInReach);
    if (root.workspace !== workspace || showsMarker(root)) return;
    // An undo step of its own. A drag that is under way goes on in its group.
    Events.withGroup(genUid(), () => {
      this.compose_(root);
      // Not under the pointer.
      if (!workspace.isDragging()) this.resizeBubble_();
    });
  }

  /** Gives the block the shape that the sub-blocks describe. */
  private compose_(root: BlockSvg): void {
    const block = this.block_;
    const hasChanged = Events.recordMutation(block, () => compose(block, root));
    if (hasChanged) Events.laterInGroup(BUMP_DELAY, () => block.bumpNeighbours_());
    if (block.rendered) block.render();
  }

  private resizeBubble_(): void {
    const { workspace_: workspace, svgDialog_: dialog } = this;
    if (!workspace || !dialog) return;
    const { RTL } = this.block_;
    const content = workspace.getCanvas().getBBox();
    const palette = workspace.flyout_?.getMetrics_();
    const width = (RTL ? -content.x : content.x + content.width) + PADDING;
    const height = Math.max(content.height + PADDING, palette ? palette.contentHeight + PALETTE_PADDING : 0);
    const growth = Math.max(Math.abs(width - this.workspaceWidth_), Math.abs(height - this.workspaceHeight_));
    if (growth > LEAST_GROWTH) {
      this.workspaceWidth_ = width;
      this.workspaceHeight_ = height;
      const border = 2 * Bubble.BORDER_WIDTH;
      this.bubble_?.setBubbleSize(width + border, height + border);
      dialog.setAttribute("width", String(width));
      dialog.setAttribute("height", String(height));
    }
    if (RTL) workspace.getCanvas().setAttribute("transform", `translate(${this.workspaceWidth_},0)`);
    workspace.resize();
  }

  override dispose(): void {
    this.block_.mutator = null;
    super.dispose();
  }

  /**
   * For `compose`: plugs a block back into an input that was built anew.
   * @returns Whether there was something to plug in.
   */
  static reconnect(connectionChild: Connection | null, block: Block, inputName: string): boolean {
    if (!connectionChild?.getSourceBlock()?.workspace) return false;
    const connection = block.getInput(inputName)?.connection;
    const currentParent = connectionChild.targetBlock();
    const isElsewhere = currentParent !== null && currentParent !== block;
    if (!connection || isElsewhere || connection.targetConnection === connectionChild) return false;
    if (connection.isConnected()) connection.disconnect();
    connection.connect(connectionChild);
    return true;
  }
}

/** The palette lies under the blocks, so that a block that is dragged over it stays in sight. */
function drawWorkspace(workspace: WorkspaceSvg): SVGGElement {
  const palette = workspace.addFlyout_("g");
  const drawing = workspace.createDom("tessaryMutatorBackground");
  workspace.getCanvas().before(palette);
  return drawing;
}

/** Whether a block that is being dragged previews its drop there: so far it is no part of the block's shape. */
function showsMarker(root: BlockSvg): boolean {
  return root.getDescendants(false).some((block) => block.isInsertionMarker());
}

function compose(block: BlockSvg, root: BlockSvg): void {
  const wasRendered = block.rendered;
  // Drawn once afterwards, not after every input.
  block.rendered = false;
  try {
    block.compose?.(root);
  } finally {
    block.rendered = wasRendered;
  }
  block.initSvg();
}

function keepInReach(block: BlockSvg): void {
  const bottom = block.getRelativeToSurfaceXY().y + block.getHeightWidth().height;
  if (bottom < TOP_MARGIN) block.moveBy(0, TOP_MARGIN - bottom);
}

makers.mutator = (blockTypes) => new Mutator(blockTypes);
