import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { useAppStore } from "@renderer/store/app-store";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { OnboardingAuthorization, OnboardingOptions, OnboardingResult } from "@shared/hosted/sign-in";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { useEffect, useEffectEvent, useState } from "react";
import { pollSignIn } from "./poll-sign-in";

/** These pass by themselves, so the user's approval is still worth waiting for. */
const PASSING_ERRORS = ["offline", "storage", "disk", "workspace-not-ready"];

/**
 * False when the user stays where they are. It needs no dialog: the first workspace takes the welcome screen away, with
 * all that it shows.
 */
async function enterWorkspace({ workspaceId, name }: OnboardingResult, returning: boolean): Promise<boolean> {
  const { loadWorkspaces, activateWorkspace, activeWorkspace } = useAppStore.getState();
  await loadWorkspaces();
  if (returning && workspaceId === activeWorkspace?.id) return true;
  if (!(await activateWorkspace(workspaceId))) return false;
  await openWorkspaceSection(workspaceId, name, "home");
  return true;
}

interface SignInAttempt {
  /** While the user is awaited in the browser. */
  authorization: OnboardingAuthorization | null;
  /** It begins, or the connected workspace is being opened. */
  busy: boolean;
  error: string | null;
}

interface SignInSteps {
  /** Whether the user stays where they are when they are in the workspace already. */
  returning: boolean;
  onRefused(code: string): void;
  onEntered(): void;
}

/** Signs in once, for as long as the component is there, and shows the workspace that the user chose. */
export function useSignInAttempt(
  options: OnboardingOptions,
  { returning, onRefused, onEntered }: SignInSteps,
): SignInAttempt {
  const [authorization, setAuthorization] = useState<OnboardingAuthorization | null>(null);
  const [busy, setBusy] = useState(true);
  const [error, setError] = useState<string | null>(null);

  function stop(code: string) {
    setAuthorization(null);
    setError(code);
    setBusy(false);
  }

  const begin = useEffectEvent(() => oruDesktop.hosted.begin(options));
  const hearBegin = useEffectEvent((reply: IpcResult<OnboardingAuthorization>) => {
    if (!reply.ok) {
      stop(reply.error);
      onRefused(reply.error);
      return;
    }
    setAuthorization(reply.value);
    setBusy(false);
  });

  const guard = useStaleGuard();
  useEffect(() => {
    const isLatest = guard.begin();
    const begun = begin().catch(() => ({ ok: false as const, error: "offline" }));
    void begun.then((reply) => isLatest() && hearBegin(reply));
    return () => {
      begun
        .then(async (reply) => void (reply.ok && (await oruDesktop.hosted.cancel(reply.value.attemptId))))
        .catch(() => {});
    };
  }, [guard]);

  const hearFinish = useEffectEvent((reply: IpcResult<OnboardingResult | null>) => {
    if (!reply.ok) return PASSING_ERRORS.includes(reply.error) ? setError(reply.error) : stop(reply.error);
    setError(null);
    if (reply.value) void enter(reply.value);
  });
  useEffect(() => {
    if (!authorization) return;
    const finish = () => oruDesktop.hosted.finish(authorization.attemptId);
    return pollSignIn(authorization, finish, (reply) => hearFinish(reply));
  }, [authorization]);

  async function enter(result: OnboardingResult) {
    setAuthorization(null);
    setBusy(true);
    if (await enterWorkspace(result, returning)) onEntered();
    else setBusy(false);
  }

  return { authorization, busy, error };
}
