import { watchFirstDrawings } from "@renderer/chat/list/first-drawing";
import { keepAttachments } from "@renderer/composer/attachments/kept-attachments";
import { loadI18nEnvironment } from "@renderer/i18n/language";
import { useAppStore } from "@renderer/store/app-store";
import { requestComposerFocus } from "@renderer/store/interface/composer-focus";
import { subscribeAppliedTheme } from "@renderer/themes/apply-theme";
import { DEFAULT_SETTINGS } from "@shared/settings/default-settings";
import { useEffect } from "react";
import { beginsWithChat, loadFirstView, showFirstView } from "./first-view";
import { ChatPanel } from "./layout/views";

const UPDATE_CHECK_INTERVAL_MS = 6 * 60 * 60 * 1000;
/** How long the first view may keep the page and the host to itself. */
const FIRST_VIEW_MS = 200;

const store = useAppStore.getState;
const ignoreFailure = () => {};

const openLastSession = () =>
  store()
    .openLastSession()
    .catch(() => false);
const delay = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
const whenIdle = () => new Promise((resolve) => requestIdleCallback(resolve, { timeout: FIRST_VIEW_MS }));

let started = false;

/** The window paints what the page hasn't drawn yet, such as the edges during a resize, in this colour. */
function syncWindowBackground(): void {
  oruDesktop.themes.setWindowBackground(getComputedStyle(document.body).backgroundColor).catch(ignoreFailure);
}

function loadInBackground(): void {
  const state = store();
  state.recoverCouncilRequest();
  void keepAttachments();
  oruDesktop.session.listRuntimes().then((runtimes) => {
    for (const runtime of runtimes) state.handleSessionRuntime(runtime);
  }, ignoreFailure);
  oruDesktop.oru
    .getStatus()
    .then(({ engine }) => engine && useAppStore.setState({ oruEngine: engine }), ignoreFailure);
  oruDesktop.workspace.getActivity().then(state.handleWorkspaceActivity, ignoreFailure);
  void state.refreshSessionList();
  void state.refreshWorkflowRuns();
  void state.loadTags();
  void state.loadArchivedSessions();
  void state.loadCustomModels();
  void state.checkForUpdates();
  // Opens the stores of all workspaces, which the host watches from then on.
  oruDesktop.content.migrate().catch(ignoreFailure);
}

async function startUp(): Promise<void> {
  const wasUndrawn = watchFirstDrawings();
  subscribeAppliedTheme(syncWindowBackground);
  // Loading the settings needs it last; asked for now, it costs no round trip of its own.
  loadI18nEnvironment().catch(ignoreFailure);
  await store().loadSettings();
  const { openToHomeOnLaunch } = store().settings ?? DEFAULT_SETTINGS;
  await loadFirstView(openToHomeOnLaunch);
  await store().loadWorkspaces();
  // Before anything that would also load the conversation of an engine that still runs.
  if (wasUndrawn) await store().avoidLastSession();
  // An empty chat is laid out unlike one with a conversation, and the user should see only one of them.
  const opening = !wasUndrawn && beginsWithChat(openToHomeOnLaunch) ? openLastSession() : undefined;
  if (opening) await Promise.race([opening, delay(FIRST_VIEW_MS)]);
  showFirstView(openToHomeOnLaunch);
  if (store().currentView === "chat") requestComposerFocus();
  // What another view shows is asked for before all that follows.
  else await whenIdle();
  loadInBackground();
  void whenIdle().then(ChatPanel.preload);

  const resumed = wasUndrawn || (await (opening ?? openLastSession()));
  if (openToHomeOnLaunch || resumed) return;
  await store().startOru();
  await store().refreshSessionStats();
}

export function useInitialize(): void {
  useEffect(() => {
    const timer = setInterval(() => store().checkForUpdates(), UPDATE_CHECK_INTERVAL_MS);
    // Development builds run every effect twice.
    if (!started) startUp().catch(ignoreFailure);
    started = true;
    return () => clearInterval(timer);
  }, []);
}
