import { INPUT_VALUE, NEXT_STATEMENT, OUTPUT_VALUE, PREVIOUS_STATEMENT } from "../base/constants";
import type { Coordinate } from "../base/coordinate";
import type { Connection } from "./connection";
import type { Workspace } from "./workspace";

/**
 * The connections of one type on a drawn workspace, sorted by y, so that those near a point are found without a
 * look at every block. A connection leaves before it moves and comes back afterwards.
 */
export class ConnectionDB {
  connections_: Connection[] = [];

  /** Gives a drawn workspace its databases, one for each connection type. */
  static init(workspace: Workspace): void {
    const databases: ConnectionDB[] = [];
    for (const type of [INPUT_VALUE, OUTPUT_VALUE, NEXT_STATEMENT, PREVIOUS_STATEMENT]) {
      databases[type] = new ConnectionDB();
    }
    workspace.connectionDBList = databases;
  }

  /** Palette blocks are left out: nothing connects to them, and nothing bumps them. */
  addConnection(connection: Connection): void {
    if (connection.inDB_) throw new Error("Connection already in database.");
    if (connection.getSourceBlock().isInFlyout) return;
    this.connections_.splice(this.findPositionForConnection_(connection), 0, connection);
    connection.inDB_ = true;
  }

  removeConnection_(connection: Connection): void {
    if (!connection.inDB_) throw new Error("Connection not in database.");
    const index = this.findConnection(connection);
    if (index === -1) throw new Error("Unable to find connection in connectionDB.");
    connection.inDB_ = false;
    this.connections_.splice(index, 1);
  }

  /** The connection's index, or -1. Connections of the same y stand in any order. */
  findConnection(connection: Connection): number {
    const start = this.findPositionForConnection_(connection);
    const isLevel = (index: number) => this.connections_[index]?.y_ === connection.y_;
    for (let index = start; isLevel(index); index--) {
      if (this.connections_[index] === connection) return index;
    }
    for (let index = start + 1; isLevel(index); index++) {
      if (this.connections_[index] === connection) return index;
    }
    return -1;
  }

  /** The index at which a connection of this y belongs. */
  findPositionForConnection_(connection: Connection): number {
    let low = 0;
    let high = this.connections_.length;
    while (low < high) {
      const middle = Math.floor((low + high) / 2);
      const { y_ } = this.connections_[middle];
      if (y_ === connection.y_) return middle;
      if (y_ < connection.y_) low = middle + 1;
      else high = middle;
    }
    return low;
  }

  isInYRange_(index: number, baseY: number, maxRadius: number): boolean {
    return Math.abs(this.connections_[index].y_ - baseY) <= maxRadius;
  }

  /** All connections within a radius, whether they fit or not. */
  getNeighbours(connection: Connection, maxRadius: number): Connection[] {
    return this.nearby(connection, maxRadius).filter((other) => connection.distanceFrom(other) <= maxRadius);
  }

  /** The closest connection that this one may connect to once it has moved by an offset. */
  searchForClosest(
    connection: Connection,
    maxRadius: number,
    offset: Coordinate,
  ): { connection: Connection | null; radius: number } {
    const { x_, y_ } = connection;
    const best = { connection: null as Connection | null, radius: maxRadius };
    connection.x_ += offset.x;
    connection.y_ += offset.y;
    try {
      for (const candidate of this.nearby(connection, maxRadius)) {
        // Of two that are equally close the later one wins: first those above, then those below.
        if (!connection.isConnectionAllowed(candidate, best.radius)) continue;
        best.connection = candidate;
        best.radius = connection.distanceFrom(candidate);
      }
    } finally {
      connection.x_ = x_;
      connection.y_ = y_;
    }
    return best;
  }

  /** Those in the band of the radius: first upwards from the connection's height, then downwards. */
  private nearby(connection: Connection, maxRadius: number): Connection[] {
    const position = this.findPositionForConnection_(connection);
    let top = position;
    let bottom = position;
    while (top > 0 && this.isInYRange_(top - 1, connection.y_, maxRadius)) top--;
    while (bottom < this.connections_.length && this.isInYRange_(bottom, connection.y_, maxRadius)) bottom++;
    return [
      ...this.connections_.slice(top, position).reverse(),
      ...this.connections_.slice(position, bottom),
    ];
  }
}
