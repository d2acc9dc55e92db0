import { Coordinate } from "../src/core/base/coordinate";
import type { BlockSvg } from "../src/core/view/block/block_svg";
import type { RenderedConnection } from "../src/core/view/block/rendered_connection";
import type { WorkspaceSvg } from "../src/core/view/workspace/workspace_svg";

type Toolkit = typeof import("../src/tessary_horizontal");

export interface Setting {
  scale: number;
  rtl: boolean;
  device: "mouse" | "touch";
}

interface Tally {
  hand: string;
  drops: number;
  landed: number;
  asShown: number;
  misses: string[];
}

const edition = location.search.slice(1);
const { inject, Events, Xml }: Toolkit = await import(
  /* @vite-ignore */ `${location.origin}/src/tessary_${edition}.ts`
);

// The program

/** A block, or one with what it holds. */
type Row = (string | [string, Row])[];

const isStacked = edition === "vertical";
const TYPES: Record<string, string> = isStacked
  ? { start: "event_whenflagclicked", move: "motion_movesteps", value: "operator_add" }
  : { start: "rovanel_start", move: "rovanel_forward", value: "math_number" };
const SLOTS: Record<string, string> = { move: isStacked ? "STEPS" : "SECONDS", repeat: "TIMES" };

const MAIN: Row = [
  ...["start", "move", "move"],
  ...([["repeat", ["move", "move"]], "repeat", ["repeat", [["repeat", ["move"]]]]] as Row),
  "move",
];
const LOOSE: Row = ["move", ["repeat", ["move"]], "move", ["forever", ["move"]]];

const DRAGGED: Record<string, Row> = {
  command: ["move"],
  "two commands": ["move", "move"],
  "row with a start": ["start", "move"],
  "empty repeat": ["repeat"],
  "full repeat": [["repeat", ["move"]]],
  "empty forever": ["forever"],
  "full forever": [["forever", ["move"]]],
  "row that ends in forever": ["move", ["forever", ["move"]]],
  value: ["value"],
};

/** Those that are taken out of the program. */
const TAKEN_OUT: Record<string, string[]> = {
  "last command of a loop": ["a4.2"],
  "all commands of a loop": ["a4.1", "a4.2"],
  "full repeat of a loop": ["a6.1", "a6.1.1", "a6.1-sum", "a6.1-sum-sum"],
  ...(isStacked && { "value of a loop": ["a4-sum"], "value of a value": ["a4-sum-sum"] }),
};

const NUMBER = '<shadow type="math_number"><field name="NUM">1</field></shadow>';

/** Writes rows as project text, with ids that tell what and where a block is. */
function write(row: Row, id: string, place = ""): string {
  const [first, ...rest] = row;
  if (!first) return "";
  const [name, body] = typeof first === "string" ? [first, []] : first;
  const slot = SLOTS[name];
  const value = slot && `<value name="${slot}">${name === "repeat" ? writeSum(`${id}-sum`) : NUMBER}</value>`;
  const statement = body.length && `<statement name="SUBSTACK">${write(body, `${id}.1`)}</statement>`;
  const next =
    rest.length &&
    `<next>${write(
      rest,
      id.replace(/\d+$/, (number) => `${+number + 1}`),
    )}</next>`;
  const type = TYPES[name] ?? `control_${name}`;
  return `<block type="${type}" id="${id}" ${place}>${value || ""}${statement || ""}${next || ""}</block>`;
}

/** Slots in slots, where the grammar has them. */
function writeSum(id: string, depth = 2): string {
  if (!isStacked || !depth) return NUMBER;
  const inner = writeSum(`${id}-sum`, depth - 1);
  return `<block type="operator_add" id="${id}"><value name="NUM1">${inner}</value><value name="NUM2">${NUMBER}</value></block>`;
}

let workspace: WorkspaceSvg | null = null;

function open({ rtl, scale }: Setting): WorkspaceSvg {
  const host = document.getElementById("editor") as HTMLElement;
  workspace?.dispose();
  host.replaceChildren();
  workspace = inject(host, {
    media: "/public/devices/rovanel-ubex/zorbic/media/",
    sounds: false,
    rtl,
    zoom: { startScale: scale },
  });
  return workspace;
}

/** Returns the block to drag. */
function load(into: WorkspaceSvg, project: string): BlockSvg {
  into.clear();
  Xml.domToWorkspace(Xml.textToDom(project), into);
  // Otherwise they could be connected to a moment later only.
  for (const block of into.getTopBlocks()) block.setConnectionsHidden(false);
  return into.getBlockById("new1") as BlockSvg;
}

