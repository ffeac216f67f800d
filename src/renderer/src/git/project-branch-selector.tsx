/*
 * Shows the current branch in a menu that switches to another or opens the form for a new one.
 * Both operations run through `change`, which sets the busy state and reads the branches again
 * afterwards. A failed switch becomes a question if commits would be left behind, otherwise a
 * notice; a failed creation is shown by the form. The form and the question hide the notice while
 * they are open.
 */
import { cx } from "@renderer/kit/class-names";
import { IconButton } from "@renderer/kit/icon-button";
import { Menu, MenuItem } from "@renderer/kit/menu";
import { Notice } from "@renderer/kit/notice";
import { Spinner } from "@renderer/kit/spinner";
import { formatIpcError } from "@renderer/util/ipc-error";
import { ChevronDown, GitBranch, X } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { LeaveCommitsQuestion } from "./leave-commits-question";
import { NewBranchForm } from "./new-branch-form";
import { CommitsLeftError, createProjectBranch, switchProjectBranch } from "./project-branch";
import styles from "./project-branch-selector.module.css";
import { useBranches } from "./use-branches";

/** The status bar's menu of local branches. Give it a new `key` for each workspace, and when its folder changes. */
export function ProjectBranchSelector({ workspaceId }: { workspaceId: string }) {
  const { t } = useTranslation();
  const { repository, loadError, refresh, dismissLoadError } = useBranches();
  const [busy, setBusy] = useState(false);
  const [naming, setNaming] = useState(false);
  const [switchError, setSwitchError] = useState<string | null>(null);
  // The refused switch: its target is kept so that the same switch can be repeated once the user
  // agrees to leave the commits.
  const [leaving, setLeaving] = useState<{ branch: string; message: string } | null>(null);
  const triggerRef = useRef<HTMLButtonElement>(null);
  // A failed switch hides a load error until it is cleared.
  const error = switchError ?? loadError;
  const current = repository?.branch ?? t("conveyor.detachedBranch");
  // After a failed load the list may be out of date, so no branch can be picked until that error
  // is gone.
  const locked = busy || loadError !== null;

  // Has no catch, so a failure still reaches the caller after the refresh: switchTo sorts it, and
  // the form shows it at its field.
  async function change(operation: () => Promise<unknown>) {
    setBusy(true);
    setSwitchError(null);
    try {
      await operation();
    } finally {
      // Runs after failures too. Busy ends only after this, so the menu stays locked until the
      // branches have been read again.
      await refresh();
      setBusy(false);
    }
  }

  function switchTo(branch: string, leaveCommits?: boolean) {
    // With a detached HEAD the current branch is null, which equals no name, so every listed
    // branch can be chosen.
    if (branch === repository?.branch) return;
    change(() => switchProjectBranch(workspaceId, branch, leaveCommits)).catch((failure) => {
      // Choosing "main" may end here with "main" stored in `leaving`; agreeing then calls
      // switchTo("main", true).
      if (failure instanceof CommitsLeftError) setLeaving({ branch, message: failure.message });
      else setSwitchError(formatIpcError(failure));
    });
  }

  // Also reached from the question, which gives way to the form, so the two are never open
  // together.
  function openForm() {
    setSwitchError(null);
    setLeaving(null);
    setNaming(true);
  }

  function closeForm() {
    setNaming(false);
    // The focused control vanishes with the popup, so focus returns to the menu's button.
    triggerRef.current?.focus();
  }

  function closeQuestion() {
    setLeaving(null);
    triggerRef.current?.focus();
  }

  function dismissError() {
    setSwitchError(null);
    // Both errors are cleared, or a load error would appear from behind the dismissed switch
    // error.
    dismissLoadError();
    triggerRef.current?.focus();
  }

  // Nothing is drawn before the first answer. An error without a repository still gets its notice,
  // but no menu.
  if (!repository && !error) return null;

  const trigger = (
    <button
      ref={triggerRef}
      type="button"
      className="status-item"
      aria-label={`${t("conveyor.branches.label")}: ${current}`}
      aria-description={t("conveyor.branches.description")}
      data-tooltip={t("statusBar.gitBranch", { branch: current })}
    >
      {busy ? <Spinner tiny /> : <GitBranch className="icon" />}
      <span className="cut">{current}</span>
      <ChevronDown className="icon" />
    </button>
  );

  return (
    <div className={styles.branchSelector}>
      {repository && (
        <Menu trigger={trigger} side="top" className={styles.branchMenu}>
          {repository.branch === null && <MenuItem label={current} checked disabled onSelect={() => {}} />}
          {repository.branches.map((branch) => (
            <MenuItem
              key={branch}
              label={branch}
              checked={branch === repository.branch}
              disabled={locked}
              onSelect={() => switchTo(branch)}
            />
          ))}
          <hr />
          <MenuItem label={t("conveyor.branches.newBranchOption")} disabled={locked} onSelect={openForm} />
        </Menu>
      )}
      {naming && (
        <NewBranchForm
          from={current}
          busy={busy}
          onCreate={(name) => change(() => createProjectBranch(workspaceId, name))}
          onClose={closeForm}
        />
      )}
      {leaving && (
        <LeaveCommitsQuestion
          message={leaving.message}
          onLeave={() => {
            // `leaving` still holds this render's value after the question closes, so its branch
            // can be read on the next line.
            closeQuestion();
            switchTo(leaving.branch, true);
          }}
          onNewBranch={openForm}
          onClose={closeQuestion}
        />
      )}
      {error && !naming && !leaving && (
        <div className={cx("popover", styles.branchPopup)}>
          <Notice
            variant="bad"
            action={<IconButton icon={X} size="short" label={t("common.dismiss")} onClick={dismissError} />}
          >
            {error}
          </Notice>
        </div>
      )}
    </div>
  );
}
