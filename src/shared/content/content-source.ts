import { accepts, boundedText, digest, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";

export const contentSource = z.object({
  kind: z.enum(["legacy-note", "workspace-note", "chat", "template"]),
  id: boundedText(500, 1),
  workspaceId: z.optional(boundedText(500)),
  revision: z.optional(wholeFrom(1)),
  digest: z.optional(digest),
});

/** Where a page came from. */
export type ContentSource = z.infer<typeof contentSource>;

/** A page, as far as its origin tells what it is for. */
export interface Sourced {
  source: ContentSource | null;
}

export const validContentSource = accepts(contentSource);
