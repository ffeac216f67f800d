/** The moment in the user's own time; nothing for what is no time. */
export function moment(value: unknown, language: string): string {
  const date = new Date(typeof value === "string" ? value : Number.NaN);
  return Number.isNaN(date.getTime())
    ? ""
    : date.toLocaleString(language, { dateStyle: "medium", timeStyle: "short" });
}
