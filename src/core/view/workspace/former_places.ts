import type { Coordinate } from "../../base/coordinate";
import { isNear, rankOf } from "./rows_in_order";

/** A thing lay there. */
interface Stay {
  place: Coordinate;
  /** Where somebody had left it. */
  home: Coordinate;
  /** Sorts it among the others. */
  order: number;
}

/** The view wanted a thing there, and where it came to lie, as others lay in the way. */
interface Push {
  home: Coordinate;
  wanted: Coordinate;
  place: Coordinate;
}

/**
 * Remembers where things lay before the view pushed them. An undo puts a thing back to any place of before, perhaps after
 * the tablet was turned: so all of its places count, and not only the last one.
 */
export class FormerPlaces {
  private readonly stays = new Map<string, Stay[]>();
  private readonly pushes = new Map<string, Push[]>();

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

  findPush(id: string, home: Coordinate, wanted: Coordinate): Push | undefined {
    return this.pushes.get(id)?.find((push) => isNear(push.home, home) && isNear(push.wanted, wanted));
  }

  rememberPush(id: string, push: Push): void {
    if (isNear(push.home, push.wanted) || this.findPush(id, push.home, push.wanted)) return;
    this.pushes.set(id, [...(this.pushes.get(id) ?? []), push]);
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
