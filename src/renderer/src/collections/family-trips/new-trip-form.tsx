import { Button } from "@renderer/kit/button";
import { Fields } from "@renderer/kit/fields";
import { Toolbar } from "@renderer/kit/toolbar";
import type { FamilyTripDocument } from "@shared/records/family-travel";
import { useTranslation } from "react-i18next";
import { hasValidDates } from "./trip-document";
import { TripFields } from "./trip-fields";

interface NewTripFormProps {
  trip: FamilyTripDocument;
  busy: boolean;
  onChange(trip: FamilyTripDocument): void;
  onCreate(): void;
}

export function NewTripForm({ trip, busy, onChange, onCreate }: NewTripFormProps) {
  const { t } = useTranslation();
  const isComplete = trip.title.trim() !== "" && hasValidDates(trip);
  return (
    <form
      className="mb-8"
      onSubmit={(event) => {
        event.preventDefault();
        if (isComplete) onCreate();
      }}
    >
      <Fields disabled={busy}>
        <TripFields trip={trip} onChange={(changes) => onChange({ ...trip, ...changes })} />
      </Fields>
      <Toolbar className="mt-4">
        <Button type="submit" variant="primary" busy={busy} disabled={!isComplete}>
          {t("familyTravel.createTrip")}
        </Button>
      </Toolbar>
    </form>
  );
}
