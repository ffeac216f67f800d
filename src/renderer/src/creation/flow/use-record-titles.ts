/*
 * Reads the titles of records from the workspace, a few at a time, and hands them out as each
 * batch comes in. The references are boiled down to one text that the effect depends on, so a new
 * array with the same records starts no new read. What was loaded is kept beside the text it was
 * loaded for, and counts only while the two agree.
 */
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { ZolModel } from "@shared/records/zol-model";
import { inBatches } from "@shared/util/batches";
import { useEffect, useState } from "react";
import { type DraftReference, draftReferenceKey } from "./flow-drafts";

const TITLES_AT_ONCE = 4;

/** By `draftReferenceKey`: null for a record that can't be read, and nothing while it is being read. */
export type RecordTitles = Record<string, string | null>;

/** The titles of records of which only the ids are known. */
export function useRecordTitles(
  workspaceId: string,
  { authorityId, workspaceId: recordsId, modelDigest }: ZolModel,
  references: DraftReference[],
): RecordTitles {
  const wanted = JSON.stringify([...new Set(references.map(draftReferenceKey))]);
  // The digest is in here although no request carries it: a changed model has the titles read
  // again.
  const source = JSON.stringify([workspaceId, authorityId, recordsId, modelDigest, wanted]);
  const [loaded, setLoaded] = useState<{ source: string; titles: RecordTitles }>({ source, titles: {} });
  const guard = useStaleGuard();

  useEffect(() => {
    const isLatest = guard.begin();
    async function titleOf(key: string): Promise<[string, string | null]> {
      const [entity, recordId]: [string, string] = JSON.parse(key);
      const reference = { authority: "zol" as const, authorityId, workspaceId: recordsId, entity, recordId };
      // A rejected call becomes null like a refused one, so that one record can't make Promise.all
      // lose its whole batch.
      const reply = await oruDesktop.zol.record(workspaceId, reference).catch(() => null);
      return [key, reply?.ok ? reply.value.record.title : null];
    }
    async function load() {
      let titles: RecordTitles = {};
      for (const batch of inBatches<string>(JSON.parse(wanted), TITLES_AT_ONCE)) {
        const read = await Promise.all(batch.map(titleOf));
        if (!isLatest()) return;
        titles = { ...titles, ...Object.fromEntries(read) };
        setLoaded({ source, titles });
      }
    }
    void load();
  }, [workspaceId, authorityId, recordsId, wanted, source, guard]);

  // When the source changes, this render still holds the old titles, since the effect runs only
  // afterwards. They are hidden at once.
  return loaded.source === source ? loaded.titles : {};
}
