import type { IpcResult } from "@shared/ipc/ipc-result";
import { useEffect, useRef, useState } from "react";

type AnyReply = IpcResult<unknown> & {
  /** Of a failure that lasts until this page is restored. */
  trashedPageId?: string;
};

const OFFLINE = { ok: false as const, error: "offline", definitive: false };

/** One call to the host at a time, with the code of the last one's failure. */
export function useCall() {
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<{ error: string; trashedPageId?: string } | null>(null);
  // Two clicks can come before the first one has been drawn.
  const running = useRef<object | null>(null);
  useEffect(
    () => () => {
      running.current = null;
    },
    [],
  );

  /** Answers nothing while another call runs, or when the view has gone or started over meanwhile. */
  async function call<Reply extends AnyReply>(
    ask: () => Promise<Reply>,
  ): Promise<Reply | typeof OFFLINE | undefined> {
    if (running.current) return undefined;
    const attempt = {};
    running.current = attempt;
    setBusy(true);
    setFailure(null);
    const reply = await ask().catch(() => OFFLINE);
    if (running.current !== attempt) return undefined;
    running.current = null;
    setBusy(false);
    if (!reply.ok) setFailure({ ...reply, error: reply.error || "unavailable" });
    return reply;
  }

  /** Forgets the last failure, and the reply that is still to come. */
  function reset() {
    running.current = null;
    setBusy(false);
    setFailure(null);
  }

  return {
    busy,
    error: failure?.error ?? null,
    trashedPageId: failure?.trashedPageId,
    call,
    reset,
  };
}
