const SESSION_TIMESTAMP_RE = /^(\d{4}-\d{2}-\d{2})T(\d{2})-(\d{2})-(\d{2})/;
const SHORT_ID_LENGTH = 12;

/** The first message comes before the time, since it tells the sessions of one day apart. */
export function getSessionTitle(
  name: string | null | undefined,
  sessionId: string,
  preview?: string | null,
): string {
  const given = name?.trim() || preview?.trim();
  if (given) return given;
  const [, date, ...time] = SESSION_TIMESTAMP_RE.exec(sessionId) ?? [];
  return date ? `${date} ${time.join(":")}` : sessionId.slice(0, SHORT_ID_LENGTH);
}
