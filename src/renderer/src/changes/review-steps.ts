/*
 * Defines the steps for a proposal as a table: isOffered decides from the proposal alone whether a
 * step applies, and take sends the request through oruDesktop. Several steps can apply at once, as
 * discard, request and approve do for a drafted proposal. Requests name the proposal by its id
 * and, except for undo, also by the revision at hand.
 */
import type { ButtonProps } from "@renderer/kit/button";
import type { ChangeProposal } from "@shared/changes/change-proposals";
import { isDrafted, isUntried, onLiveData, remainingGroups } from "@shared/changes/remaining-groups";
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

const isUnsent = ({ status }: ChangeProposal) => status === "unsent";

/**
 * A single receipt in any group rules this out, since something of the proposal is then already
 * written.
 */
const isRefreshable = ({ status, groups }: ChangeProposal) =>
  ["conflicted", "changes-requested"].includes(status) && !groups.some(({ receipt }) => receipt);

/**
 * Sends the same id with the revision at hand, so the request refers to the existing proposal.
 */
const prepareAnew = ({ workspaceId, id, revision, title, groups }: ChangeProposal) =>
  oruDesktop.changes.prepare(workspaceId, {
    title,
    proposalId: id,
    expectedRevision: revision,
    groups: onLiveData(groups),
  });

/** In the order of their buttons, the main one last. */
export const REVIEW_STEPS: ReviewStep[] = [
  {
    label: "changes.discard",
    variant: "bare",
    isOffered: (proposal) => isDrafted(proposal) || isUnsent(proposal) || isUntried(proposal),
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
    // A proposal that can be refreshed as a whole gets this step only for groups still drafted. If
    // it is conflicted and one group has a receipt, it isn't refreshable, so one remaining group
    // of whatever status is enough.
    isOffered: (proposal) =>
      remainingGroups(proposal).some((group) => isDrafted(group) || !isRefreshable(proposal)),
    take: ({ workspaceId, id, revision }) => oruDesktop.changes.remaining(workspaceId, { id, revision }),
  },
  {
    label: "changes.refresh",
    variant: "primary",
    isOffered: isRefreshable,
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
    // Without an approval the lookup gives undefined, so the step isn't offered.
    isOffered: ({ status, approval, groups }) =>
      ["unresolved", "partially-applied"].includes(status) &&
      groups.some((group) => approval?.groups.includes(group.id) && group.status !== "applied"),
    // Repeats the approved groups, not the current selection, and includes those already applied.
    // The empty list only satisfies the type, as isOffered requires an approval.
    take: ({ workspaceId, id, revision, digest, approval }) =>
      oruDesktop.changes.retry(workspaceId, { id, revision, digest, groups: approval?.groups ?? [] }),
  },
];

/**
 * Declared below the table that uses it, which works because the arrows there call it only once a
 * step is taken.
 */
const refuse = ({ workspaceId, id, revision }: ChangeProposal, requestChanges: boolean) =>
  oruDesktop.changes.discard(workspaceId, { id, revision, requestChanges });
