/*
 * Counts and lists what is waiting: queued messages, a question on screen, and questions in other
 * conversations of the same workspace. The first two are read from the store and shown as plain
 * lines. The others come from the live runtimes, each as a row that opens its conversation.
 */
import { Row } from "@renderer/kit/row";
import { conversationTitle, openRuntime, useQuestionsElsewhere } from "@renderer/sessions/live-runtimes";
import { useAppStore } from "@renderer/store/app-store";
import { CircleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import { ReviewSection } from "./review-section";

/** What waits in the project: queued messages, and the questions of its agents, which lead to their conversations. */
export function PendingApprovalsSection() {
  const { t } = useTranslation();
  // Selects the sum and not the two lists, so the section is drawn again only when the number
  // changes.
  const queued = useAppStore((state) => state.pendingSteering.length + state.pendingFollowUp.length);
  const isAsked = useAppStore((state) => state.extensionUiRequest !== null);
  const workspaceId = useAppStore((state) => state.activeWorkspace?.id);
  // Questions from other workspaces are left out here.
  const elsewhere = useQuestionsElsewhere().filter(({ runtime }) => runtime.workspaceId === workspaceId);
  // The question on screen counts as one: with 2 queued messages, that question and 1 elsewhere,
  // the badge shows 4.
  const count = queued + Number(isAsked) + elsewhere.length;
  return (
    <ReviewSection heading={t("review.pendingApprovalsHeading")} count={count}>
      {count === 0 && <p className="small quiet">{t("review.pendingApprovals.none")}</p>}
      {queued > 0 && <p className="small warn">{t("review.pendingApprovals.queued", { count: queued })}</p>}
      {isAsked && <p className="small warn">{t("chat.extensionUi.waitingForAnswer")}</p>}
      {elsewhere.map((live) => (
        <Row
          key={live.runtime.runtimeId}
          lead={
            <span className="warn">
              <CircleAlert className="icon" />
            </span>
          }
          label={conversationTitle(live) ?? t("calm.needsYou")}
          onClick={() => openRuntime(live)}
        />
      ))}
    </ReviewSection>
  );
}
