/*
 * Judges whether a parsed state is one that a store could have written, and leaves the refusal to
 * the caller. `isSoundState` first holds the fields against the shapes below, then checks what
 * spans several entries: the page tree, ids, bindings, view versions, travel content and the
 * subjects of files. That order matters, because the later checks read fields that the shapes have
 * already settled. Paths are left to `isInItsPlace`, so that a caller can refuse a wrong path for
 * a reason of its own.
 */
import { inboxPath, placedPath } from "@main/content/commands/files";
import { MAX_BOOKINGS, MAX_ITEMS } from "@main/content/store/limits";
import type { OldItem } from "@main/content/store/old-notes";
import { validContentCommand } from "@shared/content/content-command";
import { localId as id } from "@shared/content/content-id";
import { CONTENT_MODEL, FILE_CATEGORIES } from "@shared/content/content-model";
import { validContentSource } from "@shared/content/content-source";
import { libraryIdentity, validLibraryBinding } from "@shared/content/library-binding";
import { validPageTree } from "@shared/content/page-tree";
import { validRecordPins } from "@shared/content/record-pins";
import { type SavedZolView, validSavedZolView, validZolInstances } from "@shared/content/saved-views";
import { validTravelSection } from "@shared/content/travel-section";
import type { ContentBooking, ContentPage, ContentSnapshot } from "@shared/content/types";
import { zolIdentity, zolReference } from "@shared/content/workspace-references";
import { isObject } from "@shared/util/guards";
import { accepts, areDistinct, boundedList, digest, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";

/** A state as a backup holds it, with the notes that older stores kept among their files. */
export type SavedState = Omit<ContentSnapshot, "items"> & { items: OldItem[] };

/**
 * Stored revisions start at 1, since 0 is what `saveBooking` takes for a booking that doesn't
 * exist yet.
 */
const revision = wholeFrom(1);
const time = wholeFrom(0);
const timeOrNull = z.nullable(time);
/**
 * A file in conflict or missing is a state that a store can be in, so it doesn't spoil the backup.
 */
const fileState = z.enum(["ready", "conflict", "missing"]);

/** What a command could not have written is no content of a store. */
const passesAs = (type: "save-page" | "save-booking" | "rename-file" | "widget") =>
  z.refine(
    (entry) => isObject(entry) && validContentCommand({ ...entry, type, expectedRevision: entry.revision }),
  );

/**
 * The object is loose, so fields not named here get through it and reach the command check as they
 * are. A page may be bound to a library entry or to a record, or to neither, but not to both.
 */
const page = z
  .looseObject({
    id,
    revision,
    fileState,
    format: z.enum(["page-json", "markdown"]),
    createdAt: time,
    updatedAt: time,
    source: z.nullable(z.custom(validContentSource)),
    libraryBinding: z.nullable(z.custom(validLibraryBinding)),
    recordBinding: z.nullable(zolReference),
    operational: z.nullable(z.custom((value) => validTravelSection(value, true))),
    queryViews: z.custom(validZolInstances),
  })
  .check(
    passesAs("save-page"),
    z.refine(({ libraryBinding, recordBinding }) => !libraryBinding || !recordBinding),
  );

/**
 * The entry's own revision stands in for `expectedRevision`, which a command needs and a stored
 * entry lacks.
 */
const booking = z.looseObject({ id, revision }).check(passesAs("save-booking"));

/**
 * `sequence` is a counter and no time; it only shares the rule of a whole number from 0.
 */
const widget = z
  .looseObject({
    sequence: time,
    error: z.boolean(),
    checkedAt: timeOrNull,
    observedAt: timeOrNull,
    nextAt: timeOrNull,
  })
  .check(passesAs("widget"));

/**
 * Checks the fields one by one. Whether kind, type, state, subject and path fit together is left
 * to `hasItsSubject` and `isInItsPlace`. The two optional fields are missing on an item that
 * `fileIntake` has never filed.
 */
const item = z
  .looseObject({
    id,
    revision,
    fileState,
    kind: z.enum(["asset", "document"]),
    type: z.enum(["file", "note", "confirmation"]),
    category: z.enum(FILE_CATEGORIES),
    subjectId: z.nullable(id),
    relatedPageIds: z.optional(z.array(id)),
    originalName: z.optional(z.string()),
    state: z.enum(["inbox", "placed"]),
    path: z.string(),
    digest,
    size: time.check(z.maximum(CONTENT_MODEL.maxAssetBytes)),
    createdAt: time,
    updatedAt: time,
    trashed: z.boolean(),
  })
  .check(passesAs("rename-file"));

/**
 * Items and bookings have the same limits here as in `ingest` and `saveBooking`. A view is judged
 * alone here; the order of its versions is up to `hasItsViews`.
 */
const savedState = z.looseObject({
  contentWorkspaceId: id,
  starter: z.enum(["blank", "travel"]),
  revision,
  pages: z.array(page),
  items: boundedList(item, MAX_ITEMS),
  bookings: boundedList(booking, MAX_BOOKINGS),
  widget: z.nullable(widget),
  savedViews: z.array(z.custom<SavedZolView>(validSavedZolView)),
  recordPins: z.custom(validRecordPins),
});

const hasValidFields = accepts(savedState);

/** Whether a store could be in this state; paths are judged apart. */
export const isSoundState = (state: SavedState): boolean =>
  hasValidFields(state) &&
  state.page !== null &&
  validPageTree(state.pages) &&
  hasOwnIds(state) &&
  hasOwnBindings(state.pages) &&
  hasItsViews(state) &&
  (state.starter === "travel" || isFreeOfTravel(state)) &&
  state.items.every((entry) => hasItsSubject(entry, state));

/**
 * The three lists share one set of ids. `placementOn` relies on this when it looks a subject up
 * among the bookings first and then among the pages.
 */
const hasOwnIds = ({ pages, items, bookings }: SavedState): boolean =>
  areDistinct([...pages, ...items, ...bookings].map((entry: { id: string }) => entry.id));

/**
 * Two pages can't stand for the same library entry or the same record. An unbound page adds
 * nothing to the lists, so many of them don't count as repeats.
 */
const hasOwnBindings = (pages: ContentPage[]): boolean =>
  areDistinct(
    pages.flatMap(({ libraryBinding }) => (libraryBinding ? [libraryIdentity(libraryBinding)] : [])),
  ) && areDistinct(pages.flatMap(({ recordBinding }) => (recordBinding ? [zolIdentity(recordBinding)] : [])));

/** Every version of every view is there, oldest first, and so is every view that a page shows. */
function hasItsViews({ pages, savedViews }: SavedState): boolean {
  // The latest revision seen so far for a view id. Views may be mixed: a1, b1, a2 passes, but a1,
  // a3 fails, because 2 is expected after 1.
  const versions = new Map<string, number>();
  const isNextVersion = (view: SavedZolView) => {
    const next = (versions.get(view.id) ?? 0) + 1;
    versions.set(view.id, next);
    return view.revision === next;
  };
  // The first check fills `versions` and the second reads it, so they can't change places. A page
  // needs a view whose id is known; the revision it shows isn't compared.
  return (
    savedViews.every(isNextVersion) &&
    pages.every(({ queryViews = [] }) => queryViews.every((shown) => versions.has(shown.id)))
  );
}

/**
 * Asked only of a store that didn't start as "travel"; `saveBooking` refuses to add a booking to
 * such a store.
 */
const isFreeOfTravel = ({ widget, bookings, pages }: SavedState): boolean =>
  widget === null &&
  bookings.length === 0 &&
  pages.every(({ blocks }) => !blocks.includes("bookings") && !blocks.includes("status"));

function hasItsSubject({ kind, type, subjectId }: OldItem, { bookings, pages }: SavedState): boolean {
  // A note is refused for its place, if at all.
  if (kind === "document") return true;
  // A null subject matches nothing, so a confirmation without a booking is refused below.
  const isSubject = (entry: ContentPage | ContentBooking) => entry.id === subjectId;
  if (type === "confirmation") return bookings.some(isSubject);
  // Pages in the trash count as subjects too. An asset that calls itself a note ends up here and
  // is refused.
  return type === "file" && (subjectId === null || pages.some(isSubject));
}

/** Whether the item lies where the store itself would have put it. */
export function isInItsPlace(entry: OldItem): boolean {
  const { id, kind, type, state, subjectId, path, revision } = entry;
  if (kind === "document") {
    return (
      type === "note" && subjectId === null && state === "placed" && path === `documents/note/${id}/body.md`
    );
  }
  // Without this line `placedPath` would build a path under `assets/note/` and find that it
  // matches.
  if (type === "note") return false;
  // The path is rebuilt from its own last part, so it matches only if that name is already in
  // cleaned form: `inbox/a/x y.pdf` becomes `inbox/a/x_y.pdf` and is refused.
  if (state === "inbox") return subjectId === null && path === inboxPath(id, path);
  // The folder is named by the revision at which the file was last placed.
  const placedAt = Number(path.split("/").at(-2));
  // `fileIntake` raises the revision without moving the file, so the folder may lag behind:
  // `assets/file/a/1/x.pdf` fits an item at revision 2, while a folder 3 doesn't. A folder that is
  // no number gives NaN and fails the comparisons; `01` passes them as 1 but differs from the
  // rebuilt path.
  return placedAt >= 1 && placedAt <= revision && path === placedPath(type, id, placedAt, path);
}
