import { WorkspaceContentError } from "@main/content/content-error";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import type { ReferenceSearch } from "@shared/content/channels";
import { isPersonalSpace } from "@shared/content/personal-space";
import { MAX_SEARCH_QUERY_LENGTH, type ReferenceMatch } from "@shared/content/types";
import { firstInOrder } from "@shared/util/first-in-order";
import { accepts, boundedText } from "@shared/util/shapes";
import * as z from "zod/mini";
import { authorities, type ContentOwner, hasTwin, type Stores } from "./content-owners";
import { findTargets } from "./content-targets";
import { boundRecords, mentionedRecords } from "./present-names";

const MAX_MATCHES = 40;
/** Of those. Many pages with their headings would leave none for whoever looks for a file. */
const PLACES_FOR_FILES = 20;

const validSearch = accepts(
  z.object({
    workspaceId: z.string(),
    scope: z.enum(["local", "all", "workspace"]),
    query: boundedText(MAX_SEARCH_QUERY_LENGTH),
  }),
);

/** So long a list of all waits for the present titles. A search can't do without them. */
const LIST_WAIT_MS = 300;

/** How far from the workspace a search goes: its own store, the personal one, the others. */
const FARTHEST = { workspace: 0, local: 1, all: 2 };
const KINDS_IN_ORDER = ["page", "section", "file", "block"];
const collate = new Intl.Collator().compare;

interface Ranked {
  match: ReferenceMatch;
  rank: number;
  isAsTyped: boolean;
}

const inOrder = (a: Ranked, b: Ranked) =>
  Number(b.isAsTyped) - Number(a.isAsTyped) || a.rank - b.rank || collate(a.match.label, b.match.label);

/** Only a workspace that the user sees can be searched. */
export async function checkSearch(registry: Stores, input: unknown): Promise<ReferenceSearch> {
  const isVisible =
    validSearch(input) && (await registry.visibleWorkspaces()).some(({ id }) => id === input.workspaceId);
  if (!isVisible) throw new WorkspaceContentError("invalid");
  return input;
}

/**
 * The pages, sections, blocks and files that fit the query, first what has it just as it was typed: the workspace's own,
 * then the personal ones. With the records, what belongs to one or mentions one is found by what it is called now.
 */
export async function searchContent(
  registry: Stores,
  { workspaceId, scope, query }: ReferenceSearch,
  records?: Pick<ZolReadService, "titles">,
): Promise<Ranked[]> {
  const { owners } = await authorities(registry, { viewer: workspaceId, onlyOwn: scope === "workspace" });
  const { root } = await registry.store(workspaceId);

  const distanceOf = ({ id, service }: ContentOwner) =>
    service.root === root ? 0 : isPersonalSpace(id) ? 1 : 2;
  const searched = owners.filter(
    (owner) => !owner.isOthers && distanceOf(owner) <= FARTHEST[scope] && !hasTwin(owner, owners),
  );

  const pages = searched.flatMap(({ snapshot }) => snapshot.pages);
  const named = [...boundRecords(pages), ...mentionedRecords(pages)];
  const titles = await records?.titles(workspaceId, named, query.trim() ? undefined : LIST_WAIT_MS);

  const files: Ranked[] = [];
  function* ranked() {
    for (const owner of searched) {
      const distance = 10 * distanceOf(owner);
      for (const { kind, match, isAsTyped } of findTargets(owner, query, titles)) {
        const found = { match, rank: distance + KINDS_IN_ORDER.indexOf(kind), isAsTyped };
        if (kind === "file") files.push(found);
        yield found;
      }
    }
  }
  const best = firstInOrder(ranked(), MAX_MATCHES, inOrder);
  const chosen = new Set([...firstInOrder(files, PLACES_FOR_FILES, inOrder), ...best]);
  return Array.from(chosen).slice(0, MAX_MATCHES).sort(inOrder);
}

export async function searchContentReferences(...search: Parameters<typeof searchContent>) {
  return (await searchContent(...search)).map(({ match }) => match);
}
