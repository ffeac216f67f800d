import { useCopilotStore } from "@renderer/content/copilot-store";
import type { CopilotSnapshot } from "@shared/assistant/copilot";
import { useCallback, useEffect, useState } from "react";

/** The conversation as the host last told it, and calls that answer with it anew. */
export function useSnapshot() {
  const { snapshot, setSnapshot } = useCopilotStore();
  /** The host couldn't be reached. */
  const [failed, setFailed] = useState(false);

  useEffect(() => {
    const { get, onChanged } = oruDesktop.copilot;
    let changed = false;
    const undo = onChanged((pushed) => {
      changed = true;
      setSnapshot(pushed);
    });
    get().then(
      (first) => changed || setSnapshot(first),
      () => setFailed(true),
    );
    return undo;
  }, [setSnapshot]);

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

  return { snapshot, update, failed, setFailed };
}
