import type { ChangeGroup, ChangeProposal } from "@shared/changes/change-proposals";

/** What the user approved, or may approve: at first all of it. */
export const initialSelection = ({ approval, groups }: ChangeProposal): string[] =>
  approval?.groups ?? groups.map(({ id }) => id);

/** Adds a group with all that it requires, or takes it out with all that requires it. */
export function toggleGroup(groups: ChangeGroup[], selected: string[], id: string): string[] {
  const chosen = new Set(selected);
  // A group requires only earlier ones, so one pass reaches everything.
  if (chosen.delete(id)) {
    for (const group of groups) {
      if (!group.dependsOn.every((earlier) => chosen.has(earlier))) chosen.delete(group.id);
    }
  } else {
    chosen.add(id);
    for (const group of groups.toReversed()) {
      if (chosen.has(group.id)) for (const earlier of group.dependsOn) chosen.add(earlier);
    }
  }
  return groups.flatMap((group) => (chosen.has(group.id) ? group.id : []));
}
