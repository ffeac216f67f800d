import type { ButtonProps } from "@renderer/kit/button";
import type { ChangeGroup, ChangeGroupInput, ChangeProposal } from "@shared/changes/change-proposals";
import type { TextKey } from "@shared/i18n/translate";
import type { IpcResult } from "@shared/ipc/ipc-result";

/** What the user can do with a proposal. The answer is the proposal to show next. */
export interface ReviewStep {
  label: TextKey;
  variant?: ButtonProps["variant"];
  /** Has nothing to act on without a selected group. */
  needsSelection?: boolean;
  isOffered(proposal: ChangeProposal): boolean;
  take(proposal: ChangeProposal, selected: string[]): Promise<IpcResult<ChangeProposal>>;
}

const isDrafted = ({ status }: Pick<ChangeGroup | ChangeProposal, "status">) => status === "drafted";

const isUnsent = ({ status }: ChangeProposal) => status === "unsent";

const prepareAnew = ({ workspaceId, id, revision, title, groups }: ChangeProposal) =>
  oruDesktop.changes.prepare(workspaceId, {
    title,
    proposalId: id,
    expectedRevision: revision,
    groups: groups.map(onLiveData),
  });

/** In the order of their buttons, the main one last. */
export const REVIEW_STEPS: ReviewStep[] = [
  {
    label: "changes.discard",
    variant: "bare",
    isOffered: (proposal) => isDrafted(proposal) || isUnsent(proposal),
    take: (proposal) => refuse(proposal, false),
  },
  {
    label: "changes.request",
    isOffered: isDrafted,
    take: (proposal) => refuse(proposal, true),
  },
  {
    label: "changes.approve",
    variant: "primary",
    needsSelection: true,
    isOffered: isDrafted,
    take: ({ workspaceId, id, revision, digest }, groups) =>
      oruDesktop.changes.apply(workspaceId, { id, revision, digest, groups }),
  },
  {
    label: "changes.undo",
    isOffered: ({ groups }) => groups.some(({ status }) => status === "applied"),
    take: ({ workspaceId, id }) => oruDesktop.changes.revert(workspaceId, id),
  },
  {
    label: "changes.remaining",
    isOffered: ({ approval, groups }) => approval !== undefined && groups.some(isDrafted),
    take: ({ workspaceId, title, groups }) =>
      oruDesktop.changes.prepare(workspaceId, { title, groups: remainingGroups(groups) }),
  },
  {
    label: "changes.refresh",
    variant: "primary",
    isOffered: ({ status, groups }) =>
      ["conflicted", "changes-requested"].includes(status) && !groups.some(({ receipt }) => receipt),
    take: prepareAnew,
  },
  {
    label: "changes.workOut",
    variant: "primary",
    isOffered: isUnsent,
    take: prepareAnew,
  },
  {
    label: "changes.retry",
    variant: "primary",
    isOffered: ({ status, approval, groups }) =>
      ["unresolved", "partially-applied"].includes(status) &&
      groups.some((group) => approval?.groups.includes(group.id) && group.status !== "applied"),
    take: ({ workspaceId, id, revision, digest, approval }) =>
      oruDesktop.changes.retry(workspaceId, { id, revision, digest, groups: approval?.groups ?? [] }),
  },
];

const refuse = ({ workspaceId, id, revision }: ChangeProposal, requestChanges: boolean) =>
  oruDesktop.changes.discard(workspaceId, { id, revision, requestChanges });

function remainingGroups(groups: ChangeGroup[]): ChangeGroupInput[] {
  const remaining = groups.filter(isDrafted);
  return remaining.map(({ id, title, dependsOn, changes }) => ({
    id,
    title,
    dependsOn: dependsOn.filter((earlier) => remaining.some((group) => group.id === earlier)),
    changes,
  }));
}

/** The same changes, whatever the records and pages have become since they were drafted. */
const onLiveData = ({ id, title, dependsOn, changes }: ChangeGroup): ChangeGroupInput => ({
  id,
  title,
  dependsOn,
  changes: changes.map(({ expectedRevision: _, ...change }) => change),
});
