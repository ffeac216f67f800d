import * as z from "zod/mini";

const CONTENT_ID = /^[A-Za-z0-9_-]{1,100}$/;

/** The form that the ids of pages, blocks, files, bookings, saved views and stores share. */
export function contentId(value: unknown): value is string {
  return typeof value === "string" && CONTENT_ID.test(value);
}

/** The same, for the schemas of what holds such an id. */
export const localId = z.custom<string>(contentId);
