import { useQueryPages } from "@renderer/records/use-query-pages";
import { isFormOpen, onFormsClosed } from "@renderer/util/open-forms";
import type { ZolModel, ZolQuery } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useState, useSyncExternalStore } from "react";

export interface RelationshipsProps {
  workspaceId: string;
  model: ZolModel;
  /** The trip, client or person whose relationships are listed. */
  record: ZolRecord;
  /** Lists them. */
  query: ZolQuery;
}

/** A row stays while a form is open, also if somebody else removes it: the form that was opened on it would go, too. */
function useSteadyRows<Rows>(rows: Rows | null): Rows | null {
  const isOpen = useSyncExternalStore(onFormsClosed, isFormOpen);
  const [shown, setShown] = useState(rows);
  if (rows !== shown && (shown === null || !isOpen)) setShown(rows);
  return shown;
}

/** The relationships of a record, a page at a time: the current ones, or those that were removed. */
export function useRelationships({ workspaceId, model, record, query }: RelationshipsProps, limit: number) {
  const [removed, setRemoved] = useState(false);
  const read = useQueryPages(
    workspaceId,
    {
      queryId: query.id,
      modelDigest: model.modelDigest,
      context: record.reference,
      ...(removed && { filters: { relationship_state: "removed" } }),
    },
    limit,
  );
  const value = useSteadyRows(read.value);
  const entity = model.entities.find(({ key }) => key === query.entity);
  const isReady = !!(read.value || read.error);
  const [wasRead, setWasRead] = useState(false);
  if (read.value && !wasRead) setWasRead(true);
  // The buttons that lead from page to page stay while the next one loads, and the keyboard with them.
  const hasControls = !!read.value || (wasRead && !read.error);
  /** Whoever was just added is among the current ones. */
  const showAdded = () => (removed ? setRemoved(false) : void read.refresh());
  return { ...read, value, entity, removed, setRemoved, showAdded, isReady, hasControls };
}
