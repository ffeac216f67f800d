// Commit, push and pull request. Each checks before every step that the user is still in the same checkout.

import { untilNobodyTypes } from "@renderer/kit/use-unasked-cover";
import { useAppStore } from "@renderer/store/app-store";
import { quietly } from "@renderer/store/quietly";
import { assertCheckout, type Checkout, isActiveCheckout } from "@renderer/store/workspaces/git-operation";
import { formatIpcError } from "@renderer/util/ipc-error";
import type { CommitOptions, GitConveyorStatus, PullRequestOptions } from "@shared/git/types";
import { t } from "@shared/i18n/translate";
import { unseenChangesBlocker } from "./conveyor-rules";

const DEFAULT_GIT_REMOTE = "origin";
const SHORT_SHA_LENGTH = 8;

/** The line that tells how an operation ended. */
export interface Feedback {
  message: string;
  link?: string | null;
}

const shaOf = ({ head }: GitConveyorStatus) => head.slice(0, SHORT_SHA_LENGTH);

function confirmPush(
  { branch, pushRemote, upstreamBranch }: GitConveyorStatus,
  unasked: boolean,
): Promise<boolean> {
  const target = upstreamBranch
    ? `${pushRemote ?? t("conveyor.pushConfirm.remoteFallback")}/${upstreamBranch}`
    : `${pushRemote ?? DEFAULT_GIT_REMOTE}/${branch ?? t("conveyor.pushConfirm.branchNameFallback")}`;
  return useAppStore.getState().requestConfirm({
    title: t("conveyor.pushConfirm.title"),
    message: t("conveyor.pushConfirm.message", {
      branch: branch ?? t("conveyor.pushConfirm.currentBranchFallback"),
      target,
    }),
    confirmLabel: t("conveyor.push"),
    cancelLabel: t("common.cancel"),
    danger: true,
    unasked,
  });
}

/** False when the user declined. `unasked`: a commit's hooks ran first, and the user may be busy elsewhere by now. */
async function pushIfConfirmed(
  checkout: Checkout,
  status: GitConveyorStatus,
  unasked = false,
): Promise<boolean> {
  assertCheckout(checkout);
  if (!(await confirmPush(status, unasked))) return false;
  assertCheckout(checkout);
  await oruDesktop.git.push(status.branch ?? undefined);
  return true;
}

export async function pushBranch(checkout: Checkout, status: GitConveyorStatus): Promise<Feedback | null> {
  if (!(await pushIfConfirmed(checkout, status))) return null;
  const count = status.hasUpstream ? status.ahead : 0;
  return {
    message:
      count > 0 ? t("conveyor.feedback.pushedCommits", { count }) : t("conveyor.feedback.branchPushed"),
  };
}

/** `showsIndex`: the user reviewed what is staged for these paths, not what is on disk. */
export async function commitChanges(checkout: Checkout, options: CommitOptions, showsIndex: boolean) {
  if (showsIndex && options.paths) {
    const blocker = unseenChangesBlocker(await oruDesktop.files.getGitStatus(), options.paths);
    if (blocker) throw new Error(blocker);
  }
  assertCheckout(checkout);
  return oruDesktop.git.commit(options);
}

/** What follows a commit: the push, if one was asked for. Its failure says that the commit is safe. */
export async function finishCommit(
  checkout: Checkout,
  committed: GitConveyorStatus,
  pushAfter: boolean,
): Promise<Feedback> {
  const sha = shaOf(committed);
  try {
    if (pushAfter && committed.dirtyTrackedFiles > 0) throw new Error(t("conveyor.errors.commitBeforePush"));
    if (pushAfter) await untilNobodyTypes(() => isActiveCheckout(checkout));
    const pushed = pushAfter && (await pushIfConfirmed(checkout, committed, true));
    return {
      message: t(pushed ? "conveyor.feedback.committedAndPushed" : "conveyor.feedback.committed", { sha }),
    };
  } catch (cause) {
    throw new Error(t("conveyor.errors.committedPushFailed", { sha, detail: formatIpcError(cause) }), {
      cause,
    });
  }
}

export async function createPullRequest(checkout: Checkout, options: PullRequestOptions): Promise<Feedback> {
  assertCheckout(checkout);
  const { url } = await oruDesktop.git.createPullRequest(options);
  // Nobody clicked it, and it stays on the screen should no browser open.
  if (url) void quietly(oruDesktop.system.openExternal(url));
  return { message: t("conveyor.feedback.prCreated"), link: url };
}
