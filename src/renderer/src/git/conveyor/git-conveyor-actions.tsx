import { Button } from "@renderer/kit/button";
import { IconButton } from "@renderer/kit/icon-button";
import { useAppStore } from "@renderer/store/app-store";
import type { Checkout } from "@renderer/store/workspaces/git-operation";
import { openExternal } from "@renderer/util/open-external";
import type { GitFileStatusMap } from "@shared/files/types";
import { FolderGit2 } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import type { CommitSelection, DiffFile } from "../diff/diff-model";
import { CommitDialog } from "./commit-dialog";
import { pushBranch } from "./conveyor-operations";
import {
  changesInTheWay,
  commitButtons,
  gitPublishAction,
  listsSame,
  pullRequestBlocker,
  pullRequestRepositoryUrl,
  selectionNewFiles,
} from "./conveyor-rules";
import { GitNotice } from "./git-notice";
import { PullRequestDialog } from "./pull-request-dialog";
import { useCommitDialog } from "./use-commit-dialog";
import { useConveyor } from "./use-conveyor";

interface GitConveyorActionsProps {
  /** Give the bar a new `key` for each one. */
  checkout: Checkout;
  /** Absent when a commit follows the index. */
  selection: CommitSelection | undefined;
  /** The changes on screen. */
  shownFiles: DiffFile[];
  /** What git listed when the selection was read; absent while that is read anew. */
  listedFiles: GitFileStatusMap | undefined;
  /** The folder's place in its repository. */
  gitPrefix?: string;
  /** The selection shows what is staged, not what is on disk. */
  showsIndex: boolean;
  /** Short buttons, and none of them filled. */
  besideChat: boolean;
  /** Whether the commit-and-push shortcut is meant for this bar. */
  shortcutActive: boolean;
  watchDisk: boolean;
  /** After every operation, also one that failed. */
  onChanged(): void;
  /** By now git lists other changes than `listedFiles`. */
  onOutdated?(): Promise<void>;
  /** The host view's controls, after the status text. */
  children: ReactNode;
}

function useCommitPushRequest(active: boolean, onRequest: () => void): void {
  const requested = useAppStore((state) => active && state.diffShortcutRequest === "commitPush");
  const take = useEffectEvent(onRequest);
  useEffect(() => {
    if (!requested) return;
    useAppStore.setState({ diffShortcutRequest: null });
    take();
  }, [requested]);
}

/** No file on disk changes when something is staged in the terminal, or when the folder becomes a repository. */
function useOutdatedList(gitFiles: GitFileStatusMap, isOutdated: () => boolean, renew?: () => Promise<void>) {
  const renewing = useRef(false);
  const compare = useEffectEvent(async () => {
    // A read that takes longer than the interval of the status would never end if each status began another.
    if (renewing.current || !isOutdated()) return;
    renewing.current = true;
    await renew?.();
    renewing.current = false;
  });
  useEffect(() => void compare(), [gitFiles]);
}

