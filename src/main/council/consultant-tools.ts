// How each member's command-line tool is asked, and how its answer is read.
import type { CouncilAgentId } from "@shared/council/council-config";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";

// None of these runs can change a file, whatever its prompt says.
const ENGINE_ARGS: Record<AgentEngineKind, string[]> = {
  oru: ["-p", "--mode", "json", "--no-session", "--exclude-tools", "bash,edit,write"],
  quon: ["-p", "--mode", "json", "--no-session", "--tools", "read,grep,glob"],
};
const OUTSIDE_TOOL_ARGS = {
  claude: [
    "-p",
    "--permission-mode",
    "plan",
    "--output-format",
    "stream-json",
    "--include-partial-messages",
    "--verbose",
  ],
  codex: ["exec", "--json", "--sandbox", "read-only"],
};

export function consultantArgs(id: CouncilAgentId, engine: AgentEngineKind = "oru"): string[] {
  return id === "oru" ? ENGINE_ARGS[engine] : OUTSIDE_TOOL_ARGS[id];
}

export interface StreamText {
  /** Part of the plan, shown as it comes. */
  plan?: string;
  /** Reasoning and activity: shown, but no part of the plan. */
  display?: string;
  /** The whole answer, which replaces what was streamed. */
  final?: string;
}

type Fields = Record<string, unknown>;

const fieldsOf = (value: unknown): Fields => (isObject(value) ? value : {});

function readClaudeEvent({ type, result, event }: Fields): StreamText {
  if (type === "result" && isString(result)) return { final: result };
  const { type: eventType, delta } = fieldsOf(event);
  const { text } = fieldsOf(delta);
  return type === "stream_event" && eventType === "content_block_delta" && isString(text)
    ? { plan: text }
    : {};
}

function readCodexEvent({ type, item }: Fields): StreamText {
  if (type !== "item.completed") return {};
  const { type: itemType, text, summary } = fieldsOf(item);
  if (isString(text) && text) return itemType === "agent_message" ? { plan: text } : { display: `${text}\n` };
  return isString(summary) && summary ? { display: `${summary}\n` } : {};
}

function readEngineEvent({ type, assistantMessageEvent }: Fields): StreamText {
  const { type: eventType, delta } = fieldsOf(assistantMessageEvent);
  if (type !== "message_update" || !isString(delta)) return {};
  if (eventType === "text_delta") return { plan: delta };
  return eventType === "thinking_delta" ? { display: delta } : {};
}

const EVENT_READERS = { oru: readEngineEvent, claude: readClaudeEvent, codex: readCodexEvent };

export function parseStreamLine(id: CouncilAgentId, line: string): StreamText {
  return EVENT_READERS[id](fieldsOf(parseJson(line.trim())));
}
