import type { ChangeGroup, ChangeGroupInput, ChangeProposal } from "./change-proposals";

export const isDrafted = ({ status }: Pick<ChangeGroup | ChangeProposal, "status">) => status === "drafted";

/** Refused for good, so that trying the same again leads nowhere. */
export const isRefused = ({ status, refused }: ChangeGroup) => status === "conflicted" || refused === true;

/**
 * Approved, but stopped before anything was sent. While the service is away nobody knows that: a change of pages may still
 * be on its way, or be sent again from the list of interrupted saves.
 */
export const isUntried = ({ status, groups }: ChangeProposal) =>
  status === "unresolved" &&
  groups.every(({ receipt, attempted, error }) => !receipt && !attempted && error !== "offline");

const isTied = (one: ChangeGroup, other: ChangeGroup) =>
  one.dependsOn.includes(other.id) || other.dependsOn.includes(one.id);

/**
 * What can leave an approved proposal for a new one: groups of which nothing is written, nor may have been. One that is
 * tied to a group whose outcome is open waits for it.
 */
export function remainingGroups({ approval, groups }: ChangeProposal, withRefused = true): ChangeGroup[] {
  if (!approval) return [];
  const open = groups.filter(({ status }) => status !== "applied");
  const staying = new Set(open.filter((group) => !isDrafted(group) && !(withRefused && isRefused(group))));
  // A set also visits what joins it on the way.
  for (const group of staying) {
    for (const other of open) if (isTied(group, other)) staying.add(other);
  }
  return open.filter((group) => !staying.has(group));
}

/** The same changes, whatever the records and pages have become since they were drafted. */
export const onLiveData = (groups: ChangeGroup[]): ChangeGroupInput[] =>
  groups.map(({ id, title, dependsOn, changes }) => ({
    id,
    title,
    dependsOn: dependsOn.filter((earlier) => groups.some((group) => group.id === earlier)),
    changes: changes.map(({ expectedRevision: _, ...change }) => change),
  }));
