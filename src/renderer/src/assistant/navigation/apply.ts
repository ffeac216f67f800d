import { enterWorkspace } from "@renderer/content/guarded-navigation";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { ContentNavigationTarget } from "@renderer/navigation/navigation-target";
import { useAppStore } from "@renderer/store/app-store";
import type { NavigationCandidate, NavigationTarget } from "@shared/assistant/copilot-navigation";

const CHECK_EVERY_MS = 30;
const MAX_WAIT_MS = 5_000;

const app = useAppStore.getState;
const navigation = useContentNavigation.getState;

/** Takes the user there, or back to their `visit`. True only when the place is on screen. */
export async function apply(
  { target }: NavigationCandidate,
  signal: AbortSignal,
  visit: ContentNavigationTarget | null,
): Promise<boolean> {
  if (signal.aborted) return false;
  if (app().workflowPanelOpen) app().setWorkflowPanelOpen(false);
  if (target.kind === "page") return openPage(target, signal);
  if (target.view === "project") {
    // The user may be in another workspace by now.
    if (visit && (!(await enterWorkspace(visit.workspaceId)) || signal.aborted)) return false;
    if (visit) navigation().revisit(visit);
    else if (app().currentView === "project") leaveForHub();
  }
  app().setCurrentView(target.view);
  return app().currentView === target.view;
}

/** Whoever is in the workspace already is led out of its pages, or nothing would happen. */
function leaveForHub(): void {
  const { target } = navigation();
  if (target && target.section !== "home")
    navigation().section(target.workspaceId, target.workspaceName, "home");
}

async function openPage(
  { workspaceId, pageId, revision }: Extract<NavigationTarget, { kind: "page" }>,
  signal: AbortSignal,
): Promise<boolean> {
  const name = app().workspaces.find(({ id }) => id === workspaceId)?.name ?? "";
  navigation().open(workspaceId, name, pageId);
  const nonce = navigation().target?.nonce;
  app().setCurrentView("project");

  const deadline = performance.now() + MAX_WAIT_MS;
  while (!signal.aborted && performance.now() <= deadline) {
    const { target, displayed } = navigation();
    if (app().currentView !== "project" || target?.nonce !== nonce) return false;
    const isShown =
      displayed?.workspaceId === workspaceId &&
      displayed.pageId === pageId &&
      displayed.revision === revision;
    if (isShown) return true;
    await new Promise((resolve) => setTimeout(resolve, CHECK_EVERY_MS));
  }
  return false;
}
