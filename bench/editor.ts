import type { WorkspaceSvg } from "../src/core/view/workspace/workspace_svg";

type Toolkit = typeof import("../src/tessary_horizontal");

/** Each edition with a block that has a picture and a number, and the room for a short stack of them. */
const EDITIONS = {
  horizontal: {
    toolkit: "/toolkit/tessary_horizontal.js",
    block: "rovanel_forward",
    slot: "SECONDS",
    stackAlongX: true,
    along: 680,
    across: 220,
  },
  vertical: {
    toolkit: "/toolkit/tessary_vertical.js",
    block: "motion_turnright",
    slot: "DEGREES",
    stackAlongX: false,
    along: 500,
    across: 240,
  },
};

const edition = EDITIONS[location.search.slice(1) as keyof typeof EDITIONS];
const { inject, Xml }: Toolkit = await import(/* @vite-ignore */ location.origin + edition.toolkit);

const STACK_LENGTH = 10;
const DRAGGED_LENGTH = 50;
const STACKS_IN_LINE = 6;

const host = document.getElementById("editor") as HTMLElement;
let workspace: WorkspaceSvg | null = null;

const NUMBER = `<value name="${edition.slot}"><shadow type="math_positive_number"><field name="NUM">1</field></shadow></value>`;

function stackOf(name: string, length: number, along: number, across: number): string {
  const [x, y] = edition.stackAlongX ? [along, across] : [across, along];
  let text = "";
  for (let index = length - 1; index >= 0; index--) {
    const place = index ? "" : `x="${x}" y="${y}"`;
    const next = text && `<next>${text}</next>`;
    text = `<block type="${edition.block}" id="${name}.${index}" ${place}>${NUMBER}${next}</block>`;
  }
  return text;
}

/** What the bench asks of the page. */
const bench = {
  /** A project of so many blocks: one long stack to drag, and short ones beside it. */
  project(size: number): string {
    const stacks = [stackOf("dragged", DRAGGED_LENGTH, 40, 20)];
    for (let count = 0; count < (size - DRAGGED_LENGTH) / STACK_LENGTH; count++) {
      const along = 40 + edition.along * (count % STACKS_IN_LINE);
      const across = 20 + edition.across * (1 + Math.floor(count / STACKS_IN_LINE));
      stacks.push(stackOf(`stack${count}`, STACK_LENGTH, along, across));
    }
    return `<xml>${stacks.join("")}</xml>`;
  },

  clear(): void {
    workspace?.dispose();
    workspace = null;
    host.replaceChildren();
  },

  /** An empty editor, with the options of the editor page and an empty palette. */
  inject(): void {
    workspace = inject(host, {
      toolbox: "<xml></xml>",
      media: "/devices/rovanel-ubex/zorbic/media/",
      sounds: false,
      horizontalLayout: edition.stackAlongX,
      zoom: { wheel: true, startScale: 0.3 },
      grid: { spacing: 20 },
    });
  },

  open(project: string): void {
    if (workspace) Xml.domToWorkspace(Xml.textToDom(project), workspace);
  },

  /** The finished drawing as markup. */
  markup(): string {
    return host.innerHTML;
  },

  showMarkup(markup: string): void {
    host.innerHTML = markup;
  },

  /** Where the long stack can be taken hold of. */
  grip(): { x: number; y: number } {
    const picture = workspace?.getBlockById("dragged.0")?.getSvgRoot()?.querySelector("image");
    const { x, y, width, height } = (picture as Element).getBoundingClientRect();
    return { x: x + width / 2, y: y + height / 2 };
  },

  isDragging(): boolean {
    return workspace?.isDragging() ?? false;
  },

  /** Pixels from the long stack's line to the middle between two others. */
  gap(): number {
    return 1.5 * edition.across * (workspace?.scale ?? 1);
  },

  /** From now on pointer moves do nothing but move the drag surface. */
  moveSurfaceAlone(alone: boolean): void {
    if (alone) window.addEventListener("mousemove", moveSurface, true);
    else window.removeEventListener("mousemove", moveSurface, true);
  },
};

function moveSurface(event: MouseEvent): void {
  event.stopImmediatePropagation();
  const surface = document.querySelector<SVGElement>(".tessaryBlockDragSurface");
  if (surface) surface.style.transform = `translate3d(${event.clientX}px, ${event.clientY}px, 0px)`;
}

export type Bench = typeof bench;

Object.assign(window, { bench });
