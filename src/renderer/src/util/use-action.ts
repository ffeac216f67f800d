import { formatIpcError } from "@renderer/util/ipc-error";
import { useState } from "react";

/** Runs one action at a time, and keeps the words of the last one's failure. */
export function useAction() {
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);

  async function run(action: () => Promise<unknown>): Promise<void> {
    if (busy) return;
    setBusy(true);
    setFailure(null);
    await action().catch((error) => setFailure(formatIpcError(error)));
    setBusy(false);
  }

  return { busy, failure, setFailure, run };
}
