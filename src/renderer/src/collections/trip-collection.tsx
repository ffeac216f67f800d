import { onDemand } from "@renderer/kit/on-demand";
import { Segments } from "@renderer/kit/segments";
import type { RecordQuery } from "@shared/records/record-query";
import { tripStatusFilter } from "@shared/records/workspace-experience";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { QueryCards, type QueryCardsProps } from "./query-cards";

const TravelTripArchive = onDemand(
  async () => (await import("@renderer/travel/forms/travel-trip-archive")).TravelTripArchive,
);

type TripGroup = Parameters<typeof tripStatusFilter>[1];

interface TripCollectionProps extends QueryCardsProps {
  query: Omit<RecordQuery, "offset" | "limit">;
}

/** Trips, of which those that still run are shown at first. */
export function TripCollection({ query, tools, ...view }: TripCollectionProps) {
  const { t } = useTranslation();
  const { model, entity } = view;
  const [group, setGroup] = useState<TripGroup>("active");
  const status = tripStatusFilter(entity, group);
  const ofGroup = status ? { ...query, filters: { ...query.filters, status } } : query;

  return (
    <>
      <QueryCards
        {...view}
        query={status?.length === 0 ? null : ofGroup}
        tools={
          <>
            {tools}
            {!!entity.fields.status?.options?.length && (
              <Segments<TripGroup>
                label={t("workspaceHub.tripFilter")}
                value={group}
                options={[
                  { value: "active", label: t("workspaceHub.activeTrips") },
                  { value: "previous", label: t("workspaceHub.previousTrips") },
                  { value: "all", label: t("workspaceHub.allTrips") },
                ]}
                onChange={setGroup}
              />
            )}
          </>
        }
      />
      {model.travelOperations === 1 && !query.context && (
        <TravelTripArchive workspaceId={view.workspaceId} model={model} />
      )}
    </>
  );
}
