export * from "./elements";
export * from "./ids";
export * from "./math";
export * from "./message_references";
export * from "./page";
export * from "./text";
export * from "./wrap";
