/*
 * Draws the inputs for a trip's name, destination and dates, and keeps no state of its own. Each
 * input reports just the field it stands for, and the caller merges that into its document and
 * hands the new trip back in. Null is shown as an empty input, and an emptied destination or date
 * is reported as null again, while an emptied name stays an empty string.
 */
import { Field } from "@renderer/kit/field";
import { type FamilyTripDocument, MAX_TRIP_TEXT_LENGTH } from "@shared/records/family-travel";
import { useTranslation } from "react-i18next";

interface TripFieldsProps {
  trip: FamilyTripDocument;
  /** Begins in the name. */
  autoFocus?: boolean;
  /**
   * Holds only the changed field, so it must be spread over the trip and not replace it.
   */
  onChange(changes: Partial<FamilyTripDocument>): void;
}

/** What a trip is called, where it goes and when. */
export function TripFields({ trip, autoFocus, onChange }: TripFieldsProps) {
  const { t } = useTranslation();
  return (
    <>
      <Field
        label={t("familyTravel.tripName")}
        maxLength={MAX_TRIP_TEXT_LENGTH}
        value={trip.title}
        autoFocus={autoFocus}
        onChange={({ target }) => onChange({ title: target.value })}
      />
      <Field
        label={t("familyTravel.destination")}
        maxLength={MAX_TRIP_TEXT_LENGTH}
        value={trip.destination ?? ""}
        onChange={({ target }) => onChange({ destination: target.value || null })}
      />
      <Field
        type="date"
        label={t("familyTravel.startDate")}
        value={trip.startDate ?? ""}
        onChange={({ target }) => onChange({ startDate: target.value || null })}
      />
      <Field
        type="date"
        label={t("familyTravel.endDate")}
        value={trip.endDate ?? ""}
        onChange={({ target }) => onChange({ endDate: target.value || null })}
      />
    </>
  );
}
