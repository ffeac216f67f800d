import { WORKSPACE_READ_TOOLS } from "@shared/assistant/workspace-reads";
import { recordOf } from "@shared/util/loose";
import { defineExtension } from "./engine-api";
import { describeWorkspace, workspaceReader } from "./workspace/read-bridge";
import { READ_TOOLS } from "./workspace/read-tools";

export default defineExtension((engine) => {
  const read = workspaceReader();
  if (!read) return;
  for (const name of WORKSPACE_READ_TOOLS) {
    const operation = name.replace("workspace_", "");
    engine.addTool(name, (args) => read(operation, recordOf(args)), READ_TOOLS[name]);
  }
  engine.addContext((message) => describeWorkspace(read, message));
});
