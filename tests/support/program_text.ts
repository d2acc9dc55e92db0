import { Rovascript2 } from "../../src/generators/rovascript2";
import { workspaceFrom } from "./workspace_text";

/** The program text that the robot gets for a project. */
export function programOf(project: string): string {
  const workspace = workspaceFrom(project);
  try {
    return Rovascript2.workspaceToCode(workspace);
  } finally {
    workspace.dispose();
  }
}
