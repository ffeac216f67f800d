/*
 * Turns a raw engine message of unknown shape into a ChatMessage. parseAgentMessage checks that it
 * is an object, lets parseBody choose the reading by role, and adds id and timestamp at the end.
 * Any other value, or a role other than user, assistant or toolResult, gives undefined, so callers
 * must expect to get nothing.
 */
import { stripInjectedPreamble } from "@shared/sessions/planning-preamble";
import { isStoppedAnswer } from "@shared/sessions/stopped-answer";
import { isObject } from "@shared/util/guards";
import { stringOf } from "@shared/util/loose";
import type { ChatMessage } from "./chat-types";
import { splitClaudeCliMarkers } from "./claude-cli-markers";
import {
  blocksOfType,
  extractImageAttachments,
  extractTextContent,
  extractToolCalls,
  joinTextBlocks,
  toolOutput,
} from "./content-blocks";
import { generateId } from "./message-id";
import { parseTimestamp } from "./timestamp";

/** The one reader of the engines' messages, so that a message reads the same live, from history and in a transcript. */
export function parseAgentMessage(message: unknown): ChatMessage | undefined {
  if (!isObject(message)) return undefined;
  const body = parseBody(message);
  // Where the message has no id, parsing it twice gives two different ids; findAgain matches such
  // copies by role, content and time.
  return (
    body && { id: String(message.id ?? generateId()), timestamp: parseTimestamp(message.timestamp), ...body }
  );
}

type MessageBody = Omit<ChatMessage, "id" | "timestamp">;

function parseBody(message: Record<string, unknown>): MessageBody | undefined {
  switch (message.role) {
    case "user":
      return {
        role: "user",
        content: stripInjectedPreamble(extractTextContent(message.content)),
        attachments: extractImageAttachments(message.content),
      };
    case "assistant":
      return parseAnswer(message);
    // A value of isError that isn't a boolean becomes undefined, so an unknown outcome isn't
    // passed off as a success.
    case "toolResult":
      return {
        role: "toolResult",
        content: toolOutput(message.content),
        toolCallId: stringOf(message.toolCallId),
        toolName: stringOf(message.toolName),
        isError: typeof message.isError === "boolean" ? message.isError : undefined,
      };
    default:
      return undefined;
  }
}

function parseAnswer(message: Record<string, unknown>): MessageBody {
  const provider = stringOf(message.provider);
  const prose = splitClaudeCliMarkers(joinTextBlocks(message.content), provider);
  const thoughts = blocksOfType(message.content, "thinking").map((block) => stringOf(block.thinking) ?? "");
  // Calls that came as blocks stand before those cut out of the prose, whatever their order in the
  // answer was.
  const toolCalls = [...extractToolCalls(message.content), ...prose.toolCalls];
  // Empty lists and a false "stopped" become undefined, so those fields read as absent. Thinking
  // blocks without text still give "", not undefined.
  return {
    role: "assistant",
    content: prose.content,
    thinking: thoughts.length > 0 ? thoughts.join("") : undefined,
    toolCalls: toolCalls.length > 0 ? toolCalls : undefined,
    model: stringOf(message.model),
    provider,
    stopped: isStoppedAnswer(message) || undefined,
  };
}
