import { closeAnd } from "@renderer/kit/dialog-focus";
import { t } from "@shared/i18n/translate";
import type { Store } from "../store";

export interface ConfirmOptions {
  title?: string;
  message: string;
  /** What the question is about, such as a folder; shown apart from the message. */
  detail?: string;
  confirmLabel?: string;
  cancelLabel?: string;
  danger?: boolean;
  /** Gives the cancel button the first focus, as the dangerous style does, so a stray Enter cannot agree. */
  focusCancel?: boolean;
  /** Not the answer to something that the user did, so they may be busy elsewhere when it opens. */
  unasked?: boolean;
  /** Where the user goes on when they refuse, unless they are back in a dialog that the question covered. */
  afterRefusal?(): void;
}

/** What to ask before something that the user typed is lost. */
export const discardQuestion = (message = t("editorGuard.discard")): ConfirmOptions => ({
  title: t("editorGuard.title"),
  message,
  confirmLabel: t("editorGuard.discardButton"),
  cancelLabel: t("editorGuard.keepEditing"),
  danger: true,
});

interface ConfirmRequest extends ConfirmOptions {
  resolve(confirmed: boolean): void;
}

/** The one confirmation on screen. */
export interface ConfirmSlice {
  confirmRequest: ConfirmRequest | null;

  /** A confirmation that still waits is answered false first, so no caller waits forever. */
  requestConfirm(options: ConfirmOptions): Promise<boolean>;
  resolveConfirm(confirmed: boolean): void;
}

export const createConfirmSlice = ({ get, set }: Store): ConfirmSlice => ({
  confirmRequest: null,

  requestConfirm(options) {
    get().confirmRequest?.resolve(false);
    return new Promise((resolve) => set({ confirmRequest: { ...options, resolve } }));
  },

  resolveConfirm(confirmed) {
    const { confirmRequest } = get();
    // What was asked may go elsewhere, and takes the focus along from where the question has given it back to.
    closeAnd(
      () => set({ confirmRequest: null }),
      () => confirmRequest?.resolve(confirmed),
    );
  },
});
