/*
 * Shows a linked task's repositories in a bar, with controls to add one and to ship them. The
 * state and the calls behind it come from `useRepositories`, and the bar adds none of its own.
 * Until the repositories are there a spinner takes their place and shipping is disabled. A failure
 * removes the spinner and appears below the row, where it can be dismissed.
 */
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { IconButton } from "@renderer/kit/icon-button";
import { Notice } from "@renderer/kit/notice";
import { Spinner } from "@renderer/kit/spinner";
import { hasSomethingToShip, type LinkedRepoStatus } from "@shared/workspaces/linked-task";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { Boxes, Info, Plus, Upload, X } from "lucide-react";
import { useTranslation } from "react-i18next";
import { PullRequestLink } from "./pull-request-link";
import { RepositoryWords } from "./repository-words";
import { useRepositories } from "./use-repositories";

interface RepositoryBarProps {
  workspace: WorkspaceRecord;
  /** The button that brings the sidebar back floats over the bar's left end. */
  besideSidebarButton: boolean;
  onShip(): void;
}

/** How a linked task's repositories stand, and which of them the panels show. Give it a `key` for each task. */
export function RepositoryBar({ workspace, besideSidebarButton, onShip }: RepositoryBarProps) {
  const { t } = useTranslation();
  // Hooks must run in the same order on every render, so this one comes before the check for a
  // linked task and is called even for a workspace that has none.
  const { repos, failure, refresh, focus, addRepository, dismissFailure } = useRepositories(workspace);
  const task = workspace.linkedTask;
  if (!task) return null;

  // Calls `onShip` first and does not wait for the refresh, so a slow read delays nothing. Having
  // nothing to ship changes only the button's tooltip; it is disabled just while the repositories
  // are unknown.
  function openShipDialog() {
    onShip();
    // Only the focused repository is watched.
    void refresh();
  }

  return (
    <section
      aria-label={t("repoSets.bar.ariaLabel")}
      className="@container flex-none border-border border-b px-2 py-1.5"
    >
      <div className={cx("lineup items-start", besideSidebarButton ? "pl-10" : "pl-2")}>
        <div className="lineup close wraps fill">
          <span className="lineup @max-2xl:hidden mr-2 h-7">
            <Boxes className="icon text-dim" />
            <span className="cut max-w-40 font-medium">{task.setName}</span>
            <Badge data-tooltip={t(`repoSets.mode.${task.mode}.description`)}>
              {t(`repoSets.mode.${task.mode}.short`)}
            </Badge>
          </span>
          {repos?.map((repo) => (
            <Repository key={repo.name} repo={repo} onFocus={() => focus(repo.name)} />
          ))}
          {!repos && !failure && <Spinner tiny label={t("common.loading")} />}
          <IconButton
            icon={Plus}
            size="short"
            label={t("repoSets.bar.addRepository")}
            tooltip={t("repoSets.bar.addRepositoryTitle")}
            onClick={addRepository}
          />
        </div>
        <Button
          size="short"
          icon={Upload}
          data-tooltip={t(
            repos && !hasSomethingToShip(repos) ? "repoSets.ship.nothing" : "repoSets.bar.shipAllTitle",
          )}
          disabled={!repos}
          onClick={openShipDialog}
        >
          {t("repoSets.bar.shipAll")}
        </Button>
      </div>
      {failure && (
        <Notice
          slim
          variant="bad"
          className="mt-1.5"
          action={<IconButton icon={X} size="short" label={t("common.dismiss")} onClick={dismissFailure} />}
        >
          {failure}
        </Notice>
      )}
    </section>
  );
}

/**
 * One repository as a toggle: the focused one appears pressed and ignores clicks, and one that
 * does not exist cannot be chosen. Without a branch the tooltip says that it is detached, followed
 * by the working path in either case.
 */
function Repository({ repo, onFocus }: { repo: LinkedRepoStatus; onFocus(): void }) {
  const { t } = useTranslation();
  const { name, branch, workPath, exists, focused, pullRequestUrl, sourceWasDirty } = repo;
  // The icon has no text of its own, so this serves both as its accessible name and as its
  // tooltip.
  const dirtySource = t("repoSets.bar.sourceWasDirty");
  return (
    <div className="lineup close">
      <Button
        variant="bare"
        size="short"
        className="mx-0 px-2"
        aria-pressed={focused}
        data-tooltip={`${branch ?? t("conveyor.detachedBranch")} · ${workPath}`}
        disabled={!exists}
        onClick={focused ? undefined : onFocus}
      >
        <RepositoryWords repo={repo} />
      </Button>
      {sourceWasDirty && (
        <span role="img" aria-label={dirtySource} data-tooltip={dirtySource}>
          <Info className="icon tiny warn" />
        </span>
      )}
      {pullRequestUrl && <PullRequestLink url={pullRequestUrl} name={name} />}
    </div>
  );
}
