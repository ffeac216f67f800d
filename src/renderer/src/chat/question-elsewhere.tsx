import { PromptPill } from "@renderer/engine/prompt-pill";
import { conversationTitle, openRuntime, useQuestionsElsewhere } from "@renderer/sessions/live-runtimes";
import { useAppStore } from "@renderer/store/app-store";
import { CircleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";

/** Leads to another conversation whose agent can't go on without an answer; after the question on screen, if any. */
export function QuestionElsewhere() {
  const { t } = useTranslation();
  const [live] = useQuestionsElsewhere();
  const isAsked = useAppStore((state) => state.extensionUiRequest !== null);
  if (!live || isAsked) return null;
  return (
    <PromptPill onClick={() => openRuntime(live)}>
      <CircleAlert className="icon warn" />
      <span className="cut max-w-80">{conversationTitle(live) ?? live.workspace?.name}</span>
      <span className="quiet font-normal">{t("calm.needsYou")}</span>
    </PromptPill>
  );
}
