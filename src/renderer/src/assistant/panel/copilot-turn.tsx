import { CopilotArtifactCard } from "@renderer/changes/copilot-artifact-card";
import { MarkdownRenderer } from "@renderer/markdown/markdown-renderer";
import type { CopilotMessage, CopilotSurface } from "@shared/assistant/copilot";
import { AGENT_LABEL } from "@shared/permissions/permission-gate";
import { useTranslation } from "react-i18next";
import { SourceReads } from "./source-reads";

const isSamePlace = (one: CopilotSurface, other: CopilotSurface) =>
  one.workspaceId === other.workspaceId &&
  one.pageId === other.pageId &&
  one.view === other.view &&
  one.label === other.label;

interface CopilotTurnProps {
  message: CopilotMessage;
  /** Messages from the same place name it once. */
  previous: CopilotMessage | undefined;
}

/** One message, with what was read and drafted to answer it. */
export function CopilotTurn({ message, previous }: CopilotTurnProps) {
  const { t } = useTranslation();
  const { role, text, surface, state, source, truncated, artifacts = [] } = message;
  const isAnswer = role === "assistant";
  const isNewPlace = surface && !(previous?.surface && isSamePlace(surface, previous.surface));
  return (
    <article data-role={role}>
      <p className="small quiet cut">
        <strong className="strong text-primary">{isAnswer ? AGENT_LABEL : t("sefa.you")}</strong>
        {isNewPlace && ` · ${surface.label}`}
      </p>
      {isAnswer && source !== "navigation" ? (
        <MarkdownRenderer content={text} />
      ) : (
        <p className="read whitespace-pre-wrap wrap-anywhere">{text}</p>
      )}
      {state === "interrupted" && <p className="small quiet mt-1">{t("sefa.interrupted")}</p>}
      {state === "failed" && <p className="small quiet mt-1">{t("sefa.failed")}</p>}
      {truncated && <p className="small quiet mt-1">{t("sefa.shortened")}</p>}
      {artifacts.length > 0 && (
        <div className="mt-3 grid gap-3">
          {artifacts.map((artifact) => (
            <CopilotArtifactCard key={`${artifact.kind} ${artifact.id}`} artifact={artifact} />
          ))}
        </div>
      )}
      <SourceReads message={message} />
    </article>
  );
}
