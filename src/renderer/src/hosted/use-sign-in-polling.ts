import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { DeviceAuthorization } from "@shared/hosted/sign-in";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { useEffect, useEffectEvent } from "react";

const OFFLINE = { ok: false as const, error: "offline" };
const EXPIRED = { ok: false as const, error: "authorization-expired" };

/**
 * Asks how a sign-in goes, at the pace that the service wants, for as long as there is an `authorization`.
 * No reply is heard after that. An ok reply with null means that the user has not answered yet.
 */
export function useSignInPolling<Result>(
  authorization: DeviceAuthorization | null,
  ask: () => Promise<IpcResult<Result | null>>,
  hear: (reply: IpcResult<Result | null>) => void,
): void {
  const askNow = useEffectEvent(ask);
  const tell = useEffectEvent(hear);
  const guard = useStaleGuard();

  useEffect(() => {
    const isLatest = guard.begin();
    if (!authorization) return;
    const { expiresAt, interval } = authorization;
    const wait = () => setTimeout(poll, interval * 1_000);
    let timer = wait();

    async function poll() {
      const reply = Date.now() >= expiresAt ? EXPIRED : await askNow().catch(() => OFFLINE);
      if (!isLatest()) return;
      timer = wait();
      tell(reply);
    }

    return () => clearTimeout(timer);
  }, [authorization, guard]);
}
