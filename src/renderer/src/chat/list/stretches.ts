import type { ChatMessage } from "@renderer/transcript/chat-types";
import { type ChatRenderItem, isToolActivity, messagesOf, soleAuthor } from "../messages/message-grouping";

const TEXTS_PER_STRETCH = 4;
const ROW_REM = 3.25;
const LINE_REM = 1.5;
const CHARS_PER_LINE = 90;

export interface Row {
  key: string;
  item: ChatRenderItem;
  /** The byline above already names who speaks here. */
  sameSpeaker: boolean;
  /** The answer that is being written. Its message is empty; the text is in the streaming buffers. */
  live: boolean;
}

/** A few rows that are drawn together. */
export interface Stretch {
  key: string;
  rows: Row[];
}

/** Null for a row that says nothing about who speaks, such as a result or thinking that may be hidden. */
function speakerOf(item: ChatRenderItem): string | null {
  const messages = messagesOf(item);
  const isSilent = (message: ChatMessage) => isToolActivity(message) && !message.toolCalls?.length;
  if (messages.every(isSilent)) return null;
  const author = soleAuthor(messages);
  return author ? `${author.provider} ${author.model}` : "";
}

function isSameRow(a: Row, b: Row | undefined): boolean {
  if (!b || a.sameSpeaker !== b.sameSpeaker) return false;
  if (a.item.kind === "message") return b.item.kind === "message" && a.item.message === b.item.message;
  const others = messagesOf(b.item);
  return (
    b.item.kind === "toolGroup" &&
    a.item.title === b.item.title &&
    a.item.messages.length === others.length &&
    a.item.messages.every((message, index) => message === others[index])
  );
}

function withLive(items: ChatRenderItem[], id: string): ChatRenderItem[] {
  const place = items.findLastIndex((item) => item.kind === "toolGroup" || !item.message.unsaid) + 1;
  const message = { id, role: "assistant", content: "", timestamp: 0 } as const;
  return items.toSpliced(place, 0, { kind: "message", message });
}

export function isSameStretch(a: Stretch, b: Stretch): boolean {
  return a.rows.length === b.rows.length && a.rows.every((row, index) => isSameRow(row, b.rows[index]));
}

/**
 * A stretch begins at each prompt, and in a long turn after every few texts. Tool work doesn't count, so that
 * folding it moves no other row to another stretch, where it would start afresh. For the same reason the live
 * answer stands where it will stand as a text: below all that was said.
 */
export function toStretches(items: ChatRenderItem[], liveId?: string): Stretch[] {
  const stretches: Stretch[] = [];
  let texts = 0;
  let lastSpeaker = "";
  for (const item of liveId ? withLive(items, liveId) : items) {
    const key = item.kind === "message" ? item.message.id : item.id;
    const live = key === liveId;
    const text =
      item.kind === "message" && (live || !isToolActivity(item.message)) ? item.message : undefined;
    if (stretches.length === 0 || text?.role === "user" || (text && texts >= TEXTS_PER_STRETCH)) {
      stretches.push({ key, rows: [] });
      texts = 0;
    }
    if (text) texts++;

    const speaker: string = speakerOf(item) ?? lastSpeaker;
    stretches
      .at(-1)
      ?.rows.push({ key, item, live, sameSpeaker: !live && speaker !== "" && speaker === lastSpeaker });
    lastSpeaker = speaker;
  }
  return stretches;
}

function estimateRow({ item }: Row): number {
  const isAnswer = item.kind === "message" && item.message.role === "assistant";
  const lines = 1 + (isAnswer ? item.message.content.length / CHARS_PER_LINE : 0);
  return Math.round(ROW_REM + LINE_REM * lines);
}

/** A guess, to give the scroll bar its length before the stretches are drawn. */
export function estimateRem(stretches: Stretch[]): number {
  return stretches.flatMap(({ rows }) => rows).reduce((sum, row) => sum + estimateRow(row), 0);
}
