import type { AgentEngineKind } from "./engine-kind";

export const AGENT_ENGINE_LABELS: Record<AgentEngineKind, string> = { oru: "Oru", quon: "Quon" };

/** For a caller that must name an engine before it knows which one runs. */
export const DEFAULT_AGENT_ENGINE_LABEL = AGENT_ENGINE_LABELS.oru;

export function agentEngineLabel(engine: AgentEngineKind | null | undefined): string | null {
  return engine ? AGENT_ENGINE_LABELS[engine] : null;
}
