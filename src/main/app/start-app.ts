// The browser takes longest to start, so it is started first. Whatever this file imports delays it.
import { mkdirSync } from "node:fs";
import { getSettingsPath } from "@main/settings/settings-path";
import type { ShellApp } from "@main/shell/app-types";
import type { Shell } from "@main/shell/shell";
import {
  configureGuiDataDir,
  getExternalGuiDataDir,
  resolveDefaultGuiDataDir,
} from "@main/storage/app-data-paths";
import { keepToOwner } from "@main/storage/keep-to-owner";
import { migrateLegacyGuiData } from "@main/storage/legacy-data";
import { applyVoiceGpuSwitches, readVoiceDeviceSync } from "@main/voice/voice-gpu";
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import { endWithError } from "./end-with-error";
import { resolveProfileIdentity, saveProfileIdentity } from "./profile-identity";

/** For whoever typed a command; the window itself comes forward. */
const ALREADY_OPEN = `${ORU_DESKTOP_PRODUCT_NAME} is already open. Open other folders in its window.
To get a new version, quit it there, then start it again.`;

/** Takes a fresh process to the running application, or tells the user why not and ends it. */
export async function startApp(shell: Shell): Promise<void> {
  const { app } = shell;
  const externalUserDataDir = getExternalGuiDataDir();
  try {
    const appDataDir = app.getPath("appData");
    const userDataDir = externalUserDataDir ?? resolveDefaultGuiDataDir(appDataDir);
    if (!(await claimProfile(app, userDataDir))) {
      console.log(ALREADY_OPEN);
      return app.quit();
    }

    // Until the services stand there is nothing to ask about or to stop.
    let isQuitting = false;
    app.onBeforeQuit(() => {
      isQuitting = true;
    });
    applyVoiceGpuSwitches(app, process.platform, readVoiceDeviceSync(getSettingsPath()));
    await app.start();

    app.setName(ORU_DESKTOP_PRODUCT_NAME);
    if (!externalUserDataDir) await migrateLegacyGuiData({ appDataDir, userDataDir });
    const { onAppReady } = await import("./app-ready");
    if (!isQuitting) await onAppReady(shell);
  } catch (error) {
    await endWithError(shell, error);
  }
}

/** False when another process is using the data folder. */
async function claimProfile(app: ShellApp, userDataDir: string): Promise<boolean> {
  const identity = resolveProfileIdentity(userDataDir, process.env);
  app.setName(identity.secureStorageName);
  mkdirSync(userDataDir, { recursive: true, mode: 0o700 });
  keepToOwner(userDataDir);
  app.setUserDataPath(userDataDir);
  configureGuiDataDir(userDataDir);
  if (!(await app.requestInstanceLock())) return false;
  saveProfileIdentity(userDataDir, identity);
  return true;
}
