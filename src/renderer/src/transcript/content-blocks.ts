/*
 * Reads text, images and tool calls out of a message's content, which comes as unknown data. The
 * readers of blocks go through blocksOfType, which drops entries that aren't objects or have
 * another type, so malformed ones are skipped instead of breaking the message.
 */
import { t } from "@shared/i18n/translate";
import { isObject, isString } from "@shared/util/guards";
import { listOf, stringOf } from "@shared/util/loose";
import { stripAnsi } from "@shared/util/strip-ansi";
import type { ChatToolCall, MessageAttachment } from "./chat-types";

export function blocksOfType(content: unknown, type: string): Record<string, unknown>[] {
  return listOf(content)
    .filter(isObject)
    .filter((block) => block.type === type);
}

export function joinTextBlocks(content: unknown): string {
  return blocksOfType(content, "text")
    .map((block) => stringOf(block.text) ?? "")
    .join("");
}

/** Tools write for a terminal. */
export function toolOutput(content: unknown): string {
  return stripAnsi(joinTextBlocks(content));
}

/** A user message holds either a plain text or blocks. */
export function extractTextContent(content: unknown): string {
  return stringOf(content) ?? joinTextBlocks(content);
}

export function extractImageAttachments(content: unknown): MessageAttachment[] | undefined {
  const images: MessageAttachment[] = [];
  for (const { name, mimeType, data } of blocksOfType(content, "image")) {
    if (!isString(mimeType) || !isString(data)) continue;
    // Numbered by the images kept so far: after one usable and one skipped block, the next unnamed
    // image is number 2.
    const fallbackName = t("store.messages.imageFallbackName", { index: images.length + 1 });
    images.push({ kind: "image", name: isString(name) && name.trim() ? name : fallbackName, mimeType, data });
  }
  return images.length > 0 ? images : undefined;
}

export function extractToolCalls(content: unknown): ChatToolCall[] {
  // A block without an id or name still becomes a call, with empty strings in their place.
  return blocksOfType(content, "toolCall").map((block) => ({
    id: String(block.id ?? ""),
    name: String(block.name ?? ""),
    arguments: argumentsText(block.arguments),
  }));
}

/**
 * Null and undefined become "{}", because JSON.stringify would give "null" for the one and no
 * string at all for the other.
 */
export function argumentsText(args: unknown): string {
  return JSON.stringify(args ?? {});
}