// The places where it can go

interface Seam {
  /** Which connection of the dragged stack joins there. */
  local: number;
  blockId: string;
  connection: number;
  /** From where the dragged stack is. */
  way: Coordinate;
  /** To the next place. */
  room: number;
}

function localsOf(dragged: BlockSvg): RenderedConnection[] {
  return [...new Set([...dragged.getConnections_(false), dragged.lastConnectionInStack()])].filter(
    (connection) => connection !== null,
  ) as RenderedConnection[];
}

function findSeams(dragged: BlockSvg): Seam[] {
  dragged.setDragging(true);
  const seams = localsOf(dragged).flatMap((local, index) =>
    ((local.dbOpposite_?.connections_ ?? []) as RenderedConnection[])
      .filter((closest) => local.isConnectionAllowed(closest))
      .map((closest) => ({
        local: index,
        blockId: closest.sourceBlock_.id,
        connection: closest.sourceBlock_.getConnections_(true).indexOf(closest),
        way: new Coordinate(closest.x_ - local.x_, closest.y_ - local.y_),
      })),
  );
  dragged.setDragging(false);
  return seams.map((seam) => {
    const others = seams.filter((other) => other !== seam);
    return { ...seam, room: Math.min(...others.map(({ way }) => Coordinate.distance(way, seam.way))) };
  });
}

// Hands

/** The hands' own time, in milliseconds: the machine may be busy. */
let clock = 0;
performance.now = () => clock;
const FRAME = 16;
// The hands press the block itself, wherever it lies: the editor would look for the one under the finger.
document.elementFromPoint = () => null;

class Hand {
  way = new Coordinate();

  /** @param goal About where it will go, so that it stays on the canvas. */
  constructor(
    private readonly element_: Element,
    private readonly setting_: Setting,
    private readonly goal_: Coordinate,
  ) {
    this.fire_("mousedown", "touchstart");
  }

  /** @param way From where it pressed, in workspace units. */
  moveTo(way: Coordinate): void {
    this.way = way;
    clock += FRAME;
    this.fire_("mousemove", "touchmove");
  }

  release(): void {
    this.fire_("mouseup", "touchend");
  }

  private fire_(mouseType: string, touchType: string): void {
    const { scale, rtl, device } = this.setting_;
    // Wherever the block is: only the way counts. Its middle is that of the canvas beside the palette.
    const clientX = (rtl ? 480 : 800) + (this.way.x - this.goal_.x / 2) * scale;
    const clientY = 400 + (this.way.y - this.goal_.y / 2) * scale;
    const details = { bubbles: true, cancelable: true, clientX, clientY };
    if (device === "mouse") {
      this.element_.dispatchEvent(new MouseEvent(mouseType, details));
      return;
    }
    const touch = new Touch({ identifier: 1, target: this.element_, clientX, clientY });
    const touches = touchType === "touchend" ? [] : [touch];
    this.element_.dispatchEvent(new TouchEvent(touchType, { ...details, touches, changedTouches: [touch] }));
  }
}

function goStraight(hand: Hand, goal: Coordinate, steps: number): void {
  const start = hand.way;
  const way = Coordinate.difference(goal, start);
  for (let step = 1; step <= steps; step++) {
    hand.moveTo(new Coordinate(start.x + (way.x * step) / steps, start.y + (way.y * step) / steps));
  }
}

/** Goes where the eyes see the place, and looks again about three times a second, since previews move it. */
function goAndLook(hand: Hand, look: () => Coordinate, pace: number): void {
  for (let looks = 0; looks < 30; looks++) {
    const way = Coordinate.difference(look(), hand.way);
    const distance = Math.hypot(way.x, way.y);
    if (distance < 1) return;
    const framesToNextLook = [20, 14, 26][looks % 3];
    const part = Math.min(1, (framesToNextLook * pace) / distance);
    goStraight(hand, Coordinate.sum(hand.way, way.scale(part)), framesToNextLook);
  }
}

const SIDES = [
  [-1, 0],
  [1, 0],
  [0, -1],
  [0, 1],
  [-0.7, -0.7],
].map(([x, y]) => new Coordinate(x, y));
/** Workspace units; a shorter one leads back. */
const SHORTEST_WAY = 30;
const EXACTLY = new Coordinate();

// Drops

const isNew = (block: BlockSvg) => block.id.startsWith("new") || block.isInsertionMarker();

