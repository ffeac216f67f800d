export const COUNCIL_AGENT_IDS = ["oru", "claude", "codex"] as const;
export type CouncilAgentId = (typeof COUNCIL_AGENT_IDS)[number];

/** "arbiter": one round, then the merge. "debate": the members first revise their plans in a second round. */
export const CONSENSUS_MODES = ["arbiter", "debate"] as const;
export type ConsensusMode = (typeof CONSENSUS_MODES)[number];

const AGENT_LABELS: Record<CouncilAgentId, string> = { oru: "Oru", claude: "Claude", codex: "Codex" };
export const MIN_TIMEOUT_SECONDS = 10;
export const MAX_TIMEOUT_SECONDS = 600;

export interface CouncilConfig {
  enabled: boolean;
  members: Record<CouncilAgentId, boolean>;
  consensusMode: ConsensusMode;
  /** For each single run of a consultant or the arbiter. */
  timeoutSeconds: number;
}

export const DEFAULT_COUNCIL_CONFIG: CouncilConfig = {
  enabled: false,
  members: { oru: true, claude: true, codex: true },
  consensusMode: "debate",
  timeoutSeconds: 240,
};

export const councilAgentLabel = (id: CouncilAgentId) => AGENT_LABELS[id];

export function clampTimeoutSeconds(raw: unknown): number {
  if (typeof raw !== "number" || !Number.isFinite(raw)) return DEFAULT_COUNCIL_CONFIG.timeoutSeconds;
  return Math.min(MAX_TIMEOUT_SECONDS, Math.max(MIN_TIMEOUT_SECONDS, Math.round(raw)));
}
