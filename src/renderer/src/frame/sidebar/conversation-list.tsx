/*
 * Lists a workspace's conversations in the sidebar, with buttons for a new one and for the full
 * list. Sessions are narrowed to the workspace's folder first, and recentConversations then picks
 * from those alone. Rows open through the store, while the two buttons go through openFor, which
 * activates the shown workspace before it changes the view.
 */
import { openAppView } from "@renderer/content/guarded-navigation";
import type { ShownWorkspace } from "@renderer/content/shown-workspace";
import { IconButton } from "@renderer/kit/icon-button";
import { Row } from "@renderer/kit/row";
import { recentConversations } from "@renderer/sessions/recent-conversations";
import { SessionRuntimeIndicator } from "@renderer/sessions/session-runtime-indicator";
import { getSessionTitle } from "@renderer/sessions/session-title";
import { useAppStore } from "@renderer/store/app-store";
import type { AppView } from "@renderer/store/interface/view-slice";
import { pathsEqual } from "@shared/files/path-compare";
import { ChevronDown, MessageSquare, Plus } from "lucide-react";
import { useTranslation } from "react-i18next";

/** Both views are about the active workspace, and another may be on view here. */
async function openFor({ id, path }: ShownWorkspace, view: AppView): Promise<void> {
  // A workspace without a path skips the activation and opens the view directly. With a path, a
  // falsy result from activateWorkspace stops here, so the view never opens for the wrong
  // workspace.
  const { activateWorkspace } = useAppStore.getState();
  if (!path || (await activateWorkspace(id, { leavingChat: true }))) await openAppView(view);
}

function showAllConversations(workspace: ShownWorkspace): void {
  // The scope is set before the view opens, so the sessions view starts out with the current
  // workspace only.
  useAppStore.getState().setSessionsScope("current");
  void openFor(workspace, "sessions");
}

/** Only a question deserves a mark here: nothing goes on without the user. */
function QuestionMark({ path }: { path: string }) {
  // Runtimes are searched by their session path rather than by key, and one without a path is
  // skipped. The selector returns the stored object itself, so this row isn't drawn again for
  // changes to other runtimes.
  const runtime = useAppStore(({ sessionRuntimes }) =>
    Object.values(sessionRuntimes).find(
      ({ hasQuestion, sessionPath }) => hasQuestion && sessionPath && pathsEqual(sessionPath, path),
    ),
  );
  return (
    runtime && (
      <span className="shrink-0">
        <SessionRuntimeIndicator runtime={runtime} />
      </span>
    )
  );
}

/** The latest conversations held in a workspace's folder. */
export function ConversationList({ workspace }: { workspace: ShownWorkspace }) {
  const { t } = useTranslation();
  const sessions = useAppStore((state) => state.sessionList);
  const archived = useAppStore((state) => state.archivedSessions);
  const openSessionItem = useAppStore((state) => state.openSessionItem);
  // Compared with pathsEqual, as everywhere paths meet here, not with a plain string comparison.
  const inFolder = sessions.filter(({ projectPath }) => pathsEqual(projectPath, workspace.path));

  return (
    <section className="mt-4">
      <div className="flex items-center justify-between pl-2">
        <h2 className="small quiet">{t("workspaceHub.conversations")}</h2>
        <IconButton
          icon={Plus}
          size="short"
          label={t("calm.newConversation")}
          onClick={() => openFor(workspace, "home")}
        />
      </div>
      {recentConversations(inFolder, archived).map((session) => (
        <Row
          key={session.path}
          icon={MessageSquare}
          label={getSessionTitle(session.name, session.sessionId, session.preview)}
          onClick={() => openSessionItem(session)}
        >
          <QuestionMark path={session.path} />
        </Row>
      ))}
      <button type="button" className="row soft gap-1" onClick={() => showAllConversations(workspace)}>
        <span className="cut">{t("workspaceHub.allConversations")}</span>
        <ChevronDown className="icon tiny" />
      </button>
    </section>
  );
}
