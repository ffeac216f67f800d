/** The moment in the user's own time, or the text itself when it is none. */
export function localTime(text: string, language: string): string {
  const moment = new Date(text);
  if (Number.isNaN(moment.getTime())) return text;
  return moment.toLocaleString(language, { dateStyle: "medium", timeStyle: "short" });
}
