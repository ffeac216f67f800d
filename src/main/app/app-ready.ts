/*
 * Brings the host up in one asynchronous run and ends the process if that run fails. Quit handling
 * is in place first, then workspaces and settings are loaded, and only then are the handlers
 * registered and the window shown. `AppState` carries the progress: `context` and `mainWindow`
 * start as null, and `isQuitting` is read again after long waits. Work that nobody waits for
 * follows on a timer.
 */
import { copilotModelSettings } from "@main/assistant/copilot-setup";
import { modelCredentials } from "@main/assistant/model-credentials";
import { getConfiguredEngineKind, setOruExecutableOverride } from "@main/engine/lookup/oru-cli";
import { applyLanguageSetting } from "@main/i18n/language";
import { fetchAllCatalogPackages } from "@main/packages/package-catalog";
import { activityStatsStore } from "@main/sessions/activity-stats";
import { loadAppSettings } from "@main/settings/settings-store";
import type { Shell } from "@main/shell/shell";
import { sweepTemporaryFiles } from "@main/storage/sweep-temporary-files";
import { getVoiceModelsDir } from "@main/voice/voice-model-store";
import { handleVoiceProtocolRequest } from "@main/voice/voice-protocol";
import { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { i18n } from "@shared/i18n/translate";
import type { AppSettings } from "@shared/settings/default-settings";
import { VOICE_PROTOCOL_SCHEME } from "@shared/voice/voice-files";
import { getAppIconPath } from "./app-icon";
import { type AppState, createAppState } from "./app-state";
import { tellOfDamagedFiles } from "./damaged-file-notice";
import { endWithError } from "./end-with-error";
import { registerIpcHandlers } from "./ipc-handlers";
import { handleQuit, releaseServices, stopWorkspaces } from "./quit";
import { createApplicationMenu } from "./window/application-menu";
import { showMainWindow } from "./window/main-window";
import { applyWorkspaceFromEnv } from "./workspace-from-env";

/** The browser and its page come up faster while the host does little beside them. */
const UNDISTURBED_START_MS = 2000;

/** Builds every service, then the menu, the window and the tray. */
export async function onAppReady(shell: Shell): Promise<void> {
  const state = createAppState(shell, new WorkspaceManager());
  // Before the first wait, so that a quit during start-up also stops the workspaces. `context` is
  // still null then, which `releaseServices` allows for.
  handleQuit(state);
  shell.app.onWillQuit(tellOfDamagedFiles(shell));
  shell.app.onSecondInstance(() => showMainWindow(state));
  // A window can fail long after `startServices` has returned, so its failures need their own way
  // to `giveUp`.
  shell.windows.onFailure((error) => void giveUp(state, error));
  await startServices(state).catch((error) => giveUp(state, error));
}

async function startServices(state: AppState): Promise<void> {
  const { shell, editorGuard, workspaceManager } = state;
  await workspaceManager.initialize();
  await applyWorkspaceFromEnv(workspaceManager);
  shell.windows.serveScheme(VOICE_PROTOCOL_SCHEME, (url) =>
    handleVoiceProtocolRequest(url, getVoiceModelsDir()),
  );

  const settings = await loadAppSettings(workspaceManager);
  // A quit may have gone through during the waits above. Going on would register handlers and open
  // a window while the workspaces are being stopped.
  if (state.isQuitting) return;
  // Ahead of the credentials lookup, which asks the same module for the configured engine kind.
  setOruExecutableOverride(settings.oruExecutablePath, settings.oruEngine);
  applyLanguageSetting(shell.app, settings.language);
  await findModelCredentials(settings);
  if (state.isQuitting) return;

  // `getWindow` reads the state at each call, because no window exists yet when the handlers
  // receive these controls.
  const windowControls = { getWindow: () => state.mainWindow, showWindow: () => showMainWindow(state) };
  const context = registerIpcHandlers(shell, workspaceManager, windowControls, getAppIconPath());
  // From here on a quit also releases the tray, the terminals and the other services of the
  // context.
  state.context = context;
  context.on("ui:editor-dirty-set", (dirty, fileName) => editorGuard.setDirty(dirty, fileName));

  createApplicationMenu(state);
  // The first menu already has the saved language, applied above; later changes need it built
  // again.
  i18n.on("languageChanged", () => createApplicationMenu(state));
  showMainWindow(state);
  shell.app.onActivate(() => showMainWindow(state));

  void context.tray.setTrayEnabled(settings.minimizeToTrayOnClose);
  setTimeout(() => prepareForLater(state), UNDISTURBED_START_MS);
}

/** What nobody waits for. */
function prepareForLater({ isQuitting, shell }: AppState): void {
  // The state is taken apart when the timer fires, not when it is set, so a quit within those two
  // seconds is seen here.
  if (isQuitting) return;
  fetchAllCatalogPackages().catch(() => {});
  void activityStatsStore.refresh();
  void sweepTemporaryFiles(shell.app.getPath("userData"));
}

/** Before anything that reads a key. On macOS the system may first ask the user, who then waits for the window. */
async function findModelCredentials(settings: AppSettings): Promise<void> {
  const startedAt = performance.now();
  const { sefa, ziv } = await modelCredentials.refresh(
    copilotModelSettings(settings),
    getConfiguredEngineKind(),
  );
  const duration = Math.round(performance.now() - startedAt);
  console.log(`[Sefa] Looked for credentials in ${duration} ms: model ${sefa}, TypeSafe ${ziv}`);
}

async function giveUp(state: AppState, error: unknown): Promise<void> {
  // Set before the first wait: a `startServices` still under way returns at its next check, and a
  // quit that comes meanwhile asks no questions.
  state.isQuitting = true;
  try {
    await stopWorkspaces(state);
    releaseServices(state);
  } finally {
    // Runs even if releasing throws, so the user is told and the process still exits with code 1.
    await endWithError(state.shell, error);
  }
}
