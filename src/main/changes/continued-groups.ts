import { isDeepStrictEqual } from "node:util";
import type { ChangeProposal } from "@shared/changes/change-proposals";
import { isDrafted } from "@shared/changes/remaining-groups";

/** An approved proposal without the groups that others have taken over. Each of those made it another revision. */
export function withoutContinued(proposal: ChangeProposal, all: ChangeProposal[]): ChangeProposal {
  return all.reduce((left, other) => withoutGroups(left, continuedIn(other, left)), proposal);
}

/** The ids of the proposal's groups that another one has taken over. */
function continuedIn(other: ChangeProposal, { id, title, approval, groups }: ChangeProposal): string[] {
  if (other.continues) return other.continues.id === id ? other.continues.groups : [];
  // Once this was not noted. Then the same changes, drafted after the approval, tell.
  const isLater = approval && other.id !== id && other.createdAt > approval.at;
  if (!isLater || other.title !== title) return [];
  const isTaken = (group: ChangeProposal["groups"][number]) =>
    other.groups.some((each) => each.id === group.id && isDeepStrictEqual(each.changes, group.changes));
  return groups.filter((group) => isDrafted(group) && isTaken(group)).map((group) => group.id);
}

function withoutGroups(proposal: ChangeProposal, taken: string[]): ChangeProposal {
  const isLeft = (id: string) => !taken.includes(id);
  const groups = proposal.groups.filter(({ id }) => isLeft(id));
  const { approval, revision, status } = proposal;
  if (!approval || groups.length === proposal.groups.length) return proposal;
  return {
    ...proposal,
    revision: revision + 1,
    status: groups.every((group) => group.status === "applied") ? "applied" : status,
    groups,
    approval: { ...approval, groups: approval.groups.filter(isLeft) },
  };
}
