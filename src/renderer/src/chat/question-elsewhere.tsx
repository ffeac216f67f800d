/*
 * Shows a button that opens a conversation in which a question waits, labelled with its title or
 * else the name of its workspace.
 */
import { cx } from "@renderer/kit/class-names";
import { conversationTitle, openRuntime, useQuestionsElsewhere } from "@renderer/sessions/live-runtimes";
import { useAppStore } from "@renderer/store/app-store";
import { CircleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import styles from "./chat-panel.module.css";

/** Leads to another conversation whose agent can't go on without an answer; after the question on screen, if any. */
export function QuestionElsewhere() {
  const { t } = useTranslation();
  // Only the first waiting conversation is offered; the next one gets its turn when this one
  // leaves the list.
  const [live] = useQuestionsElsewhere();
  const isAsked = useAppStore((state) => state.extensionUiRequest !== null);
  // A question on screen comes first, so the button stays away until that is settled.
  if (!live || isAsked) return null;
  return (
    <button
      type="button"
      className={cx("popover", styles.questionElsewhere)}
      onClick={() => openRuntime(live)}
    >
      <CircleAlert className="icon warn" />
      <span className="cut">{conversationTitle(live) ?? live.workspace?.name}</span>
      <span className="quiet shrink-0 font-normal">{t("calm.needsYou")}</span>
    </button>
  );
}
