import { readLocal, writeLocal } from "@renderer/util/local-storage";
import { isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";

export const PROJECT_TAB_ORDER_STORAGE_KEY = "oru-desktop.project-tab-order";

export type TabPlacement = "before" | "after";

/** Anything but a list of ids reads as no order. */
export function readProjectTabOrder(): string[] {
  const stored = parseJson(readLocal(PROJECT_TAB_ORDER_STORAGE_KEY) ?? "[]");
  return Array.isArray(stored) && stored.every(isString) ? [...new Set(stored)] : [];
}

export function rememberProjectTabOrder(order: readonly string[]): void {
  writeLocal(PROJECT_TAB_ORDER_STORAGE_KEY, JSON.stringify(order));
}

/** The workspaces in tab order; those the user never placed come last, oldest first. */
export function projectTabs(
  workspaces: readonly WorkspaceRecord[],
  order: readonly string[],
): WorkspaceRecord[] {
  const placeOf = ({ id }: WorkspaceRecord) => (order.includes(id) ? order.indexOf(id) : order.length);
  return workspaces.toSorted((a, b) => placeOf(a) - placeOf(b) || a.createdAt - b.createdAt);
}

export function moveProjectTab(
  order: string[],
  sourceId: string,
  targetId: string,
  placement: TabPlacement,
): string[] {
  if (sourceId === targetId || !order.includes(sourceId) || !order.includes(targetId)) return order;
  const others = order.filter((id) => id !== sourceId);
  return others.toSpliced(others.indexOf(targetId) + (placement === "after" ? 1 : 0), 0, sourceId);
}
