import type { Coordinate } from "../../base/coordinate";
import type { Edges } from "../../base/rect";
import type { Size } from "../../base/size";
import { isNear } from "./room";

/** So many arrangements are remembered. */
const MOST_ARRANGEMENTS = 400;

interface Thing {
  id: string;
  place: Coordinate;
  size: Size;
}

/** Where each thing lies, by its id. */
type Arrangement = ReadonlyMap<string, Coordinate>;

interface Origin {
  /** It lies where the present view has taken it. */
  isSettled: boolean;
  /** Where it lay before in this view. Otherwise where it lies, if it is settled, or where somebody left it. */
  from: Coordinate;
  /** Where it was seen last beside the same others. */
  seen: Coordinate;
}

/** Remembers where things lay: an undo puts them back to any place of before, perhaps after the tablet was turned. */
export class FormerPlaces {
  /** Where somebody left a thing, by where the view has taken it. */
  private readonly homes = new Map<string, Coordinate>();
  /** By the things in it with their homes, once for each view and once for the view in which they were seen last. */
  private readonly arrangements = new Map<string, Arrangement>();
  private view = "";
  private present: Arrangement = new Map();

  /** Adds where each thing comes from. */
  recall<T extends Thing>(things: readonly T[], edges: Edges): (T & Origin)[] {
    const view = describeView(edges);
    const state = this.describe(things);
    const here = this.arrangements.get(state + view);
    const last = here ?? this.arrangements.get(state);
    // An undo may lead to what was only seen in another view.
    const isNewHere = view !== this.view || last !== here;
    return things.map((thing) => {
      const { id, place } = thing;
      const present = isNewHere ? undefined : this.present.get(id);
      const isSettled = !!present && isNear(present, place);
      const from = here?.get(id) ?? (isSettled ? place : this.homeOf(thing));
      return { ...thing, isSettled, from, seen: last?.get(id) ?? place };
    });
  }

  /** @param things Each with the place where it lies from now on. */
  remember(things: readonly (Thing & { to: Coordinate })[], edges: Edges): void {
    const state = this.describe(things);
    for (const { id, place, to } of things) {
      const home = this.homes.get(keyOf(id, place));
      const former = this.present.get(id);
      // What somebody pulls out of the view may come back to where it lay. Then it keeps its home.
      if (home || !former || !isNear(former, to)) this.homes.set(keyOf(id, to), home ?? place);
    }
    this.view = describeView(edges);
    this.present = new Map(things.map(({ id, to }) => [id, to]));
    for (const key of [state, state + this.view]) {
      this.arrangements.delete(key);
      this.arrangements.set(key, this.present);
    }
    for (const key of this.arrangements.keys()) {
      if (this.arrangements.size > MOST_ARRANGEMENTS) this.arrangements.delete(key);
    }
  }

  private homeOf({ id, place }: Thing): Coordinate {
    return this.homes.get(keyOf(id, place)) ?? place;
  }

  private describe(things: readonly Thing[]): string {
    return things
      .map((thing) => [keyOf(thing.id, this.homeOf(thing)), thing.size.width, thing.size.height].join(" "))
      .sort()
      .join();
  }
}

function describeView({ left, top, right, bottom }: Edges): string {
  return [left, top, right, bottom].join();
}

/** Undo brings things back to whole numbers. */
function keyOf(id: string, { x, y }: Coordinate): string {
  return [id, Math.round(x), Math.round(y)].join(" ");
}
