import type { CouncilAgentId } from "@shared/council/council-config";
import type { ConsultantResult, CouncilProgress } from "@shared/council/types";

export interface CouncilSubject {
  /** The plan is for this one, also when the user has gone to another. */
  workspaceId: string;
  /** The conversation that it was asked for in; the tab may be on another file by now, or closed. */
  asker?: { runtimeId: string | null; sessionPath: string | null | undefined };
  request: string;
  /** Empty until the consultants have answered. */
  results: ConsultantResult[];
}

export type CouncilRun = CouncilSubject &
  (
    | { phase: "detecting" }
    | {
        phase: "consulting";
        members: CouncilAgentId[];
        /** What each member has streamed so far. */
        partials: Partial<Record<CouncilAgentId, string>>;
        startedAt: number;
      }
    | { phase: "merging"; consensus: string }
    | { phase: "awaiting-approval"; consensus: string /** Why the last revision failed. */; reason?: string }
    | { phase: "refused"; reason: string }
  );

/** Until the user cancels it, no other may begin while this holds. */
export function isCouncilBusy(run: CouncilRun | null): boolean {
  return run !== null && run.phase !== "refused" && run.phase !== "awaiting-approval";
}

export function subjectOf({ workspaceId, asker, request, results }: CouncilSubject): CouncilSubject {
  return { workspaceId, asker, request, results };
}

export function withProgress(run: CouncilRun, { id, chunk }: CouncilProgress): CouncilRun {
  if (run.phase === "consulting")
    return { ...run, partials: { ...run.partials, [id]: (run.partials[id] ?? "") + chunk } };
  return run.phase === "merging" ? { ...run, consensus: run.consensus + chunk } : run;
}
