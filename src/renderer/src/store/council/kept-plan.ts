import { keepTextOf, keptTextOf } from "@renderer/util/kept-texts";
import { readLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import type { CouncilRun } from "./council-run";

/** By workspace id, as the changes are. */
const PLANS_STORAGE_KEY = "oru-desktop.council-plans";

const REQUEST_STORAGE_KEY = "oru-desktop.council-request";

const CHANGES_STORAGE_KEY = "oru-desktop.council-plan-changes";

/** Of earlier versions, which kept one plan for all workspaces. */
const FORMER_PLAN_KEY = "oru-desktop.council-plan";
const FORMER_CHANGES_KEY = "oru-desktop.council-changes";

type UnansweredRequest = Pick<CouncilRun, "workspaceId" | "request">;

const isRequest = (value: unknown): value is UnansweredRequest =>
  isObject(value) && isString(value.workspaceId) && isString(value.request);

type WaitingPlan = Extract<CouncilRun, { phase: "awaiting-approval" }>;

function isWaitingPlan(value: unknown): value is WaitingPlan {
  if (!isObject(value) || value.phase !== "awaiting-approval" || !Array.isArray(value.results)) return false;
  return [value.workspaceId, value.request, value.consensus].every(isString);
}

/** Gives the plan that an earlier version has kept to its workspace. */
export function adoptFormerPlan(): void {
  const plan = parseJson(readLocal(FORMER_PLAN_KEY) ?? "");
  if (!isWaitingPlan(plan)) return;
  keepTextOf(PLANS_STORAGE_KEY, plan.workspaceId, JSON.stringify(plan));
  keepPlanChanges(plan.workspaceId, readLocal(FORMER_CHANGES_KEY) ?? "");
  for (const key of [FORMER_PLAN_KEY, FORMER_CHANGES_KEY]) keepText(key, null);
}

/** The plan that waits for approval in this workspace. */
export function keptPlan(workspaceId: string): CouncilRun | null {
  const kept = parseJson(keptTextOf(PLANS_STORAGE_KEY, workspaceId) ?? "");
  return isWaitingPlan(kept) ? kept : null;
}

/** A plan took minutes to make, so it outlives the page, and other workspaces' runs, until the user decides about it. */
export function keepPlan(run: CouncilRun): void {
  const { phase, workspaceId, request } = run;
  if (phase === "awaiting-approval") keepTextOf(PLANS_STORAGE_KEY, workspaceId, JSON.stringify(run));
  // While it is revised, the last one stays.
  else if (phase === "detecting") forgetPlan(workspaceId);

  if (phase === "detecting") keepText(REQUEST_STORAGE_KEY, JSON.stringify({ workspaceId, request }));
  else if (phase !== "consulting" && phase !== "merging") keepText(REQUEST_STORAGE_KEY, null);

  // After a failed revision the user will want to ask for the same changes again.
  if (phase === "awaiting-approval" && run.reason === undefined) keepPlanChanges(workspaceId, "");
}

export function forgetPlan(workspaceId: string): void {
  keepTextOf(PLANS_STORAGE_KEY, workspaceId, null);
  keepPlanChanges(workspaceId, "");
}

/** What the user would have changed in the plan that waits. */
export const keptPlanChanges = (workspaceId: string) => keptTextOf(CHANGES_STORAGE_KEY, workspaceId) ?? "";

export const keepPlanChanges = (workspaceId: string, text: string) =>
  keepTextOf(CHANGES_STORAGE_KEY, workspaceId, text || null);

/** The request that is still consulted about, or was when the page before this one ended. Gives it once. */
export function takeUnansweredRequest(): UnansweredRequest | null {
  const kept = parseJson(readLocal(REQUEST_STORAGE_KEY) ?? "");
  if (!isRequest(kept)) return null;
  keepText(REQUEST_STORAGE_KEY, null);
  return kept;
}
