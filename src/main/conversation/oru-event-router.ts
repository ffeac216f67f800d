import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { newRecordId } from "@main/util/record-id";
import type { AgentEvent, RpcEvent } from "@shared/engine/events";
import {
  type BlockingUiRequest,
  type ExtensionUiResponse,
  isBlockingUiRequest,
  type PendingPromptCounts,
} from "@shared/engine/extension-ui";
import { t } from "@shared/i18n/translate";
import { HeldDialogs } from "./held-dialogs";

/** Everything an engine does between `agent_start` and its end. */
interface Run {
  /** Also those answered. */
  questions: BlockingUiRequest[];
  isAborted: boolean;
}

const RUN_ENDS: ReadonlySet<string> = new Set(["agent_end", "session_settled", "agent_settled"]);

interface EventRouterDeps {
  getActiveManager(): OruRpcManager | null;
  workspaceIdFor(manager: OruRpcManager): string | null;
  broadcastEvent(event: AgentEvent): void;
  broadcastPendingCounts(counts: PendingPromptCounts): void;
  /** Told after every change of an engine's open questions. */
  noteQuestion(manager: OruRpcManager, isOpen: boolean): void;
  now(): number;
}

/**
 * Stands between all engines and the page. Ordinary events pass only from the active engine. Dialogs are held
 * for every engine, and each answer goes to the one that asked, whichever is active by then.
 */
export function createOruEventRouter(deps: EventRouterDeps) {
  const attached = new WeakSet<OruRpcManager>();
  const held = new Map<OruRpcManager, HeldDialogs>();
  const runs = new WeakMap<OruRpcManager, Run>();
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

  function announceQuestions(manager: OruRpcManager): void {
    deps.noteQuestion(manager, (held.get(manager)?.count() ?? 0) > 0);
    emitCounts();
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
    if (deps.workspaceIdFor(manager)) announceQuestions(manager);
  }

  function release(manager: OruRpcManager, ...ids: string[]): void {
    const dialogs = held.get(manager);
    for (const id of ids) dialogs?.remove(id);
    if (isActive(manager)) show(manager, dialogs?.promote());
    announceQuestions(manager);
  }

  function refuse(manager: OruRpcManager, { id, method }: BlockingUiRequest): void {
    manager.sendExtensionUiResponse(id, method === "confirm" ? { confirmed: false } : { value: "" });
    if (isActive(manager))
      deps.broadcastEvent({ type: "extension_ui_request", id, method: "cancel", targetId: id });
  }

  /** Left open, they would hide those of the next run; and some engines end an aborted run only when answered. */
  function refuseQuestionsOf(run: Run, manager: OruRpcManager): void {
    const open = run.questions.splice(0).filter(({ id }) => held.get(manager)?.has(id));
    if (open.length === 0) return;
    for (const question of open) refuse(manager, question);
    release(manager, ...open.map(({ id }) => id));
  }

  function followRun(manager: OruRpcManager, event: RpcEvent): void {
    if (event.type === "agent_start") runs.set(manager, { questions: [], isAborted: false });
    const run = runs.get(manager);
    if (!run || !RUN_ENDS.has(event.type)) return;
    runs.delete(manager);
    refuseQuestionsOf(run, manager);
  }

  function abortRun(manager: OruRpcManager): void {
    const run = runs.get(manager);
    if (!run) return;
    run.isAborted = true;
    refuseQuestionsOf(run, manager);
  }

  function evict(manager: OruRpcManager): void {
    if (held.delete(manager)) announceQuestions(manager);
  }

  function handleEvent(manager: OruRpcManager, event: RpcEvent): void {
    if (isBlockingUiRequest(event)) {
      const run = runs.get(manager);
      run?.questions.push(event);
      if (run?.isAborted) refuse(manager, event);
      else hold(manager, event);
      return;
    }
    followRun(manager, event);
    if (isActive(manager)) deps.broadcastEvent(event);
    // The page closes a cancelled dialog without answering; held on, it would keep every later one waiting.
    const cancelled = event.type === "extension_ui_request" && event.method === "cancel" && event.targetId;
    if (cancelled && held.get(manager)?.has(cancelled)) release(manager, cancelled);
  }

  function announceStatus(manager: OruRpcManager | null): void {
    if (manager && isActive(manager)) deps.broadcastEvent({ type: "status_change", ...manager.getStatus() });
  }

  function tellOfRefusedModel(manager: OruRpcManager, model: string): void {
    const message = t("errors.oru.defaultModelRefused", { model });
    const notice = {
      type: "extension_ui_request",
      method: "notify",
      notifyType: "warning",
      message,
    } as const;
    if (isActive(manager)) deps.broadcastEvent({ ...notice, id: newRecordId("notice", 7) });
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
      manager.on("model-refused", (model) => tellOfRefusedModel(manager, model));
      manager.on("abort", () => abortRun(manager));
      manager.on("exit", () => evict(manager));
      manager.on("status-change", (status) => {
        announceStatus(manager);
        if (status === "running") return;
        runs.delete(manager);
        evict(manager);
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
