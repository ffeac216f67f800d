/*
 * Lists the conversations that recentConversations picks from the store's sessions and archive,
 * without regard to the active workspace. A click hands the whole session to the store's
 * openSessionItem. Since the rows can come from different projects, each one names its project
 * beside the title.
 */
import { Row } from "@renderer/kit/row";
import { recentConversations } from "@renderer/sessions/recent-conversations";
import { getSessionTitle } from "@renderer/sessions/session-title";
import { useAppStore } from "@renderer/store/app-store";
import { ArrowUpRight, MessageSquare } from "lucide-react";
import { useTranslation } from "react-i18next";

/** The latest conversations of all workspaces. */
export function RecentConversations() {
  const { t } = useTranslation();
  const sessions = useAppStore((state) => state.sessionList);
  const archived = useAppStore((state) => state.archivedSessions);
  const openSessionItem = useAppStore((state) => state.openSessionItem);
  const recent = recentConversations(sessions, archived);
  // This return has to stay below the hooks, since React needs the same hooks in the same order on
  // every render.
  if (recent.length === 0) return <p className="quiet">{t("calm.emptyRecent")}</p>;

  return (
    <div className="-mx-2">
      {recent.map((session) => (
        <Row
          key={session.path}
          icon={MessageSquare}
          label={getSessionTitle(session.name, session.sessionId, session.preview)}
          onClick={() => openSessionItem(session)}
        >
          <span className="more cut max-w-1/3 shrink-0">{session.projectName}</span>
          <ArrowUpRight className="icon" />
        </Row>
      ))}
    </div>
  );
}
