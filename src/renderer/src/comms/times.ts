/** By language. Making one takes far longer than using it, and a conversation has thousands of moments. */
const momentFormats = new Map<string, Intl.DateTimeFormat>();

function momentFormat(language: string): Intl.DateTimeFormat {
  const known = momentFormats.get(language);
  if (known) return known;
  const format = new Intl.DateTimeFormat(language, { dateStyle: "medium", timeStyle: "short" });
  momentFormats.set(language, format);
  return format;
}

/** The moment in the user's own time; nothing for what is no time. */
export function moment(value: unknown, language: string): string {
  const date = new Date(typeof value === "string" ? value : Number.NaN);
  return Number.isNaN(date.getTime()) ? "" : momentFormat(language).format(date);
}

/** The moment in the given time zone; whatever can't be read as one stays as it is. */
export function time(value: string, zone: string): string {
  if (!value) return "";
  try {
    const format = new Intl.DateTimeFormat(undefined, {
      dateStyle: "medium",
      timeStyle: "short",
      timeZone: zone,
    });
    return format.format(new Date(value));
  } catch {
    return value;
  }
}

/** For a list by date: the time of what is from today, the day of everything else. */
export function dayOrTime(value: string, language: string): string {
  const date = new Date(value);
  if (Number.isNaN(date.getTime())) return "";
  return date.toDateString() === new Date().toDateString()
    ? date.toLocaleTimeString(language, { timeStyle: "short" })
    : date.toLocaleDateString(language, { month: "short", day: "numeric" });
}
