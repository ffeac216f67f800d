import { readLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import type { CouncilRun } from "./council-run";

const PLAN_STORAGE_KEY = "oru-desktop.council-plan";

const REQUEST_STORAGE_KEY = "oru-desktop.council-request";

const CHANGES_STORAGE_KEY = "oru-desktop.council-changes";

type UnansweredRequest = Pick<CouncilRun, "workspaceId" | "request">;

const isRequest = (value: unknown): value is UnansweredRequest =>
  isObject(value) && isString(value.workspaceId) && isString(value.request);

type WaitingPlan = Extract<CouncilRun, { phase: "awaiting-approval" }>;

function isWaitingPlan(value: unknown): value is WaitingPlan {
  if (!isObject(value) || value.phase !== "awaiting-approval" || !Array.isArray(value.results)) return false;
  return [value.workspaceId, value.request, value.consensus].every(isString);
}

/** The plan that waited for approval when the page before this one ended. */
export function keptPlan(): CouncilRun | null {
  const kept = parseJson(readLocal(PLAN_STORAGE_KEY) ?? "");
  return isWaitingPlan(kept) ? kept : null;
}

/** A plan took minutes to make, so it outlives the page until the user decides about it. */
export function keepPlan(run: CouncilRun | null): void {
  if (run?.phase === "awaiting-approval") keepText(PLAN_STORAGE_KEY, JSON.stringify(run));
  // While it is revised, the last one stays.
  else if (!run || run.phase === "detecting") keepText(PLAN_STORAGE_KEY, null);

  if (run?.phase === "detecting") {
    const { workspaceId, request } = run;
    keepText(REQUEST_STORAGE_KEY, JSON.stringify({ workspaceId, request }));
  } else if (run?.phase !== "consulting" && run?.phase !== "merging") keepText(REQUEST_STORAGE_KEY, null);

  // After a failed revision the user will want to ask for the same changes again.
  const isRevised = run?.phase === "awaiting-approval" && run.reason === undefined;
  if (!run || run.phase === "detecting" || isRevised) keepPlanChanges("");
}

/** What the user would have changed in the plan that waits. */
export const keptPlanChanges = () => readLocal(CHANGES_STORAGE_KEY) ?? "";

export const keepPlanChanges = (text: string) => keepText(CHANGES_STORAGE_KEY, text || null);

/** The request that is still consulted about, or was when the page before this one ended. Gives it once. */
export function takeUnansweredRequest(): UnansweredRequest | null {
  const kept = parseJson(readLocal(REQUEST_STORAGE_KEY) ?? "");
  if (!isRequest(kept)) return null;
  keepText(REQUEST_STORAGE_KEY, null);
  return kept;
}
