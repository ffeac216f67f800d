import { type TextKey, t } from "@shared/i18n/translate";
import type { Store } from "../store";

const CONFIRM_LABELS = {
  switch: "store.confirm.switchAnywayLabel",
  new: "store.confirm.startAnywayLabel",
  fork: "store.confirm.forkAnywayLabel",
  clone: "store.confirm.cloneAnywayLabel",
  workspace: "store.confirm.switchAnywayLabel",
  changeFolder: "store.confirm.changeAnywayLabel",
} as const satisfies Record<string, TextKey>;

export type SessionChange = keyof typeof CONFIRM_LABELS;

export async function confirmSessionChange({ get }: Store, change: SessionChange): Promise<boolean> {
  if (!get().isStreaming) return true;
  return get().requestConfirm({
    title: t("store.confirm.stillWorkingTitle"),
    message: t(`store.confirm.${change}Message`),
    confirmLabel: t(CONFIRM_LABELS[change]),
    cancelLabel: t("store.confirm.keepWorkingLabel"),
    danger: true,
  });
}
