import type { ZolReadService } from "@main/records/client/zol-read-service";
import { ZolReadError } from "@main/records/zol-read-error";
import { linkedTitle } from "@shared/content/readable-title";
import type { ReferenceMatch, WorkspaceSearchResult } from "@shared/content/types";
import { zolContentReference } from "@shared/content/workspace-references";
import { i18n } from "@shared/i18n/translate";
import { recordContext, recordDays } from "@shared/records/record-context";
import { collectionEntity, readableTripTitle } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import type { ZolDocument } from "@shared/records/zol-record";
import { mapWithConcurrency } from "@shared/util/concurrency";
import { putFirst } from "@shared/util/put-first";
import { matchesTokens } from "@shared/util/token-search";

const MAX_QUERIES_AT_ONCE = 4;
const MAX_ROWS_PER_ENTITY = 10;
const MAX_RECORDS = 60;
/** The service lists no more at once. */
const MAX_DOCUMENTS = 100;

export type RecordQueries = Pick<ZolReadService, "model" | "query" | "titles" | "documents">;

interface FoundRecords {
  items: ReferenceMatch[];
  /** None has the whole query. */
  areByWords?: boolean;
}

/** What each of the found files is filed on, by its id. The files themselves don't tell. */
async function ownersOf(records: RecordQueries, workspaceId: string, search: string) {
  const { items } = await records.documents(workspaceId, { search, limit: MAX_DOCUMENTS });
  const titleOf = ({ owner }: ZolDocument) => owner && linkedTitle({ ...owner, title: owner.title ?? "" });
  return new Map(items.map((item) => [item.reference.recordId, titleOf(item)]));
}

/**
 * The records of these entities that fit the query, in the order of the entities. Those that only have each of its words
 * count where none has all of it, and first those that have them in their names: "Rivera Lisbon" is a trip before it is
 * a client whose notes tell of Lisbon.
 */
export async function matchingRecords(
  records: RecordQueries,
  workspaceId: string,
  { modelDigest, label: workspaceName = "" }: ZolModel,
  entities: ZolEntity[],
  search: string,
): Promise<FoundRecords> {
  const found = await mapWithConcurrency(entities, MAX_QUERIES_AT_ONCE, async (entity) => {
    const { key, label } = entity;
    const query = { queryId: `${key}:all`, modelDigest, search, limit: MAX_ROWS_PER_ENTITY };
    const { rows, isByWords = false } = await records.query(workspaceId, query);
    const titles = rows.map((row) => readableTripTitle(row));
    const hasNamesake = (title: string | undefined) => titles.filter((each) => each === title).length > 1;
    const areFilesAlike = key === "file" && titles.some(hasNamesake);
    const owners = areFilesAlike ? await ownersOf(records, workspaceId, search).catch(() => null) : null;
    const matches = rows.map((row, index) => {
      const telling = hasNamesake(titles[index])
        ? [owners?.get(row.reference.recordId), recordContext(row, entity), recordDays(row, i18n.language)]
        : [];
      return {
        reference: zolContentReference(row.reference),
        label: titles[index] ?? "",
        breadcrumb: [label, ...telling].filter(Boolean).join(" · "),
        workspaceName,
      };
    });
    return { matches, isByWords };
  });
  const whole = found.flatMap(({ matches, isByWords }) => (isByWords ? [] : matches));
  if (whole.length > 0) return { items: whole };
  const byWords = found.flatMap(({ matches }) => matches);
  return { items: putFirst(byWords, ({ label }) => matchesTokens(search, [label])), areByWords: true };
}

/** The workspace's records that fit the query, or why there are none. */
export async function searchWorkspaceRecords(
  records: RecordQueries,
  workspaceId: string,
  query: string,
): Promise<WorkspaceSearchResult & FoundRecords> {
  const listableIn = (model: ZolModel) => model.entities.filter(({ key }) => collectionEntity(model, key));
  if (!query.trim()) {
    // Whoever has opened the search is about to type, and the rows to look through are read by then.
    const model = records.model(workspaceId);
    void model
      .then((model) => matchingRecords(records, workspaceId, model, listableIn(model), ""))
      .catch(() => {});
    return { items: [], records: "not-searched" };
  }
  try {
    const model = await records.model(workspaceId);
    const listable = listableIn(model);
    const found = await matchingRecords(records, workspaceId, model, listable, query).catch(() => null);
    return found
      ? { ...found, items: found.items.slice(0, MAX_RECORDS), records: "ready" }
      : { items: [], records: "unavailable" };
  } catch (error) {
    const isDisconnected = error instanceof ZolReadError && error.code === "disconnected";
    return { items: [], records: isDisconnected ? "disconnected" : "unavailable" };
  }
}
