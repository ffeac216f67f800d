const DAY = 24 * 60 * 60 * 1000;

/** The date so many days from today. */
export const day = (offset: number): string => new Date(Date.now() + offset * DAY).toISOString().slice(0, 10);
