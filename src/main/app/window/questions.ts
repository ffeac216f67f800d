import { setTimeout as delay } from "node:timers/promises";
import { forgetShownEdits } from "@main/files/kept-edits";
import { appLog } from "@main/log/app-log";
import type { WarningOptions } from "@main/shell/desktop-types";
import { t } from "@shared/i18n/translate";
import type { AppState } from "../app-state";
import type { EditorGuard } from "./editor-guard";
import { unfinishedWork } from "./unfinished-work";
import { readUnsavedTexts } from "./unsaved-texts";

type Wording = Pick<WarningOptions, "title" | "message" | "confirmLabel" | "cancelLabel">;

/** A page that hangs doesn't keep the window open. */
const FORGET_TIMEOUT_MS = 3000;

/** True when the user agreed to lose the unsaved edits; null when the question could not be shown. */
export const confirmEditorDiscard = createQuestion(
  "unsaved changes",
  ({ editorGuard }) => ({
    title: t("editorGuard.title"),
    message: editorGuard.promptMessage(),
    confirmLabel: t("editorGuard.discardButton"),
    cancelLabel: t("editorGuard.keepEditing"),
  }),
  forgetEdits,
);

async function forgetEdits({ context, editorGuard }: AppState): Promise<void> {
  await forgetShownEdits();
  context?.broadcast("ui:edits-discarded", null);
  await Promise.race([untilForgotten(editorGuard), delay(FORGET_TIMEOUT_MS)]);
}

/** What a busy page has kept, and not forgotten when its window ends, would be back at the next start. */
async function untilForgotten(editorGuard: EditorGuard): Promise<void> {
  const texts = await readUnsavedTexts();
  if (texts.some(({ text }) => text !== null)) await editorGuard.untilClean();
}

/** The same for what would be cut off in the middle. */
export const confirmEndingWork = createQuestion("unfinished work", (state) => ({
  title: t("store.confirm.stillWorkingTitle"),
  message: unfinishedWork(state).join(" "),
  confirmLabel: t("editorGuard.quitButton"),
  cancelLabel: t("store.confirm.keepWorkingLabel"),
}));

/** Not every system's dialog blocks the window, so a second close or quit joins the question that is open. */
function createQuestion(
  subject: string,
  wordingFor: (state: AppState) => Wording,
  onAgreed?: (state: AppState) => Promise<void>,
) {
  const open = new WeakMap<AppState, Promise<boolean | null>>();
  async function settle(state: AppState): Promise<boolean | null> {
    const agreed = await ask(state, subject, wordingFor(state));
    if (agreed) await onAgreed?.(state);
    return agreed;
  }
  return (state: AppState): Promise<boolean | null> => {
    const answer = open.get(state) ?? settle(state).finally(() => open.delete(state));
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
