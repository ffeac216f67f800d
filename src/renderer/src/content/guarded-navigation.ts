import { useAppStore } from "@renderer/store/app-store";
import type { AppView } from "@renderer/store/interface/view-slice";
import { useContentNavigation } from "./content-navigation";
import type { ContentSection } from "./navigation-target";

const app = useAppStore.getState;
const navigation = useContentNavigation.getState;

let generation = 0;

/** Asks about unsaved editor changes. A yes no longer counts when the user has moved on meanwhile. */
export async function allowNavigation(): Promise<boolean> {
  const request = ++generation;
  const workspaceId = app().activeWorkspace?.id;
  const { target } = navigation();
  return (
    (await app().confirmDiscardEditorChanges()) &&
    request === generation &&
    workspaceId === app().activeWorkspace?.id &&
    target === navigation().target
  );
}

function showView(view: AppView): void {
  app().setWorkflowPanelOpen(false);
  app().setCurrentView(view);
}

export async function openWorkspaceSection(
  workspaceId: string,
  name: string,
  section: ContentSection,
  entityKey?: string,
): Promise<boolean> {
  if (!(await allowNavigation())) return false;
  navigation().section(workspaceId, name, section, entityKey);
  showView("project");
  return true;
}

export async function openAppView(view: AppView): Promise<void> {
  if (await app().confirmDiscardEditorChanges()) showView(view);
}
