import { Waiting } from "@renderer/kit/waiting";
import { OperationsRecovery } from "@renderer/records/operations/operations-recovery";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import type { TravelOperationsState } from "@shared/records/zol-operations";
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";
import { useTravelOperations } from "../use-operations";

export interface TravelRecordsProps {
  workspaceId: string;
  model: ZolModel;
  /** A trip; none for the whole workspace. */
  reference: ZolReference | null;
  /** The page shows the requests of open outcome elsewhere. */
  recovered?: boolean;
}

/** Of what only a trip has. */
export interface TripRecordsProps extends TravelRecordsProps {
  reference: ZolReference;
}

interface LiveRecordsProps extends TravelRecordsProps {
  /** Whether these records hold all that is shown; unless given, any do. */
  isComplete?(state: TravelOperationsState): boolean;
  children(state: TravelOperationsState, refresh: () => void): ReactNode;
}

/** What an agency has recorded about a trip, or all of them, kept current. */
export function TravelRecords(props: LiveRecordsProps) {
  const { t } = useTranslation();
  const { workspaceId, model, reference } = props;
  if (model.travelOperations !== 1) return <p className="quiet">{t("operational.unsupported")}</p>;
  return <LiveRecords key={`${workspaceId} ${reference && zolIdentity(reference)}`} {...props} />;
}

function LiveRecords({
  workspaceId,
  model,
  reference,
  recovered,
  isComplete = () => true,
  children,
}: LiveRecordsProps) {
  const { t } = useTranslation();
  const { value, error, refresh } = useTravelOperations(workspaceId, model, reference);
  const current = value && isComplete(value) ? value : null;
  const [state, setState] = useState(current);
  if (current && current !== state) setState(current);
  const isShown = current !== null;

  return (
    <section className="parts" data-navigation-ready={isShown || !!error}>
      <ReadErrorMessage error={error} value={current} />
      {!isShown && !error && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {state && (
        // Only hidden, also while a new model is read: an open form hangs on it, and whatever else the user has typed.
        <div className="parts" hidden={!isShown}>
          {children(state, () => void refresh())}
        </div>
      )}
      {!recovered && <OperationsRecovery workspaceId={workspaceId} reference={reference ?? undefined} />}
    </section>
  );
}
