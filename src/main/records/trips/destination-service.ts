/*
 * Joins places and library items from the records service with the pages and pins of the
 * workspace's own store. Each method checks its input, takes a page scope, and awaits the client's
 * replies through that scope's `during`. Reads then look at the store once and pick the matching
 * guide from that snapshot. Both kinds of note end in `save`, which hands `keepNote` a page
 * description, including how to find a page that exists already.
 */
import { lookAt } from "@main/content/store/look-at";
import { shortDigest } from "@main/util/digest";
import { type LibraryBinding, libraryIdentity } from "@shared/content/library-binding";
import { pageForRecord } from "@shared/content/record-owner";
import type { ContentPage } from "@shared/content/types";
import { validZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { CurrentDestinations, DestinationDetail } from "@shared/records/destinations";
import type { LibraryDetail, LibraryKnowledge, LibraryQuery } from "@shared/records/travel-library";
import type { ZolRecord } from "@shared/records/zol-record";
import { isObject } from "@shared/util/guards";
import { createKeyedQueue } from "@shared/util/serial-queue";
import { ensure } from "../zol-read-error";
import { readCurrentDestinations } from "./current-destinations";
import { checkNote, guideOf, keepNote, type NotePage, pagesOfRole } from "./guide-pages";
import { type PageScope, type PageServiceOptions, takePageScope } from "./page-scope";

type UsedOfClient = "model" | "record" | "query" | "library" | "destinationKnowledge";

const MAX_PIN_TITLE_LENGTH = 500;

/** The places of a workspace's records, what the travel library knows around them, and the user's notes on both. */
export function createDestinationService(options: PageServiceOptions<UsedOfClient>) {
  const { client, changed = () => {} } = options;
  /** Of two saves for one place, the later one finds the page of the first. */
  const inTurn = createKeyedQueue();

  // Taken anew for each call, before the first request to the client.
  const scopeOf = (workspaceId: string) => takePageScope(options, workspaceId);

  // The queue is keyed by workspace, so saves for different places of one workspace also wait for
  // each other. The model is passed as a function, which leaves it to `keepNote` whether and when
  // to read it.
  const save = (workspaceId: string, scope: PageScope, page: NotePage) =>
    inTurn(workspaceId, () =>
      keepNote(
        scope,
        page,
        () => client.model(workspaceId),
        () => changed(workspaceId),
      ),
    );

  // Refuses a reference to anything but a place before asking the client, and treats an archived
  // place as "unavailable". Reading, pinning and guide saving all go through here.
  async function readPlace(workspaceId: string, reference: unknown): Promise<ZolRecord> {
    ensure(validZolReference(reference) && reference.entity === "place");
    const { record } = await client.record(workspaceId, reference);
    ensure(!record.archived, "unavailable");
    return record;
  }

  return {
    /** With what the travel library knows of the place, where that is asked for and to be had. */
    async read(
      workspaceId: string,
      reference: unknown,
      includeKnowledge = false,
    ): Promise<DestinationDetail> {
      const { store, during } = await scopeOf(workspaceId);
      const record = await during(readPlace(workspaceId, reference));
      // The model is read only if knowledge was asked for, and the library only if the model
      // offers `placeKnowledge`.
      const hasKnowledge = includeKnowledge && (await during(client.model(workspaceId))).placeKnowledge;
      const sharedKnowledge = hasKnowledge
        ? await during(client.destinationKnowledge(workspaceId, { reference }))
        : undefined;
      // Looked at after the requests, so the pins, the hub page and the guide all come from one
      // late snapshot.
      const snapshot = await during(lookAt(store));
      // References are compared by identity, since equal ones are separate objects.
      const identity = zolIdentity(record.reference);
      // `sharedKnowledge` is left out when there is none. `hubPageId` is the first page with the
      // role "destinations", or null while there isn't one.
      return {
        record,
        checkedAt: Date.now(),
        ...(sharedKnowledge && { sharedKnowledge }),
        pinned: snapshot.recordPins.some((pin) => zolIdentity(pin.reference) === identity),
        hubPageId: pagesOfRole(snapshot, "destinations")[0]?.id ?? null,
        guide: guideOf(snapshot, pageForRecord(snapshot.pages, record.reference)),
      };
    },

    async library(workspaceId: string, request: unknown): Promise<LibraryDetail> {
      const { store, during } = await scopeOf(workspaceId);
      const knowledge = await during(client.library(workspaceId, request));
      // The request is still unchecked by this method, so the cast leans on `client.library`
      // having accepted it just before; keep that order.
      const item = itemOf(request as LibraryQuery, knowledge);
      const snapshot = await during(lookAt(store));
      return { knowledge, guide: guideOf(snapshot, item && notePage(snapshot.pages, item.libraryBinding)) };
    },

    /** Answers the id of the page, like `saveGuide`. */
    async saveLibraryNote(workspaceId: string, request: unknown): Promise<string> {
      // The query must name an item by its id, because a note belongs to one item and not to a
      // list of results.
      ensure(isObject(request) && isObject(request.query) && !!request.query.id);
      // A bad note fails here, before any request is made.
      const note = checkNote(request.note);
      const scope = await scopeOf(workspaceId);
      const knowledge = await scope.during(client.library(workspaceId, request));
      const item = itemOf(request as unknown as LibraryQuery, knowledge);
      // A reply without a profile leaves nothing to bind the page to.
      ensure(item !== undefined, "unavailable");
      // The page id is derived from the binding, so saving again for the same item yields the same
      // id. `item` adds the title and the binding itself.
      const page = {
        ...item,
        id: `library-${shortDigest(libraryIdentity(item.libraryBinding))}`,
        note,
        template: "library-note",
        parentRole: "suppliers",
        find: (pages: ContentPage[]) => notePage(pages, item.libraryBinding),
      } as const;
      return save(workspaceId, scope, page);
    },

    // The place is read for unpinning too, so both directions need one that is readable and not
    // archived.
    async pin(workspaceId: string, input: unknown): Promise<null> {
      ensure(isObject(input) && typeof input.pinned === "boolean");
      const { store, during } = await scopeOf(workspaceId);
      const { reference, title } = await during(readPlace(workspaceId, input.reference));
      // The title comes from the record, not from the input, and is cut to the limit: of 620
      // characters the first 500 are kept.
      await store.pinRecord({ reference, title: title.slice(0, MAX_PIN_TITLE_LENGTH) }, input.pinned);
      changed(workspaceId);
      return null;
    },

    async saveGuide(workspaceId: string, input: unknown): Promise<string> {
      ensure(isObject(input));
      const note = checkNote(input.note);
      const scope = await scopeOf(workspaceId);
      // Only the note is taken from the input as it stands; the title and the reference are those
      // of the record that was read.
      const { reference, title } = await scope.during(readPlace(workspaceId, input.reference));
      // The prefix "destination-" keeps these ids apart from the "library-" ids of library notes.
      const page = {
        id: `destination-${shortDigest(zolIdentity(reference))}`,
        title,
        note,
        recordBinding: reference,
        template: "destination",
        parentRole: "destinations",
        find: (pages: ContentPage[]) => pageForRecord(pages, reference),
      } as const;
      return save(workspaceId, scope, page);
    },

    /** Where the trips lead that have not ended, a hundred trips at a time. */
    async current(workspaceId: string, offset: unknown = 0): Promise<CurrentDestinations> {
      // A missing offset becomes 0 through the default. Values such as null, "100", -1, 1.5 and
      // NaN are refused.
      ensure(typeof offset === "number" && Number.isSafeInteger(offset) && offset >= 0);
      return readCurrentDestinations(client, await scopeOf(workspaceId), workspaceId, offset);
    },
  };
}

export type DestinationService = ReturnType<typeof createDestinationService>;

/** The one item that was asked for, as its page knows it. */
function itemOf({ reference: anchor }: LibraryQuery, { content }: LibraryKnowledge) {
  // Callers treat this differently: `library` then shows the knowledge without an item's page,
  // while `saveLibraryNote` refuses.
  if (!content?.profile) return undefined;
  const { sourceWorkspaceId, profile } = content;
  const { kind, id, name: title } = profile;
  // The anchor is the reference that the request named; the source workspace, kind and id come
  // from the reply.
  const libraryBinding: LibraryBinding = { anchor, sourceWorkspaceId, kind, id };
  return { title, libraryBinding };
}

/**
 * Finds a page by what it is bound to, not by its id or title. Pages without a library binding are
 * passed over, and the first match wins.
 */
function notePage(pages: ContentPage[], binding: LibraryBinding): ContentPage | undefined {
  const identity = libraryIdentity(binding);
  return pages.find((page) => page.libraryBinding && libraryIdentity(page.libraryBinding) === identity);
}
