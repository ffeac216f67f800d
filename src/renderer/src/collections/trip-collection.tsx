/*
 * Puts a choice of trip group in front of QueryCards and turns the chosen group into a status
 * filter on the query it was given. Where the model has travel operations and the query has no
 * context, an archive follows below the records.
 */
import { onDemand } from "@renderer/kit/on-demand";
import { useVisitState } from "@renderer/navigation/use-visit-state";
import { TripGroups } from "@renderer/records/trip-groups";
import type { RecordQuery } from "@shared/records/record-query";
import { type TripGroup, tripStatusFilter } from "@shared/records/workspace-experience";
import { QueryCards, type QueryCardsProps } from "./query-cards";

const TravelTripArchive = onDemand(
  async () => (await import("@renderer/travel/forms/travel-trip-archive")).TravelTripArchive,
);

interface TripCollectionProps extends QueryCardsProps {
  /**
   * Unlike in QueryCards, null isn't accepted here: the filters of the query are spread below.
   */
  query: Omit<RecordQuery, "offset" | "limit">;
}

/** Trips, of which those that still run are shown at first. */
export function TripCollection({ query, tools, ...view }: TripCollectionProps) {
  const { model, entity } = view;
  const [group, setGroup] = useVisitState<TripGroup>(`${entity.key} group`, "active");
  const status = tripStatusFilter(entity, group);
  // The group's status replaces one that the query already had. An undefined status leaves the
  // query as it is, whereas an empty list means that no trip can match, so null is passed on below
  // and nothing is asked.
  const ofGroup = status ? { ...query, filters: { ...query.filters, status } } : query;

  return (
    <div className="in-turn">
      <QueryCards
        {...view}
        query={status?.length === 0 ? null : ofGroup}
        tools={
          <>
            {tools}
            <TripGroups trip={entity} value={group} onChange={setGroup} />
          </>
        }
      />
      {model.travelOperations === 1 && !query.context && (
        <TravelTripArchive workspaceId={view.workspaceId} model={model} />
      )}
    </div>
  );
}
