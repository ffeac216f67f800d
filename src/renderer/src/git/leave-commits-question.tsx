/*
 * Asks what to do with the commits through three buttons and leaves each outcome to its caller.
 * The message is both the visible text and the dialog's accessible description. Focus starts on
 * the new branch button, so pressing Enter at once doesn't leave the commits.
 */
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { useEscape } from "@renderer/kit/use-escape";
import { useId } from "react";
import { useTranslation } from "react-i18next";
import styles from "./project-branch-selector.module.css";

interface LeaveCommitsQuestionProps {
  message: string;
  /**
   * Neither this nor onNewBranch closes the question here; the caller has to do that.
   */
  onLeave(): void;
  onNewBranch(): void;
  onClose(): void;
}

/** Before a detached HEAD moves away from commits that nothing else holds. */
export function LeaveCommitsQuestion({ message, onLeave, onNewBranch, onClose }: LeaveCommitsQuestionProps) {
  const { t } = useTranslation();
  const messageId = useId();
  // Escape counts as cancel.
  useEscape(onClose);

  return (
    <div
      role="alertdialog"
      className={cx("popover p-4", styles.branchPopup)}
      aria-label={t("conveyor.branches.leaveCommitsTitle")}
      aria-describedby={messageId}
    >
      <p id={messageId}>{message}</p>
      <div className="mt-3 flex flex-wrap justify-end gap-2">
        <Button onClick={onClose}>{t("common.cancel")}</Button>
        <Button onClick={onLeave}>{t("conveyor.branches.leaveCommits")}</Button>
        <Button variant="primary" autoFocus onClick={onNewBranch}>
          {t("conveyor.branches.newBranchTitle")}
        </Button>
      </div>
    </div>
  );
}
