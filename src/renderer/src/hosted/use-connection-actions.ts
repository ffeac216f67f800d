import { useCall } from "@renderer/util/use-call";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { isObject } from "@shared/util/guards";
import { useEffect } from "react";
import { beginSignIn, forgetSignIn, forgetSignInError, useSignIn } from "./sign-ins";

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
  const { authorization, error: signInError } = useSignIn(workspaceId);
  const { hosted } = oruDesktop;
  // Who comes back has read it.
  useEffect(() => () => forgetSignInError(workspaceId), [workspaceId]);

  function act<Reply extends IpcResult<unknown>>(ask: () => Promise<Reply>) {
    forgetSignInError(workspaceId);
    return call(async () => {
      const reply = await ask();
      await refresh();
      await reload();
      return isRefusedWrite(reply) ? { ok: false as const, error: "invalid" } : reply;
    });
  }

  return {
    busy,
    error: error ?? signInError,
    /** While the user is awaited in the browser. */
    authorization,
    signIn: (origin: string) => act(() => beginSignIn(workspaceId, origin.trim().replace(/\/$/, ""))),
    resume: (requestId: string) => act(() => hosted.resume(workspaceId, requestId)),
    disconnect() {
      forgetSignIn(workspaceId);
      return act(() => hosted.disconnect(workspaceId));
    },
  };
}
