import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Field } from "@renderer/kit/field";
import { Item, Items } from "@renderer/kit/item";
import { Waiting } from "@renderer/kit/waiting";
import { OperationsRecovery } from "@renderer/records/operations/operations-recovery";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import type { Translate } from "@shared/i18n/translate";
import { referenceToRecord } from "@shared/records/record-reference";
import type { FlatRow } from "@shared/records/travel-operations";
import type { ZolModel } from "@shared/records/zol-model";
import type { TravelOperationsState } from "@shared/records/zol-operations";
import { travelText, tripTitle } from "@shared/travel/travel-values";
import { foundIn } from "@shared/util/token-search";
import { Search } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useTravelOperations } from "../use-operations";
import { TravelOperationForm } from "./travel-operation-form";
import type { TravelOperationSpec } from "./travel-operation-spec";

interface TravelTripArchiveProps {
  workspaceId: string;
  model: ZolModel;
}

/** All trips of the workspace, also those that were put away. */
export function TravelTripArchive({ workspaceId, model }: TravelTripArchiveProps) {
  const { t } = useTranslation();
  const { value: state, error, refresh } = useTravelOperations(workspaceId, model, null);
  const [search, setSearch] = useState("");
  // Stays as it was opened, whatever the read tells meanwhile: the user's words are in it.
  const [opened, setOpened] = useState<{ spec: TravelOperationSpec; state: TravelOperationsState } | null>(
    null,
  );

  return (
    <Disclosure title={t("travelOps.tripArchive")} className="mt-6">
      <div className="grid gap-3">
        <p className="quiet">{t("travelOps.archiveHint")}</p>
        <ReadErrorMessage error={error} value={state} />
        {!error && !state && <Waiting>{t("workspaceHub.loading")}</Waiting>}
        {state && (
          <Trips
            trips={state.data.operations.records.trip ?? []}
            search={search}
            onSearch={setSearch}
            open={(tripId) =>
              void openWorkspaceRecord(
                workspaceId,
                model.label ?? "",
                referenceToRecord(model, "trip", tripId),
              )
            }
            move={(trip) => setOpened({ spec: moveSpec(trip, t), state })}
          />
        )}
        <OperationsRecovery workspaceId={workspaceId} />
      </div>
      {opened && (
        <TravelOperationForm
          workspaceId={workspaceId}
          model={model}
          {...opened}
          close={() => setOpened(null)}
          refresh={() => void refresh()}
        />
      )}
    </Disclosure>
  );
}

const moveLabel = ({ archived }: FlatRow) => (archived ? "travelOps.restoreTrip" : "travelOps.archiveTrip");

/** Puts a trip away, or brings it back. */
const moveSpec = (trip: FlatRow, t: Translate): TravelOperationSpec => ({
  action: trip.archived ? "restore-trip" : "archive-trip",
  title: t(moveLabel(trip)),
  hint: t("travelOps.archiveHint"),
  subject: () => ({
    name: tripTitle(trip),
    line: t(trip.archived ? "travelOps.archived" : "travelOps.active"),
  }),
  fields: [{ key: "reason", label: t("travelOps.reason"), required: true }],
  extra: { trip_id: trip.id },
});

interface TripsProps {
  trips: FlatRow[];
  search: string;
  onSearch(text: string): void;
  open(tripId: string): void;
  move(trip: FlatRow): void;
}

function Trips({ trips, search, onSearch, open, move }: TripsProps) {
  const { t } = useTranslation();
  // As stored, too: there a trip's day is "2027-06-12".
  const found = foundIn(trips, search, (trip) => [tripTitle(trip), travelText(trip, "title")]);
  return (
    <>
      <Field
        type="search"
        icon={Search}
        aria-label={t("travelOps.searchAllTrips")}
        placeholder={t("travelOps.searchAllTrips")}
        value={search}
        onChange={(event) => onSearch(event.target.value)}
      />
      {found.length === 0 && (
        <p className="quiet">
          {t(trips.length === 0 ? "workspaceHub.noRecords" : "travelLibrary.noResults")}
        </p>
      )}
      <Items>
        {found.map((trip) => (
          <Item
            key={trip.id}
            title={tripTitle(trip)}
            onOpen={() => open(trip.id)}
            beside={<Badge>{t(trip.archived ? "travelOps.archived" : "travelOps.active")}</Badge>}
            actions={
              <Button size="short" onClick={() => move(trip)}>
                {t(moveLabel(trip))}
              </Button>
            }
          />
        ))}
      </Items>
    </>
  );
}
