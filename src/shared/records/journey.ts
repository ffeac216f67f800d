import { zolIdentity } from "@shared/content/workspace-references";
import { accepts, boundedList, mapOf, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";
import { referenceOf } from "./record-reference";

const MAX_SCENES = 5;
const MAX_LINKS = 100;

const text = z.string();
const filledText = text.check(z.minLength(1));

/** An id that stands in addresses as it is. */
const exactId = text.check(z.regex(/^[\w-]{1,128}$/));
const tripReference = referenceOf("trip");

export const validExactId = accepts(exactId);
export const validTripReference = accepts(tripReference);

const factKey = z.enum([
  "route",
  "vehicleCategory",
  "terminal",
  "gate",
  "aircraftModel",
  "aircraftConfiguration",
  "seat",
]);

/** No source proves more than its kind can. */
const factFrom = <Kind extends string, Evidence extends string>(sourceKind: Kind, evidence: Evidence) =>
  z.object({
    key: factKey,
    value: text,
    source: text,
    sourceKind: z.literal(sourceKind),
    evidence: z.literal(evidence),
  });

const fact = z.discriminatedUnion("sourceKind", [
  factFrom("illustration", "illustrative"),
  factFrom("official-reference", "published-reference"),
  factFrom("trip-sheet", "trip-recorded"),
  factFrom("booking-confirmation", "booking-verified"),
]);

const scene = z.object({
  kind: z.enum(["route", "vehicle", "vehicleCabin", "terminal", "aircraft", "cabin"]),
  id: text,
  title: text,
  assetId: text,
  /** Tells in words what the picture shows. */
  fallback: text,
  facts: z.array(fact),
});

const journeyManifest = z.object({
  format: z.literal("journey-manifest/1"),
  assetRevision: z.literal("journey-assets/1"),
  audience: z.literal("advisor"),
  tripId: text,
  itemId: text,
  itineraryRevision: text,
  factRevision: text,
  title: text,
  scenes: boundedList(scene, MAX_SCENES, 1),
});

export type JourneyFact = z.infer<typeof fact>;
export type JourneyScene = z.infer<typeof scene>;

/** The illustrated scenes of one item of a trip that the platform knows. */
export type JourneyManifest = z.infer<typeof journeyManifest>;

export const validJourneyManifest = accepts(journeyManifest);

/** From the items of the local trip to those of the platform's. */
const itemLinks = mapOf(exactId, { key: exactId, max: MAX_LINKS }).check(
  z.refine((links) => Object.keys(links).length > 0),
);

const journeyBindRequest = z.object({
  localWorkspaceId: exactId,
  localTrip: tripReference,
  platformTripId: exactId,
  itemLinks,
  /** 0 while the trip has no binding. */
  expectedRevision: wholeFrom(0),
  localTripRevision: filledText,
});

/** Which platform items a user found to be those of a trip. */
export type JourneyBindRequest = z.infer<typeof journeyBindRequest>;

export const validJourneyBindRequest = accepts(journeyBindRequest);

const journeyBinding = z
  .object({
    format: z.literal("journey-binding/1"),
    localWorkspaceId: text,
    localTrip: tripReference,
    /** What the trip was like when the links were reviewed, and the platform's side below. */
    localTripRevision: text,
    platformWorkspaceId: text,
    platformAccountId: text,
    platformTripId: text,
    platformItineraryRevision: filledText,
    /** By local item. */
    platformFactRevisions: mapOf(text),
    itemLinks: mapOf(text),
    revision: z.number(),
  })
  .check(
    z.refine(({ itemLinks, platformFactRevisions }) =>
      Object.keys(itemLinks).every((id) => Object.hasOwn(platformFactRevisions, id)),
    ),
  );

/** A reviewed mapping as it is kept. */
export type JourneyBinding = z.infer<typeof journeyBinding>;

const validJourneyBinding = accepts(journeyBinding);

/** What a binding holds for. */
export type JourneySource = Pick<
  JourneyBinding,
  "localWorkspaceId" | "localTrip" | "localTripRevision" | "platformWorkspaceId" | "platformAccountId"
>;

export function bindingMatchesCurrentSource(
  binding: unknown,
  current: JourneySource,
): binding is JourneyBinding {
  return (
    validJourneyBinding(binding) &&
    zolIdentity(binding.localTrip) === zolIdentity(current.localTrip) &&
    (["localWorkspaceId", "localTripRevision", "platformWorkspaceId", "platformAccountId"] as const).every(
      (key) => binding[key] === current[key],
    )
  );
}
