/*
 * Answers two questions about a place from the fixed LIBRARY_ITEMS: readLibrary gives a page of
 * entries or one entry's profile, readPlaceKnowledge a summary with totals. Both insist on the
 * matching model member first, then go through placeOf, which turns the reference in the body into
 * a row and the items around it. A place without items gets the unmapped answer, any other gets
 * content stamped by fresh(). Nothing is stored here; a profile's usage is worked out from the
 * trips' plans at each call.
 */
import type { DestinationKnowledge } from "@shared/records/destinations";
import {
  type LibraryKnowledge,
  type LibraryProfile,
  type LibrarySearch,
  validLibraryQuery,
} from "@shared/records/travel-library";
import { modelOf } from "../model/model";
import { referenceTo, rowAt, rowsOf, titleOf } from "../records/records";
import { insist, insistFound } from "../refusal";
import type { Workspace } from "../service";
import { readPlan } from "../trips/plan";
import { LIBRARY_ITEMS, type LibraryItem } from "./items";

/**
 * Both the step of the library's cursor and the cap on each list in the place summary.
 */
const PAGE_SIZE = 20;
const MAX_TRIPS = 10;
const SOURCE = { sourceId: "library-example", sourceWorkspaceId: "library-workspace" };
const UPDATED_AT = "2026-01-15T08:00:00.000Z";

/**
 * A function rather than a constant, so that each reply carries the time of its own call; the next
 * check falls an hour (3,600,000 ms) later.
 */
const fresh = () => ({ state: "fresh" as const, checkedAt: Date.now(), nextCheckAt: Date.now() + 3_600_000 });
const unmapped = { state: "unmapped" as const, checkedAt: null, nextCheckAt: null, content: null };

const linkTo = ({ id, name, kind }: LibraryItem) => ({ id, name, kind });

function placeOf(workspace: Workspace, body: unknown) {
  // Object() turns a null or missing body into an empty object, so reading the reference gives
  // undefined instead of throwing a TypeError.
  const row = rowAt(workspace, Object(body).reference);
  insist(row.entity === "place", "not_a_place");
  return { items: LIBRARY_ITEMS.filter(({ place }) => place === row.id), row };
}

/** The trips with a plan that the item was put into. */
function usageOf(workspace: Workspace, item: LibraryItem): LibraryProfile["usage"] {
  // A trip counts once, however many changes name the item. Removals don't count, and the optional
  // chaining passes over changes that have no library details.
  const trips = rowsOf(workspace, "trip").filter(({ id }) =>
    readPlan(workspace, id).orders.some(({ changes }) =>
      changes.some((change) => change.operation !== "remove" && change.details?.library?.id === item.id),
    ),
  );
  // The total is taken before the cut: with 12 trips it says 12 while the list holds 10.
  return {
    total: trips.length,
    trips: trips.slice(0, MAX_TRIPS).map((row) => ({
      id: row.id,
      name: titleOf(workspace, row),
      status: String(row.values.status ?? ""),
    })),
  };
}

function profileOf(workspace: Workspace, item: LibraryItem, neighbours: LibraryItem[]): LibraryProfile {
  // The neighbours are all items of the place, the item itself among them. The first supplier and
  // the first venue in list order stand for the place, which is why the links below depend on the
  // item's own kind: a supplier would otherwise link to a supplier, perhaps itself.
  const supplier = neighbours.find(({ kind }) => kind === "supplier");
  const venue = neighbours.find(({ kind }) => kind === "venue");
  const slug = item.id.replace("library-", "");
  return {
    ...linkTo(item),
    summary: `${item.name}. ${item.summary}`,
    category: item.category,
    website: `https://${slug}.example`,
    sourceUrl: null,
    updatedAt: UPDATED_AT,
    planningDestinations: [{ id: item.place, name: item.place.replace("place-", "") }],
    coordinates: { latitude: 35, longitude: 135.75 },
    supplier: supplier && item.kind !== "supplier" ? linkTo(supplier) : null,
    venue: venue && item.kind === "experience" ? linkTo(venue) : null,
    facts: {
      duration: item.kind === "experience" ? "Three hours" : "",
      pace: "Unhurried",
      mobility: "A few steps at the entrance.",
      seasonality: "Open all year.",
      amenities: item.kind === "venue" ? JSON.stringify(["Garden", "Library"]) : "",
      bestFor: "Couples and small groups",
      avoidFor: "",
    },
    relationship:
      item.kind === "supplier"
        ? {
            contactName: "Inés",
            contactMethod: `desk@${slug}.example`,
            perks: "Late checkout",
            keyNotes: "",
            notes: "Answers within a day.",
            status: "preferred",
          }
        : null,
    usage: usageOf(workspace, item),
  };
}

