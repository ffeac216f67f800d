import { Button } from "@renderer/kit/button";
import { Fields } from "@renderer/kit/fields";
import { Toolbar } from "@renderer/kit/toolbar";
import { askDiscard } from "@renderer/records/ask-discard";
import { KeptHere } from "@renderer/records/kept-here";
import type { FamilyTripDocument } from "@shared/records/family-travel";
import { useTranslation } from "react-i18next";
import { isBegun } from "./new-trip";
import { dateFault } from "./trip-document";
import { TripFields } from "./trip-fields";

interface NewTripFormProps {
  trip: FamilyTripDocument;
  busy: boolean;
  /** It has been sent, and nobody knows yet what became of it. */
  locked: boolean;
  /** This device refuses to keep what is typed. */
  draftFailed: boolean;
  onChange(trip: FamilyTripDocument): void;
  onCreate(): void;
  onDiscard(): void;
}

export function NewTripForm({ trip, busy, locked, draftFailed, ...actions }: NewTripFormProps) {
  const { onChange, onCreate, onDiscard } = actions;
  const { t } = useTranslation();
  const fault = dateFault(trip);
  const canCreate = !locked && trip.title.trim() !== "" && !fault;
  return (
    <form
      className="mb-8"
      onSubmit={(event) => {
        event.preventDefault();
        if (canCreate) onCreate();
      }}
    >
      <Fields disabled={busy || locked}>
        <TripFields autoFocus trip={trip} onChange={(changes) => onChange({ ...trip, ...changes })} />
      </Fields>
      <Toolbar className="mt-4">
        <Button type="submit" variant="primary" busy={busy} disabled={!canCreate}>
          {t("familyTravel.createTrip")}
        </Button>
        {fault && <span className="small quiet">{t(fault)}</span>}
        {isBegun(trip) && (
          <>
            <Button variant="bare" disabled={busy || locked} onClick={() => askDiscard(onDiscard)}>
              {t("workspaceContent.discardDraft")}
            </Button>
            <KeptHere failed={draftFailed} />
          </>
        )}
      </Toolbar>
    </form>
  );
}
