// The project format: `xml` with the workspace's variables, its comments and its stacks of blocks.
export * from "./xml_reader";
export * from "./xml_writer";
