export const AGENT_ENGINE_KINDS = ["oru", "quon"] as const;

export type AgentEngineKind = (typeof AGENT_ENGINE_KINDS)[number];

/** The engine a user asks for; "auto" takes whichever is installed. */
export type EnginePreference = AgentEngineKind | "auto";

export function isAgentEngineKind(value: unknown): value is AgentEngineKind {
  return AGENT_ENGINE_KINDS.some((kind) => kind === value);
}
