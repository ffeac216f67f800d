import { t } from "@shared/i18n/translate";

/** Mirrors whether the page holds unsaved edits, so that close, reload and quit can decide at once. */
export interface EditorGuard {
  setDirty(dirty: boolean, fileName: string | null): void;
  reset(): void;
  needsPrompt(): boolean;
  /** Resolves once the page reports that nothing is unsaved, or is gone. */
  untilClean(): Promise<void>;
  /** Holds until the next report of edits. */
  confirmDiscard(): void;
  promptMessage(): string;
}

export function createEditorGuard(): EditorGuard {
  let unsaved: { fileName: string | null; discardConfirmed: boolean } | null = null;
  let waiting: (() => void)[] = [];

  function reset(): void {
    unsaved = null;
    for (const resolve of waiting) resolve();
    waiting = [];
  }

  return {
    setDirty(dirty, fileName) {
      if (dirty) unsaved = { fileName, discardConfirmed: false };
      else reset();
    },
    reset,
    needsPrompt: () => unsaved !== null && !unsaved.discardConfirmed,
    untilClean: () =>
      new Promise((resolve) => {
        if (unsaved) waiting.push(resolve);
        else resolve();
      }),
    confirmDiscard() {
      if (unsaved) unsaved.discardConfirmed = true;
    },
    promptMessage: () =>
      unsaved?.fileName
        ? t("editorGuard.discardFile", { fileName: unsaved.fileName })
        : t("editorGuard.discard"),
  };
}
