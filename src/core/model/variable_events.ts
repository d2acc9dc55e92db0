import { VAR_CREATE, VAR_DELETE, VAR_RENAME } from "./event_types";
import { Abstract, registerEvent } from "./events_abstract";
import type { VariableModel } from "./variable_model";

export abstract class VarBase extends Abstract {
  varId?: string;

  constructor(variable: VariableModel | null) {
    super(!variable);
    if (!variable) return;
    this.varId = variable.getId();
    this.workspaceId = variable.workspace.id;
  }
}

/** Holds everything that makes a variable, so that either direction can bring it back. */
abstract class VarExistence extends VarBase {
  varType?: string;
  varName?: string;
  isLocal?: boolean;
  isCloud?: boolean;

  constructor(variable: VariableModel | null) {
    super(variable);
    if (!variable) return;
    this.varType = variable.type;
    this.varName = variable.name;
    this.isLocal = variable.isLocal;
    this.isCloud = variable.isCloud;
  }

  protected create(): void {
    const { varName = "", varType, varId, isLocal, isCloud } = this;
    this.getEventWorkspace_().createVariable(varName, varType, varId, isLocal, isCloud);
  }

  protected remove(): void {
    this.getEventWorkspace_().deleteVariableById(this.varId ?? "");
  }
}

export class VarCreate extends VarExistence {
  readonly type = VAR_CREATE;

  protected override run_(forward: boolean): void {
    if (forward) this.create();
    else this.remove();
  }
}

export class VarDelete extends VarExistence {
  readonly type = VAR_DELETE;

  protected override run_(forward: boolean): void {
    if (forward) this.remove();
    else this.create();
  }
}

/** Made before the variable gets its new name. */
export class VarRename extends VarBase {
  readonly type = VAR_RENAME;
  oldName?: string;
  newName?: string;

  constructor(variable: VariableModel | null, newName?: string) {
    super(variable);
    if (!variable) return;
    this.oldName = variable.name;
    this.newName = newName;
  }

  protected override run_(forward: boolean): void {
    const name = forward ? this.newName : this.oldName;
    this.getEventWorkspace_().renameVariableById(this.varId ?? "", name ?? "");
  }
}

registerEvent(VAR_CREATE, VarCreate, ["varId", "varType", "varName", "isLocal", "isCloud"]);
registerEvent(VAR_DELETE, VarDelete, ["varId", "varType", "varName", "isLocal", "isCloud"]);
registerEvent(VAR_RENAME, VarRename, ["varId", "oldName", "newName"]);
