import { useDraft } from "@renderer/content/drafts";
import { IconButton } from "@renderer/kit/icon-button";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { CopilotSurface } from "@shared/assistant/copilot";
import { Eye, EyeOff, Pause, Play } from "lucide-react";
import { useTranslation } from "react-i18next";

interface ContextStripProps {
  surface: CopilotSurface;
  sharing: boolean;
  onToggle(): void;
}

/** What Sefa is told of the page, and the way to keep it from her. */
export function ContextStrip({ surface: { view, task, label }, sharing, onToggle }: ContextStripProps) {
  const { t } = useTranslation();
  const place = task ?? label;
  const draftKey = useContentNavigation(({ displayed }) => displayed?.draftKey);
  const isEdited = useDraft(draftKey ?? "").draft !== null && view === "project";
  const Icon = sharing ? Eye : EyeOff;
  return (
    <div className="small quiet flex flex-none flex-wrap items-center gap-2 border-border border-b pr-2 pb-2 pl-4">
      <Icon className="icon" />
      <span
        className="cut flex-1"
        data-tooltip={sharing ? `${t("sefa.following")} · ${place}` : t("sefa.pausedHint")}
      >
        {sharing ? (
          <>
            <span className="sr">{t("sefa.following")}</span> {place}
          </>
        ) : (
          t("sefa.paused")
        )}
      </span>
      <IconButton
        icon={sharing ? Pause : Play}
        size="short"
        label={t(sharing ? "sefa.pause" : "sefa.resume")}
        onClick={onToggle}
      />
      {sharing && isEdited && <p className="hint warn w-full">{t("sefa.unsavedPage")}</p>}
    </div>
  );
}
