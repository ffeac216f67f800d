import { useAppStore } from "../app-store";

const activeId = () => useAppStore.getState().activeWorkspace?.id;

/** For work that waits: tells afterwards whether the workspace that is active now still is. */
export function watchWorkspace(): () => boolean {
  const id = activeId();
  return () => activeId() === id;
}
