import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { FlowDraft } from "@shared/records/zol-create-flow";
import { useEffect, useState } from "react";

interface DraftAutosave extends Omit<FlowDraft, "updatedAt"> {
  workspaceId: string;
  scope: string;
  /** A submitted request is no draft any more. */
  enabled: boolean;
}

/** Sends each change to the host at once, so that none is lost with the window. Tells whether the last save failed. */
export function useDraftAutosave({ workspaceId, scope, input, step, enabled }: DraftAutosave): boolean {
  const [failed, setFailed] = useState(false);
  const guard = useStaleGuard();

  useEffect(() => {
    if (!enabled) return;
    const isNewest = guard.begin();
    const draft = { input, step, updatedAt: Date.now() };
    void oruDesktop.zol
      .saveFlowDraft(workspaceId, { scope, draft })
      .then(
        ({ ok }) => ok,
        () => false,
      )
      .then((ok) => isNewest() && setFailed(!ok));
  }, [workspaceId, scope, input, step, enabled, guard]);

  return failed;
}
