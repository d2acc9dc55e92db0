import type { Block } from "../core/model/block";
import type { Input } from "../core/model/input";
import type { ArgumentType } from "./procedure_code";

/** What a call, a signature and a declaration have in common: their inputs follow from a description. */
export interface ProcedureBlock extends Block {
  procCode_: string;
  /** One for each marker in the code; it also names the argument's input. */
  argumentIds_: string[];
  // Parallel to the ids. Calls don't have them.
  displayNames_: string[];
  argumentDefaults_: string[];
  /** For the host page; nothing here depends on it. */
  warp_: boolean;
  /** Of a call: whether an argument without a value gets a default one. */
  generateShadows_?: boolean;

  updateDisplay_(): void;
  disconnectOldBlocks_(): OldArguments;
  removeAllInputs_(): void;
  createAllInputs_(oldArguments: OldArguments): void;
  deleteShadows_(oldArguments: OldArguments): void;
  addProcedureLabel_(text: string): void;
  populateArgument_(
    type: ArgumentType,
    index: number,
    oldArguments: OldArguments,
    id: string,
    input: Input,
  ): void;
  /** Only a signature has argument reporters to keep up to date. */
  updateArgumentReporterNames_?(previousIds: readonly string[], previousNames: readonly string[]): void;
}

/** What an input held before its block was rebuilt. */
interface OldArgument {
  /** Describes the value that shows again when the block leaves. */
  shadow: Element | null;
  /** Null once it has found its place again. */
  block: Block | null;
}

/** By input name. */
export type OldArguments = Map<string, OldArgument>;
