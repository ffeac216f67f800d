const CONTENT_ID = /^[A-Za-z0-9_-]{1,100}$/;

/** The form that the ids of pages, blocks, files, bookings, saved views and stores share. */
export function contentId(value: unknown): value is string {
  return typeof value === "string" && CONTENT_ID.test(value);
}
