import { inject, type WorkspaceSvg, Xml } from "../src/tessary_horizontal";

const STACK_LENGTH = 10;
const DRAGGED_LENGTH = 50;
const COLUMN = 680;
const ROW = 220;
const COLUMNS = 6;

const host = document.getElementById("editor") as HTMLElement;
let workspace: WorkspaceSvg | null = null;

const NUMBER = `<value name="SECONDS"><shadow type="math_positive_number"><field name="NUM">1</field></shadow></value>`;

function stackOf(name: string, length: number, x: number, y: number): string {
  let text = "";
  for (let index = length - 1; index >= 0; index--) {
    const place = index ? "" : `x="${x}" y="${y}"`;
    const next = text && `<next>${text}</next>`;
    text = `<block type="rovanel_forward" id="${name}.${index}" ${place}>${NUMBER}${next}</block>`;
  }
  return text;
}

/** What the bench asks of the page. */
const bench = {
  /** A project of so many blocks: one long stack to drag, and short ones below it. */
  project(size: number): string {
    const stacks = [stackOf("dragged", DRAGGED_LENGTH, 40, 20)];
    for (let count = 0; count < (size - DRAGGED_LENGTH) / STACK_LENGTH; count++) {
      const x = 40 + COLUMN * (count % COLUMNS);
      const y = 20 + ROW * (1 + Math.floor(count / COLUMNS));
      stacks.push(stackOf(`stack${count}`, STACK_LENGTH, x, y));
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
      horizontalLayout: true,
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

  /** Pixels from the long stack's row to the middle between two others. */
  gap(): number {
    return 1.5 * ROW * (workspace?.scale ?? 1);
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