/** The bar that carries the changes to a commit, a pushed branch and a pull request. */
export function GitConveyorActions({
  checkout,
  selection,
  shownFiles,
  listedFiles,
  gitPrefix = "",
  showsIndex,
  besideChat,
  shortcutActive,
  watchDisk,
  onChanged,
  onOutdated,
  children,
}: GitConveyorActionsProps) {
  const { t } = useTranslation();
  const conveyor = useConveyor(checkout, watchDisk, onChanged);
  const { status, gitFiles, busy, error, feedback } = conveyor;
  const commitDialog = useCommitDialog(conveyor, selection, shownFiles, showsIndex, gitPrefix);
  const [describingPr, setDescribingPr] = useState(false);

  const isOutdated = () => watchDisk && status !== null && !!listedFiles && !listsSame(gitFiles, listedFiles);
  useOutdatedList(gitFiles, isOutdated, onOutdated);

  const action = gitPublishAction(gitFiles, status, selection);
  const shown = commitButtons(action, selectionNewFiles(gitFiles, selection).length);
  const showsPush = !shown.commitPush && action !== null;
  const blocker = pullRequestBlocker(status);
  const inTheWay = listedFiles && changesInTheWay(listedFiles, status, selection);
  const repositoryUrl = pullRequestRepositoryUrl(status);
  const pullRequest = status?.openPullRequest;
  const branch = status?.branch ?? t("conveyor.detachedBranch");
  const count = selection?.files ?? status?.dirtyFiles ?? 0;
  const size = besideChat ? "short" : undefined;

  useCommitPushRequest(shortcutActive && conveyor.settled, () => {
    if (!commitDialog.draft && !describingPr && !busy && status?.branch && shown.commitPush)
      commitDialog.open(true);
  });

  /** The button of the running operation stays enabled, so that it keeps the focus. */
  function stepProps(running: boolean, { blocked = false, next = false } = {}) {
    const variant = next && !besideChat ? "primary" : undefined;
    return {
      size,
      variant,
      busy: running,
      disabled: !running && (busy !== null || !status?.branch || blocked),
    } as const;
  }

  return (
    <>
      <div className="lineup wraps">
        {/* With room for the spinner of a busy button, which would else wrap the bar. */}
        <span className="fill cut soft basis-24" data-tooltip={status?.branch}>
          {status &&
            (count > 0
              ? t("conveyor.branchStatusDirty", { branch, count })
              : t("conveyor.branchStatusClean", { branch }))}
        </span>
        <div className="lineup wraps end justify-end">
          {children}
          {shown.commit && (
            <Button
              {...stepProps(busy === "commit")}
              data-tooltip={t("conveyor.commitButtonTitle")}
              onClick={() => commitDialog.open(false)}
            >
              {t("conveyor.commit")}
            </Button>
          )}
          {shown.commitPush && (
            <Button
              {...stepProps(busy === "commitPush", { next: true })}
              data-tooltip={t("conveyor.commitAndPushTitle")}
              onClick={() => commitDialog.open(true)}
            >
              {t("conveyor.commitAndPush")}
            </Button>
          )}
          {showsPush && status && (
            <Button
              {...stepProps(busy === "push" || busy === "commitPush", {
                blocked: action === "pushBlocked",
                next: true,
              })}
              data-tooltip={t(
                action === "pushBlocked" ? "conveyor.errors.commitBeforePush" : "conveyor.pushButtonTitle",
              )}
              onClick={() => conveyor.run("push", () => pushBranch(checkout, status))}
            >
              {t("conveyor.push")}
            </Button>
          )}
          {pullRequest ? (
            <Button
              size={size}
              data-tooltip={t("conveyor.openPrButtonTitle", { number: pullRequest.number })}
              onClick={() => openExternal(pullRequest.url)}
            >
              {t("conveyor.openPrButtonLabel", { number: pullRequest.number })}
            </Button>
          ) : (
            <Button
              {...stepProps(busy === "pr", {
                blocked: blocker !== null,
                next: !shown.commitPush && !showsPush,
              })}
              data-tooltip={blocker ?? t("conveyor.prButtonTitle")}
              onClick={() => setDescribingPr(true)}
            >
              {t("conveyor.prButtonLabel")}
            </Button>
          )}
          {repositoryUrl && (
            <IconButton
              icon={FolderGit2}
              size={size}
              className="-mr-2"
              label={t("conveyor.openRepositoryTitle")}
              onClick={() => openExternal(repositoryUrl)}
            />
          )}
        </div>{" "}
      </div>
      {error && <GitNotice variant="bad" message={error} onDismiss={conveyor.dismiss} />}
      {!error && feedback && <GitNotice variant="good" {...feedback} onDismiss={conveyor.dismiss} />}
      {inTheWay && <GitNotice variant="warn" message={inTheWay} />}
      {commitDialog.draft && <CommitDialog draft={commitDialog.draft} dialog={commitDialog} />}
      {describingPr && <PullRequestDialog conveyor={conveyor} onClose={() => setDescribingPr(false)} />}
    </>
  );
}
