import { useWorkspaceContext, type VisibleRecord } from "@renderer/navigation/workspace-context";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import { useEffect } from "react";

/** Tells the assistant which version of the plan the user sees; nothing while that isn't known. */
export function useViewedPlan(trip: ZolReference, viewed: number | undefined, readOnly: boolean): void {
  const identity = zolIdentity(trip);

  // Not as state of the view: telling would draw a long plan a second time.
  useEffect(() => {
    if (viewed === undefined) return;
    const tell = () =>
      changeRecord(identity, (shown) =>
        shown.viewedVersion === viewed && shown.readOnly === readOnly
          ? shown
          : { ...shown, viewedVersion: viewed, readOnly },
      );
    tell();
    // The record's page may name it anew, without its version.
    return useWorkspaceContext.subscribe(tell);
  }, [identity, viewed, readOnly]);

  useEffect(
    () => () => changeRecord(identity, ({ viewedVersion: _, readOnly: __, ...record }) => record),
    [identity],
  );
}

function changeRecord(identity: string, change: (record: VisibleRecord) => VisibleRecord): void {
  const { record, setRecord } = useWorkspaceContext.getState();
  if (!record || zolIdentity(record.reference) !== identity) return;
  const changed = change(record);
  if (changed !== record) setRecord(changed);
}
