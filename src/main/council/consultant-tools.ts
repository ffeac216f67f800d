// How each member's command-line tool is asked, and how its answer is read.
import type { CouncilAgentId } from "@shared/council/council-config";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { recordOf } from "@shared/util/loose";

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

interface StreamText {
  /** Part of the plan, shown as it comes. */
  plan?: string;
  /** Reasoning and activity: shown, but no part of the plan. */
  display?: string;
  /** The whole answer, which replaces what was streamed. */
  final?: string;
}

const eventOf = (line: string) => recordOf(parseJson(line.trim()));

function parseClaudeStreamLine(line: string): StreamText {
  const { type, result, event } = eventOf(line);
  if (type === "result" && isString(result)) return { final: result };
  const { type: eventType, delta } = recordOf(event);
  const { text } = recordOf(delta);
  return type === "stream_event" && eventType === "content_block_delta" && isString(text)
    ? { plan: text }
    : {};
}

function parseCodexStreamLine(line: string): StreamText {
  const { type, item } = eventOf(line);
  if (type !== "item.completed") return {};
  const { type: itemType, text, summary } = recordOf(item);
  if (isString(text) && text) return itemType === "agent_message" ? { plan: text } : { display: `${text}\n` };
  return isString(summary) && summary ? { display: `${summary}\n` } : {};
}

function parseOruStreamLine(line: string): StreamText {
  const { type, assistantMessageEvent } = eventOf(line);
  const { type: eventType, delta } = recordOf(assistantMessageEvent);
  if (type !== "message_update" || !isString(delta)) return {};
  if (eventType === "text_delta") return { plan: delta };
  return eventType === "thinking_delta" ? { display: delta } : {};
}

export const STREAM_READERS = {
  oru: parseOruStreamLine,
  claude: parseClaudeStreamLine,
  codex: parseCodexStreamLine,
};
