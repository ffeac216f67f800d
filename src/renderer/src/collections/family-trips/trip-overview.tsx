/*
 * Edits a trip's basic fields and its status. Both inputs spread their change over the `current`
 * document that `edit` passes in, not over the `trip` drawn here, so that changes made since the
 * last draw are kept.
 */
import { Fields } from "@renderer/kit/fields";
import { SelectField } from "@renderer/kit/select-field";
import { TRIP_STATUSES } from "@shared/records/family-travel";
import { useTranslation } from "react-i18next";
import { TripFields } from "./trip-fields";
import type { TripTabProps } from "./trip-tab";

export function TripOverview({ trip, readOnly, edit }: TripTabProps) {
  const { t } = useTranslation();
  return (
    <Fields disabled={readOnly}>
      <TripFields trip={trip} onChange={(changes) => edit((current) => ({ ...current, ...changes }))} />
      <SelectField
        label={t("familyTravel.status")}
        value={trip.status}
        options={TRIP_STATUSES.map((status) => ({ value: status, label: status }))}
        onChange={(status) => edit((current) => ({ ...current, status }))}
      />
    </Fields>
  );
}
