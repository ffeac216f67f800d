/*
 * Separates the prose of one provider's answers from the tool markers in it, and turns the markers
 * into tool calls. Text of other providers passes through untouched. Otherwise cutMarkers walks
 * the text with scanMarker, and toolCallsOf joins the result markers to the calls before them.
 */
import type { ChatToolCall } from "./chat-types";
import { argumentsText } from "./content-blocks";
import { MARKER_PREFIX, type Marker, scanMarker } from "./scan-marker";

/** Models of this provider report the tools they used as marker text inside their prose. */
export const MARKER_PROVIDER = "oru-claude-cli";
const RESULT_MARKER = "result";

interface SplitText {
  content: string;
  toolCalls: ChatToolCall[];
}

/** Cuts the tool markers out of an answer. While it streams, the start of a marker is hidden too. */
export function splitClaudeCliMarkers(
  answer: string,
  provider: string | undefined,
  streaming = false,
): SplitText {
  if (provider !== MARKER_PROVIDER) return { content: answer, toolCalls: [] };
  const { content, markers } = cutMarkers(streaming ? withoutPartialPrefix(answer) : answer);
  return { content, toolCalls: toolCallsOf(markers) };
}

/**
 * Hides a prefix that has arrived in part: a text ending in "[Cla" loses those four characters
 * until more comes. A complete prefix is left to scanMarker. The loop ends before length 0, since
 * every text ends with the empty string and slice(0, -0) would return nothing.
 */
function withoutPartialPrefix(text: string): string {
  for (let length = MARKER_PREFIX.length - 1; length > 0; length--) {
    if (text.endsWith(MARKER_PREFIX.slice(0, length))) return text.slice(0, -length);
  }
  return text;
}

function cutMarkers(text: string): { content: string; markers: Marker[] } {
  const markers: Marker[] = [];
  let content = "";
  let cursor = 0;
  let start = text.indexOf(MARKER_PREFIX);
  while (start >= 0) {
    const marker = scanMarker(text, start);
    if (marker === "incomplete") return { content: content + text.slice(cursor, start), markers };
    // An invalid marker stays in the prose: the cursor doesn't move, so its text is copied with
    // the next piece.
    if (marker !== "invalid") {
      markers.push(marker);
      content += text.slice(cursor, start);
      cursor = marker.end;
    }
    // After an invalid marker the search must step past its prefix, or it would find the same one
    // forever.
    start = text.indexOf(MARKER_PREFIX, Math.max(cursor, start + MARKER_PREFIX.length));
  }
  return { content: content + text.slice(cursor), markers };
}

function toolCallsOf(markers: Marker[]): ChatToolCall[] {
  const calls: ChatToolCall[] = [];
  const callsById = new Map<string | undefined, ChatToolCall>();
  for (const { name, id, payload } of markers) {
    if (name === RESULT_MARKER) {
      // Calls without an id are not in the map, so a result that has no id, or comes before its
      // call, is dropped.
      const call = callsById.get(id);
      if (call) Object.assign(call, outcomeOf(payload));
    } else {
      // The fallback id is the call's position, so parsing the same text again gives the same id.
      const call = { id: id ?? `claude-cli-${calls.length}`, name, arguments: argumentsText(payload) };
      calls.push(call);
      if (id) callsById.set(id, call);
    }
  }
  return calls;
}

function outcomeOf(payload: Marker["payload"]): Pick<ChatToolCall, "result" | "isError"> {
  const summary = typeof payload?.summary === "string" ? payload.summary : "";
  // Without a payload the result stays undefined, but isError is false, so unansweredIn counts the
  // call as answered.
  return { result: payload && (summary || JSON.stringify(payload)), isError: payload?.status === "error" };
}
