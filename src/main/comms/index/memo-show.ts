/*
 * Shows one recording by joining its catalogue entry and local title with the processed row from
 * the index, if there is one.
 */
import type { CommsDatabase } from "./comms-database";
import { readMemoRows } from "./memos";
import { currentHash, localTitle, readRecording } from "./voice-memos";

/** One recording, with what the index made of it, unless its sound has changed since. */
export function readMemoShow(db: CommsDatabase, id: string) {
  // Takes the id with or without its "memo:" prefix; the bare form is checked before any lookup
  // and gets the prefix back for the index.
  const catalogueId = id.replace(/^memo:/, "");
  if (!/^[A-Za-z0-9_-]{1,128}$/.test(catalogueId)) throw new Error("Use an exact recording ID.");
  const found = readRecording(catalogueId);
  const local = localTitle(catalogueId);
  const item = {
    ...found,
    local_title: local?.title ?? null,
    title_state: local ? local.state : "apple_only",
    display_title: local?.title ?? found.apple_title,
  };
  const [memo] = readMemoRows(db, { id: `memo:${catalogueId}` });
  const hash = memo && currentHash(found.audio_name);
  // A missing hash counts as changed. The stale fields are spread after the memo's own, so they
  // replace its transcript and suggestion.
  const isStale = memo && (!hash || hash !== memo.audio_hash);
  const stale = {
    status: "stale_source",
    failure: "audio_changed_or_unavailable",
    transcript: null,
    suggestion: null,
  };
  return {
    schema_version: 1 as const,
    operation: "memos_show",
    item,
    processing: memo ? { ...memo, ...(isStale && stale) } : null,
  };
}