/** A row in short; the dragged stack, or the marker that stands for it, is the word "new". */
function describe(block: BlockSvg | null): string {
  if (!block) return "";
  const inside = block.childBlocks_
    .filter((child) => child !== block.getNextBlock() && !child.isShadow())
    .map(describe)
    .filter((text) => text !== "new" || !isNew(block))
    .map((text) => `[${text}]`)
    .sort();
  const row = `${isNew(block) ? "new" : block.id}${inside.join("")} ${describe(block.getNextBlock())}`;
  return row.trim().replace(/^new new/, "new");
}

function describeAll(tops: BlockSvg[]): string {
  const rows = tops.map(describe).filter((text) => text !== "new");
  return rows.sort().join(", ");
}

interface Outcome {
  landed: boolean;
  asShown: boolean;
  program: string;
}

/** Drops a new copy of the project's block, which comes to the place from one side. */
function drop(
  on: WorkspaceSvg,
  project: string,
  setting: Setting,
  seam: Seam,
  side: Coordinate,
  aside: Coordinate | "looking",
): Outcome {
  const dragged = load(on, project);
  const { scale } = setting;
  const far = (aside === "looking" ? 120 : 200) / scale;
  const way = dragged.getParent() ? seam.way : new Coordinate(-side.x * far, -side.y * far);
  if (!dragged.getParent()) dragged.moveBy(seam.way.x - way.x, seam.way.y - way.y);
  const local = localsOf(dragged)[seam.local];
  const closest = (on.getBlockById(seam.blockId) as BlockSvg).getConnections_(true)[seam.connection];

  const hand = new Hand(dragged.svgPath_ as Element, setting, way);
  if (aside === "looking") {
    const start = new Coordinate(local.x_, local.y_);
    goAndLook(hand, () => Coordinate.difference(closest.getDrawnPlace(), start), 2 / scale);
  } else {
    // Ten pixels, or less where the next place is near.
    const distance = Math.min(10 / scale, seam.room / 4);
    goStraight(hand, new Coordinate(way.x + aside.x * distance, way.y + aside.y * distance), 15);
  }
  const shown = describeAll(on.getTopBlocks());
  const glowing = document.querySelector(".tessaryReplaceable")?.getAttribute("data-id");
  const topsBefore = new Set(on.getTopBlocks().map(({ id }) => id));
  hand.release();
  const program = describeAll(on.getTopBlocks());
  const pushedOut = on.getTopBlocks().find(({ id }) => !topsBefore.has(id))?.id;
  return {
    landed: local.targetConnection === closest,
    asShown: glowing ? !pushedOut || pushedOut === glowing : program === shown,
    program,
  };
}

const drops = {
  kinds: Object.keys({ ...DRAGGED, ...TAKEN_OUT }),

  async measure(setting: Setting, kind: string): Promise<Tally[]> {
    const on = open(setting);
    const beside = isStacked ? 'x="700" y="100"' : 'x="100" y="500"';
    let project = `<xml>${write(MAIN, "a1", 'x="100" y="100"')}${write(LOOSE, "b1", beside)}${write(DRAGGED[kind] ?? [], "new1")}</xml>`;
    TAKEN_OUT[kind]?.forEach((id, index) => {
      project = project.replace(`"${id}"`, `"new${index + 1}"`);
    });
    const tally = (hand: string): Tally => ({ hand, drops: 0, landed: 0, asShown: 0, misses: [] });
    const [quick, slow] = [tally("quick"), tally("slow")];
    const count = (into: Tally, aim: string, { landed, asShown, program }: Outcome) => {
      into.drops++;
      if (landed) into.landed++;
      if (asShown) into.asShown++;
      if (!landed || !asShown) into.misses.push(`${aim} became ${program}`);
    };
    Events.disable();
    for (const seam of findSeams(load(on, project))) {
      if (Math.hypot(seam.way.x, seam.way.y) < SHORTEST_WAY) continue;
      for (const side of SIDES) {
        const aim = `connection ${seam.local} to ${seam.connection} of ${seam.blockId} from ${side.x}, ${side.y}`;
        for (const aside of [EXACTLY, ...SIDES]) {
          count(
            quick,
            `${aim}, beside by ${aside.x}, ${aside.y},`,
            drop(on, project, setting, seam, side, aside),
          );
        }
        count(slow, aim, drop(on, project, setting, seam, side, "looking"));
      }
      // Timers that the drops have set.
      await new Promise((resolve) => setTimeout(resolve));
    }
    Events.enable();
    return [quick, slow];
  },
};

export type Drops = typeof drops;

Object.assign(window, { drops });
