import { onRecordsChanged } from "@renderer/records/use-zol-read";
import { useAppStore } from "@renderer/store/app-store";
import { useEffect, useState } from "react";
import { requestComms } from "../request";
import { createPanel } from "./panel";

/**
 * The panel of the active workspace. Another workspace may belong to another account, so it gets another panel: nothing
 * that was read before stays in sight, and replies that are still on their way reach nobody.
 */
export function usePanel() {
  const workspaceId = useAppStore((state) => state.activeWorkspace?.id);
  const [held, setHeld] = useState(() => {
    const { commsLanding } = useAppStore.getState();
    return { workspaceId, panel: createPanel(commsLanding, requestComms) };
  });
  const { panel } = held;
  if (held.workspaceId !== workspaceId)
    setHeld({ workspaceId, panel: createPanel(panel.store.getState().section, requestComms) });

  useEffect(() => useAppStore.setState({ commsLanding: "attention" }), []);
  useEffect(() => panel.start(), [panel]);
  useEffect(() => {
    if (!workspaceId) return;
    return onRecordsChanged([workspaceId], (reason) => reason === "connection" && panel.readAll());
  }, [panel, workspaceId]);
  return { panel, workspaceId };
}
