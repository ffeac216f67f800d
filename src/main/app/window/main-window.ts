/*
 * Creates, shows and reloads the one main window, and decides what a request to close it leads to.
 * `state.mainWindow` is the shared record of that window: it is set on creation and cleared when
 * the window closes, so the next call to show it builds a new one. The editor guard in the same
 * state tells whether a reload or close must first ask about unsaved edits.
 */
import { leaveShownEdits } from "@main/files/kept-edits";
import { appLog } from "@main/log/app-log";
import type { Vetoable } from "@main/shell/app-types";
import type { ShellWindow } from "@main/shell/window-types";
import { isWebUrl } from "@main/system/web-url";
import { workspaceTrustStore } from "@main/trust/workspace-trust";
import { DEV_SERVER_URL } from "@main/util/installation";
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import type { AppContext } from "../app-context";
import type { AppState } from "../app-state";
import { shouldHideToTray } from "../tray/tray-decision";
import { confirmEditorDiscard } from "./questions";
import { unfinishedWork } from "./unfinished-work";
import { readUnsavedTexts } from "./unsaved-texts";
import { placeWindow } from "./window-placement";

/** Until the page reports its theme's colour. */
const INITIAL_BACKGROUND = "#0a0a0a";

/** A request that comes before the handlers stand needs no memory: start-up is about to show the window. */
export function showMainWindow(state: AppState): void {
  if (state.isQuitting) return;
  if (state.mainWindow) state.mainWindow.show();
  else if (state.context) state.mainWindow = createMainWindow(state, state.context);
}

export async function reloadMainWindowWithGuard(state: AppState, ignoreCache: boolean): Promise<void> {
  if (!state.mainWindow) return;
  // Both a refusal and null, when the question could not be shown, leave the page as it is.
  if (state.editorGuard.needsPrompt() && !(await confirmEditorDiscard(state))) return;
  // The window may have closed while the question was open, hence the second check for null.
  state.mainWindow?.reload({ ignoreCache });
}

function createMainWindow(state: AppState, context: AppContext): ShellWindow {
  const { shell, workspaceManager, iconPath } = context;
  const window = shell.windows.create({
    title: ORU_DESKTOP_PRODUCT_NAME,
    iconPath,
    backgroundColor: INITIAL_BACKGROUND,
    place: placeWindow,
    permissions: ["microphone", "clipboard-read", "clipboard-sanitized-write", "notifications", "fullscreen"],
    // Passed as functions, so each call sees the panel root that is active then, not the one at
    // creation.
    isPreviewTrusted: () => workspaceTrustStore.isTrusted(workspaceManager.getActivePanelRoot()),
    previewRoot: () => workspaceManager.getActivePanelRoot(),
    readKeptTexts: readUnsavedTexts,
  });

  window.onCloseRequested((close) => void guardClose(state, context, window, close));
  window.onPageReset(() => {
    state.editorGuard.reset();
    leaveShownEdits();
  });
  window.onClosed(() => {
    // A late event from an old window must not clear the record of its successor.
    if (state.mainWindow !== window) return;
    state.mainWindow = null;
    // The edits went with the page; a quit that still asked about them could leave the host without a window.
    state.editorGuard.reset();
  });
  window.onOpenRequested((url) => {
    if (!isWebUrl(url)) return;
    shell.opener.openUrl(url).catch((error) => appLog.warn("app", "Could not open a link", error));
  });

  if (DEV_SERVER_URL) window.openDevTools();
  return window;
}

/**
 * Runs without a pause up to its first `await`, so `preventDefault` is called while the close
 * request is still being handled. Keep it ahead of anything awaited. The order of the branches
 * matters: hiding loses nothing and needs no question, and a quit under way passes before the
 * checks that could hold it up.
 */
async function guardClose(state: AppState, { tray }: AppContext, window: ShellWindow, close: Vetoable) {
  const hides = shouldHideToTray({
    isQuitting: state.isQuitting,
    enabled: tray.isTrayEnabled(),
    platform: process.platform,
    trayAvailable: tray.isTrayAvailable(),
  });
  if (hides) {
    close.preventDefault();
    window.hide();
    await tray.notifyFirstHide();
  } else if (state.isQuitting) {
    return;
  } else if (process.platform !== "darwin" && unfinishedWork(state).length > 0) {
    // The last window takes the application along, and only a quit asks about what is still at work.
    close.preventDefault();
    state.shell.app.quit();
  } else if (state.editorGuard.needsPrompt()) {
    close.preventDefault();
    if (!(await confirmEditorDiscard(state))) return;
    // Marks the edits as given up, so that the close requested next finds `needsPrompt()` false
    // and does not ask again.
    state.editorGuard.confirmDiscard();
    window.close();
  }
}
