import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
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
  let owner: string | null = null;

  async function activeAccount(): Promise<string | null> {
    const workspaceId = workspaceManager.getActiveWorkspaceId();
    const connection = workspaceId === null ? null : await hosted.descriptor(workspaceId);
    return connection?.binding.accountId ?? null;
  }

  async function stopUnlessActive(account: string | null): Promise<boolean> {
    const isActive = account !== null && (await activeAccount()) === account;
    if (!isActive) loop.stop();
    return isActive;
  }

  async function refresh(signal: AbortSignal): Promise<void> {
    const account = owner;
    if (account === null || !(await stopUnlessActive(account))) return;
    await guard.assert(account);
    const { partial } = await bridge.request({ kind: "refresh" }, signal);
    await renewCopy();
    if (!(await consent.status()).gmail || !(await stopUnlessActive(account))) return;
    await bridge.request({ kind: "classifyNew" }, signal);
    await renewCopy();
    await shares.syncAll(account);
    if (partial === true) throw new Error("Partial source refresh");
  }

  function keepCurrent(account: string): void {
    if (owner !== null && owner !== account) loop.stop();
    owner = account;
    loop.start();
  }

  function stop(): void {
    loop.stop();
    owner = null;
  }

  /** Without being asked it runs only for somebody who shares conversations with clients. */
  async function followActiveWorkspace(): Promise<void> {
    const workspaceId = workspaceManager.getActiveWorkspaceId();
    const account = await activeAccount();
    const hasShares = account !== null && (await shares.hasShares(account));
    if (hasShares) await guard.assert(account);
    // Whoever made another workspace active meanwhile has called this again.
    if (workspaceManager.getActiveWorkspaceId() !== workspaceId) return;
    if (hasShares) keepCurrent(account);
    else stop();
  }

  const follow = () => void followActiveWorkspace().catch(stop);
  const unfollow = workspaceManager.onActiveWorkspaceChanged(follow);
  follow();

  return {
    keepCurrent,
    stop() {
      unfollow();
      stop();
    },
  };
}
