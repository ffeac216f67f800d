// What the host and the extensions inside engines agree on, for reading the content of a workspace.

/** How an engine learns where to ask and that it may. Never put them into a prompt, a log or a file. */
export const READ_ENV = { url: "ORU_DESKTOP_READ_URL", capability: "ORU_DESKTOP_READ_CAPABILITY" } as const;

/** Set where the assistant's own extension reads the workspace. */
export const ASSISTANT_POLICY_ENV = "ORU_DESKTOP_SEFA_POLICY";

/** The command that this extension adds last of all, so that the host can tell that it stands. */
export const ASSISTANT_POLICY_COMMAND = "__sefa_policy_v3";

export const WORKSPACE_READ_TOOLS = [
  "workspace_skill",
  "workspace_documents",
  "workspace_destination",
  "workspace_library",
  "workspace_schema",
  "workspace_search",
  "workspace_record",
  "workspace_query",
  "workspace_file",
  "workspace_content",
  "workspace_pages",
  "workspace_view",
] as const;

export type WorkspaceReadTool = (typeof WORKSPACE_READ_TOOLS)[number];
