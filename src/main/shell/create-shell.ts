/*
 * Joins the window keeper, the desktop services, the quit sequence and the message router into one
 * shell. These parts need each other in a circle, so they get functions that look up the window,
 * the name or the data folder only when called. The name, the data folder and the browser switches
 * are shared through the closure, and the app object is what changes them. The data folder has to
 * be set before the instance lock is requested, and `start` then hooks the signals and warms up
 * the windows.
 */
import { APP_VERSION, IS_PACKAGED } from "@main/util/installation";
import { createEmitter } from "@shared/util/emitter";
import type { ShellApp } from "./app-types";
import type { Switch } from "./browser/switches";
import { createDesktopServices } from "./desktop/desktop-services";
import { preferredLanguages } from "./desktop/preferred-languages";
import { systemFolder } from "./desktop/system-folders";
import { acquireInstanceLock } from "./lifecycle/instance-lock";
import { createQuitSequence } from "./lifecycle/quit-sequence";
import type { Shell } from "./shell";
import { createRouter } from "./transport/router";
import { createPageNotifications } from "./window/page-notifications";
import { WindowKeeper } from "./window/window-keeper";
import { createGlobalShortcuts } from "./x11/global-shortcuts";

const QUIT_SIGNALS = ["SIGINT", "SIGTERM", "SIGHUP"] as const;

/** The desktop made of this Node process and an installed Chromium. Creating it touches nothing. */
export function createShell(): Shell {
  const router = createRouter();
  const secondInstance = createEmitter();
  // The window keeper holds this same array, and `appendSwitch` adds to it in place. A new array
  // assigned here would never reach the keeper.
  const switches: Switch[] = [];
  let name = "";
  // Keeps the secure storage name steady: after `setName("a")`, `start()` and `setName("b")`, the
  // app name is "b" but the storage name is still "a".
  let nameAtStart: string | undefined;
  let userDataPath: string | undefined;

  function dataDir(): string {
    if (!userDataPath) throw new Error("The data folder has not been set");
    return userDataPath;
  }

  /** The browser ends by itself when its pipe closes. */
  function exit(code: number) {
    dispose();
    process.exit(code);
  }

  // `windows` is declared further down, so it may only be read inside these functions; reading it
  // while the shell is being created would throw.
  const quitting = createQuitSequence({ closeWindows: () => windows.closeAll(), exit: () => exit(0) });

  const windows: WindowKeeper = new WindowKeeper({
    router,
    switches,
    dataDir,
    quit: quitting.quit,
    downloads: {
      downloadsDir: () => systemFolder("downloads"),
      askWhere: (defaultPath) => services.dialogs.save({ defaultPath, parent: windows.current }),
      async tellFailure(name) {
        // Start-up doesn't wait for the texts.
        const { t } = await import("@shared/i18n/translate");
        await services.dialogs.showError(name, t("errors.fs.notSaved"));
      },
    },
  });

  // `dispose` is taken out for `exit`, so the rest can be spread into the shell without it.
  const { dispose, ...services } = createDesktopServices({
    appName: () => name,
    secureStorageName: () => nameAtStart ?? name,
    loadFallbackDialogs: async () => (await import("./picker/picker-dialogs")).pickerDialogs,
    pageNotifications: createPageNotifications(router, () => windows.current),
    nativeWindowId: () => windows.current?.nativeId,
  });

  const app: ShellApp = {
    version: APP_VERSION,
    isPackaged: IS_PACKAGED,
    setName(newName) {
      name = newName;
    },
    getPath: (folder) => (folder === "userData" ? dataDir() : systemFolder(folder)),
    setUserDataPath(path) {
      userDataPath = path;
    },
    getPreferredLanguages: preferredLanguages,
    getVersions: () => ({ shell: APP_VERSION, browser: windows.browserVersion, node: process.versions.node }),

    requestInstanceLock: () => acquireInstanceLock(dataDir(), secondInstance.emit),
    appendSwitch: (switchName, value) => void switches.push([switchName, value]),
    start() {
      nameAtStart = name;
      // A handler replaces Node's default of ending at once, which would skip the quit sequence.
      for (const signal of QUIT_SIGNALS) process.on(signal, quitting.quitBySignal);
      return windows.warmUp();
    },
    quit: quitting.quit,
    exit,

    onSecondInstance: secondInstance.on,
    // A plain program has no dock icon to be activated by; starting it again does the same.
    onActivate: () => () => {},
    // During a quit the closing of the windows is expected, so the listener isn't called.
    onAllWindowsClosed: (listener) => windows.onAllClosed(() => quitting.isUnderWay() || listener()),
    onBeforeQuit: quitting.onBeforeQuit,
    onWillQuit: quitting.onWillQuit,
  };

  return {
    ...services,
    app,
    windows,
    ipc: {
      handle: router.handle,
      on: router.on,
      broadcast: (channel, payload) => windows.current?.send(channel, payload),
    },
    shortcuts: createGlobalShortcuts(),
  };
}
