import { DEFAULT_COUNCIL_CONFIG } from "@shared/council/council-config";
import { buildImplementationPrompt } from "@shared/council/council-prompts";
import type { AppSettings } from "@shared/settings/app-settings";
import { createStaleGuard } from "@shared/util/stale-guard";
import { readyEngine } from "../engine/ready-engine";
import type { Store } from "../store";
import { type CouncilRun, isCouncilBusy } from "./council-run";
import { holdCouncil, revisePlan } from "./council-steps";

/** Several agents plan one request; only the plan that the user approves reaches the session. */
export interface CouncilSlice {
  councilRun: CouncilRun | null;

  /** Answers at once whether a run began: none does for a blank request, without a running engine or beside another. */
  runCouncil(request: string): boolean;
  reviseCouncilPlan(feedback: string): Promise<void>;
  /** In the workspace that the plan is for. It stays on view until the engine there runs and has no turn under way. */
  approveCouncilPlan(): Promise<void>;
  cancelCouncil(): void;
}

/** The stored record is taken as it is, and one written by hand may say no more than "enabled". */
const configOf = ({ council }: AppSettings) => ({ ...DEFAULT_COUNCIL_CONFIG, ...council });

export const createCouncilSlice = (store: Store): CouncilSlice => {
  const { get, set } = store;
  const works = createStaleGuard();
  return {
    councilRun: null,

    runCouncil(request) {
      const { oruStatus, settings, councilRun, activeWorkspace } = get();
      if (oruStatus !== "running" || !request.trim() || isCouncilBusy(councilRun)) return false;
      if (!settings || !activeWorkspace) return false;
      const subject = { workspaceId: activeWorkspace.id, request, results: [] };
      void holdCouncil({ store, config: configOf(settings), isWanted: works.begin() }, subject);
      return true;
    },

    async reviseCouncilPlan(feedback) {
      const { councilRun: run, settings } = get();
      if (run?.phase !== "awaiting-approval" || !run.consensus || !feedback.trim() || !settings) return;
      await revisePlan(
        { store, config: configOf(settings), isWanted: works.begin() },
        run,
        run.consensus,
        feedback,
      );
    },

    async approveCouncilPlan() {
      const run = get().councilRun;
      if (run?.phase !== "awaiting-approval" || !run.consensus.trim()) return;
      if (!(await get().activateWorkspace(run.workspaceId)) || !(await readyEngine(store))) return;
      if (get().councilRun !== run || get().isStreaming) return;
      set({ councilRun: null });
      await get().sendPrompt(buildImplementationPrompt(run.consensus), { generated: true });
    },

    cancelCouncil() {
      works.begin();
      set({ councilRun: null });
    },
  };
};
