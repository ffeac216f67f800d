import type { CommsGroup } from "./groups";

export type Association = "confirmed" | "suggested";

interface Assignment {
  id: string;
  association: Association;
}

/** A message, a recording or a call; nothing is suggested for calls. */
export interface Grouped {
  groups: string[];
  suggested_groups?: string[];
}

/** The groups of an item: those it is linked to, then those suggested for it. */
export const assignmentsOf = ({ groups, suggested_groups = [] }: Grouped): Assignment[] => [
  ...groups.map((id) => ({ id, association: "confirmed" as const })),
  ...suggested_groups.map((id) => ({ id, association: "suggested" as const })),
];

const isPerson = (groups: Map<string, CommsGroup>, id: string): boolean => groups.get(id)?.kind === "person";

/** The topics among an item's groups; an id without a group counts as one. */
export const memberships = (groups: Map<string, CommsGroup>, row: Grouped): Assignment[] =>
  assignmentsOf(row).filter(({ id }) => !isPerson(groups, id));

export const peopleAmong = (groups: Map<string, CommsGroup>, row: Grouped): string[] =>
  assignmentsOf(row).flatMap(({ id }) => (isPerson(groups, id) ? id : []));

export type Timed = { at: string } | { recorded_at: string };

export const timeOf = (item: Timed): string => ("recorded_at" in item ? item.recorded_at : item.at) ?? "";
