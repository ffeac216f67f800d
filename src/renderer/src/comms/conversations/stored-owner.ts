import { useAppStore } from "@renderer/store/app-store";

/** The account that the active workspace is signed in with, as this computer knows it; empty without one. */
export async function readStoredOwner(): Promise<string> {
  const { activeWorkspace } = useAppStore.getState();
  const catalog = await oruDesktop.hosted.catalog().catch(() => null);
  const entries = catalog?.ok ? catalog.value : [];
  const own = entries.find(({ workspaceId }) => workspaceId === activeWorkspace?.id);
  return own?.connection.binding.accountId ?? "";
}
