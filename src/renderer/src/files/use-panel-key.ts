import { useAppStore } from "@renderer/store/app-store";
import { usePanelRoot } from "@renderer/store/workspaces/panel-root";

/** Changes whenever the file channels start to answer for another folder. Null without a workspace. */
export function usePanelKey(): string | null {
  const id = useAppStore((state) => state.activeWorkspace?.id);
  const root = usePanelRoot();
  return id === undefined ? null : `${id}:${root}`;
}
