import { useAppStore } from "@renderer/store/app-store";
import { hasOwnContent } from "@shared/content/own-content";
import { t } from "@shared/i18n/translate";

async function showsOwnContent(workspaceId: string): Promise<boolean> {
  try {
    const shown = await oruDesktop.content.get(workspaceId);
    return shown.ok && !shown.value.hosted && hasOwnContent(shown.value);
  } catch {
    return false;
  }
}

/** A connected workspace shows what the service keeps, and no longer what lies on this device. */
export async function confirmConnecting(workspaceId: string): Promise<boolean> {
  if (!(await showsOwnContent(workspaceId))) return true;
  return useAppStore.getState().requestConfirm({
    title: t("hosted.replaceTitle"),
    message: t("hosted.replaceMessage"),
    confirmLabel: t("hosted.replaceConfirm"),
  });
}
