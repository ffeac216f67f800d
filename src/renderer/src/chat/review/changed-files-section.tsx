/*
 * Lists the changed files of the working tree in the review rail, each with a badge for its git
 * status. The data comes from useChangedFiles, which polls, so the list renews itself while it is
 * mounted. Each row and the button below open the same diff view; a row doesn't select its own
 * file.
 */
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { useAppStore } from "@renderer/store/app-store";
import { useTranslation } from "react-i18next";
import { formatGitStatus, type GitStatusBadge } from "./git-status-badge";
import styles from "./review-rail.module.css";
import { ReviewSection } from "./review-section";
import { useChangedFiles } from "./use-changed-files";

const MAX_LISTED_FILES = 8;
/**
 * Badges without an entry here are drawn in the quiet ink.
 */
const BADGE_INKS: Partial<Record<GitStatusBadge, string>> = { NEW: "good", ADD: "good", DEL: "bad" };

/**
 * Reads the store at the click, so the component needs no subscription for it.
 */
const showDiff = () => useAppStore.getState().setCurrentView("diff");

export function ChangedFilesSection() {
  const { t } = useTranslation();
  // A failed read comes with an empty list. The error is therefore tested apart from the length,
  // else a failure would read as a tree without changes.
  const { files, error } = useChangedFiles();
  // Negative or zero when all files fit. With 11 files, 8 are listed and 3 are counted in the last
  // line, while the heading shows 11.
  const unlisted = files.length - MAX_LISTED_FILES;

  return (
    <ReviewSection heading={t("common.changedFilesHeading")} count={files.length}>
      {error !== null && (
        <p className="small warn" data-tooltip={error}>
          {t("review.gitStatusUnavailable")}
        </p>
      )}
      {error === null && files.length === 0 && (
        <p className="small quiet">{t("common.noWorkingTreeChanges")}</p>
      )}
      {files.length > 0 && (
        <div className={cx("scroll", styles.reviewFiles)}>
          {files.slice(0, MAX_LISTED_FILES).map(({ path, status }) => {
            const badge = formatGitStatus(status);
            return (
              <button key={path} type="button" className="row" data-tooltip={path} onClick={showDiff}>
                <span className={cx("code small", BADGE_INKS[badge] ?? "quiet")}>{badge}</span>
                <span className="name cut">{path}</span>
              </button>
            );
          })}
          {unlisted > 0 && (
            <p className="small quiet px-2 py-1">{t("common.moreCount", { count: unlisted })}</p>
          )}
        </div>
      )}
      <Button className="mt-3" onClick={showDiff}>
        <span className="cut">{t("review.openDiffButton")}</span>
      </Button>
      <p className="small quiet mt-2">{t("review.openDiffHint")}</p>
    </ReviewSection>
  );
}
