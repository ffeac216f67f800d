import type { AgentEngineKind } from "@shared/engine/engine-kind";
import type { OruProcessStatus, OruStartupPhase, OruStatus } from "@shared/engine/oru-status";

/** The engine process of the active workspace's active runtime. */
export interface EngineFields {
  oruStatus: OruProcessStatus;
  oruStartupPhase: OruStartupPhase | null;
  oruPid: number | null;
  oruError: string | null;
  oruEngine: AgentEngineKind;
}

export const STOPPED_ENGINE = {
  oruStatus: "stopped",
  oruStartupPhase: null,
  oruPid: null,
  oruError: null,
} as const;

/** `unnamedEngine` is the kind to assume when the status names none. */
export function engineFields(status: OruStatus, unnamedEngine: AgentEngineKind = "oru"): EngineFields {
  return {
    oruStatus: status.status,
    oruStartupPhase: status.startupPhase ?? null,
    oruPid: status.pid,
    oruError: status.error,
    oruEngine: status.engine ?? unnamedEngine,
  };
}
