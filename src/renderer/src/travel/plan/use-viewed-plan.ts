import { useWorkspaceContext, type VisibleRecord } from "@renderer/navigation/workspace-context";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import { useEffect } from "react";

/** Tells the assistant which version of the plan the user sees; nothing while that isn't known. */
export function useViewedPlan(trip: ZolReference, viewed: number | undefined, readOnly: boolean): void {
  const identity = zolIdentity(trip);
  const record = useWorkspaceContext((state) => state.record);
  const isShown = record !== null && zolIdentity(record.reference) === identity;
  // The record's page may name it anew, without its version.
  const isTold = record?.viewedVersion === viewed && record?.readOnly === readOnly;

  useEffect(() => {
    if (!isShown || isTold || viewed === undefined) return;
    changeRecord(identity, (shown) => ({ ...shown, viewedVersion: viewed, readOnly }));
  }, [identity, isShown, isTold, viewed, readOnly]);

  useEffect(
    () => () => changeRecord(identity, ({ viewedVersion: _, readOnly: __, ...record }) => record),
    [identity],
  );
}

function changeRecord(identity: string, change: (record: VisibleRecord) => VisibleRecord): void {
  const { record, setRecord } = useWorkspaceContext.getState();
  if (record && zolIdentity(record.reference) === identity) setRecord(change(record));
}
