/*
 * Lists the destinations that a document can be filed under. Records, private pages and, if the
 * workspace's store is shared, its pages are searched side by side with the same text, then joined
 * in that order. A record's title is put together from its own title, its references and its
 * dates, and gets contact details where another record in the list reads the same.
 */
import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { lookAt } from "@main/content/store/look-at";
import { ensure } from "@main/records/zol-read-error";
import { distinctTitle, readablePageTitle } from "@shared/content/readable-title";
import {
  type IntakeDestination,
  MAX_INTAKE_SEARCH_LENGTH,
  type PageDestination,
  type RecordDestination,
} from "@shared/intake/file-intake";
import type { ZolRecord } from "@shared/records/zol-record";
import { isString } from "@shared/util/guards";
import { foundIn } from "@shared/util/token-search";
import { type IntakeServices, isShared, privateStore } from "./intake-services";

/**
 * Holds per entity and per kind of page, not for the whole list: five entities and two kinds of
 * page ask for up to 200 records and 80 pages.
 */
const MAX_ROWS = 40;
const MAX_TITLE_LENGTH = 1_000;
const ENTITIES = ["client", "trip", "trip_item", "traveler", "place"];

/** Where documents of a workspace can be filed: its records, the user's own pages and the shared ones. */
export async function candidates(
  services: IntakeServices,
  workspaceId: string,
  search: unknown = "",
): Promise<IntakeDestination[]> {
  // A bad search text or a failing registry fails the whole call, unlike a failure in one of the
  // searches below.
  ensure(isString(search) && search.length <= MAX_INTAKE_SEARCH_LENGTH);
  const store = await services.registry.store(workspaceId);
  // Each part has its own catch: when the records can't be reached, the pages are still offered.
  // Promise.resolve gives the plain empty array a catch too.
  const found = await Promise.all(
    [
      recordsFor(services, workspaceId, search),
      privateStore(services, workspaceId).then((own) => pagesOf(own, "private", search)),
      isShared(store) ? pagesOf(store, "page", search) : [],
    ].map((part) => Promise.resolve<IntakeDestination[]>(part).catch(() => [])),
  );
  return found.flat();
}

async function pagesOf(
  store: WorkspaceContentStore,
  kind: PageDestination["kind"],
  search: string,
): Promise<PageDestination[]> {
  const { pages } = await lookAt(store);
  const present = pages.filter(({ trashRootId }) => !trashRootId);
  // Trashed pages are not offered, but distinctTitle still gets them among all pages.
  return foundIn(present, search, ({ title }) => [title])
    .slice(0, MAX_ROWS)
    .map((page) => ({ kind, pageId: page.id, title: distinctTitle(pages, page) }));
}

async function recordsFor(
  { records }: IntakeServices,
  workspaceId: string,
  search: string,
): Promise<RecordDestination[]> {
  const { modelDigest, queries } = await records.model(workspaceId);
  // Asks just for what the model of this workspace offers: if it has client:all and place:all
  // alone, two queries go out.
  const asked = ENTITIES.map((entity) => `${entity}:all`).filter((id) =>
    queries.some((query) => query.id === id),
  );
  const replies = await Promise.all(
    asked.map((queryId) => records.query(workspaceId, { queryId, modelDigest, search, limit: MAX_ROWS })),
  );
  const rows = replies.flatMap(({ rows }) => rows);
  const destinations = rows.map(destinationOf);
  // Rows and destinations keep the same order, so the index leads back to the record. Two rows
  // titled "Group A", without e-mail and with the cities Rome and Oslo, become "Group A · Rome"
  // and "Group A · Oslo".
  return destinations.map((destination, at) => {
    const { title } = destination;
    const isAlike = destinations.some((other) => other !== destination && other.title === title);
    return isAlike ? { ...destination, title: withContact(title, rows[at]) } : destination;
  });
}

/** A mother and a daughter may be called alike, and so may two families. */
const withContact = (title: string, record?: ZolRecord): string =>
  [title, record?.values.email, record?.values.city].filter(Boolean).join(" · ").slice(0, MAX_TITLE_LENGTH);

/**
 * Empty parts are dropped before joining, so a record without dates ends with its last reference
 * and not with a separator.
 */
function destinationOf({ reference, revision, title, references, values }: ZolRecord): RecordDestination {
  const parts = [
    title,
    ...Object.values(references).map((named) =>
      readablePageTitle({ title: named.title, recordBinding: named.reference }),
    ),
    values.start_date,
    values.service_date,
  ];
  return {
    kind: "shared",
    reference,
    revision,
    title: parts.filter(Boolean).join(" · ").slice(0, MAX_TITLE_LENGTH),
  };
}
