import { useAppStore } from "@renderer/store/app-store";
import { t } from "@shared/i18n/translate";

async function hasOwnContent(workspaceId: string): Promise<boolean> {
  try {
    const shown = await oruDesktop.content.get(workspaceId);
    if (!shown.ok || shown.value.hosted) return false;
    const { pages, items } = shown.value;
    return pages.some(({ trashRootId }) => !trashRootId) || items.some(({ trashed }) => !trashed);
  } catch {
    return false;
  }
}

/** A connected workspace shows what the service keeps, and no longer what lies on this device. */
export async function confirmConnecting(workspaceId: string): Promise<boolean> {
  if (!(await hasOwnContent(workspaceId))) return true;
  return useAppStore.getState().requestConfirm({
    title: t("hosted.replaceTitle"),
    message: t("hosted.replaceMessage"),
    confirmLabel: t("hosted.replaceConfirm"),
  });
}
