import { shownPageId, useContentNavigation } from "@renderer/navigation/content-navigation";
import type { ContentNavigationTarget } from "@renderer/navigation/navigation-target";
import { useWorkspaceContext, type VisibleRecord } from "@renderer/navigation/workspace-context";
import { getSessionTitle } from "@renderer/sessions/session-title";
import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import { VIEW_KEYS } from "@renderer/store/interface/view-keys";
import type { CopilotSurface } from "@shared/assistant/copilot";
import { zolIdentity } from "@shared/content/workspace-references";
import { pathsEqual } from "@shared/files/path-compare";
import type { Translate } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";
import { useShallow } from "zustand/react/shallow";

const MAX_NAME = 180;
const MAX_SUMMARY = 2_000;

/** The views that show something of one workspace. */
const WORKSPACE_VIEWS = ["project", "chat", "diff", "timeline"];

type Seen = Pick<
  AppState,
  "currentView" | "activeWorkspace" | "workspaces" | "workflowPanelOpen" | "sessionList" | "sessionRuntimes"
> & {
  sessionFile: string | undefined;
  target: ContentNavigationTarget | null;
  pageId: string | undefined;
  record: VisibleRecord | null;
};

/** What the assistant is told of the page; never a page's text, a record's fields or a conversation. */
export function useCopilotSurface(): CopilotSurface {
  const { t } = useTranslation();
  const app = useAppStore(
    useShallow((state) => ({
      currentView: state.currentView,
      activeWorkspace: state.activeWorkspace,
      workspaces: state.workspaces,
      workflowPanelOpen: state.workflowPanelOpen,
      sessionList: state.sessionList,
      sessionRuntimes: state.sessionRuntimes,
      sessionFile: state.sessionState?.sessionFile,
    })),
  );
  const target = useContentNavigation((state) => state.target);
  const pageId = useContentNavigation(shownPageId);
  const record = useWorkspaceContext((state) => state.record);
  return copilotSurface({ ...app, target, pageId, record }, t);
}

export function copilotSurface(seen: Seen, t: Translate): CopilotSurface {
  const { currentView, activeWorkspace, workflowPanelOpen } = seen;
  const target = currentView === "project" ? seen.target : null;
  const workspace = target ? visitedWorkspace(target, seen.workspaces) : activeWorkspace;
  const showsWorkspace = !workflowPanelOpen && WORKSPACE_VIEWS.includes(currentView);
  const record = visibleRecord(target, seen.record);
  const placeName = currentView === "project" && (record?.title || workspace?.name);
  const label = workflowPanelOpen ? t("calm.workflows") : placeName || t(VIEW_KEYS[currentView]);

  return {
    version: 1,
    view: workflowPanelOpen ? "workflows" : currentView,
    label: label.slice(0, MAX_NAME),
    project: (showsWorkspace && workspace?.name.slice(0, MAX_NAME)) || null,
    task: (!workflowPanelOpen && currentView === "chat" && taskTitle(seen)?.slice(0, MAX_NAME)) || null,
    workspaceId: (showsWorkspace && workspace?.id) || null,
    pageId: (target && seen.pageId) ?? null,
    summary: summaryOf(seen, target, record).slice(0, MAX_SUMMARY),
  };
}

function visitedWorkspace(
  { workspaceId, workspaceName }: ContentNavigationTarget,
  known: Seen["workspaces"],
) {
  return known.find(({ id }) => id === workspaceId) ?? { id: workspaceId, name: workspaceName };
}

/** Nothing while the record's page is still loading, and the stored record is an earlier one. */
function visibleRecord(target: ContentNavigationTarget | null, shown: VisibleRecord | null) {
  const isShown =
    target?.record &&
    shown?.workspaceId === target.workspaceId &&
    zolIdentity(shown.reference) === zolIdentity(target.record);
  return isShown ? shown : null;
}

function taskTitle({ sessionList, sessionFile }: Seen): string | undefined {
  const session = sessionFile && sessionList.find(({ path }) => pathsEqual(path, sessionFile));
  return session ? getSessionTitle(session.name, session.sessionId, session.preview) : undefined;
}

/** For the model, hence always in English. */
function summaryOf(
  { currentView, workflowPanelOpen, sessionRuntimes }: Seen,
  target: ContentNavigationTarget | null,
  record: VisibleRecord | null,
): string {
  if (target?.section === "library" && target.library) {
    const { reference, query } = target.library;
    return `Viewing travel library. Fetch this exact context using workspace_library: ${JSON.stringify({ reference, query })}. Source facts and saved notes are not supplied until read.`;
  }
  if (record) {
    const { entity, title, viewedVersion, readOnly, reference } = record;
    const version =
      viewedVersion === undefined
        ? ""
        : `Plan version ${viewedVersion}. ${readOnly ? "Historical read-only view." : "Current plan."}`;
    return `Viewing ${entity}: ${title.slice(0, MAX_NAME)}. ${target?.recordTab ?? "overview"}. ${version} Record identity: ${JSON.stringify(reference)}. Fields and saved page text must be fetched through the workspace read tools.`;
  }
  if (workflowPanelOpen) return "The workflow run browser is open; run details are not shared.";
  if (currentView === "mission-control") {
    const runtimes = Object.values(sessionRuntimes);
    const count = (wanted: string) => runtimes.filter(({ activity }) => activity === wanted).length;
    return `${count("working")} tasks working; ${count("needs-approval")} tasks need approval. Completion of a turn does not verify the outcome.`;
  }
  return "The page label, project name, and conversation title are shared. If workspaceId is present, read saved pages and permitted database records with the workspace tools; pageId identifies the selected page. Unsaved editor text and task transcripts are not supplied.";
}
