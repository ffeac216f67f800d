import { useState } from "react";

/** Busy and failed flags around an action. It fails by rejecting or by answering false; one runs at a time. */
export function useAttempt() {
  const [busy, setBusy] = useState(false);
  const [failed, setFailed] = useState(false);

  /** True when it succeeded. */
  async function attempt(action: () => Promise<unknown>): Promise<boolean> {
    if (busy) return false;
    setBusy(true);
    setFailed(false);
    const result = await action().catch(() => false);
    setFailed(result === false);
    setBusy(false);
    return result !== false;
  }

  return { busy, failed, attempt, fail: () => setFailed(true) };
}
