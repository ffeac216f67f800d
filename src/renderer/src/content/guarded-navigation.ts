import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type {
  ContentNavigationTarget,
  ContentSection,
  RecordLocation,
} from "@renderer/navigation/navigation-target";
import { useAppStore } from "@renderer/store/app-store";
import type { AppView } from "@renderer/store/interface/view-slice";
import type { ZolReference } from "@shared/content/workspace-references";
import type { LibraryQuery } from "@shared/records/travel-library";
import { createStaleGuard } from "@shared/util/stale-guard";
import { create } from "zustand";

const app = useAppStore.getState;
const navigation = useContentNavigation.getState;

const visits = createStaleGuard();

/** Asks about unsaved editor changes. A yes no longer counts when the user has moved on meanwhile. */
async function allowNavigation(): Promise<boolean> {
  const isNewest = visits.begin();
  const workspaceId = app().activeWorkspace?.id;
  const { target } = navigation();
  return (
    (await app().confirmDiscardEditorChanges()) &&
    isNewest() &&
    workspaceId === app().activeWorkspace?.id &&
    target === navigation().target
  );
}

/**
 * For whoever shows a place of a workspace from outside: without being the active one, a workspace of the service finds
 * neither its pages nor its records. False when the user stays. The personal space has nothing to enter.
 */
export async function enterWorkspace(id: string): Promise<boolean> {
  const { workspaces, activateWorkspace } = app();
  if (!workspaces.some((workspace) => workspace.id === id)) return true;
  if (!(await activateWorkspace(id, { leavingChat: true }))) return false;
  if (navigation().target?.workspaceId !== id) navigation().clear();
  return true;
}

function showView(view: AppView): void {
  app().setWorkflowPanelOpen(false);
  app().setCurrentView(view);
}

/** False when the user kept the editor, or moved on meanwhile. */
async function visitHub(visit: () => void): Promise<boolean> {
  if (!(await allowNavigation())) return false;
  visit();
  showView("project");
  return true;
}

export function openWorkspaceSection(
  workspaceId: string,
  name: string,
  section: ContentSection,
  entityKey?: string,
) {
  return visitHub(() => navigation().section(workspaceId, name, section, entityKey));
}

export function openWorkspacePage(workspaceId: string, name: string, pageId: string, blockId?: string) {
  return visitHub(() => navigation().open(workspaceId, name, pageId, undefined, blockId));
}

export function openWorkspaceRecord(
  workspaceId: string,
  name: string,
  record: ZolReference,
  tab?: string,
  location?: RecordLocation,
) {
  return visitHub(() => navigation().record(workspaceId, name, record, tab, location));
}

export function openWorkspaceLibrary(workspaceId: string, name: string, library: LibraryQuery) {
  return visitHub(() => navigation().library(workspaceId, name, library));
}

export async function goBackWorkspace(): Promise<void> {
  if (await allowNavigation()) navigation().back();
}

export async function openAppView(view: AppView): Promise<void> {
  if (await app().confirmDiscardEditorChanges()) showView(view);
}

interface WantedSettings {
  category: "connections" | "agent";
  /** The visit that shows them, or null for the application's own view: whoever stays elsewhere keeps what they see. */
  visit: ContentNavigationTarget | null;
}

/** What the settings are asked to open on, until they do. */
export const useWantedSettings = create<WantedSettings | null>(() => null);

/** Where a workspace is signed in. */
export async function openConnectionSettings(workspaceId: string, name: string): Promise<void> {
  if (await openWorkspaceSection(workspaceId, name, "settings"))
    useWantedSettings.setState({ category: "connections", visit: navigation().target });
}

export async function openAgentSettings(): Promise<void> {
  if (!(await app().confirmDiscardEditorChanges())) return;
  useWantedSettings.setState({ category: "agent", visit: null });
  showView("settings");
}
