import { genUid } from "../base/utils";
import { compareStrings } from "./blocks_utils";
import * as Events from "./events";
import type { Workspace } from "./workspace";

export class VariableModel {
  readonly type: string;
  private readonly id_: string;

  constructor(
    readonly workspace: Workspace,
    /** Changed by the variable map only. */
    public name: string,
    type?: string | null,
    id?: string | null,
    /** A local variable's name may also stand for something outside this workspace. */
    readonly isLocal = false,
    readonly isCloud = false,
  ) {
    this.type = type || "";
    this.id_ = id || genUid();
    Events.fire(new Events.VarCreate(this));
  }

  getId(): string {
    return this.id_;
  }

  static compareByName(first: VariableModel, second: VariableModel): number {
    return compareStrings(first.name, second.name);
  }
}
