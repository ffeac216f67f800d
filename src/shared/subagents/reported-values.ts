// Engines and their extensions report subagents as loose records; these rules say which values count.

/** The first of the values that is a text with something besides white space, untrimmed. */
export function firstText(...values: unknown[]): string | undefined {
  return values.find((value): value is string => typeof value === "string" && value.trim() !== "");
}

export function amountOf(value: unknown): number | undefined {
  return typeof value === "number" && Number.isFinite(value) && value >= 0 ? value : undefined;
}
