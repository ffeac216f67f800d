import { DEFAULT_COUNCIL_CONFIG } from "@shared/council/council-config";
import { buildImplementationPrompt } from "@shared/council/council-prompts";
import { pathsEqual } from "@shared/files/path-compare";
import type { AppSettings } from "@shared/settings/default-settings";
import { createStaleGuard } from "@shared/util/stale-guard";
import type { AppState } from "../app-state";
import { returnDraft } from "../chat/composer-slice";
import { readyEngine } from "../engine/ready-engine";
import { watchChat } from "../overtaken";
import { quietly } from "../quietly";
import type { Store } from "../store";
import { type CouncilRun, type CouncilSubject, isCouncilBusy } from "./council-run";
import { holdCouncil, revisePlan } from "./council-steps";
import { adoptFormerPlan, forgetPlan, keptPlan, keptPlanChanges, takeUnansweredRequest } from "./kept-plan";

/** Several agents plan one request; only the plan that the user approves reaches the session. */
export interface CouncilSlice {
  councilRun: CouncilRun | null;

  /** Answers at once whether a run began: none does for a blank request, without a running engine or beside another. */
  runCouncil(request: string): boolean;
  reviseCouncilPlan(feedback: string): Promise<void>;
  /** In the conversation that asked for it. The plan stays on view until the engine there runs and has no turn under way. */
  approveCouncilPlan(): Promise<void>;
  /** Ends what the page before this one left running, and gives its request back to the composer. */
  recoverCouncilRequest(): void;
  /** In any phase: the tools that still work for it end, and the run leaves the screen. A request without a plan goes back. */
  cancelCouncil(): void;
}

/** The stored record is taken as it is, and one written by hand may say no more than "enabled". */
const configOf = ({ council }: AppSettings) => ({ ...DEFAULT_COUNCIL_CONFIG, ...council });

export const createCouncilSlice = (store: Store): CouncilSlice => {
  const { get, set } = store;
  adoptFormerPlan();
  const works = createStaleGuard();
  const endTools = () => void quietly(store.bridge.council.cancel());

  /** False when none was left without an answer. */
  function giveRequestBack(): boolean {
    const left = takeUnansweredRequest();
    if (left) returnDraft(store, left.workspaceId, { text: left.request, attachments: [] });
    return left !== null;
  }

  function leaveRun(): void {
    const { councilRun } = get();
    if (councilRun) forgetPlan(councilRun.workspaceId);
    set({ councilRun: null });
  }

  return {
    councilRun: null,

    runCouncil(request) {
      const { oruStatus, settings, councilRun, activeWorkspace, activeSessionRuntimeId: runtimeId } = get();
      if (oruStatus !== "running" || !request.trim() || isCouncilBusy(councilRun)) return false;
      if (!settings || !activeWorkspace) return false;
      const asker = { runtimeId, sessionPath: get().sessionState?.sessionFile };
      const subject = { workspaceId: activeWorkspace.id, asker, request, results: [] };
      // A page that was reloaded may have left one behind, whose progress would mix with this one's.
      endTools();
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
      if (!(await showAsker(store, run)) || !(await readyEngine(store))) return;
      if (get().councilRun !== run || get().isStreaming) return;
      const prompt = buildImplementationPrompt(run.consensus, keptPlanChanges(run.workspaceId));
      leaveRun();
      await get().sendPrompt(prompt, { generated: true });
    },

    recoverCouncilRequest() {
      if (giveRequestBack()) endTools();
    },

    cancelCouncil() {
      works.begin();
      endTools();
      giveRequestBack();
      leaveRun();
    },
  };
};

/** The plan of the workspace that is shown comes into view, unless the council has something to tell of another. */
export function showWaitingPlan({ set }: Store, state: AppState, previous: AppState): void {
  const { councilRun: run, activeWorkspace } = state;
  const isEntered = activeWorkspace?.id !== previous.activeWorkspace?.id;
  if (!activeWorkspace || (run === previous.councilRun && !isEntered)) return;
  if (isCouncilBusy(run) || (run?.phase === "refused" && !isEntered)) return;
  const plan = run?.workspaceId === activeWorkspace.id ? null : keptPlan(activeWorkspace.id);
  if (plan) set({ councilRun: plan });
}

/**
 * Shows the conversation that a plan was asked for in, or a new one where that can't be opened any more. False when
 * the user stays where they are, or turns to another meanwhile.
 */
async function showAsker(store: Store, { workspaceId, asker }: CouncilSubject): Promise<boolean> {
  const { get } = store;
  if (!asker) return get().activateWorkspace(workspaceId);
  const { activeWorkspace, activeSessionRuntimeId, activateWorkspace } = get();
  if (activeWorkspace?.id === workspaceId && activeSessionRuntimeId === asker.runtimeId) return true;
  if (!(await activateWorkspace(workspaceId, { awaitingSession: true }))) return false;

  const { sessionRuntimes, switchSession, createNewSession } = get();
  const path = sessionRuntimes[asker.runtimeId ?? ""]?.sessionPath ?? asker.sessionPath;
  if (path) {
    if (!(await staysOnView(store, switchSession(path)))) return false;
    const shown = get().sessionRuntimes[get().activeSessionRuntimeId ?? ""];
    if (shown?.sessionPath && pathsEqual(shown.sessionPath, path)) return true;
  }
  return staysOnView(store, createNewSession());
}

/** For a change of the chat that has just begun. */
async function staysOnView(store: Store, change: Promise<void>): Promise<boolean> {
  const isCurrent = watchChat(store);
  await change;
  return isCurrent();
}
