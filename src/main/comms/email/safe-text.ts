export const MAX_PLAIN = 100_000;

/** Without what can't be seen, which could hide text or turn its direction; emoji keep their joiners. */
export function safeText(value: string): string {
  return value.replace(/(?![\n\u200d])[\p{Cc}\p{Cf}\p{Cs}]/gu, "").slice(0, MAX_PLAIN);
}
