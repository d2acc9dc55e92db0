import type { Coordinate } from "../../base/coordinate";
import type { Edges } from "../../base/rect";
import { Size } from "../../base/size";
import { isNear, rankOf } from "./rows_in_order";

/** A thing lay there. */
interface Stay {
  place: Coordinate;
  /** Where somebody had left it. */
  home: Coordinate;
  /** Sorts it among the others. */
  order: number;
}

/** So many arrangements of all things are remembered. */
const MOST_ARRANGEMENTS = 200;

/**
 * Remembers where things lay before the view pushed them. An undo puts a thing back to any place of before, perhaps after
 * the tablet was turned: so all of its places count, and not only the last one.
 */
export class FormerPlaces {
  private readonly stays = new Map<string, Stay[]>();
  /** Where all things came to lie, by where they had their homes and what was in view. */
  private readonly arrangements = new Map<string, Coordinate[]>();
  /** Where each thing came to lie in the present view, and how big it was. */
  private readonly settled = new Map<string, { place: Coordinate; size: Size }>();
  private view = "";
  private covers = "";

  /** To be called first. */
  setView(edges: Edges, covers: readonly DOMRect[]): void {
    this.covers = JSON.stringify(covers);
    const view = JSON.stringify(edges);
    if (view !== this.view) this.settled.clear();
    this.view = view;
  }

  isSettled(id: string, place: Coordinate, size: Size): boolean {
    const last = this.settled.get(id);
    return !!last && isNear(last.place, place) && Size.equals(last.size, size);
  }

  /** The things in their order, each with its home. */
  recall<T extends { id: string; place: Coordinate }>(things: readonly T[]): (T & Stay)[] {
    const fromTop = things
      .map((thing) => ({ thing, stay: this.findStay(thing.id, thing.place) }))
      .sort((a, b) => rankOf(a.thing.place) - rankOf(b.thing.place));
    const below = ordersBelow(fromTop.map(({ stay }) => stay?.order));
    let above = Number.NEGATIVE_INFINITY;
    const known = fromTop.map(({ thing, stay }, index) => {
      const { id, place } = thing;
      const found = stay ?? { place, home: place, order: orderBetween(above, below[index], rankOf(place)) };
      if (!stay) this.rememberStay(id, found);
      above = found.order;
      return { ...found, ...thing };
    });
    return known.sort((a, b) => a.order - b.order);
  }

  rememberStay(id: string, stay: Stay): void {
    const others = this.stays.get(id)?.filter(({ place }) => !isNear(place, stay.place)) ?? [];
    this.stays.set(id, [...others, stay]);
  }

  settle(id: string, place: Coordinate, size: Size): void {
    this.settled.set(id, { place, size });
  }

  /** The same things in the same view lie as they did before: undo, redo and turning back lead there. */
  arrange(
    things: readonly { id: string; home: Coordinate; size: Size }[],
    place: () => Coordinate[],
  ): Coordinate[] {
    const key = JSON.stringify([
      this.view,
      this.covers,
      things.map(({ id, home, size }) => [id, home, size]),
    ]);
    const places = this.arrangements.get(key) ?? place();
    this.arrangements.delete(key);
    this.arrangements.set(key, places);
    const [oldest] = this.arrangements.keys();
    if (this.arrangements.size > MOST_ARRANGEMENTS) this.arrangements.delete(oldest);
    return places;
  }

  private findStay(id: string, place: Coordinate): Stay | undefined {
    return this.stays.get(id)?.find((stay) => isNear(stay.place, place));
  }
}

/** For each thing from top to bottom the order of the next known one. */
function ordersBelow(orders: readonly (number | undefined)[]): number[] {
  const below: number[] = [];
  let next = Number.POSITIVE_INFINITY;
  for (let index = orders.length - 1; index >= 0; index--) {
    below[index] = next;
    next = orders[index] ?? next;
  }
  return below;
}

/** What somebody put down lies between the things that are seen above and below it, wherever those have their homes. */
function orderBetween(above: number, below: number, own: number): number {
  if (own >= above && own <= below) return own;
  if (above === Number.NEGATIVE_INFINITY) return below - 1;
  return below === Number.POSITIVE_INFINITY ? above + 1 : (above + below) / 2;
}
