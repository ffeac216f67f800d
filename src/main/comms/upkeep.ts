import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { createStaleGuard } from "@shared/util/stale-guard";
import type { CommsBridge } from "./comms-bridge";
import type { CommsAiConsentService } from "./consent";
import type { CommsOwnerGuard } from "./owner-guard";
import { CommsRefreshLoop } from "./refresh-loop";
import type { CommsClientShareService } from "./shares/comms-client-share-service";

interface Services {
  workspaceManager: WorkspaceManager;
  hosted: HostedConnectionService;
  bridge: CommsBridge;
  guard: CommsOwnerGuard;
  consent: CommsAiConsentService;
  shares: CommsClientShareService;
  renewCopy(): Promise<void>;
}

/** Keeps the index and the shared conversations current, for as long as the workspace of their owner is active. */
export function createCommsUpkeep(services: Services) {
  const { workspaceManager, hosted, bridge, guard, consent, shares, renewCopy } = services;
  const loop = new CommsRefreshLoop(refresh);
  /** Whether the loop is to run: a decision that took its time must not undo a later one. */
  const decisions = createStaleGuard();
  let owner: string | null = null;

  async function activeAccount(): Promise<string | null> {
    const workspaceId = workspaceManager.getActiveWorkspaceId();
    const connection = workspaceId === null ? null : await hosted.descriptor(workspaceId);
    return connection?.binding.accountId ?? null;
  }

  async function mayGoOn(account: string, signal: AbortSignal): Promise<boolean> {
    const isActive = (await activeAccount()) === account;
    // The loop may have been started again since; that is not for a stopped cycle to end.
    if (signal.aborted) return false;
    if (!isActive) loop.stop();
    return isActive;
  }

  async function refresh(signal: AbortSignal): Promise<void> {
    const account = owner;
    if (account === null || !(await mayGoOn(account, signal))) return;
    await guard.assert(account);
    const { partial } = await bridge.request({ kind: "refresh" }, signal);
    await renewCopy();
    if (!(await mayGoOn(account, signal))) return;
    const maySort = (await consent.status()).gmail;
    try {
      if (maySort) await sortNew(signal);
    } finally {
      // What clients read of the conversations doesn't depend on how the outside model sorts them.
      if (!signal.aborted) await shares.syncAll(account);
    }
    // Longer waits spare the outside model. Without it, a source that is out of reach is no reason for them.
    if (maySort && partial === true) throw new Error("Partial source refresh");
  }

  async function sortNew(signal: AbortSignal): Promise<void> {
    await bridge.request({ kind: "classifyNew" }, signal);
    await renewCopy();
  }

  function keepCurrent(account: string): void {
    decisions.begin();
    if (owner !== null && owner !== account) loop.stop();
    owner = account;
    loop.start();
  }

  function stop(): void {
    decisions.begin();
    loop.stop();
    owner = null;
  }

  /** Without being asked the loop runs only for somebody who shares conversations with clients. */
  async function findSharer(): Promise<string | null> {
    const account = await activeAccount();
    if (account === null || !(await shares.hasShares(account))) return null;
    await guard.assert(account);
    return account;
  }

  async function follow(): Promise<void> {
    const isLatest = decisions.begin();
    const account = await findSharer().catch(() => null);
    if (!isLatest()) return;
    if (account === null) stop();
    else keepCurrent(account);
  }

  const unfollow = workspaceManager.onActiveWorkspaceChanged(follow);
  void follow();

  return {
    keepCurrent,
    stop() {
      unfollow();
      stop();
    },
  };
}
