/*
 * Reads the travel operations of a trip and passes them, with a function to refresh them, to the
 * children. The outer component turns away models without support and builds a key from workspace,
 * view, trip and model digest; a change in any of these mounts the inner one anew, with nothing
 * carried over. The inner one keeps the last complete state, so its children stay mounted while a
 * later read fails or comes back incomplete.
 */
import { Waiting } from "@renderer/kit/waiting";
import { OperationsRecovery } from "@renderer/records/operations/operations-recovery";
import { useZolRead } from "@renderer/records/use-zol-read";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import type { TravelOperationsState } from "@shared/records/zol-operations";
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";

export interface TravelRecordsProps {
  workspaceId: string;
  model: ZolModel;
  /** The trip. */
  reference: ZolReference;
  /** The page shows the requests of open outcome elsewhere. */
  recovered?: boolean;
}

interface LiveRecordsProps extends TravelRecordsProps {
  /** Names the read. */
  view: string;
  /** Whether these records hold all that is shown; unless given, any do. */
  isComplete?(state: TravelOperationsState): boolean;
  /**
   * Gets the last complete state, which may be older than the latest read while the content is
   * hidden.
   */
  children(state: TravelOperationsState, refresh: () => void): ReactNode;
}

/** What an agency has recorded about a trip, kept current. */
export function TravelRecords(props: LiveRecordsProps) {
  const { t } = useTranslation();
  const { workspaceId, model, reference, view } = props;
  // Returning here means that no read is started, as the reading hook sits in `LiveRecords`.
  if (model.travelOperations !== 1) return <p className="quiet">{t("operational.unsupported")}</p>;
  const readKey = `${view}:${reference.recordId}:${model.modelDigest}`;
  return <LiveRecords key={`${workspaceId} ${readKey}`} {...props} readKey={readKey} />;
}

function LiveRecords({
  workspaceId,
  reference,
  recovered,
  readKey,
  isComplete = () => true,
  children,
}: LiveRecordsProps & { readKey: string }) {
  const { t } = useTranslation();
  const { value, error, refresh } = useZolRead(workspaceId, readKey, () =>
    oruDesktop.zol.operationRead(workspaceId, { kind: "travel-operations", reference }),
  );
  // Another kind of answer, or one that the caller finds incomplete, is treated like no answer
  // yet.
  const current = value?.kind === "travel-operations" && isComplete(value) ? value : null;
  const [state, setState] = useState(current);
  // Set while rendering, so React starts over with the new state before it draws the children. The
  // comparison ends the loop, and skipping null is what preserves the last complete state.
  if (current && current !== state) setState(current);
  const isShown = current !== null && !error;

  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-8" data-navigation-ready={isShown || !!error}>
      {error && <ZolErrorMessage error={error} />}
      {!isShown && !error && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {state && (
        // Only hidden, since an open form and what was put together hang on it.
        <div className="grid grid-cols-[minmax(0,1fr)] gap-8" hidden={!isShown}>
          {children(state, () => void refresh())}
        </div>
      )}
      {!recovered && <OperationsRecovery workspaceId={workspaceId} reference={reference} />}
    </section>
  );
}
