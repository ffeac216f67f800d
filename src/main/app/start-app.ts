import { mkdirSync } from "node:fs";
import { setOruExecutableOverride } from "@main/engine/lookup/oru-cli";
import { applyLanguageSetting } from "@main/i18n/language";
import { registerIpcHandlers } from "@main/ipc/ipc-handlers";
import { fetchAllCatalogPackages } from "@main/packages/package-catalog";
import { activityStatsStore } from "@main/sessions/activity-stats";
import { getSettingsPath, loadAppSettings } from "@main/settings/settings-store";
import type { ShellApp } from "@main/shell/app-types";
import type { Shell } from "@main/shell/shell";
import {
  configureGuiDataDir,
  getExternalGuiDataDir,
  resolveDefaultGuiDataDir,
} from "@main/storage/app-data-paths";
import { migrateLegacyGuiData } from "@main/storage/legacy-data";
import { applyVoiceGpuSwitches, readVoiceDeviceSync } from "@main/voice/voice-gpu";
import { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import { i18n } from "@shared/i18n/translate";
import { errorMessage } from "@shared/util/errors";
import { getAppIconPath } from "./app-icon";
import { type AppState, createAppState } from "./app-state";
import { resolveProfileIdentity, saveProfileIdentity } from "./profile-identity";
import { handleQuit, releaseServices, stopWorkspaces } from "./quit";
import { createApplicationMenu } from "./window/application-menu";
import { showMainWindow } from "./window/main-window";
import { applyWorkspaceFromEnv } from "./workspace-from-env";

/** Takes a fresh process to the running application, or tells the user why not and ends it. */
export async function startApp(shell: Shell): Promise<void> {
  const state = createAppState(shell);
  const externalUserDataDir = getExternalGuiDataDir();
  try {
    const appDataDir = shell.app.getPath("appData");
    const userDataDir = externalUserDataDir ?? resolveDefaultGuiDataDir(appDataDir);
    if (!(await claimProfile(shell.app, userDataDir))) return shell.app.quit();

    shell.app.onSecondInstance(() => showMainWindow(state));
    shell.windows.onFailure((error) => void endWithError(state, error));
    handleQuit(state);
    applyVoiceGpuSwitches(shell.app, process.platform, readVoiceDeviceSync(getSettingsPath()));
    await shell.app.start();

    shell.app.setName(ORU_DESKTOP_PRODUCT_NAME);
    if (!externalUserDataDir) await migrateLegacyGuiData({ appDataDir, userDataDir });
    await onAppReady(state);
  } catch (error) {
    await endWithError(state, error);
  }
}

/** False when another process is using the data folder. */
async function claimProfile(app: ShellApp, userDataDir: string): Promise<boolean> {
  const identity = resolveProfileIdentity(userDataDir, process.env);
  app.setName(identity.secureStorageName);
  mkdirSync(userDataDir, { recursive: true });
  app.setUserDataPath(userDataDir);
  configureGuiDataDir(userDataDir);
  if (!(await app.requestInstanceLock())) return false;
  saveProfileIdentity(userDataDir, identity);
  return true;
}

async function onAppReady(state: AppState): Promise<void> {
  const { shell, editorGuard } = state;
  const workspaceManager = new WorkspaceManager();
  state.workspaceManager = workspaceManager;
  await workspaceManager.initialize();
  await applyWorkspaceFromEnv(workspaceManager);

  const settings = await loadAppSettings(workspaceManager);
  if (state.isQuitting) return;
  setOruExecutableOverride(settings.oruExecutablePath, settings.oruEngine);
  applyLanguageSetting(shell.app, settings.language);

  const windowControls = { getWindow: () => state.mainWindow, showWindow: () => showMainWindow(state) };
  const context = registerIpcHandlers(shell, workspaceManager, windowControls, getAppIconPath());
  state.context = context;
  context.on("ui:editor-dirty-set", (dirty, fileName) => editorGuard.setDirty(dirty, fileName));

  createApplicationMenu(state);
  i18n.on("languageChanged", () => createApplicationMenu(state));
  showMainWindow(state);
  shell.app.onActivate(() => showMainWindow(state));

  void context.tray.setTrayEnabled(settings.minimizeToTrayOnClose);
  fetchAllCatalogPackages().catch(() => {});
  void activityStatsStore.refresh();
}

/** A process without a window must not stay behind. */
async function endWithError(state: AppState, error: unknown): Promise<void> {
  state.isQuitting = true;
  console.error(`[${ORU_DESKTOP_PRODUCT_NAME}] Could not start:`, error);
  try {
    // Before that nothing runs, and the data folder may not be ours to write to.
    if (state.workspaceManager) {
      await stopWorkspaces(state);
      releaseServices(state);
    }
    await state.shell.dialogs.showError(ORU_DESKTOP_PRODUCT_NAME, errorMessage(error));
  } catch {
    // Where no dialog can be shown, the console has to do.
  }
  state.shell.app.exit(1);
}