/** What the library has around a place: a page of entries, or the profile of one. */
export function readLibrary(
  workspace: Workspace,
  body: unknown,
): { reference: object; knowledge: LibraryKnowledge } {
  const { query, refresh } = Object(body) as { query: LibrarySearch; refresh?: unknown };
  insist(modelOf(workspace).placeLibrary, "unsupported");
  // Comes before the first use of the query's members, which the lines below read without further
  // checks.
  insist(validLibraryQuery(query) && (refresh === undefined || typeof refresh === "boolean"));
  const { items, row } = placeOf(workspace, body);
  const reference = referenceTo(workspace, "place", row.id);
  // Tells a place that the library doesn't know from one where a search finds nothing: the latter
  // still gets content, with a total of 0.
  if (items.length === 0) return { reference, knowledge: unmapped };

  const search = (query.search ?? "").trim();
  // An empty search matches every name, since each string includes "", so only the kind narrows
  // the list then.
  const isWanted = ({ kind, name }: LibraryItem) =>
    kind === query.kind && name.toLowerCase().includes(search.toLowerCase());
  // A query with an id asks for a profile, so its list stays empty, the total is 0 and there is no
  // next cursor.
  const found = query.id === undefined ? items.filter(isWanted) : [];
  // The cursor is the id of the last entry already seen. With 45 found and the id at index 19, the
  // start is 20, the page holds 20 to 39, and since 40 < 45 the next cursor is the id at 39. An id
  // that isn't among those found gives -1 + 1 = 0, the first page.
  const start = query.after === undefined ? 0 : found.findIndex(({ id }) => id === query.after) + 1;
  const entries = found.slice(start, start + PAGE_SIZE);
  const item =
    query.id === undefined
      ? null
      : insistFound(items.find(({ id, kind }) => id === query.id && kind === query.kind));
  return {
    reference,
    knowledge: {
      ...fresh(),
      content: {
        ...SOURCE,
        kind: query.kind,
        search,
        after: query.after ?? null,
        entries: entries.map((entry) => ({
          ...linkTo(entry),
          summary: entry.summary,
          category: entry.category,
        })),
        total: found.length,
        nextCursor: start + PAGE_SIZE < found.length ? entries.at(-1)!.id : null,
        profile: item && profileOf(workspace, item, items),
      },
    },
  };
}

/** A summary of the place for its own page. */
export function readPlaceKnowledge(
  workspace: Workspace,
  body: unknown,
): { reference: object; knowledge: DestinationKnowledge } {
  insist(modelOf(workspace).placeKnowledge, "unsupported");
  const { items, row } = placeOf(workspace, body);
  const reference = referenceTo(workspace, "place", row.id);
  if (items.length === 0) return { reference, knowledge: unmapped };
  // The kind of an entry here is the item's category; the item's own kind only decides which of
  // the two lists it goes into.
  const entryOf = ({ id, name, summary, category }: LibraryItem) => ({
    id,
    name,
    summary,
    kind: category,
    url: null,
    updatedAt: UPDATED_AT,
  });
  // The lists come back in the order of the kinds named here, and the destructuring relies on it.
  // They stay uncut so that the totals below count everything, while the content shows the first
  // 20 of each.
  const [venues, experiences] = (["venue", "experience"] as const).map((kind) =>
    items.filter((item) => item.kind === kind).map(entryOf),
  );
  return {
    reference,
    knowledge: {
      ...fresh(),
      content: {
        ...SOURCE,
        totals: { destinations: 1, venues: venues!.length, experiences: experiences!.length },
        destinations: [
          {
            id: row.id,
            name: String(row.values.name),
            summary: "Best in spring and autumn.",
            kind: String(row.values.kind ?? ""),
            url: null,
            updatedAt: UPDATED_AT,
          },
        ],
        venues: venues!.slice(0, PAGE_SIZE),
        experiences: experiences!.slice(0, PAGE_SIZE),
      },
    },
  };
}
