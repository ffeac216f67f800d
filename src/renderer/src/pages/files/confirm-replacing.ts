import { useAppStore } from "@renderer/store/app-store";
import { t } from "@shared/i18n/translate";

/** Before a file goes back to what was saved. One that is missing has nothing to lose. */
export async function confirmReplacing(name: string, diskDigest: string | null): Promise<boolean> {
  if (diskDigest === null) return true;
  return useAppStore.getState().requestConfirm({
    title: t("workspaceContent.replaceTitle", { name }),
    message: t("workspaceContent.replaceMessage"),
    confirmLabel: t("workspaceContent.restoreSaved"),
    danger: true,
  });
}
