import type { DeviceAuthorization } from "@shared/hosted/sign-in";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { create } from "zustand";
import { pollSignIn } from "./poll-sign-in";

interface SignIn {
  /** While the user is awaited in the browser. */
  authorization: DeviceAuthorization | null;
  error: string | null;
}

const NONE: SignIn = { authorization: null, error: null };

/** By workspace. The user is in the browser meanwhile, and may come back to any page of the application. */
const useSignIns = create<Record<string, SignIn>>(() => ({}));

const signInOf = (all: Record<string, SignIn>, workspaceId: string) => all[workspaceId] ?? NONE;

function change(workspaceId: string, changed: Partial<SignIn>): void {
  useSignIns.setState((all) => ({ [workspaceId]: { ...signInOf(all, workspaceId), ...changed } }));
}

export const useSignIn = (workspaceId: string): SignIn => useSignIns((all) => signInOf(all, workspaceId));

export const forgetSignInError = (workspaceId: string) => change(workspaceId, { error: null });

/** The host ends it with the connection. */
export const forgetSignIn = (workspaceId: string) => change(workspaceId, NONE);

/** `hearEnd` is told why it came to nothing, or null. */
export async function beginSignIn(
  workspaceId: string,
  origin: string,
  hearEnd?: (error: string | null) => void,
): Promise<IpcResult<DeviceAuthorization>> {
  const reply = await oruDesktop.hosted.start(workspaceId, origin);
  if (!reply.ok) return reply;
  const authorization = reply.value;
  change(workspaceId, { authorization, error: null });

  const stopPolling = pollSignIn(
    authorization,
    () => oruDesktop.hosted.poll(workspaceId),
    (answer) => {
      if (answer.ok && !answer.value) return;
      const error = answer.ok ? null : answer.error;
      if (error === "offline") return change(workspaceId, { error });
      change(workspaceId, { authorization: null, error });
      hearEnd?.(error);
    },
  );
  const unsubscribe = useSignIns.subscribe((all) => {
    if (signInOf(all, workspaceId).authorization === authorization) return;
    unsubscribe();
    stopPolling();
  });
  return reply;
}
