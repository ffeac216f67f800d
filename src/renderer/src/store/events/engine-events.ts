/*
 * Routes each event of the active engine to the code that applies it to the store. An event first
 * updates the subagent list, then goes by its type through a lookup table to one handler. Handlers
 * return nothing and are not awaited, so those that need fresh data start a refresh and let it
 * finish later.
 */
import { normalizeOruCommands } from "@shared/commands/oru-command";
import type { AgentEvent, EventOfType } from "@shared/engine/events";
import { listOf } from "@shared/util/loose";
import { settlePromptResult } from "../chat/prompt-outcome";
import { JOINED_TURN } from "../chat/turn-state";
import { showSubagents } from "../engine/subagent-slice";
import type { Store } from "../store";
import { onExtensionRequest } from "./extension-requests";
import { onMessageEnd, onMessageStart, onMessageUpdate } from "./message-events";
import {
  onCommandOutput,
  onCompactionEnd,
  onCompactionStart,
  onRetryEnd,
  onRetryStart,
} from "./notice-events";
import { onAgentEnd, onAgentStart, onSettled, onStatusChange } from "./run-events";
import { onSessionRenamed } from "./session-renamed";
import { onToolEnd, onToolStart, onToolUpdate } from "./tool-events";
import { handleTurnComplete } from "./turn-commit";

type EventType = AgentEvent["type"];
type Handler<Event> = (store: Store, event: Event) => void;

/**
 * Each handler is typed by the event of its own key, so a mismatched pair does not compile. The
 * table is partial: types without an entry are ignored.
 */
const HANDLERS: { [Type in EventType]?: Handler<EventOfType<Type>> } = {
  status_change: onStatusChange,
  agent_start: onAgentStart,
  agent_end: onAgentEnd,
  session_settled: onSettled,
  agent_settled: onSettled,
  prompt_result: settlePromptResult,

  message_start: onMessageStart,
  message_update: onMessageUpdate,
  message_end: onMessageEnd,
  turn_end: (store, { message }) => handleTurnComplete(store, message, true),
  tool_execution_start: onToolStart,
  tool_execution_update: onToolUpdate,
  tool_execution_end: onToolEnd,
  // Both queues are replaced whole, so an event that leaves one out empties it.
  queue_update: ({ set }, { steering, followUp }) =>
    set({ pendingSteering: listOf(steering).map(String), pendingFollowUp: listOf(followUp).map(String) }),

  compaction_start: onCompactionStart,
  compaction_end: onCompactionEnd,
  auto_retry_start: onRetryStart,
  auto_retry_end: onRetryEnd,
  command_output: onCommandOutput,

  available_commands_update: ({ set }, { commands }) => set({ commands: normalizeOruCommands(commands) }),
  config_update: ({ get }) => void get().refreshSessionState(),
  extension_ui_request: onExtensionRequest,
  session_info_changed: onSessionRenamed,
  session_info_update: onSessionRenamed,
};

const LIVE_OUTPUT = new Set<EventType>(["message_update", "tool_execution_start", "tool_execution_update"]);

export function handleOruEvent(store: Store, event: AgentEvent): void {
  showSubagents(store, event);
  // `hasOwn` keeps a type such as "constructor" from finding a member inherited from
  // `Object.prototype`. Leaving here also means that an unhandled event cannot open a turn.
  if (!Object.hasOwn(HANDLERS, event.type)) return;
  // Live output with no open turn: the view missed the turn's start.
  if (!store.get().isStreaming && LIVE_OUTPUT.has(event.type)) store.set(JOINED_TURN);
  // TypeScript cannot tie the looked-up handler to this event; the cast holds because both come
  // from the same `event.type`.
  const handle = HANDLERS[event.type] as Handler<AgentEvent>;
  handle(store, event);
}
