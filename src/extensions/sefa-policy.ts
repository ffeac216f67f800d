// The assistant's engine has no other tools than these, and the application starts no conversation before it has seen that.
import { WORKSPACE_DRAFT_TOOLS } from "@shared/assistant/workspace-drafts";
import {
  ASSISTANT_POLICY_COMMAND,
  ASSISTANT_POLICY_ENV,
  WORKSPACE_READ_TOOLS,
} from "@shared/assistant/workspace-reads";
import { defineExtension } from "./engine-api";
import { addDraftAccess } from "./workspace/draft-access";
import { addReadAccess } from "./workspace/read-access";

const ALLOWED = new Set<string>([...WORKSPACE_READ_TOOLS, ...Object.keys(WORKSPACE_DRAFT_TOOLS)]);

export default defineExtension((engine) => {
  if (!process.env[ASSISTANT_POLICY_ENV])
    throw new Error("Only the assistant's engine runs under this policy.");
  engine.guardToolCalls(async ({ name }) =>
    ALLOWED.has(name) ? null : "The assistant may use the workspace tools only.",
  );
  addReadAccess(engine);
  addDraftAccess(engine);
  // Last, so that it stands for all of the above.
  engine.addCommand(ASSISTANT_POLICY_COMMAND, () => {});
});
