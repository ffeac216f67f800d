/*
 * Puts together the review rail: permission mode, pending approvals, changed files and the state
 * of the session, in this order. The permission mode goes from the store to the selector, and a
 * choice goes back through setPermissionMode. The two middle sections take no props and fetch
 * their own data.
 */
import { PermissionSelector } from "@renderer/permissions/permission-selector";
import { useRunningMode } from "@renderer/permissions/use-running-mode";
import { useAppStore } from "@renderer/store/app-store";
import { AGENT_LABEL } from "@shared/permissions/permission-gate";
import { Shield } from "lucide-react";
import { useTranslation } from "react-i18next";
import { ChangedFilesSection } from "./changed-files-section";
import { PendingApprovalsSection } from "./pending-approvals-section";
import styles from "./review-rail.module.css";
import { ReviewSection } from "./review-section";

/** What the user looks over before the agent's changes move on. */
export function ReviewRail({ placement }: { placement: "beside" | "stacked" }) {
  const { t } = useTranslation();
  // Undefined while there are no settings, and handed to the selector as it is.
  const mode = useAppStore((state) => state.settings?.permissionMode);
  const setPermissionMode = useAppStore((state) => state.setPermissionMode);
  // The word is also the last part of a translation key below, so a new or renamed value needs its
  // entry under review.sessionStatus.
  const activity = useAppStore((state) => (state.isStreaming ? "working" : "idle"));

  // The placement reaches the page only as a data attribute; it changes nothing in what the rail
  // holds.
  return (
    <aside className={styles.reviewRail} data-placement={placement} aria-label={t("review.heading")}>
      <header>
        <h2 className="strong">
          <Shield className="icon" />
          {t("review.heading")}
        </h2>
        <p className="small quiet">{t("review.subtitle", { agent: AGENT_LABEL })}</p>
      </header>
      <div className="scroll">
        <ReviewSection heading={t("review.permissionsHeading")}>
          <PermissionSelector value={mode} running={useRunningMode()} onChange={setPermissionMode} />
        </ReviewSection>
        <PendingApprovalsSection />
        <ChangedFilesSection />
        <ReviewSection heading={t("review.sessionStatusHeading")}>
          <p className="small soft">{t(`review.sessionStatus.${activity}`, { agent: AGENT_LABEL })}</p>
        </ReviewSection>
      </div>
    </aside>
  );
}
