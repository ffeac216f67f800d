/*
 * Draws a council run as a header that folds, the members' texts, the plan, and the controls at
 * the foot. The run comes in as a prop, and its phase picks what is shown; the only state held
 * here is the fold, together with the phase it was set for. Folding hides the reason and the
 * members' texts, while the plan stays in view. Approval controls appear only once the plan awaits
 * approval; before that there is just the cancel button.
 */
import { cx } from "@renderer/kit/class-names";
import type { CouncilRun } from "@renderer/store/council/council-run";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { ApprovalControls, CancelButton } from "./approval-controls";
import styles from "./council.module.css";
import { CouncilHeader } from "./council-header";
import { CouncilText, MemberTexts } from "./council-texts";

/**
 * Not each variant of the run has a `reason`, so the `in` check has to come before the access.
 */
const reasonOf = (run: CouncilRun) => ("reason" in run ? run.reason : undefined);

/** A failure is never folded away; a phase with no opinion keeps the user's choice. */
function collapsedOnEntering(run: CouncilRun, collapsed: boolean): boolean {
  // This has to come first: a run with a reason opens even if the user had folded it in the phase
  // before.
  if (run.phase === "consulting" || reasonOf(run)) return false;
  // Folded in `detecting`, the box stays folded in `merging`; on reaching `awaiting-approval` it
  // folds whatever was chosen, leaving the room to the plan.
  return run.phase === "awaiting-approval" || collapsed;
}

/** The council run, from the consultants' first words to the plan that waits for approval. */
export function CouncilBox({ run }: { run: CouncilRun }) {
  const { t } = useTranslation();
  const [fold, setFold] = useState({ phase: run.phase, collapsed: collapsedOnEntering(run, false) });
  // Setting state while rendering makes React render again at once, so the old fold never reaches
  // the screen in the new phase. The comparison ends the repetition, and within one phase the
  // user's toggling is left alone.
  if (fold.phase !== run.phase)
    setFold({ phase: run.phase, collapsed: collapsedOnEntering(run, fold.collapsed) });
  const { collapsed } = fold;
  const reason = reasonOf(run);

  return (
    <div className={styles.council}>
      <CouncilHeader
        run={run}
        collapsed={collapsed}
        onToggle={() => setFold({ ...fold, collapsed: !collapsed })}
      />
      <div className={cx("scroll", styles.councilBody)}>
        {!collapsed && reason && (
          <p className="warn wrap-anywhere" role="alert">
            {reason}
          </p>
        )}
        {!collapsed && <MemberTexts run={run} />}
        {run.phase === "merging" && (
          <CouncilText
            tall
            live
            heading={t("council.consensusPlan.heading")}
            status={t(run.consensus ? "council.status.merging" : "council.status.working")}
            text={run.consensus}
          />
        )}
        {run.phase === "awaiting-approval" && (
          <CouncilText
            tall
            heading={t("council.consensusPlan.heading")}
            status={t("council.status.readyForReview")}
            ink="good"
            text={run.consensus}
          />
        )}
      </div>
      {run.phase === "awaiting-approval" ? (
        <ApprovalControls workspaceId={run.workspaceId} />
      ) : (
        <div className={cx(styles.councilControls, "justify-end")}>
          <CancelButton />
        </div>
      )}
    </div>
  );
}
