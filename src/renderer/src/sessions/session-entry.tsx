import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { useContextMenu } from "@renderer/kit/context-menu";
import { IconButton } from "@renderer/kit/icon-button";
import { Item } from "@renderer/kit/item";
import { Notice } from "@renderer/kit/notice";
import { useEscape } from "@renderer/kit/use-escape";
import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import { agentEngineLabel } from "@shared/engine/agent-engine-label";
import { pathsEqual } from "@shared/files/path-compare";
import type { SessionListEntry } from "@shared/sessions/types";
import { resolveRunSessionId } from "@shared/workflows/run-scope";
import { isWorking } from "@shared/workspaces/session-runtime";
import { Clock, Trash2, X } from "lucide-react";
import { memo, useEffect, useRef, useState } from "react";
import { Trans, useTranslation } from "react-i18next";
import { SessionActions } from "./session-actions";
import { SessionAge } from "./session-age";
import { buildSessionContextMenu } from "./session-context-menu";
import styles from "./session-panel.module.css";
import { SessionRuntimeIndicator } from "./session-runtime-indicator";
import { SessionTags } from "./session-tags";
import { getSessionTitle } from "./session-title";

const store = useAppStore.getState;

function isOnView({ sessionState, sessionRuntimes, activeSessionRuntimeId }: AppState, path: string) {
  return (
    path === sessionState?.sessionFile || path === sessionRuntimes[activeSessionRuntimeId ?? ""]?.sessionPath
  );
}

function runtimeHolding({ sessionRuntimes }: AppState, path: string) {
  return Object.values(sessionRuntimes).find(
    ({ sessionPath }) => sessionPath && pathsEqual(sessionPath, path),
  );
}

function openRuns({ oruSessionId, sessionId }: SessionListEntry): void {
  store().openWorkflowRunsForSession(resolveRunSessionId(oruSessionId, sessionId) ?? sessionId);
}

interface SessionEntryProps {
  session: SessionListEntry;
  showEngineTag: boolean;
}

export const SessionEntry = memo(function SessionEntry({ session, showEngineTag }: SessionEntryProps) {
  const { t } = useTranslation();
  const { path, sessionId } = session;
  const isActive = useAppStore((state) => isOnView(state, path));
  const isArchived = useAppStore((state) => Object.hasOwn(state.archivedSessions, sessionId));
  const runtime = useAppStore((state) => runtimeHolding(state, path));
  const [busy, setBusy] = useState(false);
  const [confirming, setConfirming] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const actionsRef = useRef<HTMLButtonElement>(null);
  const contextMenu = useContextMenu();
  const engine = showEngineTag && agentEngineLabel(session.engine);
  const { openSessionItem, archiveSession, unarchiveSession, deleteSession } = store();

  async function follow(change: Promise<string | undefined>): Promise<boolean> {
    const words = await change;
    setFailure(words ?? null);
    return words === undefined;
  }

  async function toggleArchived() {
    setBusy(true);
    await follow((isArchived ? unarchiveSession : archiveSession)(sessionId));
    setBusy(false);
  }

  function endQuestion() {
    setConfirming(false);
    setFailure(null);
    actionsRef.current?.focus();
  }

  async function remove() {
    setBusy(true);
    const { ok, error } = await deleteSession(session);
    setBusy(false);
    endQuestion();
    if (!ok) setFailure(t("store.messages.deleteError", { detail: error }));
  }

  const menuItems = () =>
    buildSessionContextMenu(session, isArchived, {
      onOpen: openSessionItem,
      onRuns: openRuns,
      onArchive: toggleArchived,
      onUnarchive: toggleArchived,
      onDelete: () => setConfirming(true),
    });

  return (
    <li className={styles.session} aria-busy={busy || undefined} data-archived={isArchived || undefined}>
      <Item
        as="div"
        icon={Clock}
        title={getSessionTitle(session.name, sessionId, session.preview)}
        current={isActive}
        disabled={busy}
        onOpen={() => openSessionItem(session)}
        onContextMenu={(event) => {
          if (!(event.target instanceof HTMLInputElement)) contextMenu.show(event, menuItems());
        }}
        actions={
          <div className={cx("lineup", styles.firstLine)}>
            {runtime && <SessionRuntimeIndicator runtime={runtime} />}
            {isArchived && <Badge variant="warn">{t("sessions.archivedBadge")}</Badge>}
            {isActive && <Badge variant="tone">{t("sessions.activeBadge")}</Badge>}
            {engine && <Badge data-tooltip={t("sessions.engineSession", { engine })}>{engine}</Badge>}
            <SessionAge timestamp={session.lastModified} />
            <SessionActions
              ref={actionsRef}
              isArchived={isArchived}
              onRuns={() => openRuns(session)}
              onToggleArchived={toggleArchived}
              onDelete={() => setConfirming(true)}
            />
          </div>
        }
      >
        <SessionTags sessionId={sessionId} canAdd={!confirming} follow={follow} />
      </Item>
      {confirming && (
        <DeleteQuestion
          busy={busy}
          stopsWork={runtime !== undefined && isWorking(runtime)}
          onCancel={endQuestion}
          onDelete={remove}
        />
      )}
      {failure && !confirming && (
        <Notice
          slim
          variant="bad"
          action={<IconButton icon={X} size="short" label={t("common.dismiss")} onClick={endQuestion} />}
        >
          {failure}
        </Notice>
      )}
      {contextMenu.ContextMenuComponent}
    </li>
  );
});

interface DeleteQuestionProps {
  busy: boolean;
  stopsWork: boolean;
  onCancel(): void;
  onDelete(): void;
}

function DeleteQuestion({ busy, stopsWork, onCancel, onDelete }: DeleteQuestionProps) {
  const { t } = useTranslation();
  const cancelRef = useRef<HTMLButtonElement>(null);
  useEscape(() => busy || onCancel());
  useEffect(() => {
    // After the menu or the dialog that led here has given the focus back.
    const frame = requestAnimationFrame(() => cancelRef.current?.focus());
    return () => cancelAnimationFrame(frame);
  }, []);

  const answers = (
    <div className="lineup close flex-none">
      <Button ref={cancelRef} size="short" disabled={busy} onClick={onCancel}>
        {t("common.cancel")}
      </Button>
      <Button size="short" variant="danger" busy={busy} onClick={onDelete}>
        {t("common.delete")}
      </Button>
    </div>
  );
  return (
    <Notice slim variant="bad" icon={Trash2} action={answers}>
      <Trans i18nKey="sessions.deleteConfirm.message" components={{ code: <code className="code" /> }} />
      {stopsWork && ` ${t("store.confirm.removalStopsWork")}`}
    </Notice>
  );
}
