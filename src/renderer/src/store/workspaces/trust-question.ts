import { t } from "@shared/i18n/translate";
import type { ConfirmOptions } from "../interface/confirm-slice";

export const trustQuestion = (folder: string, message: string): ConfirmOptions => ({
  title: t("store.confirm.trustWorkspaceTitle"),
  message,
  detail: folder,
  confirmLabel: t("permissionRules.trustWorkspaceButton"),
  cancelLabel: t("store.confirm.keepUntrustedLabel"),
  // The question can come right after the Enter that sent a prompt.
  focusCancel: true,
  unasked: true,
});
