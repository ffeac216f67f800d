import {
  type FeePreset,
  MAX_ROUTE_LEGS,
  type OperationRow,
  type RouteLegRow,
  rowsFor,
  type TripHandler,
} from "@shared/records/trip-creation";
import { FeeRows } from "./fee-rows";
import { IdeaRows } from "./idea-rows";
import { PeopleRows } from "./people-rows";
import { DestinationField, RouteRows } from "./route-rows";
import type { RowsPlace } from "./row-fields";

interface CreationOperationFieldsProps extends RowsPlace {
  handler: TripHandler;
  maxLegs?: number;
  rows: OperationRow[];
  /** The route that people and ideas can be assigned to. */
  legs: RouteLegRow[];
  presets?: FeePreset[];
  /** Takes the complete new list after every edit. */
  change(rows: OperationRow[]): void;
}

/** Edits the rows of one step: the legs, fees, people or first ideas of a trip. */
export function CreationOperationFields({
  handler,
  maxLegs = MAX_ROUTE_LEGS,
  rows,
  legs,
  presets = [],
  ...place
}: CreationOperationFieldsProps) {
  switch (handler) {
    case "trip-route": {
      const route = rowsFor(handler, rows);
      return maxLegs === 1 ? (
        <DestinationField {...place} rows={route} />
      ) : (
        <RouteRows {...place} maxLegs={maxLegs} rows={route} />
      );
    }
    case "trip-fees":
      return <FeeRows {...place} presets={presets} rows={rowsFor(handler, rows)} />;
    case "trip-people":
      return <PeopleRows {...place} legs={legs} rows={rowsFor(handler, rows)} />;
    case "trip-itinerary":
      return <IdeaRows {...place} legs={legs} rows={rowsFor(handler, rows)} />;
  }
}
