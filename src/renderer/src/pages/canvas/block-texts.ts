/*
 * Gives each built-in block its translation key; a block without one does not compile.
 */
import type { BuiltInBlock } from "@shared/content/content-model";
import type { TextKey } from "@shared/i18n/translate";

export const BLOCK_TEXTS: Record<BuiltInBlock, TextKey> = {
  brief: "workspaceContent.brief",
  documents: "workspaceContent.documents",
  "page-files": "travelPages.pageFiles",
  bookings: "workspaceContent.bookings",
  status: "workspaceContent.status",
};
