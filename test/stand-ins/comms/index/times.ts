export const MINUTE = 60_000;
export const HOUR = 60 * MINUTE;
export const DAY = 24 * HOUR;

/** Every time of the index has this one form, since they are compared as text. */
export const ago = (ms: number): string => new Date(Date.now() - ms).toISOString();

export const dayAgo = (days: number): string => ago(days * DAY).slice(0, 10);
