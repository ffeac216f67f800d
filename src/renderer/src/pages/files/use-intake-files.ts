import { LastReadsContext } from "@renderer/records/last-reads";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { placeOfAlikeFile } from "@shared/content/page-files";
import { isPersonalSpace } from "@shared/content/personal-space";
import type { ContentItem, ContentSnapshot } from "@shared/content/types";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { PageFile } from "@shared/intake/channels";
import type { IntakeBatch } from "@shared/intake/intake-batch";
import type { ZolDocument } from "@shared/records/zol-record";
import { matchesTokens } from "@shared/util/token-search";
import { use, useEffect, useEffectEvent, useRef, useState } from "react";

export const DOCUMENTS_PER_PAGE = 40;
/** So long the user has to rest before the search begins. */
const SEARCH_PAUSE_MS = 180;
/** A quicker reply replaces the lists without a word. */
const PATIENCE_MS = 250;

interface IntakeFilesQuery {
  workspaceId: string;
  /** The store that keeps the user's own files. */
  privateStoreId: string;
  /** Only the documents filed on this record. */
  context?: ZolReference;
  search: string;
  /** Of the shared documents, from 0. */
  page: number;
}

/** With the place where it lies, if another one is called alike. */
export type PrivateFile = ContentItem & { place: string };

interface IntakeFiles {
  documents: ZolDocument[];
  /** Of the shared documents, not only those of this page. */
  total: number;
  pageFiles: PageFile[];
  privateFiles: PrivateFile[];
  /** The imports that were not finished, the newest first. */
  pending: IntakeBatch[];
  /** The shared documents could not be read. */
  failed: boolean;
}

const NO_FILES: IntakeFiles = {
  documents: [],
  total: 0,
  pageFiles: [],
  privateFiles: [],
  pending: [],
  failed: false,
};

async function readFiles(query: IntakeFilesQuery): Promise<IntakeFiles> {
  const { workspaceId, privateStoreId, context, search, page } = query;
  const { intake, content } = oruDesktop;
  const [documents, store, pageFiles, pending, found] = await Promise.all([
    intake.documents(workspaceId, {
      search,
      context,
      offset: page * DOCUMENTS_PER_PAGE,
      limit: DOCUMENTS_PER_PAGE,
    }),
    content.get(privateStoreId),
    intake.pageFiles(workspaceId, search),
    intake.pending(workspaceId),
    search ? intake.privateSearch(workspaceId, search) : { ok: true as const, value: [] },
  ]);

  const foundIds = new Set(found.ok ? found.value : []);
  const isWanted = (item: ContentItem) =>
    !item.trashed && (matchesTokens(search, [item.name]) || foundIds.has(item.id));
  function privateFiles(snapshot: ContentSnapshot): PrivateFile[] {
    const placeOf = placeOfAlikeFile(snapshot);
    return snapshot.items.filter(isWanted).map((item) => ({ ...item, place: placeOf(item) }));
  }
  return {
    documents: documents.ok ? documents.value.items : [],
    total: documents.ok ? documents.value.total : 0,
    pageFiles: pageFiles.ok && !context ? pageFiles.value : [],
    privateFiles: store.ok ? privateFiles(store.value) : [],
    pending: pending.ok ? pending.value : [],
    failed: !documents.ok,
  };
}

/**
 * The filed documents and unfinished imports of a workspace, read again whenever they may have changed. Whoever comes back
 * begins with what was last read.
 */
export function useIntakeFiles(query: IntakeFilesQuery): IntakeFiles & { loading: boolean } {
  const { workspaceId, context } = query;
  const key = JSON.stringify({ ...query, context: context && zolIdentity(context) });
  const lastReads = use(LastReadsContext);
  const [last] = useState(() => lastReads?.first(key, null)?.value as IntakeFiles | undefined);
  const [files, setFiles] = useState(last ?? NO_FILES);
  const [loading, setLoading] = useState(!last);
  const [changes, setChanges] = useState(0);
  const guard = useStaleGuard();
  const read = useEffectEvent(() => readFiles(query));
  /** Read again, the same files stay in view meanwhile, and with them the place in their list. */
  const answered = useRef(last ? key : "");

  useEffect(() => {
    const count = (changedId: string) => {
      const isShown = !changedId || changedId === workspaceId || isPersonalSpace(changedId);
      if (isShown) setChanges((before) => before + 1);
    };
    const { intake, hosted, content } = oruDesktop;
    const undos = [intake, hosted, content].map(({ onChanged }) => onChanged(count));
    return () => {
      for (const undo of undos) undo();
    };
  }, [workspaceId]);

  useEffect(() => {
    const isLatest = guard.begin();
    let patience: ReturnType<typeof setTimeout>;

    async function load() {
      if (answered.current !== key) patience = setTimeout(setLoading, PATIENCE_MS, true);
      const answer = await read().catch(() => null);
      if (!isLatest()) return;
      clearTimeout(patience);
      answered.current = key;
      setFiles((before) => answer ?? { ...before, failed: true });
      setLoading(false);
      if (!answer || answer.failed) return;
      // An import may be finished by then. Some files are the user's own, which go with any connection.
      const value = { ...answer, pending: [] };
      lastReads?.keep(PERSONAL_CONTENT_WORKSPACE_ID, key, { value, error: null, loading: false });
    }

    const pause = setTimeout(load, SEARCH_PAUSE_MS);
    return () => {
      clearTimeout(pause);
      clearTimeout(patience);
    };
  }, [key, changes, guard, lastReads]);

  return { ...files, loading };
}
