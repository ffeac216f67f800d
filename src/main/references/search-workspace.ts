import type { ReferenceMatch, WorkspaceSearchResult } from "@shared/content/types";
import { isObject } from "@shared/util/guards";
import type { Stores } from "./content-owners";
import { presentTitles } from "./present-names";
import { checkSearch, searchContent, searchContentReferences } from "./search-content";
import { matchingRecords, type RecordQueries, searchWorkspaceRecords } from "./search-records";

const MAX_MATCHES = 100;

/** What a page can point at. Without the records, whose failure is only told to `onRecordFailure`, content remains. */
export async function searchWorkspaceReferences(
  registry: Stores,
  records: RecordQueries,
  input: unknown,
  onRecordFailure?: (error: unknown) => void,
): Promise<ReferenceMatch[]> {
  const search = await checkSearch(registry, input);
  const { workspaceId, scope, query } = search;
  // On a page, a line that mentions a client would stand above the client.
  const named = scope === "workspace" ? records : undefined;
  const found = records
    .model(workspaceId)
    .then((model) => matchingRecords(records, workspaceId, model, model.entities, query))
    .then(({ items }) => items)
    .catch((error: unknown) => {
      onRecordFailure?.(error);
      return [];
    });
  const content = await searchContentReferences(registry, search, named);
  const called = named ? content : await withPresentTitles(registry, records, workspaceId, content);
  return [...called, ...(await found)].slice(0, MAX_MATCHES);
}

/** What was found by stored titles, under the present ones. */
async function withPresentTitles(
  registry: Stores,
  records: RecordQueries,
  workspaceId: string,
  matches: ReferenceMatch[],
): Promise<ReferenceMatch[]> {
  const pageIds = matches.map(({ reference }) => reference.itemId);
  const titles = await presentTitles(registry, records, workspaceId, pageIds);
  return matches.map((match) => {
    const title = titles.get(match.reference.itemId);
    if (!title) return match;
    return { ...match, [match.reference.targetKind === "page" ? "label" : "breadcrumb"]: title };
  });
}

/**
 * Everything of one workspace that fits the query, its records first. Where they only have its words, that goes ahead which
 * has it just as it was typed.
 */
export async function searchWorkspaceContent(
  registry: Stores,
  records: RecordQueries,
  input: unknown,
): Promise<WorkspaceSearchResult> {
  const search = await checkSearch(registry, isObject(input) && { ...input, scope: "workspace" });
  const [content, { areByWords, ...found }] = await Promise.all([
    searchContent(registry, search, records),
    searchWorkspaceRecords(records, search.workspaceId, search.query),
  ]);
  const ahead = areByWords ? content.filter(({ isAsTyped }) => isAsTyped).length : 0;
  const items = content.map(({ match }) => match).toSpliced(ahead, 0, ...found.items);
  return { ...found, items: items.slice(0, MAX_MATCHES) };
}
