/*
 * Tests the two parsers that turn a trip's planning envelope into a summary of its versions or
 * into one version with its items. A parser is told which trip, digest and, for a version, which
 * number was asked for, and gives null when the envelope is about something else or contradicts
 * itself. The samples are valid as they stand, and each refused case changes a single path in one
 * of them.
 */
import { parseTravelPlanSummary, parseTravelPlanVersion } from "@shared/records/travel-plan-read";
import { changed } from "@test/support/records/changed";
import { DIGEST, RECORD_WORKSPACE, recordReference } from "@test/support/records/records";
import { expect, test } from "vitest";

const trip = recordReference("trip", "trip-1");
const AT = "2026-02-01T10:00:00Z";

const envelope = {
  protocol: "zol-desktop/1",
  ...RECORD_WORKSPACE,
  modelDigest: DIGEST,
  reference: trip,
  checkedAt: 5,
};

const approved = (number: number) => ({
  number,
  kind: "approved",
  created_at: AT,
  order_id: `order-${number}`,
  item_count: 3,
  change_count: 1,
  approved_by: "Ada",
  approved_at: AT,
  capacity: "staff_on_behalf",
});

/**
 * The baseline comes before any approval: it is number 0 and has no order, no changes and no
 * approver. The parsers refuse a mix of the two kinds, so the approval members have to be cleared
 * together.
 */
const observed = {
  ...approved(0),
  kind: "observed",
  order_id: null,
  change_count: 0,
  approved_by: null,
  approved_at: null,
  capacity: null,
};

/**
 * The versions run from the newest to the oldest, 2, 1, 0. The total of 3 equals the number
 * listed, which is why truncated is false, and approved_version names the first of them.
 */
const summary = {
  ...envelope,
  kind: "travel-planning",
  data: {
    format: "travel-planning/3",
    trip: { reference: trip },
    itinerary: {
      approved_version: 2,
      version_index: { total: 3, truncated: false, versions: [approved(2), approved(1), observed] },
      draft: { id: "order-3", status: "draft", base_version: 2, reason: "Rain", changes: [{}, {}] },
    },
  },
};

const version = {
  ...envelope,
  kind: "travel-plan-version",
  revision: DIGEST,
  data: {
    format: "travel-plan-version/1",
    number: 2,
    kind: "approved",
    created_at: AT,
    order_id: "order-2",
    items: [
      {
        reference: recordReference("trip_item", "dinner"),
        name: "Dinner",
        date: "2026-03-14",
        time: null,
        description: "",
      },
    ],
    approval: {
      by: "Ada",
      at: AT,
      capacity: "staff_on_behalf",
      represented_client: recordReference("client", "client-1"),
      client_name: "Okafor",
      changes: [{}],
    },
  },
};

const parseSummary = (value: unknown) => parseTravelPlanSummary(value, trip, DIGEST);
const parseVersion = (value: unknown, number = 2) => parseTravelPlanVersion(value, trip, DIGEST, number);

test("a summary tells the versions and the open draft", () => {
  expect(parseSummary(summary)).toMatchObject({
    reference: trip,
    approvedVersion: 2,
    totalVersions: 3,
    versions: [{ number: 2, orderId: "order-2", approvedBy: "Ada" }, { number: 1 }, { kind: "observed" }],
    draft: { id: "order-3", baseVersion: 2, changeCount: 2 },
  });
  const index = "data.itinerary.version_index";
  // Lists versions 60 down to 11, which is 50 of 60, so truncated must be true. The approved
  // version has to move to 60 along with the index, since the sample's 2 isn't in this list.
  const long = {
    total: 60,
    truncated: true,
    versions: Array.from({ length: 50 }, (_, n) => approved(60 - n)),
  };
  expect(
    parseSummary(changed(changed(summary, index, long), "data.itinerary.approved_version", 60)),
  ).not.toBeNull();
  // A count must agree with the list: a total of 4 with three versions listed and truncated false
  // is refused, and so is truncated with all three present. Numbers have to fall from one version
  // to the next, so neither a repeated 2 nor the order 1, 2 passes. A missing draft is refused as
  // well.
  const refused: [string, unknown][] = [
    ["modelDigest", "older"],
    ["kind", "travel-plan-version"],
    ["reference.recordId", "trip-2"],
    ["checkedAt", -1],
    ["padding", "x".repeat(2_000_000)],
    ["data.trip.reference.recordId", "trip-2"],
    ["data.itinerary.approved_version", 3],
    ["data.itinerary.approved_version", 0],
    ["data.itinerary.draft", undefined],
    [`${index}.total`, 4],
    [`${index}.truncated`, true],
    [`${index}.versions`, [approved(2), approved(2), observed]],
    [`${index}.versions`, [approved(1), approved(2), observed]],
    [`${index}.versions.1.capacity`, null],
    [`${index}.versions.2.number`, 1],
    [`${index}.versions.2.change_count`, 1],
  ];
  expect(refused.filter(([path, member]) => parseSummary(changed(summary, path, member)))).toEqual([]);
});

test("a version tells its items and who approved it", () => {
  expect(parseVersion(version)).toMatchObject({
    number: 2,
    revision: DIGEST,
    items: [{ name: "Dinner", time: null }],
    approval: { clientName: "Okafor", changeCount: 1 },
  });
  const baseline = { ...version.data, number: 0, kind: "observed", order_id: null, approval: null };
  expect(parseVersion({ ...version, data: baseline }, 0)).toMatchObject({ kind: "observed", approval: null });
  expect(parseVersion(version, 1)).toBeNull();
  // The number asked for is 0 here too, so the two agree; what fails is an approved version with
  // the baseline's number.
  expect(parseVersion(changed(version, "data.number", 0), 0)).toBeNull();
  const refused: [string, unknown][] = [
    ["revision", undefined],
    ["data.approval", null],
    ["data.approval.represented_client.workspaceId", "other"],
    ["data.items.0.reference.entity", "booking"],
    ["data.items.0.reference.workspaceId", "other"],
    ["data.items", Array(101).fill(version.data.items[0])],
  ];
  expect(refused.filter(([path, member]) => parseVersion(changed(version, path, member)))).toEqual([]);
});
