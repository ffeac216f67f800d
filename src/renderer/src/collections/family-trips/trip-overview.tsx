import { Labelled } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { Select } from "@renderer/kit/select";
import { useTranslation } from "react-i18next";
import { TRIP_STATUSES } from "./trip-document";
import { TripFields } from "./trip-fields";
import type { TripTabProps } from "./trip-tab";

export function TripOverview({ trip, readOnly, edit }: TripTabProps) {
  const { t } = useTranslation();
  return (
    <Fields disabled={readOnly}>
      <TripFields trip={trip} onChange={(changes) => edit((current) => ({ ...current, ...changes }))} />
      <Labelled label={t("familyTravel.status")}>
        {(control) => (
          <Select
            {...control}
            value={trip.status}
            options={TRIP_STATUSES.map((status) => ({ value: status, label: status }))}
            onChange={(status) => edit((current) => ({ ...current, status }))}
          />
        )}
      </Labelled>
    </Fields>
  );
}
