import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { writeFileAtomic } from "@main/storage/atomic-write";
import { sha256 } from "@main/util/digest";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import {
  bindingMatchesCurrentSource,
  type JourneyBinding,
  type JourneyBindRequest,
  type JourneyManifest,
  type JourneySource,
  validExactId,
  validJourneyBindRequest,
  validTripReference,
} from "@shared/records/journey";
import type { TripOperationState } from "@shared/records/zol-operations";
import { errorCode } from "@shared/util/errors";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { insist, type JourneyServices, journeySource } from "./journey-source";

/**
 * Illustrated scenes for the items of a trip. The platform has them for a trip of its own, so a user first reviews which
 * of its items is which; that binding holds only for the trip and the account that were reviewed.
 */
export function createJourneyService(services: JourneyServices, folder: string) {
  const { connectionOf, connectionState, tripState, manifest } = journeySource(services);
  /** The paths of the bindings that are being saved. */
  const saving = new Set<string>();

  const pathOf = (workspaceId: string, trip: ZolReference) =>
    join(folder, `${sha256(JSON.stringify([workspaceId, zolIdentity(trip)]))}.json`);

  async function sourceOf(
    workspaceId: string,
    localTrip: ZolReference,
    localTripRevision: string,
  ): Promise<JourneySource> {
    const connection = await connectionOf(workspaceId);
    return {
      localWorkspaceId: workspaceId,
      localTrip,
      localTripRevision,
      platformWorkspaceId: connection.workspaceId,
      platformAccountId: connection.accountId,
    };
  }

  /** What the file of a trip holds; null without one. */
  async function readStored(workspaceId: string, trip: ZolReference): Promise<unknown> {
    const text = await readFile(pathOf(workspaceId, trip), "utf8").catch((error: unknown) => {
      insist(errorCode(error) === "ENOENT", "Journey binding is unreadable.");
      return null;
    });
    if (text === null) return null;
    const stored = parseJson(text);
    insist(stored !== undefined, "Journey binding is unreadable.");
    return stored;
  }

  /** The binding of a trip, whose records may have moved on. */
  async function binding(workspaceId: unknown, trip: unknown): Promise<JourneyBinding | null> {
    insist(validExactId(workspaceId) && validTripReference(trip), "Invalid trip binding.");
    const source = await sourceOf(workspaceId, trip, "");
    const stored = await readStored(workspaceId, trip);
    if (stored === null) return null;
    insist(isReviewedOver(source, stored), "Journey binding no longer matches this connection.");
    return stored;
  }

  /** What the platform says of the linked items, all of one itinerary. */
  async function platformFacts({ localWorkspaceId, platformTripId, itemLinks }: JourneyBindRequest) {
    const linked = await Promise.all(
      Object.entries(itemLinks).map(
        async ([id, itemId]) => [id, await manifest(localWorkspaceId, platformTripId, itemId)] as const,
      ),
    );
    const itineraries = new Set(linked.map(([, { itineraryRevision }]) => itineraryRevision));
    insist(itineraries.size === 1, "Platform itinerary changed during review.");
    const [platformItineraryRevision] = itineraries;
    // A binding without it could be neither read nor replaced.
    insist(!!platformItineraryRevision, "Platform journey is unavailable.");
    return {
      platformItineraryRevision,
      platformFactRevisions: Object.fromEntries(linked.map(([id, { factRevision }]) => [id, factRevision])),
    };
  }

  async function review(request: JourneyBindRequest): Promise<JourneyBinding> {
    const { localWorkspaceId, localTrip, localTripRevision, platformTripId, itemLinks } = request;
    const connection = await connectionState(localWorkspaceId);
    const source = await sourceOf(localWorkspaceId, localTrip, localTripRevision);
    const stored = await readStored(localWorkspaceId, localTrip);
    // Nobody can read what was reviewed over another account, so it counts as nothing.
    const previous = isReviewedOver(source, stored) ? stored.revision : 0;
    insist(previous === request.expectedRevision, "Journey mapping changed. Refresh first.");
    const trip = await tripState(localWorkspaceId, localTrip);
    insist(trip.observed.tripRevision === localTripRevision, "Local trip changed. Refresh first.");
    const known = itemIdsOf(trip);
    const areKnown = Object.keys(itemLinks).every((id) => known.has(id));
    insist(areKnown, "Local item changed. Refresh first.");

    const { platformItineraryRevision, platformFactRevisions } = await platformFacts(request);
    const { observed } = await tripState(localWorkspaceId, localTrip);
    const isSame =
      observed.tripRevision === localTripRevision && (await connectionState(localWorkspaceId)) === connection;
    insist(isSame, "Source or connection changed.");
    return {
      format: "journey-binding/1",
      ...source,
      platformTripId,
      platformItineraryRevision,
      platformFactRevisions,
      itemLinks,
      revision: previous + 1,
    };
  }

  async function isCurrent(stored: JourneyBinding): Promise<boolean> {
    const { localWorkspaceId, localTrip } = stored;
    const { observed } = await tripState(localWorkspaceId, localTrip);
    const source = await sourceOf(localWorkspaceId, localTrip, observed.tripRevision);
    return bindingMatchesCurrentSource(stored, source);
  }

  return {
    binding,

    /** Keeps what the user reviewed, if nothing has moved since. */
    async bind(request: unknown): Promise<JourneyBinding> {
      insist(validJourneyBindRequest(request), "Invalid exact-ID journey mapping.");
      const path = pathOf(request.localWorkspaceId, request.localTrip);
      insist(!saving.has(path), "A journey link review is already being saved.");
      saving.add(path);
      try {
        const reviewed = await review(request);
        await writeFileAtomic(path, JSON.stringify(reviewed));
        return reviewed;
      } finally {
        saving.delete(path);
      }
    },

    /** The scenes of one item. */
    async read(workspaceId: unknown, trip: unknown, itemId: unknown): Promise<JourneyManifest> {
      const isValid = validExactId(workspaceId) && validTripReference(trip) && validExactId(itemId);
      insist(isValid, "Invalid journey request.");
      const stored = await binding(workspaceId, trip);
      const linked = stored && Object.hasOwn(stored.itemLinks, itemId) ? stored.itemLinks[itemId] : undefined;
      insist(!!stored && !!linked, "This itinerary item has no reviewed Platform link.");

      const isFresh = await isCurrent(stored);
      insist(isFresh, "Local trip or connection changed. Review the Platform link again.");
      const connection = await connectionState(workspaceId);
      const journey = await manifest(workspaceId, stored.platformTripId, linked);
      const isSame = (await isCurrent(stored)) && (await connectionState(workspaceId)) === connection;
      insist(isSame, "Journey source changed while loading. Reopen the itinerary.");
      return journey;
    },
  };
}

/** Whether the binding is of that trip and account, whatever the trip's revision is now. */
const isReviewedOver = (source: JourneySource, stored: unknown): stored is JourneyBinding =>
  isObject(stored) &&
  bindingMatchesCurrentSource(stored, { ...source, localTripRevision: String(stored.localTripRevision) });

/** The trip's items as they are, as they were in any version, and as they may become. */
function itemIdsOf({ data, observed }: TripOperationState): Set<string> {
  const planned = data.versions.flatMap(({ items }) => items);
  const changed = data.orders.flatMap(({ changes }) => changes);
  return new Set([...observed.items, ...planned, ...changed].map(({ id }) => id));
}
