import { accepts, boundedText } from "@shared/util/shapes";
import * as z from "zod/mini";
import { zolReference } from "./workspace-references";

const sourceId = boundedText(500, 1).check(z.refine((text) => !text.includes("\0")));

/** What the travel library holds. */
export const libraryKind = z.enum(["venue", "experience", "supplier"]);

const libraryBinding = z.object({
  /** The place under which the entry was found. */
  anchor: zolReference.check(z.refine(({ entity }) => entity === "place")),
  sourceWorkspaceId: sourceId,
  kind: libraryKind,
  id: sourceId,
});

/** Ties a page to the entry of the travel library that it holds notes on. */
export type LibraryBinding = z.infer<typeof libraryBinding>;

export const validLibraryBinding = accepts(libraryBinding);

/** No two pages of a store have the same. */
export function libraryIdentity({ anchor, sourceWorkspaceId, kind, id }: LibraryBinding): string {
  return JSON.stringify([anchor.authorityId, anchor.workspaceId, sourceWorkspaceId, kind, id]);
}
