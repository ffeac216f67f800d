import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import type { AgentEvent, RpcEvent } from "@shared/engine/events";
import {
  type BlockingUiRequest,
  type ExtensionUiResponse,
  isBlockingUiRequest,
  type PendingPromptCounts,
} from "@shared/engine/extension-ui";
import { HeldDialogs } from "./held-dialogs";

interface EventRouterDeps {
  getActiveManager(): OruRpcManager | null;
  workspaceIdFor(manager: OruRpcManager): string | null;
  broadcastEvent(event: AgentEvent): void;
  broadcastPendingCounts(counts: PendingPromptCounts): void;
  now(): number;
}

/**
 * Stands between all engines and the page. Ordinary events pass only from the active engine. Dialogs are held
 * for every engine, and each answer goes to the one that asked, whichever is active by then.
 */
export function createOruEventRouter(deps: EventRouterDeps) {
  const attached = new WeakSet<OruRpcManager>();
  const held = new Map<OruRpcManager, HeldDialogs>();
  /** The engine whose dialog the page was sent last. */
  let onShow: OruRpcManager | null = null;

  const isActive = (manager: OruRpcManager) => manager === deps.getActiveManager();
  const emitCounts = () => deps.broadcastPendingCounts(getPendingCounts());

  function getPendingCounts(): PendingPromptCounts {
    const counts = new Map<string, number>();
    for (const [manager, dialogs] of held) {
      const count = dialogs.count();
      const workspaceId = deps.workspaceIdFor(manager);
      if (count === 0) held.delete(manager);
      else if (workspaceId) counts.set(workspaceId, (counts.get(workspaceId) ?? 0) + count);
    }
    return Object.fromEntries(counts);
  }

  function show(manager: OruRpcManager, request: BlockingUiRequest | undefined): void {
    if (!request) return;
    onShow = manager;
    deps.broadcastEvent(request);
  }

  function hold(manager: OruRpcManager, request: BlockingUiRequest): void {
    const dialogs = held.get(manager) ?? new HeldDialogs(deps.now);
    held.set(manager, dialogs);
    if (dialogs.add(request, isActive(manager))) show(manager, request);
    if (deps.workspaceIdFor(manager)) emitCounts();
  }

  function release(manager: OruRpcManager, id: string): void {
    const dialogs = held.get(manager);
    dialogs?.remove(id);
    if (isActive(manager)) show(manager, dialogs?.promote());
    emitCounts();
  }

  function evict(manager: OruRpcManager): void {
    if (held.delete(manager)) emitCounts();
  }

  function handleEvent(manager: OruRpcManager, event: RpcEvent): void {
    if (isBlockingUiRequest(event)) {
      hold(manager, event);
      return;
    }
    if (isActive(manager)) deps.broadcastEvent(event);
    // The page closes a cancelled dialog without answering; held on, it would keep every later one waiting.
    const cancelled = event.type === "extension_ui_request" && event.method === "cancel" && event.targetId;
    if (cancelled && held.get(manager)?.has(cancelled)) release(manager, cancelled);
  }

  function announceStatus(manager: OruRpcManager | null): void {
    if (manager && isActive(manager)) deps.broadcastEvent({ type: "status_change", ...manager.getStatus() });
  }

  /** Two engines may use the same id; an approval must reach the one whose dialog the user saw. */
  function findAsker(id: string): OruRpcManager | undefined {
    const askers = [...held].filter(([, dialogs]) => dialogs.has(id)).map(([manager]) => manager);
    return askers.find((manager) => manager === onShow) ?? askers.find(isActive) ?? askers[0];
  }

  return {
    getPendingCounts,

    attachManager(manager: OruRpcManager): void {
      if (attached.has(manager)) return;
      attached.add(manager);
      manager.on("event", (event) => handleEvent(manager, event));
      manager.on("startup-phase", () => announceStatus(manager));
      manager.on("exit", () => evict(manager));
      manager.on("status-change", (status) => {
        announceStatus(manager);
        if (status !== "running") evict(manager);
      });
    },

    /** An answer to something that isn't held, such as a notice, goes to the active engine. */
    respond(id: string, response: ExtensionUiResponse): void {
      const asker = findAsker(id);
      (asker ?? deps.getActiveManager())?.sendExtensionUiResponse(id, response);
      if (asker) release(asker, id);
      else emitCounts();
    },

    /** Sends the active engine's dialog again, or its next one, to a page that has just come to this workspace. */
    flush(workspaceId: string): void {
      const manager = deps.getActiveManager();
      const dialogs = manager && held.get(manager);
      if (!dialogs || deps.workspaceIdFor(manager) !== workspaceId) return;
      const stillOpen = dialogs.keepDelivered();
      show(manager, stillOpen ?? dialogs.promote());
      if (!stillOpen) emitCounts();
    },

    handleActiveWorkspaceChanged(): void {
      announceStatus(deps.getActiveManager());
      emitCounts();
    },
  };
}
