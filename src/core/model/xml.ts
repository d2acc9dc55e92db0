// The project format: `xml` with the workspace's variables, its comments and its stacks of blocks.
export * from "./project_text";
export * from "./xml_reader";
export * from "./xml_writer";
