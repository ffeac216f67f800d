import type { FlowDraft } from "@shared/records/zol-create-flow";
import { useEffect, useRef, useState } from "react";

interface DraftAutosave extends Omit<FlowDraft, "updatedAt"> {
  workspaceId: string;
  scope: string;
  /** A submitted request is no draft any more. */
  enabled: boolean;
}

/** Sends each change to the host at once, so that none is lost with the window. Tells whether the last save failed. */
export function useDraftAutosave({ workspaceId, scope, input, step, enabled }: DraftAutosave): boolean {
  const [failed, setFailed] = useState(false);
  const latest = useRef(0);

  useEffect(() => {
    if (!enabled) return;
    const save = ++latest.current;
    const draft = { input, step, updatedAt: Date.now() };
    void oruDesktop.zol
      .saveFlowDraft(workspaceId, { scope, draft })
      .then(
        ({ ok }) => ok,
        () => false,
      )
      .then((ok) => save === latest.current && setFailed(!ok));
  }, [workspaceId, scope, input, step, enabled]);

  return failed;
}
