/*
 * Checks the store that keeps connections sorted by height and searches them by distance. `init`
 * gives the workspace a store for each connection type, and `place` makes a connection and moves
 * it to a point, after which it is found in the store of its type. The tests read the stored list
 * and the flag on the connection directly, since both must agree.
 */
import { beforeEach, expect, it } from "vitest";
import { INPUT_VALUE, NEXT_STATEMENT, PREVIOUS_STATEMENT } from "../../src/core/base/constants";
import { Coordinate } from "../../src/core/base/coordinate";
import type { Block } from "../../src/core/model/block";
import { ConnectionDB } from "../../src/core/model/connection_db";
import { Workspace } from "../../src/core/model/workspace";
import type { BlockSvg } from "../../src/core/view/block/block_svg";
import { RenderedConnection } from "../../src/core/view/block/rendered_connection";

let workspace: Workspace;

beforeEach(() => {
  workspace = new Workspace();
  ConnectionDB.init(workspace);
});

/** A connection of a block of its own, put in its place. */
function place(x: number, y: number, type = NEXT_STATEMENT): RenderedConnection {
  const block: Block = workspace.newBlock();
  const connection = new RenderedConnection(block as BlockSvg, type);
  connection.moveTo(x, y);
  return connection;
}

function database(type = NEXT_STATEMENT): ConnectionDB {
  return workspace.connectionDBList?.[type] as ConnectionDB;
}

it("finds each connection among those of the same height", () => {
  // Four connections share the height 5, so a removal has to find the very one given and not just
  // one at that height.
  const connections = [5, 1, 5, 3, 5, 9, 5].map((y) => place(0, y));
  expect(database().connections_.map(({ y_ }) => y_)).toEqual([1, 3, 5, 5, 5, 5, 9]);
  for (const connection of connections) database().removeConnection_(connection);
  expect(database().connections_).toEqual([]);
});

it("refuses a second entry, a removal without an entry, and one that moved while it was stored", () => {
  const [connection] = [0, 1, 2, 3].map((y) => place(0, y));
  expect(() => database().addConnection(connection)).toThrow("Connection already in database.");
  // Setting the height directly leaves the entry where it was sorted for 0, so a search at 7
  // misses it.
  connection.y_ = 7;
  expect(() => database().removeConnection_(connection)).toThrow(
    "Unable to find connection in connectionDB.",
  );
  // The flag alone decides here: the entry is still in the list, but the removal is refused before
  // a search.
  connection.inDB_ = false;
  expect(() => database().removeConnection_(connection)).toThrow("Connection not in database.");
});

it("leaves out the connections of a palette", () => {
  // The stores already exist at this point, so it is the palette flag that keeps the connection
  // out.
  workspace.isFlyout = true;
  expect(place(0, 0).inDB_).toBe(false);
});

it("lists the neighbours within a radius", () => {
  // Distance is measured in a straight line and the radius itself counts: (0, -10) is in and (0,
  // -11) is out. (9, 9) is out at about 12.7, though neither axis exceeds 10.
  const [above, left, , , below] = [
    place(0, -10),
    place(-10, 0),
    place(0, -11),
    place(9, 9),
    place(3, 4),
    place(0, 100),
  ];
  const centre = place(0, 0, PREVIOUS_STATEMENT);
  expect(new Set(centre.neighbours_(10))).toEqual(new Set([above, left, below]));
  expect(place(0, 0, INPUT_VALUE).neighbours_(10)).toEqual([]);
});

it("offers a dragged connection the closest one that it may join", () => {
  const dragged = place(100, 0, PREVIOUS_STATEMENT);
  // The offset is added for the search, so the connection at x 100 is treated as if at 0.
  const search = (radius: number) => dragged.closest(radius, new Coordinate(-100, 0));
  expect(search(10)).toEqual({ connection: null, radius: 10 });
  place(0, -9);
  const above = place(0, -5);
  const below = place(0, 5);
  // Both candidates lie 5 away and the lower one wins. The returned radius shrinks to the distance
  // found, or stays as given when nothing is near enough.
  expect([search(10), search(5), search(4)]).toEqual([
    { connection: below, radius: 5 },
    { connection: below, radius: 5 },
    { connection: null, radius: 4 },
  ]);
  below.setCheck("a");
  dragged.setCheck("b");
  above.setCheck("b");
  expect(search(10).connection).toBe(above);
  // Searching with an offset must leave the connection itself at its old place.
  expect(dragged.x_).toBe(100);
});
