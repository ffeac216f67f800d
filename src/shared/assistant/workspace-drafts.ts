import type { ZolReference } from "@shared/content/workspace-references";

// What the host and the assistant agree on, for leaving work for the user's review.

/** How an engine learns where to ask and that it may. Never put them into a prompt, a log or a file. */
export const DRAFT_ENV = {
  url: "ORU_DESKTOP_DRAFT_URL",
  capability: "ORU_DESKTOP_DRAFT_CAPABILITY",
} as const;

/** The assistant's tools for it, each with the operation that it asks the host for. */
export const WORKSPACE_DRAFT_TOOLS = {
  workspace_propose_changes: "proposal",
  workspace_proposal_status: "status",
  workspace_comms_draft: "comms",
  workspace_comms_drafts: "comms-list",
  workspace_trip_plan: "trip-plan",
  workspace_model_state: "schema-state",
  workspace_propose_model: "schema-propose",
} as const;

export type DraftOperationName = (typeof WORKSPACE_DRAFT_TOOLS)[keyof typeof WORKSPACE_DRAFT_TOOLS];

/** Something that was saved and waits for the user. */
export type DraftArtifact = { id: string; workspaceId: string; title: string } & (
  | { kind: "proposal" | "comms" | "schema-proposal" }
  | { kind: "trip-plan"; reference: ZolReference }
);
