/*
 * Sorts the items of an older store into files, which stay items, and notes, each of which becomes
 * a top-level page once its text is supplied.
 */
import { WorkspaceContentError } from "@main/content/content-error";
import { validContentCommand } from "@shared/content/content-command";
import type { ContentItem, ContentPage } from "@shared/content/types";

/** Older stores kept Markdown notes among their files. */
export type OldItem = Omit<ContentItem, "kind" | "type"> & {
  kind: "asset" | "document";
  type: ContentItem["type"] | "note";
};

/**
 * Both fields must agree: an asset of type "note" is no file, nor is anything of kind "document".
 */
export const isFile = (item: OldItem): item is ContentItem => item.kind === "asset" && item.type !== "note";

/** Its plain file lies where that of a Markdown page does, so nothing moves on disk. */
export function pageOfNote(note: OldItem, body: string, createdAt: number): ContentPage {
  // Id and revision carry over, so a note at revision 4 becomes a page at revision 4, not 1.
  const { id, revision, name, updatedAt, fileState } = note;
  const page: ContentPage = {
    id,
    parentId: null,
    trashRootId: null,
    revision,
    title: name,
    body,
    document: null,
    blocks: ["brief"],
    format: "markdown",
    tags: [],
    isPrompt: false,
    isTemplate: false,
    source: { kind: "workspace-note", id },
    createdAt,
    updatedAt,
    libraryBinding: null,
    recordBinding: null,
    operational: null,
    queryViews: [],
    fileState,
  };
  // A title or body that a save would refuse throws here, before any page is returned.
  if (!validContentCommand({ ...page, type: "save-page", expectedRevision: revision })) {
    throw new WorkspaceContentError("invalid");
  }
  return page;
}
