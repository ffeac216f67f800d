import { useCall } from "@renderer/util/use-call";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import type { DeviceAuthorization } from "@shared/hosted/sign-in";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { isObject } from "@shared/util/guards";
import { useState } from "react";
import { useSignInPolling } from "./use-sign-in-polling";

/** A resumed write passes the service's own answer on, which can be a refusal. */
function isRefusedWrite(reply: IpcResult<unknown>): boolean {
  return reply.ok && isObject(reply.value) && (reply.value.ok === false || reply.value.conflict === true);
}

/**
 * What a workspace's connection panel asks for, one thing at a time. `refresh` reads the connection again, and `reload`
 * all that hangs on it.
 */
export function useConnectionActions(
  workspaceId: string,
  refresh: () => Promise<void>,
  reload: () => Promise<void>,
) {
  const { busy, error, call } = useCall();
  const [authorization, setAuthorization] = useState<DeviceAuthorization | null>(null);
  const [signInError, setSignInError] = useState<string | null>(null);
  const { hosted } = oruDesktop;

  function act<Reply extends IpcResult<unknown>>(ask: () => Promise<Reply>) {
    setSignInError(null);
    return call(async () => {
      const reply = await ask();
      await refresh();
      await reload();
      return isRefusedWrite(reply) ? { ok: false as const, error: "invalid" } : reply;
    });
  }

  async function signIn(origin: string) {
    const reply = await act(() => hosted.start(workspaceId, origin.trim().replace(/\/$/, "")));
    if (reply?.ok) setAuthorization(reply.value);
  }

  useSignInPolling<HostedConnection>(
    authorization,
    () => hosted.poll(workspaceId),
    (reply) => {
      if (reply.ok && !reply.value) return;
      setSignInError(reply.ok ? null : reply.error);
      if (!reply.ok && reply.error === "offline") return;
      setAuthorization(null);
      if (reply.ok) void refresh();
    },
  );

  return {
    busy,
    error: error ?? signInError,
    /** While the user is awaited in the browser. */
    authorization,
    signIn,
    resume: (requestId: string) => act(() => hosted.resume(workspaceId, requestId)),
    disconnect() {
      // The host ends a sign-in that is under way.
      setAuthorization(null);
      return act(() => hosted.disconnect(workspaceId));
    },
  };
}
