import { keepTextOf, keptTextOf } from "@renderer/util/kept-texts";
import type { ChangeGroup, ChangeProposal } from "@shared/changes/change-proposals";
import { parseJson } from "@shared/util/json";
import { listOf } from "@shared/util/loose";

const KEY = "oru-desktop.left-out-changes";
const idOf = ({ id, revision }: ChangeProposal) => `${id} ${revision}`;

/** What the user approved, or may approve: at first all of it, and later what they had not left out. */
export function initialSelection(proposal: ChangeProposal): string[] {
  const leftOut = listOf(parseJson(keptTextOf(KEY, idOf(proposal)) ?? ""));
  return proposal.approval?.groups ?? proposal.groups.flatMap(({ id }) => (leftOut.includes(id) ? [] : id));
}

/** The user may look something up before they approve the rest. */
export function keepSelection(proposal: ChangeProposal, selected: string[]): void {
  const leftOut = proposal.groups.flatMap(({ id }) => (selected.includes(id) ? [] : id));
  keepTextOf(KEY, idOf(proposal), leftOut.length > 0 ? JSON.stringify(leftOut) : null);
}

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
