import { type OperationRow, validTripOperations } from "@shared/records/trip-creation";
import type { BookingTask, TripOrder } from "@shared/records/trip-operation-state";
import type { Row } from "../records/records";
import { insistFound } from "../refusal";
import type { Workspace } from "../service";
import type { TripPlan } from "./plan";

export interface TripAction {
  workspace: Workspace;
  trip: Row;
  /** Changed in place; stored when the action has succeeded. */
  plan: TripPlan;
  /** The dialogs send every value as a text, and nothing as an empty one. */
  values: Record<string, unknown>;
}

/** One row of a list that the user fills in, as creation sends them too. */
export const isOperationRow = (row: unknown): row is OperationRow => validTripOperations({ rows: [row] });

export const textOf = ({ values }: TripAction, key: string): string => {
  const value = values[key];
  return typeof value === "string" ? value : "";
};

export const textOrNull = (action: TripAction, key: string): string | null => textOf(action, key) || null;

export const orderOf = (action: TripAction): TripOrder =>
  insistFound(action.plan.orders.find(({ id }) => id === textOf(action, "orderId")));

export function taskOf(action: TripAction): { order: TripOrder; task: BookingTask } {
  const order = orderOf(action);
  return { order, task: insistFound(order.tasks.find(({ id }) => id === textOf(action, "taskId"))) };
}
