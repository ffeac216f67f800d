import { onRecordsChanged } from "@renderer/records/use-zol-read";
import { useEffect, useRef, useState } from "react";
import { RecordSearch, type RecordSearchState } from "./record-search";

const TYPING_PAUSE_MS = 200;

const SEARCHING: RecordSearchState = { rows: [], total: 0, loading: true, error: null };

interface RecordSearchOptions {
  workspaceId: string;
  modelDigest: string;
  entity: string;
  /** What was typed. */
  text: string;
  /** Nothing is read while the list is closed. */
  open: boolean;
}

/** The records of an entity that match a text, as the service finds them. */
export function useRecordSearch({ workspaceId, modelDigest, entity, text, open }: RecordSearchOptions) {
  const [found, setFound] = useState({ text: "", state: SEARCHING });
  const search = useRef<RecordSearch>(null);

  useEffect(() => {
    if (!open) return;
    const query = { queryId: `${entity}:all`, modelDigest, search: text.trim() };
    const current = new RecordSearch(
      (offset, limit) => oruDesktop.zol.query(workspaceId, { ...query, offset, limit }),
      (state) => setFound({ text, state }),
    );
    const start = () => void current.load(true);
    const timer = text && setTimeout(start, TYPING_PAUSE_MS);
    if (!text) start();
    const unsubscribe = onRecordsChanged([workspaceId], start);
    search.current = current;
    return () => {
      clearTimeout(timer);
      unsubscribe();
      current.dispose();
    };
  }, [workspaceId, modelDigest, entity, text, open]);

  return {
    // A list never shows the results of another text.
    ...(open && found.text === text ? found.state : SEARCHING),
    more: () => void search.current?.load(),
    retry: () => void search.current?.load(true),
  };
}
