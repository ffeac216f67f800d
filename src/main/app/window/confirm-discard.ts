import { appLog } from "@main/log/app-log";
import { t } from "@shared/i18n/translate";
import type { AppState } from "../app-state";

/** Not every system's dialog blocks the window, so a second close or quit joins the question that is open. */
const openQuestions = new WeakMap<AppState, Promise<boolean | null>>();

/** True when the user chose to discard the unsaved edits; null when the question could not be shown. */
export function confirmEditorDiscard(state: AppState): Promise<boolean | null> {
  const question = openQuestions.get(state) ?? ask(state).finally(() => openQuestions.delete(state));
  openQuestions.set(state, question);
  return question;
}

async function ask({ shell, mainWindow, editorGuard }: AppState): Promise<boolean | null> {
  if (mainWindow && !mainWindow.isDestroyed() && !mainWindow.isVisible()) mainWindow.show();
  try {
    return await shell.dialogs.confirmWarning({
      parent: mainWindow,
      title: t("editorGuard.title"),
      message: editorGuard.promptMessage(),
      confirmLabel: t("editorGuard.discardButton"),
      cancelLabel: t("editorGuard.keepEditing"),
    });
  } catch (error) {
    appLog.warn("app", "Could not ask about unsaved changes", error);
    return null;
  }
}
