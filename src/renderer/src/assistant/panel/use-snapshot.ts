import { useCopilotStore } from "@renderer/content/copilot-store";
import type { CopilotSnapshot } from "@shared/assistant/copilot";
import { useCallback, useEffect, useState } from "react";

/** The conversation, and calls that answer with it anew. */
export function useSnapshot() {
  const { snapshot, setSnapshot } = useCopilotStore();
  /** The host couldn't be reached. */
  const [failed, setFailed] = useState(false);

  /** False when the host refused or couldn't be reached. */
  const update = useCallback(
    async (call: () => Promise<CopilotSnapshot>): Promise<boolean> => {
      try {
        setSnapshot(await call());
        return true;
      } catch {
        setFailed(true);
        return false;
      }
    },
    [setSnapshot],
  );

  useEffect(() => {
    if (!useCopilotStore.getState().snapshot) void update(oruDesktop.copilot.get);
  }, [update]);

  return { snapshot, update, failed, setFailed };
}
