import { Badge } from "@renderer/kit/badge";
import { Button, LinkButton } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { Field } from "@renderer/kit/field";
import { IconButton } from "@renderer/kit/icon-button";
import { ToolHead, ToolPage } from "@renderer/kit/tool-page";
import { useAppStore } from "@renderer/store/app-store";
import { TickingNow } from "@renderer/util/relative-time";
import { Archive, Folder, Plus, RefreshCw, Search } from "lucide-react";
import { useDeferredValue, useEffect, useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { ProjectSessions } from "./project-sessions";
import { groupSessions, hasMixedSessionEngines, searchGroups, withinRows } from "./session-groups";
import styles from "./session-panel.module.css";

/** Enough to fill a tall window. The others are drawn right after it has been painted. */
const FIRST_ROWS = 18;

/** The host lists the newest 100, less those that hold no message. */
const NEARLY_ALL_LISTED = 80;

const store = useAppStore.getState;

/** The sessions of both engines, by project. */
export function SessionPanel() {
  const { t } = useTranslation();
  const [search, setSearch] = useState("");
  const sessions = useAppStore((state) => state.sessionList);
  const hidden = useAppStore((state) => (state.showArchived ? undefined : state.archivedSessions));
  const onlyFolder = useAppStore((state) =>
    state.sessionsScope === "current" ? (state.activeWorkspace?.path ?? null) : undefined,
  );
  const groups = useMemo(
    () => groupSessions(sessions, { hidden, onlyFolder }),
    [sessions, hidden, onlyFolder],
  );
  const found = useMemo(() => searchGroups(groups, search), [groups, search]);
  const drawn = useDeferredValue(Number.POSITIVE_INFINITY, FIRST_ROWS);
  const showEngineTag = hasMixedSessionEngines(sessions);
  const sessionCount = groups.reduce((sum, group) => sum + group.sessions.length, 0);

  useEffect(() => {
    if (sessions.length > 0)
      void store().ensureAutoTags(sessions.map(({ sessionId, path }) => ({ sessionId, path })));
  }, [sessions]);

  return (
    <ToolPage>
      <ToolHead icon={Folder} title={t("sessions.title")}>
        <Badge>
          <span className="cut">
            {t("sessions.header.sessionCount", { count: sessionCount })} ·{" "}
            {t("sessions.header.projectCount", { count: groups.length })}
          </span>
        </Badge>
        <IconButton
          icon={RefreshCw}
          className="end"
          label={t("common.refresh")}
          onClick={() => store().refreshSessionList()}
        />
        <Button variant="primary" icon={Plus} onClick={() => store().createNewSession()}>
          {t("common.newSession")}
        </Button>
      </ToolHead>
      <div className="lineup wraps">
        <Field
          short
          className="fill"
          icon={Search}
          aria-label={t("sessions.searchPlaceholder")}
          placeholder={t("sessions.searchPlaceholder")}
          value={search}
          onChange={(event) => setSearch(event.target.value)}
        />
        <ScopeSwitch />
        <ArchiveSwitch />
      </div>
      <CurrentWorkspace />
      {found.length === 0 && <NoSessions search={search} onlyFolder={onlyFolder} />}
      <TickingNow>
        {withinRows(found, drawn).map(({ group, rows }) => (
          <ProjectSessions
            key={group.key}
            group={group}
            rows={rows}
            foldable={onlyFolder === undefined}
            searching={search.trim() !== ""}
            showEngineTag={showEngineTag}
          />
        ))}
      </TickingNow>
      {sessions.length > NEARLY_ALL_LISTED && (
        <p className="small quiet mt-4">
          {t("sessions.onlyNewest")}{" "}
          <LinkButton onClick={() => store().setCurrentView("timeline")}>
            {t("timeline.sessionTreeHeading")}
          </LinkButton>
        </p>
      )}
    </ToolPage>
  );
}

function ScopeSwitch() {
  const { t } = useTranslation();
  const current = useAppStore((state) => state.sessionsScope === "current");
  return (
    <Button
      aria-pressed={current}
      data-tooltip={t(`sessions.scopeToggle.${current ? "showEveryProject" : "showCurrentProjectOnly"}`)}
      onClick={() => store().setSessionsScope(current ? "all" : "current")}
    >
      {t(`sessions.scopeToggle.${current ? "currentOnly" : "allSessions"}`)}
    </Button>
  );
}

function ArchiveSwitch() {
  const { t } = useTranslation();
  const shown = useAppStore((state) => state.showArchived);
  const count = useAppStore(
    ({ sessionList, archivedSessions }) =>
      sessionList.filter(({ sessionId }) => Object.hasOwn(archivedSessions, sessionId)).length,
  );
  return (
    <Button
      icon={Archive}
      className={shown ? styles.showingArchived : undefined}
      data-tooltip={t(`sessions.archivedToggle.${shown ? "hideTitle" : "showTitle"}`)}
      onClick={() => store().toggleShowArchived()}
    >
      {shown ? t("sessions.archivedToggle.hidingNone") : t("sidebar.archived.heading", { count })}
    </Button>
  );
}

function CurrentWorkspace() {
  const { t } = useTranslation();
  const workspace = useAppStore((state) => state.activeWorkspace);
  if (!workspace) return null;
  return (
    <p className="lineup close small quiet mt-3">
      <span className="flex-none">{t("sessions.currentWorkspaceLabel")}</span>
      <span className="soft cut max-w-1/3 flex-none" data-tooltip={workspace.name}>
        {workspace.name}
      </span>
      <span className="cut" data-tooltip={workspace.path}>
        · {workspace.path}
      </span>
    </p>
  );
}

function NoSessions({ search, onlyFolder }: { search: string; onlyFolder: string | null | undefined }) {
  const { t } = useTranslation();
  if (search) return <EmptyState icon={Folder}>{t("sessions.empty.noMatch")}</EmptyState>;
  if (onlyFolder !== undefined) {
    const reason = onlyFolder === null ? "openProjectToSee" : "noneInProject";
    return <EmptyState icon={Folder}>{t(`sessions.empty.${reason}`)}</EmptyState>;
  }
  const create = (
    <LinkButton onClick={() => store().createNewSession()}>{t("sessions.empty.createFirst")}</LinkButton>
  );
  return (
    <EmptyState icon={Folder} action={create}>
      {t("sessions.empty.noneYet")}
    </EmptyState>
  );
}
