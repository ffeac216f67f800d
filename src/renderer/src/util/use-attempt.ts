import { useState } from "react";

/** Busy and failed flags around an action. It fails by rejecting or by answering false; one runs at a time. */
export function useAttempt() {
  const [busy, setBusy] = useState(false);
  const [failed, setFailed] = useState(false);

  async function attempt(action: () => Promise<unknown>): Promise<void> {
    if (busy) return;
    setBusy(true);
    setFailed(false);
    const result = await action().catch(() => false);
    setFailed(result === false);
    setBusy(false);
  }

  return { busy, failed, attempt, fail: () => setFailed(true) };
}
