/** The first day that a field takes, by its key: nothing ends before it begins. */
export function earliestDay(key: string, values: Record<string, unknown>): string | undefined {
  return key === "end_date" && values.start_date ? String(values.start_date) : undefined;
}
