import {
  addDays,
  changeDiff,
  type GroceryDraft,
  type GroceryState,
  type GroceryWeek,
  type ItemChange,
  needsReview,
  same,
} from "@morlex/planning";
import { type GrocerySnapshot, weekOf } from "./grocery-commands";
import { editedWeek, isDirty, type ShownPlan } from "./grocery-plan";

/** What the screens show of the plan, once there is one. */
export interface GroceryView {
  snapshot: GrocerySnapshot;
  state: GroceryState;
  /** The selected week with its unsaved edits, if it has been outlined. */
  week: GroceryWeek | undefined;
  /** The same week as somebody else has saved it since the edits began. */
  overtakenBy: GroceryDraft | undefined;
  status: WeekStatus;
  isDirty: boolean;
  canEdit: boolean;
  isBusy: boolean;
}

export const isGroceryPlanBusy = ({ reading, working }: ShownPlan) => reading || working;

export function groceryView(plan: ShownPlan): GroceryView | null {
  const { snapshot } = plan;
  if (!snapshot) return null;
  const week = editedWeek(plan);
  const stored = weekOf(snapshot.state, plan.selected)?.draft;
  return {
    snapshot,
    state: snapshot.state,
    week,
    overtakenBy: isDirty(plan) && plan.isOvertaken ? stored : undefined,
    status: week ? weekStatus(snapshot.state, week) : "draft",
    isDirty: isDirty(plan),
    canEdit: snapshot.canWrite && !isGroceryPlanBusy(plan),
    isBusy: isGroceryPlanBusy(plan),
  };
}

type WeekStatus = "draft" | "changed" | "accepted";

export function weekStatus(state: GroceryState, week: GroceryWeek): WeekStatus {
  if (week.versions.length === 0) return "draft";
  return needsReview(state, week) ? "changed" : "accepted";
}

/** A clean plan takes no more than the right to accept it; unsaved edits have to be saved first. */
export function canAccept({ snapshot, week, status, isDirty, isBusy }: GroceryView): boolean {
  const { canApprove, canWrite } = snapshot;
  if (!week || isBusy || !canApprove || (isDirty && !canWrite)) return false;
  return status !== "accepted";
}

/** What has changed since the plan was last accepted. The household counts once, whatever changed of it. */
export function changesSinceAccepted({ versions, draft }: GroceryWeek): {
  items: ItemChange[];
  contextChanges: number;
} {
  const accepted = versions.at(-1)?.draft;
  if (!accepted) return { items: [], contextChanges: 0 };
  return {
    items: changeDiff(accepted.items, draft.items),
    contextChanges: same(accepted.context, draft.context) ? 0 : 1,
  };
}

export const weekRange = (start: string) => `${start} — ${addDays(start, 6)}`;
