import { RELOAD_INTERVAL_MS, useLiveRead } from "@renderer/util/use-live-read";
import type { ContentPage } from "@shared/content/types";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { RecordReply } from "@shared/records/record-replies";
import { readableTripTitle } from "@shared/records/workspace-experience";
import { mapWithConcurrency } from "@shared/util/concurrency";
import { onRecordsChanged } from "./use-zol-read";

const MAX_READS = 4;
/** They say nothing about one record, so the titles known before are better than some of the new ones. */
const FAILURES_OF_ALL = ["offline", "disconnected", "model-changed"];
const NO_TITLES: LinkedPageTitles = new Map();

interface TitleBinding {
  /** The workspace whose store holds the page. */
  workspaceId: string;
  /** The record that the page belongs to. */
  reference: ZolReference;
}

/** The records' current titles, by `linkedPageTitleKey`. */
export type LinkedPageTitles = ReadonlyMap<string, string>;

type PageFacts = Pick<ContentPage, "title" | "trashRootId" | "recordBinding">;

export function linkedPageTitleKey(workspaceId: string, reference: ZolReference): string {
  return JSON.stringify([workspaceId, zolIdentity(reference)]);
}

function titleOf({ authorityId, workspaceId, record }: RecordReply, reference: ZolReference) {
  const isAsked =
    authorityId === reference.authorityId &&
    workspaceId === reference.workspaceId &&
    zolIdentity(record.reference) === zolIdentity(reference);
  return isAsked && record.title.trim() ? readableTripTitle(record) : undefined;
}

/** A record that can't be read is left out, and its page keeps the stored title. */
export async function readLinkedPageTitles(
  bindings: TitleBinding[],
  read: (workspaceId: string, reference: ZolReference) => Promise<IpcResult<RecordReply>>,
): Promise<IpcResult<LinkedPageTitles>> {
  const titles = new Map<string, string>();
  let failure: string | undefined;
  await mapWithConcurrency(bindings, MAX_READS, async ({ workspaceId, reference }) => {
    if (failure) return;
    const reply = await read(workspaceId, reference).catch(() => ({ ok: false as const, error: "offline" }));
    const title = reply.ok && titleOf(reply.value, reference);
    if (title) titles.set(linkedPageTitleKey(workspaceId, reference), title);
    if (!reply.ok && FAILURES_OF_ALL.includes(reply.error)) failure = reply.error;
  });
  return failure ? { ok: false, error: failure } : { ok: true, value: titles };
}

/** By key, so that each record is read once however many pages name it. */
function bindingsOf(owners: { id: string; pages: PageFacts[] }[]): Map<string, TitleBinding> {
  const bindings = owners.flatMap(({ id: workspaceId, pages }) =>
    pages.flatMap(({ trashRootId, recordBinding: reference }) =>
      reference && !trashRootId ? [{ workspaceId, reference }] : [],
    ),
  );
  return new Map(
    bindings.map((binding) => [linkedPageTitleKey(binding.workspaceId, binding.reference), binding]),
  );
}

/** Keeps the titles of bound pages in step with their records. Only another set of records starts it over. */
export function useLinkedPageTitles(owners: { id: string; pages: PageFacts[] }[]): LinkedPageTitles {
  const bindings = bindingsOf(owners);
  const { value } = useLiveRead({
    key: JSON.stringify([...bindings.keys()].sort()),
    read: () => readLinkedPageTitles([...bindings.values()], oruDesktop.zol.record),
    subscribe: (listener) =>
      onRecordsChanged(
        Array.from(bindings.values(), ({ workspaceId }) => workspaceId),
        listener,
      ),
    intervalMs: RELOAD_INTERVAL_MS,
  });
  return value ?? NO_TITLES;
}

/** The page as lists show it: under its record's current title. What is stored never changes by it. */
export function withLinkedPageTitle<Page extends PageFacts>(
  workspaceId: string,
  page: Page,
  titles: LinkedPageTitles,
): Page {
  if (page.trashRootId || !page.recordBinding) return page;
  const title = titles.get(linkedPageTitleKey(workspaceId, page.recordBinding));
  return title && title !== page.title ? { ...page, title } : page;
}
