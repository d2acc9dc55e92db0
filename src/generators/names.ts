import type { VariableMap } from "../core/model/variable_map";
import type { VariableModel } from "../core/model/variable_model";
import { NAME_TYPE as VARIABLE_TYPE } from "../core/model/variables";

/**
 * Turns the names that users give into distinct legal names of a program text. A language makes one in its `init` and
 * gives it the workspace's variable map. Its rules then ask for `getName(block.getFieldValue("VARIABLE"), "VARIABLE")`,
 * or for `getName(block.getFieldValue("LIST"), "VARIABLE")`: lists are variables, too.
 */
export class Names {
  /** The category of variables that a program text declares for itself and no user sees. */
  static readonly DEVELOPER_VARIABLE_TYPE = "DEVELOPER_VARIABLE";

  private readonly reservedDict_: ReadonlySet<string>;
  /** The names given, without the variable prefix, by entity and category. */
  private readonly db_ = new Map<string, string>();
  private readonly dbReverse_ = new Set<string>();
  private variableMap_: VariableMap | null = null;

  /** @param reservedWords Separated by commas. */
  constructor(
    reservedWords: string,
    private readonly variablePrefix_ = "",
  ) {
    this.reservedDict_ = new Set(reservedWords.split(","));
  }

  reset(): void {
    this.db_.clear();
    this.dbReverse_.clear();
    this.variableMap_ = null;
  }

  setVariableMap(map: VariableMap): void {
    this.variableMap_ = map;
  }

  /** The same name for the same entity; a variable is given by its id, or as `allUsedVariables` lists it. */
  getName(name: string, type: string): string {
    const variable = type === VARIABLE_TYPE ? this.findUserVariable_(name) : undefined;
    // By its id: a list may have the same name, and another variable the same one in capitals.
    const key = `${variable?.getId() ?? name.toLowerCase()}_${type}`;
    const prefix = this.prefixOf_(type);
    const known = this.db_.get(key);
    if (known !== undefined) return prefix + known;
    const distinct = this.getDistinctName(variable?.name ?? name, type);
    this.db_.set(key, distinct.slice(prefix.length));
    return distinct;
  }

  private findUserVariable_(idOrName: string): VariableModel | undefined {
    if (this.variableMap_) {
      const variables = this.variableMap_.getAllVariables();
      return this.variableMap_.getVariableById(idOrName) ?? variables.find(({ name }) => name === idOrName);
    }
    console.log(
      "Deprecated: a name database without a variable map can't tell the names of variables.",
      "Let the generator's init call variableDB_.setVariableMap(workspace.getVariableMap()).",
    );
  }

  /** A name that was never given before. */
  getDistinctName(name: string, type: string): string {
    const safe = this.safeName_(name);
    let distinct = safe;
    for (let i = 2; this.dbReverse_.has(distinct) || this.reservedDict_.has(distinct); i++) {
      distinct = safe + i;
    }
    this.dbReverse_.add(distinct);
    return this.prefixOf_(type) + distinct;
  }

  private prefixOf_(type: string): string {
    const isVariable = type === VARIABLE_TYPE || type === Names.DEVELOPER_VARIABLE_TYPE;
    return isVariable ? this.variablePrefix_ : "";
  }

  safeName_(name?: string | null): string {
    if (!name) return "unnamed";
    // Half a surrogate pair has no UTF-8 form.
    const encoded = encodeURI(name.replaceAll(" ", "_").replace(/\p{Surrogate}/gu, "\uFFFD"));
    const safe = encoded.replace(/\W/g, "_");
    return /^\d/.test(safe) ? `my_${safe}` : safe;
  }

  static equals(name1: string, name2: string): boolean {
    return name1.toLowerCase() === name2.toLowerCase();
  }
}
