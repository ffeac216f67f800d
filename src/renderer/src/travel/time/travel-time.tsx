import { Waiting } from "@renderer/kit/waiting";
import { OperationsRecovery } from "@renderer/records/operations/operations-recovery";
import { useZolRead } from "@renderer/records/use-zol-read";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Timesheet } from "./timesheet";

export interface TravelTimeProps {
  workspaceId: string;
  model: ZolModel;
  /** A trip; none for the whole workspace. */
  reference: ZolReference | null;
  /** The page shows the requests of open outcome elsewhere. */
  recovered?: boolean;
}

/** The time spent on a trip, or on all of them. */
export function TravelTime(props: TravelTimeProps) {
  const { t } = useTranslation();
  const { workspaceId, model, reference } = props;
  if (model.travelOperations !== 1) return <p className="quiet">{t("operational.unsupported")}</p>;
  const readKey = `time:${reference?.recordId ?? ""}:${model.modelDigest}`;
  return <LiveTime key={`${workspaceId} ${readKey}`} {...props} readKey={readKey} />;
}

function LiveTime({
  workspaceId,
  model,
  reference,
  recovered,
  readKey,
}: TravelTimeProps & { readKey: string }) {
  const { t } = useTranslation();
  const { value, error, refresh } = useZolRead(workspaceId, readKey, () =>
    oruDesktop.zol.operationRead(workspaceId, { kind: "travel-operations", reference }),
  );
  const current = value?.kind === "travel-operations" ? value : null;
  const [state, setState] = useState(current);
  if (current && current !== state) setState(current);

  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-8" data-navigation-ready={!!(state || error)}>
      {error && <ZolErrorMessage error={error} />}
      {!error && !state && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {state && (
        // Only hidden, since an open form and the hours typed for a week hang on it.
        <div className="grid grid-cols-[minmax(0,1fr)] gap-8" hidden={!!error}>
          <Timesheet
            workspaceId={workspaceId}
            model={model}
            reference={reference}
            state={state}
            refresh={() => void refresh()}
          />
        </div>
      )}
      {!recovered && <OperationsRecovery workspaceId={workspaceId} reference={reference ?? undefined} />}
    </section>
  );
}
