import { t } from "@shared/i18n/translate";

/** Mirrors whether the page holds unsaved edits, so that close, reload and quit can decide at once. */
export interface EditorGuard {
  setDirty(dirty: boolean, fileName: string | null): void;
  reset(): void;
  needsPrompt(): boolean;
  /** Holds until the next report of edits. */
  confirmDiscard(): void;
  promptMessage(): string;
}

export function createEditorGuard(): EditorGuard {
  let unsaved: { fileName: string | null; discardConfirmed: boolean } | null = null;
  return {
    setDirty(dirty, fileName) {
      unsaved = dirty ? { fileName, discardConfirmed: false } : null;
    },
    reset() {
      unsaved = null;
    },
    needsPrompt: () => unsaved !== null && !unsaved.discardConfirmed,
    confirmDiscard() {
      if (unsaved) unsaved.discardConfirmed = true;
    },
    promptMessage: () =>
      unsaved?.fileName
        ? t("editorGuard.discardFile", { fileName: unsaved.fileName })
        : t("editorGuard.discard"),
  };
}
