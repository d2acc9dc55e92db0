// What the blocks of custom procedures are made of; a host page finds it here by name.
export * from "./procedure_call";
export * from "./procedure_declaration";
export * from "./procedure_inputs";
export * from "./procedure_mutation";
export * from "./procedure_signature";
