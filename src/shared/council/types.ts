import type { CouncilAgentId } from "./council-config";

export interface DetectedAgent {
  id: CouncilAgentId;
  found: boolean;
}

/** How one member's part in a round ended. */
export interface ConsultantResult {
  id: CouncilAgentId;
  status: "contributed" | "errored" | "timed-out";
  /** Only when it contributed. */
  plan?: string;
  /** Only when it errored. */
  error?: string;
}

export type ArbiterInput =
  | { kind: "merge"; request: string; results: ConsultantResult[] }
  | { kind: "revise"; request: string; plan: string; feedback: string };

export type ArbiterRequest = ArbiterInput & { timeoutSeconds: number; workspaceId?: string };

/** New text of a member; the arbiter reports as "oru". */
export interface CouncilProgress {
  id: CouncilAgentId;
  chunk: string;
}
