/*
 * Checks two kinds of reply about a trip's plan, the list of its versions and a single version,
 * and reshapes them from snake_case to the camelCase types declared here. Each parser first
 * matches the envelope against the trip and model digest that were asked for, then parses the body
 * with a schema, then tests what the schema does not relate, such as the order of versions or the
 * workspace of items. The first failure gives null, with no partial result. What comes back
 * carries the caller's own reference and digest, which the envelope has matched by then.
 */
import { type ZolReference, zolIdentity, zolReference } from "@shared/content/workspace-references";
import { boundedList, boundedText, digest, jsonLength, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";
import { belongsToWorkspace, referenceOf } from "./record-reference";

const MAX_JSON_LENGTH = 2_000_000;
const MAX_LISTED_VERSIONS = 50;
const MAX_ITEMS = 100;
/**
 * Caps the changes of a draft or an approval; the change_count of a listed version is a plain
 * number and is not held to it.
 */
const MAX_CHANGES = 1_000;

const count = wholeFrom(0);
const text = boundedText(500, 1);
const time = boundedText(80, 1);
const shortTextOrNull = z.nullable(boundedText(40, 1));
/** Only their number is told. */
const changes = boundedList(z.unknown(), MAX_CHANGES);
const capacity = z.literal("staff_on_behalf");

/**
 * Further keys do not fail a z.object, so data and revision pass here and are left to the later
 * schemas.
 */
const reply = z.object({
  protocol: z.literal("zol-desktop/1"),
  kind: z.string(),
  authorityId: z.string(),
  workspaceId: z.string(),
  modelDigest: z.string(),
  reference: zolReference,
  checkedAt: count,
});

/** Whether the reply answers that read, of that trip and of the model as it is now. */
function envelope(
  value: unknown,
  kind: "travel-planning" | "travel-plan-version",
  trip: ZolReference,
  modelDigest: string,
): boolean {
  // On a wrong shape safeParse gives no data instead of throwing, so the caller gets false. The
  // length is taken from the raw value, so keys that no schema names are handed to it as well.
  const { data } = reply.safeParse(value);
  return (
    data !== undefined &&
    data.kind === kind &&
    data.modelDigest === modelDigest &&
    data.authorityId === trip.authorityId &&
    data.workspaceId === trip.workspaceId &&
    zolIdentity(data.reference) === zolIdentity(trip) &&
    jsonLength(value) <= MAX_JSON_LENGTH
  );
}

const counts = { item_count: count, created_at: time };

/**
 * The kind settles the rest: number 0 is observed and has neither order nor approval, while 1 and
 * up are approved and must have both. One entry that mixes the two fails the whole reply.
 */
const versionEntry = z.discriminatedUnion("kind", [
  z.object({
    ...counts,
    kind: z.literal("observed"),
    number: z.literal(0),
    change_count: z.literal(0),
    order_id: z.null(),
    approved_by: z.null(),
    approved_at: z.null(),
    capacity: z.null(),
  }),
  z.object({
    ...counts,
    kind: z.literal("approved"),
    number: wholeFrom(1),
    change_count: count,
    order_id: text,
    approved_by: text,
    approved_at: time,
    capacity,
  }),
]);

const summaryReply = z.object({
  data: z.object({
    format: z.literal("travel-planning/3"),
    trip: z.object({ reference: zolReference }),
    itinerary: z.object({
      approved_version: z.nullable(count),
      version_index: z.object({
        total: count,
        truncated: z.boolean(),
        versions: boundedList(versionEntry, MAX_LISTED_VERSIONS),
      }),
      draft: z.nullable(
        z.object({
          id: text,
          status: z.enum(["draft", "reviewed"]),
          base_version: count,
          reason: boundedText(2_000, 1),
          changes,
        }),
      ),
    }),
  }),
});

export interface TravelPlanSummary {
  reference: ZolReference;
  modelDigest: string;
  approvedVersion: number | null;
  totalVersions: number;
  /** There are more versions than are listed. */
  truncated: boolean;
  /** The newest first. */
  versions: {
    number: number;
    kind: "observed" | "approved";
    createdAt: string;
    /**
     * Null exactly when the kind is "observed", as are the approval fields and the capacity below.
     */
    orderId: string | null;
    itemCount: number;
    changeCount: number;
    approvedBy: string | null;
    approvedAt: string | null;
    capacity: "staff_on_behalf" | null;
  }[];
  /** The change order that is open. */
  draft: {
    id: string;
    status: "draft" | "reviewed";
    baseVersion: number;
    reason: string;
    changeCount: number;
  } | null;
}

/** The versions of a trip's plan, or null when the reply breaks a rule. */
export function parseTravelPlanSummary(
  value: unknown,
  reference: ZolReference,
  modelDigest: string,
): TravelPlanSummary | null {
  if (!envelope(value, "travel-planning", reference, modelDigest)) return null;
  const data = summaryReply.safeParse(value).data?.data;
  // The trip is named a second time inside the data, and the envelope has compared only the outer
  // reference.
  if (!data || zolIdentity(data.trip.reference) !== zolIdentity(reference)) return null;
  const { approved_version: approvedVersion, version_index: index, draft } = data.itinerary;
  const { total, truncated, versions } = index;
  // A truncated list must fall short of the total, say 50 of 120, and a full one must match it.
  // Numbers strictly fall: the first is compared with Infinity, so 5, 3, 0 passes and 5, 5 does
  // not. The approved version has to be listed as an approved entry, even when the list is
  // truncated, so an approved version of 0 is refused.
  const isConsistent =
    (truncated ? total > versions.length : total === versions.length) &&
    versions.every(({ number }, at) => number < (versions[at - 1]?.number ?? Infinity)) &&
    (approvedVersion === null ||
      versions.some(({ kind, number }) => kind === "approved" && number === approvedVersion));
  if (!isConsistent) return null;
  return {
    reference,
    modelDigest,
    approvedVersion,
    totalVersions: total,
    truncated,
    versions: versions.map((version) => ({
      number: version.number,
      kind: version.kind,
      createdAt: version.created_at,
      orderId: version.order_id,
      itemCount: version.item_count,
      changeCount: version.change_count,
      approvedBy: version.approved_by,
      approvedAt: version.approved_at,
      capacity: version.capacity,
    })),
    draft: draft && {
      id: draft.id,
      status: draft.status,
      baseVersion: draft.base_version,
      reason: draft.reason,
      changeCount: draft.changes.length,
    },
  };
}

const planItem = z.object({
  reference: referenceOf("trip_item", "itinerary_entry"),
  name: text,
  date: shortTextOrNull,
  time: shortTextOrNull,
  description: boundedText(8_000),
});

const versionParts = {
  format: z.literal("travel-plan-version/1"),
  created_at: time,
  items: boundedList(planItem, MAX_ITEMS),
};

const versionReply = z.object({
  revision: digest,
  data: z.discriminatedUnion("kind", [
    z.object({
      ...versionParts,
      kind: z.literal("observed"),
      number: z.literal(0),
      order_id: z.null(),
      approval: z.null(),
    }),
    z.object({
      ...versionParts,
      kind: z.literal("approved"),
      number: wholeFrom(1),
      order_id: text,
      approval: z.object({
        by: text,
        at: time,
        capacity,
        represented_client: referenceOf("client"),
        client_name: text,
        changes,
      }),
    }),
  ]),
});

export interface TravelPlanVersion {
  reference: ZolReference;
  modelDigest: string;
  revision: string;
  number: number;
  kind: "observed" | "approved";
  createdAt: string;
  orderId: string | null;
  items: z.infer<typeof planItem>[];
  approval: {
    by: string;
    at: string;
    capacity: "staff_on_behalf";
    clientName: string;
    changeCount: number;
  } | null;
}

/** One version of a trip's plan, or null when the reply breaks a rule. */
export function parseTravelPlanVersion(
  value: unknown,
  reference: ZolReference,
  modelDigest: string,
  version: number,
): TravelPlanVersion | null {
  if (!envelope(value, "travel-plan-version", reference, modelDigest)) return null;
  const { data: reply } = versionReply.safeParse(value);
  // This covers a failed parse too, since undefined never equals the number asked for.
  if (reply?.data.number !== version) return null;
  const { kind, number, created_at: createdAt, order_id: orderId, items, approval } = reply.data;
  // The envelope compared only the trip, so every item and the represented client are held to its
  // authority and workspace here. No items and no approval leave an empty list, which passes.
  const named = [...items.map((item) => item.reference), ...(approval ? [approval.represented_client] : [])];
  if (!named.every((each) => belongsToWorkspace(each, reference))) return null;
  return {
    reference,
    modelDigest,
    revision: reply.revision,
    number,
    kind,
    createdAt,
    orderId,
    items,
    approval: approval && {
      by: approval.by,
      at: approval.at,
      capacity: approval.capacity,
      clientName: approval.client_name,
      changeCount: approval.changes.length,
    },
  };
}
