const formats = new Map<string, Intl.DateTimeFormat>();

/**
 * Kept, since making one costs far more than using it, and a list needs it for each row. Each stays in the time zone that
 * it was made in, so the offset tells when the user has travelled on.
 */
export function dateFormat(language: string, options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  const key = `${language} ${new Date().getTimezoneOffset()} ${JSON.stringify(options)}`;
  const known = formats.get(key);
  if (known) return known;
  const format = new Intl.DateTimeFormat(language, options);
  formats.set(key, format);
  return format;
}
