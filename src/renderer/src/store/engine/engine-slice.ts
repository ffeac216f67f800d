import { type CommandEntry, normalizeOruCommands } from "@shared/commands/oru-command";
import type { AgentEvent } from "@shared/engine/events";
import type { OruStatus } from "@shared/engine/oru-status";
import type { OruStartOptions } from "@shared/engine/start-options";
import { unwrittenChoices } from "@shared/engine/unwritten-choices";
import { errorMessage } from "@shared/util/errors";
import { createStaleGuard } from "@shared/util/stale-guard";
import { handleOruEvent } from "../events/engine-events";
import { type StillCurrent, watchChat } from "../overtaken";
import { quietly } from "../quietly";
import type { Store } from "../store";
import { type EngineFields, engineFields, STOPPED_ENGINE } from "./engine-fields";

/** None of the actions rejects: a failure shows in `oruStatus` and `oruError`. */
export interface EngineSlice extends EngineFields {
  /** The engine's part of the command catalog. */
  commands: CommandEntry[];

  startOru(options?: OruStartOptions): Promise<void>;
  stopOru(): Promise<void>;
  /** The engines of other conversations follow with their next message, unless it concerns only this one. */
  restartOru(reach?: "all" | "this"): Promise<void>;
  loadCommands(): Promise<void>;
  /** Applies one event of the active engine. */
  handleOruEvent(event: AgentEvent): void;
}

export const createEngineSlice = (store: Store): EngineSlice => {
  const { bridge, get, set, memory } = store;
  const commandLoads = createStaleGuard();
  return {
    ...STOPPED_ENGINE,
    oruEngine: "oru",
    commands: [],

    async startOru(options) {
      // A start and the opening of the last session must not race for the same engine.
      if (memory.pendingLastSessionOpen) await memory.pendingLastSessionOpen;
      if (get().oruStatus === "running") return;
      const isCurrent = watchChat(store);
      const runs = await followEngine(
        store,
        () => bridge.oru.start({ continueSession: false, ...options }),
        isCurrent,
      );
      if (runs) await get().maybeWarnWorkspacePermissionRules();
    },

    async stopOru() {
      await followEngine(store, () => bridge.oru.stop(), watchChat(store));
    },

    async restartOru(reach = "all") {
      const { messages, sessionState } = get();
      const isEmpty = messages.every(({ role }) => role === "system");
      const options = isEmpty && sessionState ? unwrittenChoices(sessionState) : {};
      await followEngine(store, () => bridge.oru.restart(options, reach === "all"), watchChat(store));
    },

    async loadCommands() {
      const isLatest = commandLoads.begin();
      const listed = await quietly(bridge.oruCommands.list());
      if (isLatest()) set({ commands: normalizeOruCommands(listed) });
    },

    handleOruEvent: (event) => handleOruEvent(store, event),
  };
};

/** Shows the status that a call leaves and reads a running engine's session; true when it runs and is still on view. */
async function followEngine(
  { get, set }: Store,
  call: () => Promise<OruStatus>,
  isCurrent: StillCurrent,
): Promise<boolean> {
  const status = await get()
    .inShownWorkspace(call)
    .catch((error): OruStatus => ({ status: "error", pid: null, error: errorMessage(error) }));
  if (!status || !isCurrent()) return false;
  // The replies to a stop and a restart name no engine; it is still the one it was.
  set(engineFields(status, get().oruEngine));
  if (status.status !== "running") return false;

  const { refreshSessionState, refreshSessionStats, refreshSessionList } = get();
  for (const refresh of [refreshSessionState, refreshSessionStats, refreshSessionList]) {
    await refresh();
    if (!isCurrent()) return false;
  }
  return true;
}
