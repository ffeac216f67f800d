import { useAppStore } from "@renderer/store/app-store";
import { agentEngineLabel, DEFAULT_AGENT_ENGINE_LABEL } from "@shared/engine/agent-engine-label";

/** The running engine's name, for texts that speak of the engine rather than the assistant. */
export function useEngineLabel(): string {
  return useAppStore((state) => agentEngineLabel(state.oruEngine) ?? DEFAULT_AGENT_ENGINE_LABEL);
}
