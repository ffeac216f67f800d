/*
 * Serves the page's reads and saves of the settings and makes the host follow them. A save stores
 * the change, loads the full settings again and passes them to `applySettings` with a test for the
 * keys to act on. Registration uses the same path for the shortcuts and the login entry, which
 * `startServices` does not apply itself.
 */
import { setOruExecutableOverride } from "@main/engine/lookup/oru-cli";
import { applyLanguageSetting, getI18nEnvironment } from "@main/i18n/language";
import { loadAppSettings, saveAppSettings } from "@main/settings/settings-store";
import type { AppSettings } from "@shared/settings/default-settings";
import type { AppContext } from "./app-context";
import { applyRunOnStartup } from "./login/startup-launch";

export function registerSettingsHandlers(context: AppContext): void {
  const { handle, shell, workspaceManager } = context;

  handle("settings:get-all", () => loadAppSettings(workspaceManager));

  handle("settings:save", async (change) => {
    await saveAppSettings(change);
    const settings = await loadAppSettings(workspaceManager);
    // What counts is that a key is present, not its value: `{ runOnStartup: false }` touches only
    // the login entry, and turns it off.
    await applySettings(context, settings, (key) => key in change);
    return settings;
  });

  handle("i18n:get-environment", () => getI18nEnvironment(shell.app));

  // Not awaited, because registration is synchronous; a failure is logged and start-up goes on.
  loadAppSettings(workspaceManager)
    .then((settings) =>
      applySettings(context, settings, (key) => key === "shortcuts" || key === "runOnStartup"),
    )
    .catch((error) => console.error("[startup] Failed to apply startup settings:", error));
}

/** Makes the host follow those of the settings that act on it. */
async function applySettings(
  { shell, tray, globalDictationShortcut, workspaceManager }: AppContext,
  settings: AppSettings,
  touches: (key: keyof AppSettings) => boolean,
): Promise<void> {
  if (touches("minimizeToTrayOnClose")) void tray.setTrayEnabled(!!settings.minimizeToTrayOnClose);
  // Either key passes both values, so changing the engine alone keeps the saved path.
  if (touches("oruExecutablePath") || touches("oruEngine")) {
    setOruExecutableOverride(settings.oruExecutablePath, settings.oruEngine);
  }
  // Tabs that are already open would otherwise go on under the earlier mode.
  if (touches("permissionMode")) for (const tab of workspaceManager.tabs.all) tab.reconsiderRights();
  if (touches("language")) applyLanguageSetting(shell.app, settings.language);
  if (touches("shortcuts")) await globalDictationShortcut.apply(settings.shortcuts.globalDictation);
  // Last, because it can fail, and everything else that was saved must still take effect.
  if (touches("runOnStartup")) await applyRunOnStartup(shell, !!settings.runOnStartup);
}
