import type { ChangeDiff, ChangeProposal } from "@shared/changes/change-proposals";

export const diffsOf = ({ groups }: ChangeProposal): ChangeDiff[] => groups.flatMap(({ diffs }) => diffs);

/** The only change of a proposal that just updates one thing. It needs no list to find one's way. */
export function singleDiff(proposal: ChangeProposal): ChangeDiff | undefined {
  const [diff, ...others] = diffsOf(proposal);
  const onlyUpdates = proposal.groups.every(({ changes }) =>
    changes.every(({ action }) => action === "update"),
  );
  return others.length === 0 && onlyUpdates ? diff : undefined;
}
