import { forgetShownEdits } from "@main/files/kept-edits";
import { appLog } from "@main/log/app-log";
import type { WarningOptions } from "@main/shell/desktop-types";
import { t } from "@shared/i18n/translate";
import type { AppState } from "../app-state";
import { unfinishedWork } from "./unfinished-work";

type Wording = Pick<WarningOptions, "title" | "message" | "confirmLabel" | "cancelLabel">;

const askAboutEdits = createQuestion("unsaved changes", ({ editorGuard }) => ({
  title: t("editorGuard.title"),
  message: editorGuard.promptMessage(),
  confirmLabel: t("editorGuard.discardButton"),
  cancelLabel: t("editorGuard.keepEditing"),
}));

/** True when the user agreed to lose the unsaved edits; null when the question could not be shown. */
export async function confirmEditorDiscard(state: AppState): Promise<boolean | null> {
  const agreed = await askAboutEdits(state);
  if (agreed) {
    await forgetShownEdits();
    state.context?.broadcast("ui:edits-discarded", null);
  }
  return agreed;
}

/** The same for what would be cut off in the middle. */
export const confirmEndingWork = createQuestion("unfinished work", (state) => ({
  title: t("store.confirm.stillWorkingTitle"),
  message: unfinishedWork(state).join(" "),
  confirmLabel: t("editorGuard.quitButton"),
  cancelLabel: t("store.confirm.keepWorkingLabel"),
}));

/** Not every system's dialog blocks the window, so a second close or quit joins the question that is open. */
function createQuestion(subject: string, wordingFor: (state: AppState) => Wording) {
  const open = new WeakMap<AppState, Promise<boolean | null>>();
  return (state: AppState): Promise<boolean | null> => {
    const answer =
      open.get(state) ?? ask(state, subject, wordingFor(state)).finally(() => open.delete(state));
    open.set(state, answer);
    return answer;
  };
}

async function ask(
  { shell, mainWindow }: AppState,
  subject: string,
  wording: Wording,
): Promise<boolean | null> {
  if (mainWindow && !mainWindow.isDestroyed() && !mainWindow.isVisible()) mainWindow.show();
  try {
    return await shell.dialogs.confirmWarning({ parent: mainWindow, ...wording });
  } catch (error) {
    appLog.warn("app", `Could not ask about ${subject}`, error);
    return null;
  }
}
