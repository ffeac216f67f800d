/**
 * Names the allowed chat widths once, for both the type and its guard.
 */
const CHAT_WIDTHS = ["normal", "full"] as const;

export type ChatWidth = (typeof CHAT_WIDTHS)[number];

export const DEFAULT_CHAT_WIDTH: ChatWidth = "normal";

export function isChatWidth(value: unknown): value is ChatWidth {
  return CHAT_WIDTHS.some((width) => width === value);
}
