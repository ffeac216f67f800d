/*
 * Carries a council run from the request through detection, consultation and merging to a plan
 * that awaits approval or a refusal, and revises such a plan later. Every phase goes through one
 * function, which puts it in the store and in the kept plans, but only while the work is still
 * wanted. Streamed progress takes the same path, so a cancelled run can't come back on screen.
 * Failures end as a phase with a reason, not as a rejected promise from the bridge calls.
 */
import type { CouncilConfig } from "@shared/council/council-config";
import { hasQuorum, resolveActiveMembers } from "@shared/council/council-rules";
import type { ArbiterRequest } from "@shared/council/types";
import { t } from "@shared/i18n/translate";
import { errorMessage } from "@shared/util/errors";
import { returnDraft } from "../chat/composer-slice";
import type { Store } from "../store";
import { trustQuestion } from "../workspaces/trust-question";
import { type CouncilRun, type CouncilSubject, subjectOf, withProgress } from "./council-run";
import { keepPlan } from "./kept-plan";

/** One run or revision. Once the user has cancelled it, it shows nothing more and starts nothing new. */
interface CouncilWork {
  store: Store;
  config: CouncilConfig;
  isWanted(): boolean;
}

/** From the request to the phase in which the run waits for the user. */
export async function holdCouncil(work: CouncilWork, unanswered: CouncilSubject): Promise<void> {
  // A rejection from any step turns into a refusal here. Null means that the run was cancelled
  // between steps, and then nothing is shown or given back.
  const outcome = await consultAndMerge(work, unanswered).catch((error) =>
    refusal(unanswered, councilErrorMessage(error)),
  );
  // The user will want to ask again, once what stood in the way is gone.
  if (outcome?.phase === "refused" && work.isWanted())
    returnDraft(work.store, unanswered.workspaceId, { text: unanswered.request, attachments: [] });
  if (outcome) show(work, outcome);
}

/**
 * The old plan is passed separately because the merging phase empties the consensus on view. If
 * the arbiter fails, that plan is shown again together with the reason, so a failed revision
 * doesn't lose it.
 */
export async function revisePlan(work: CouncilWork, run: CouncilSubject, plan: string, feedback: string) {
  const subject = subjectOf(run);
  const { workspaceId, request } = subject;
  const { timeoutSeconds } = work.config;
  const step = await runArbiterStep(
    work,
    { kind: "revise", workspaceId, request, plan, feedback, timeoutSeconds },
    subject,
  );
  show(work, {
    phase: "awaiting-approval",
    ...subject,
    consensus: step.plan ?? plan,
    reason: step.error,
  });
}

async function consultAndMerge(work: CouncilWork, unanswered: CouncilSubject): Promise<CouncilRun | null> {
  const { council, permissionRules } = work.store.bridge;
  const { consensusMode, timeoutSeconds } = work.config;
  const { workspaceId, request } = unanswered;

  // Entering this phase also drops the workspace's kept plan and stores the request, so that a
  // reload can recover it.
  show(work, { phase: "detecting", ...unanswered });
  // Asked in the same moment, while the workspace is surely still the active one.
  const [{ agents }, rules] = await Promise.all([council.detect(), permissionRules.workspaceStatus()]);
  const members = resolveActiveMembers(work.config, agents);
  if (!members.canRun) return refusal(unanswered, members.reason);
  if (!work.isWanted()) return null;
  // With "oru" as the sole active member, an untrusted workspace raises no question.
  const needsTrust = !rules.trusted && members.active.some((id) => id !== "oru");
  if (needsTrust && !(await askForTrust(work.store, workspaceId)))
    return refusal(unanswered, t("store.messages.councilUntrusted"));
  if (!work.isWanted()) return null;

  show(work, {
    phase: "consulting",
    ...unanswered,
    members: members.active,
    partials: {},
    startedAt: Date.now(),
  });
  const { results } = await showingProgress(work, () =>
    council.runConsultants({ workspaceId, request, members: members.active, timeoutSeconds, consensusMode }),
  );
  const subject = { ...unanswered, results };
  if (!hasQuorum(results)) return refusal(subject, t("store.messages.councilNoQuorum"));
  if (!work.isWanted()) return null;

  const step = await runArbiterStep(
    work,
    { kind: "merge", workspaceId, request, results, timeoutSeconds },
    subject,
  );
  // A failed merge is refused, as there is no earlier plan to fall back on.
  return step.error === undefined
    ? { phase: "awaiting-approval", ...subject, consensus: step.plan }
    : refusal(subject, step.error);
}

/** The other tools follow a project's own settings, which can name any program. */
async function askForTrust({ bridge, get }: Store, workspaceId: string): Promise<boolean> {
  const shown = get().activeWorkspace;
  if (shown?.id !== workspaceId) return false;
  const question = trustQuestion(shown.path, t("store.confirm.councilTrustMessage"));
  // It answers the user's click.
  if (
    !(await get().requestConfirm({ ...question, unasked: false })) ||
    get().activeWorkspace?.id !== workspaceId
  )
    return false;
  // The call names no workspace, hence the second check above that the user is still in the one
  // asked about. No status counts as no trust.
  const status = await get().inShownWorkspace(() => bridge.permissionRules.setWorkspaceTrust(true));
  return status?.trusted ?? false;
}

type ArbiterOutcome = { plan: string; error?: undefined } | { plan?: undefined; error: string };

function runArbiterStep(
  work: CouncilWork,
  payload: ArbiterRequest,
  subject: CouncilSubject,
): Promise<ArbiterOutcome> {
  show(work, { phase: "merging", ...subject, consensus: "" });
  return showingProgress(work, () => work.store.bridge.council.arbiter(payload)).catch((error) => ({
    error: t("store.messages.arbiterFailed", { detail: errorMessage(error) }),
  }));
}

/**
 * Takes a function, not a promise, so that the listener is in place before the call starts and no
 * early chunk is missed. It is removed when the call settles, also on failure.
 */
function showingProgress<Result>(work: CouncilWork, call: () => Promise<Result>): Promise<Result> {
  const { bridge, get } = work.store;
  const unsubscribe = bridge.council.onProgress((progress) => {
    // Read anew for each chunk, since each adds to the run that the last one stored: "Use " and
    // then "a queue" make "Use a queue".
    const run = get().councilRun;
    if (run) show(work, withProgress(run, progress));
  });
  return call().finally(unsubscribe);
}

function councilErrorMessage(error: unknown): string {
  return t("store.messages.councilFailed", { detail: errorMessage(error) });
}

function refusal(subject: CouncilSubject, reason: string): CouncilRun {
  return { phase: "refused", ...subject, reason };
}

function show({ store, isWanted }: CouncilWork, councilRun: CouncilRun): void {
  if (!isWanted()) return;
  store.set({ councilRun });
  keepPlan(councilRun);
}
