import { randomUUID } from "node:crypto";
import { TrashedPageError } from "@main/content/content-error";
import { newTravelRoot } from "@main/content/plans/travel-parent";
import { lookAt } from "@main/content/store/look-at";
import { MAX_TITLE_LENGTH } from "@shared/content/content-model";
import type { LibraryBinding } from "@shared/content/library-binding";
import type { PageBlock } from "@shared/content/page-document";
import { TRAVEL_SOURCE_PREFIX, type TravelRole, travelRole } from "@shared/content/travel-templates";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { ZolReference } from "@shared/content/workspace-references";
import { type GuidePage, MAX_NOTE_LENGTH, plainText } from "@shared/records/travel-library";
import type { ZolModel } from "@shared/records/zol-model";
import { writePages } from "../page-writes";
import { ensure } from "../zol-read-error";
import type { PageScope } from "./page-scope";

const noteText = plainText(MAX_NOTE_LENGTH);

/** The text as the page gets it. */
export function checkNote(note: unknown): string {
  const { data } = noteText.safeParse(note);
  const text = data?.trim();
  ensure(!!text);
  return text;
}

function stateOf({ trashRootId, fileState }: ContentPage): GuidePage["state"] {
  if (trashRootId) return "trashed";
  return fileState === "ready" ? "ready" : "unavailable";
}

export function guideOf(
  { contentWorkspaceId }: ContentSnapshot,
  page: ContentPage | undefined,
): GuidePage | null {
  if (!page) return null;
  const { id, title, revision, updatedAt } = page;
  const state = stateOf(page);
  const body = state === "ready" ? page.body : "";
  return {
    id,
    contentWorkspaceId,
    title,
    revision,
    updatedAt,
    state,
    body: body.slice(0, MAX_NOTE_LENGTH),
    totalCharacters: body.length,
    truncated: body.length > MAX_NOTE_LENGTH,
  };
}

export const pagesOfRole = ({ pages }: ContentSnapshot, role: TravelRole): ContentPage[] =>
  pages.filter((page) => !page.trashRootId && travelRole(page) === role);

export interface NotePage {
  id: string;
  recordBinding?: ZolReference;
  libraryBinding?: LibraryBinding;
  title: string;
  note: string;
  template: "destination" | "library-note";
  /** Of the page that it goes under. */
  parentRole: TravelRole;
  /** Finds the page where it exists already, also in the trash. */
  find(pages: ContentPage[]): ContentPage | undefined;
}

/** The one page of its role that notes go under. A workspace that has no travel pages yet gets them first. */
async function noteParent(
  { store, during }: PageScope,
  role: TravelRole,
  readModel: () => Promise<ZolModel>,
): Promise<ContentPage> {
  let snapshot = await during(lookAt(store));
  if (!snapshot.pages.some((page) => travelRole(page) === "workspace")) {
    const root = newTravelRoot(await during(readModel()));
    if (!snapshot.initialized) await during(store.command({ type: "initialize", starter: "blank" }));
    const place = { parentId: null, clientId: null, fullTrip: false };
    snapshot = await during(
      store.command({ type: "apply-travel-template", template: "workspace", ...root, ...place }),
    );
  }
  const [parent, ...others] = pagesOfRole(snapshot, role);
  const trashed = snapshot.pages.find((page) => travelRole(page) === role);
  if (!parent && trashed) throw new TrashedPageError(trashed.id);
  ensure(parent !== undefined && others.length === 0, "unavailable");
  return parent;
}

/** The page's text with the note below it, line by line as it was typed. */
function withNote({ body, document }: ContentPage, note: string) {
  const lines = note.split("\n").filter((line) => line.trim());
  const below = lines.map((text): PageBlock => {
    const words = { type: "text", text, styles: {} } as const;
    return { id: randomUUID(), type: "paragraph", props: {}, content: [words], children: [] };
  });
  return {
    body: [body.trimEnd(), note].join("\n\n").trimStart(),
    document: document && [...document, ...below],
  };
}

/** Makes the page of a place or an item. Where another member was first, the note goes below theirs. */
export async function keepNote(
  scope: PageScope,
  { find, template, parentRole, note, title, ...page }: NotePage,
  readModel: () => Promise<ZolModel>,
  changed: () => void,
): Promise<string> {
  const { store, during } = scope;
  const snapshot = await during(lookAt(store));
  const existing = find(snapshot.pages);
  if (existing) {
    const { id, revision, title, blocks, body } = existing;
    ensure(stateOf(existing) === "ready", "conflict");
    // Sent again after a lost answer. A line of theirs may only end in the same words.
    if (`\n\n${body.trimEnd()}`.endsWith(`\n\n${note}`)) return id;
    const saved = { type: "save-page", id, expectedRevision: revision, title, blocks } as const;
    await writePages(() => store.command({ ...saved, ...withNote(existing, note) }));
    changed();
    return id;
  }
  await writePages(async () => {
    const parent = await noteParent(scope, parentRole, readModel);
    return store.command({
      type: "create-page",
      ...page,
      parentId: parent.id,
      title: title.slice(0, MAX_TITLE_LENGTH),
      body: note,
      document: null,
      layout: "document",
      source: { kind: "template", id: `${TRAVEL_SOURCE_PREFIX}${template}` },
    });
  });
  changed();
  return page.id;
}
