import { collectionEntity, relationOf } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel, ZolQuery } from "@shared/records/zol-model";

/** The workspace of the record service that holds a household. It has neither a blueprint nor documents. */
export const FAMILY_WORKSPACE_ID = "family-groceries";

/** The trips of a household, and the queries that read what belongs to one. */
interface FamilyTravelExperience {
  trip: ZolEntity;
  itinerary?: ZolQuery;
  bookings?: ZolQuery;
  travelers?: ZolQuery;
  requirements?: ZolQuery;
  packingLists?: ZolQuery;
}

export function isFamilyWorkspace({ workspaceKind, queries }: ZolModel): boolean {
  return workspaceKind === "shared_workspace" && queries.some(({ id }) => id === "household:all");
}

export function familyTravelExperience(model: ZolModel): FamilyTravelExperience | null {
  const incompatible = [model.presentation?.status, model.blueprint?.status].includes("incompatible");
  const trip = collectionEntity(model, "personal_trip");
  if (!trip || !isFamilyWorkspace(model) || incompatible) return null;
  const queryOf = (name: string, entity: string) =>
    relationOf(model, "personal_trip", entity, name, "personal_trip_id")?.query;
  return {
    trip,
    itinerary: queryOf("itinerary", "itinerary_item"),
    bookings: queryOf("bookings", "trip_booking"),
    travelers: queryOf("travelers", "trip_traveler"),
    requirements: queryOf("requirements", "trip_requirement"),
    packingLists: queryOf("packing_lists", "packing_list"),
  };
}
