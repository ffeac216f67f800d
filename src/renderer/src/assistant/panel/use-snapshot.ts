import { useCopilotStore } from "@renderer/content/copilot-store";
import { formatIpcError } from "@renderer/util/ipc-error";
import { COPILOT_ERROR_CODES, type CopilotErrorCode, type CopilotSnapshot } from "@shared/assistant/copilot";
import { useCallback, useEffect, useState } from "react";

/** Why a call failed: the host's own code, else it couldn't be reached. */
type CallFailure = CopilotErrorCode | "connection";

/** The conversation, and calls that answer with it anew. */
export function useSnapshot() {
  const { snapshot, setSnapshot } = useCopilotStore();
  const [failure, setFailure] = useState<CallFailure | null>(null);

  const fail = useCallback((error: unknown) => {
    const words = formatIpcError(error);
    setFailure(COPILOT_ERROR_CODES.find((code) => code === words) ?? "connection");
  }, []);

  /** False when the host refused or couldn't be reached. */
  const update = useCallback(
    async (call: () => Promise<CopilotSnapshot>): Promise<boolean> => {
      try {
        setSnapshot(await call());
        // It would stand beside what did work.
        setFailure(null);
        return true;
      } catch (error) {
        fail(error);
        return false;
      }
    },
    [setSnapshot, fail],
  );

  useEffect(() => {
    if (!useCopilotStore.getState().snapshot) oruDesktop.copilot.get().then(setSnapshot, fail);
  }, [setSnapshot, fail]);

  return { snapshot, update, failure, fail, forgive: () => setFailure(null) };
}
