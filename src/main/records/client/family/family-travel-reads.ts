/*
 * Reads trips, their versions and the travellers over the connection that `open` provides, which
 * here always requires a model with a writer. Each reply is checked for its shape and then for
 * belonging to the household's workspace; where an id was given, the reply must carry that id as
 * well.
 */
import { isOfWorkspace, validFamilyKey } from "@shared/records/family-records";
import {
  type FamilyTravelPeople,
  type FamilyTripDetail,
  type FamilyTripList,
  type FamilyTripVersions,
  tripFromImport,
  validFamilyTravelPeople,
  validFamilyTripDetail,
  validFamilyTripList,
  validFamilyTripVersions,
  validImportedTrip,
} from "@shared/records/family-trip-replies";
import { ensure } from "../../zol-read-error";
import type { OpenFamily } from "./family-connection";

const MAX_TRIPS = 100;

/** The household's trips and the people who travel. */
export function familyTravelReads(open: OpenFamily) {
  return {
    async familyTravelTrips(workspaceId: string): Promise<FamilyTripList> {
      const { model, send } = await open(workspaceId);
      // One page from the start is all that is asked for, so trips beyond the first 100 don't show
      // up in the result.
      const trips = await send("/travel/trips", { limit: MAX_TRIPS, offset: 0 });
      ensure(validFamilyTripList(trips) && isOfWorkspace(trips, model));
      // Every row has a reference of its own, so a list of the right workspace could still contain
      // a trip of another; one such row fails the whole list.
      ensure(trips.rows.every(({ reference }) => reference.workspaceId === model.workspaceId));
      return trips;
    },

    async familyTravelTrip(workspaceId: string, id: unknown): Promise<FamilyTripDetail> {
      ensure(validFamilyKey(id));
      const { model, send } = await open(workspaceId);
      const reply = await send("/travel/trip", { id });
      // An imported trip comes in a different shape and is converted first, so that the checks
      // below hold for both kinds.
      const detail = validImportedTrip(reply) ? tripFromImport(reply) : reply;
      ensure(validFamilyTripDetail(detail) && isOfWorkspace(detail, model));
      const { reference } = detail.trip;
      ensure(reference.recordId === id && reference.workspaceId === model.workspaceId);
      return detail;
    },

    async familyTravelPeople(workspaceId: string): Promise<FamilyTravelPeople> {
      const { model, send } = await open(workspaceId);
      const people = await send("/travel/people", {});
      ensure(validFamilyTravelPeople(people) && people.workspaceId === model.workspaceId);
      return people;
    },

    async familyTravelVersions(workspaceId: string, id: unknown): Promise<FamilyTripVersions> {
      ensure(validFamilyKey(id));
      const { model, send } = await open(workspaceId);
      const versions = await send("/travel/versions", { id });
      ensure(validFamilyTripVersions(versions));
      ensure(versions.workspaceId === model.workspaceId && versions.tripId === id);
      return versions;
    },
  };
}
