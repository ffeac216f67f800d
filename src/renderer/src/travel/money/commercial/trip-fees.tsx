import { Waiting } from "@renderer/kit/waiting";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useTranslation } from "react-i18next";
import { useTripOperations } from "../../use-operations";
import { TravelMoney } from "../travel-money";
import { TripCommercial } from "./trip-commercial";

interface TripFeesProps {
  workspaceId: string;
  model: ZolModel;
  /** The trip. */
  record: ZolRecord;
  /** The page shows the requests of open outcome elsewhere. */
  recovered?: boolean;
}

/** The contract and the fees of a trip, with what was collected where the workspace keeps track of it. */
export function TripFees({ workspaceId, model, record, recovered }: TripFeesProps) {
  const { t } = useTranslation();
  const { reference } = record;
  const { value, error, refresh } = useTripOperations(workspaceId, reference);
  if (!value?.setup)
    return error ? (
      <ReadErrorMessage error={error} value={null} />
    ) : (
      <Waiting>{t("workspaceHub.loading")}</Waiting>
    );

  const commercial = { record, data: value, refresh: () => void refresh() };
  return model.travelOperations === 1 ? (
    <TravelMoney
      workspaceId={workspaceId}
      model={model}
      reference={reference}
      view="fees"
      commercial={commercial}
      recovered={recovered}
    />
  ) : (
    <TripCommercial workspaceId={workspaceId} model={model} {...commercial} recovered={recovered} />
  );
}
