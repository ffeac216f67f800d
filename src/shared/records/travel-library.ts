import { libraryKind } from "@shared/content/library-binding";
import type { ZolReference } from "@shared/content/workspace-references";
import { accepts, boundedList, boundedText, mapOf, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";

const MAX_ENTRIES = 20;
const MAX_TRIPS = 10;
const MAX_DESTINATIONS = 10;
const RELATIONSHIP_FACTS = 6;
/** Of the user's notes on a place or on an item of the library. */
export const MAX_NOTE_LENGTH = 16_000;

/** Without the character that ends a text in other programs. */
export const plainText = (max: number, min = 0) => boundedText(max, min).check(z.regex(/^[^\0]*$/));
export const plainTextOrNull = (max: number) => z.nullable(plainText(max));

export type LibraryKind = z.infer<typeof libraryKind>;

const libraryQuery = z
  .strictObject({
    kind: libraryKind,
    /** Asks for the profile of one item. */
    id: z.optional(plainText(500, 1)),
    search: z.optional(plainText(100)),
    /** The last entry of the page before. */
    after: z.optional(plainText(500, 1)),
  })
  .check(z.refine(({ id, search, after }) => id === undefined || (!search && after === undefined)));

/** What is asked of the travel library around a place. */
export type LibrarySearch = z.infer<typeof libraryQuery>;

export const validLibraryQuery = accepts(libraryQuery);

export interface LibraryQuery {
  /** The place. */
  reference: ZolReference;
  /** The part of a journey that something is looked for. */
  target?: { trip: ZolReference; legId: string };
  query: LibrarySearch;
  /** Asks the source itself, instead of what is kept of it. */
  refresh?: boolean;
}

/** How old the answer is, and when the service looks again. */
export const freshness = {
  state: z.enum(["fresh", "stale", "budget", "unavailable", "unmapped"]),
  checkedAt: z.nullable(wholeFrom(1)),
  nextCheckAt: z.nullable(wholeFrom(1)),
};

/** Only an answer without knowledge may come without content. */
export const hasItsContent = z.refine<{ state: string; content: unknown }>(
  ({ state, content }) => content !== null || (state !== "fresh" && state !== "stale"),
);

const link = z.object({ id: plainText(500, 1), name: plainText(500), kind: libraryKind });
const named = z.object({ id: plainText(500), name: plainText(500) });
const fact = plainText(1_800);
const linkTo = (wanted: LibraryKind) => z.nullable(link.check(z.refine((linked) => linked.kind === wanted)));

const profile = z.extend(link, {
  summary: plainText(6_000),
  category: plainText(100),
  website: plainTextOrNull(2_000),
  sourceUrl: plainTextOrNull(2_000),
  updatedAt: plainTextOrNull(100),
  planningDestinations: boundedList(named, MAX_DESTINATIONS),
  coordinates: z.nullable(
    z.object({
      latitude: z.number().check(z.minimum(-90), z.maximum(90)),
      longitude: z.number().check(z.minimum(-180), z.maximum(180)),
    }),
  ),
  supplier: linkTo("supplier"),
  venue: linkTo("venue"),
  facts: z.object({
    duration: fact,
    pace: fact,
    mobility: fact,
    seasonality: fact,
    amenities: fact,
    bestFor: fact,
    avoidFor: fact,
  }),
  /** What the agency knows of working with them. */
  relationship: z.nullable(
    mapOf(fact).check(z.refine((facts) => Object.keys(facts).length === RELATIONSHIP_FACTS)),
  ),
  /** The trips that it was part of. */
  usage: z.nullable(
    z
      .object({ total: z.int(), trips: boundedList(z.extend(named, { status: plainText(100) }), MAX_TRIPS) })
      .check(z.refine(({ total, trips }) => total >= trips.length)),
  ),
});

export type LibraryProfile = z.infer<typeof profile>;

const entry = z.extend(link, { summary: plainText(300), category: plainText(100) });

const libraryKnowledge = z
  .object({
    ...freshness,
    content: z.nullable(
      z.object({
        sourceId: plainText(500, 1),
        sourceWorkspaceId: plainText(500, 1),
        kind: libraryKind,
        search: z.string(),
        after: z.nullable(z.string()),
        entries: boundedList(entry, MAX_ENTRIES),
        total: z.int(),
        nextCursor: plainTextOrNull(500),
        profile: z.nullable(profile),
      }),
    ),
  })
  .check(hasItsContent);

export type LibraryKnowledge = z.infer<typeof libraryKnowledge>;

/** Whether the value answers that very query. */
export function validLibraryKnowledge(value: unknown, query: LibrarySearch): value is LibraryKnowledge {
  const { data } = libraryKnowledge.safeParse(value);
  if (!data?.content) return data !== undefined;
  const { kind, search, after, entries, total, nextCursor, profile } = data.content;
  return (
    kind === query.kind &&
    search === (query.search ?? "").trim() &&
    after === (query.after ?? null) &&
    entries.every((each) => each.kind === query.kind) &&
    total >= entries.length &&
    (nextCursor === null || (nextCursor === entries.at(-1)?.id && nextCursor !== query.after)) &&
    (query.id === undefined ? profile === null : profile?.id === query.id && profile.kind === query.kind)
  );
}

/** The page with the user's notes on a place or on an item of the library. */
export interface GuidePage {
  id: string;
  /** The id by which references know the page's store. */
  contentWorkspaceId: string | null;
  title: string;
  revision: number;
  updatedAt: number;
  state: "ready" | "trashed" | "unavailable";
  /** The beginning of the page; empty unless it is ready. */
  body: string;
  totalCharacters: number;
  truncated: boolean;
}

export interface LibraryDetail {
  knowledge: LibraryKnowledge;
  /** Of the one item that was asked for. */
  guide: GuidePage | null;
}
