import { SessionRuntimeIndicator } from "@renderer/sessions/session-runtime-indicator";
import { getSessionTitle } from "@renderer/sessions/session-title";
import { useAppStore } from "@renderer/store/app-store";
import { type SessionTab, sessionTabs } from "@renderer/store/sessions/session-tabs";
import { pathsEqual } from "@shared/files/path-compare";
import { useTranslation } from "react-i18next";
import { useShallow } from "zustand/react/shallow";
import styles from "../workspace-tabs.module.css";
import { scrollSideways } from "./scroll-sideways";
import { StripTab } from "./strip-tab";

export function SessionStrip() {
  const { t } = useTranslation();
  const tabs = useAppStore(
    useShallow(({ sessionRuntimes, activeWorkspace }) =>
      activeWorkspace ? sessionTabs(sessionRuntimes, activeWorkspace.id) : [],
    ),
  );
  if (tabs.length === 0) return null;

  return (
    <nav
      className={styles.sessionStrip}
      data-strip="sessions"
      aria-label={t("workspaceTabs.sessions")}
      onWheel={scrollSideways}
    >
      <span className="small quiet mr-2 flex-none">{t("workspaceTabs.sessions")}</span>
      {tabs.map((runtime) => (
        <OpenSession key={runtime.runtimeId} runtime={runtime} />
      ))}
    </nav>
  );
}

function showSession(sessionPath: string): void {
  const { activeWorkspace, setCurrentView, switchSession } = useAppStore.getState();
  setCurrentView("chat");
  void switchSession(sessionPath, activeWorkspace?.path);
}

function OpenSession({ runtime }: { runtime: SessionTab }) {
  const { t } = useTranslation();
  const { runtimeId, sessionPath, active } = runtime;
  const isShown = useAppStore((state) => state.activeSessionRuntimeId === runtimeId);
  const sessionList = useAppStore((state) => state.sessionList);
  const closeSessionTab = useAppStore((state) => state.closeSessionTab);
  const entry = sessionList.find(({ path }) => pathsEqual(path, sessionPath));

  return (
    <StripTab
      current={isShown || active}
      tooltip={sessionPath}
      closeLabel={t("workspaceTabs.closeSessionTab")}
      onOpen={() => showSession(sessionPath)}
      onClose={() => closeSessionTab(runtimeId)}
    >
      <SessionRuntimeIndicator runtime={runtime} />
      <span className="cut">
        {entry
          ? getSessionTitle(entry.name, entry.sessionId, entry.preview)
          : t("workspaceTabs.newSessionFallback")}
      </span>
    </StripTab>
  );
}
