import {
  connectionLabel,
  familyAreaEntity,
  snapshotLabel,
  upcomingEvent,
} from "@renderer/family/family-office";
import { readFamilyWeek } from "@renderer/family/week/read-family-week";
import { googleEventURL, householdTimeZone, timeLabel } from "@renderer/family/week/week-events";
import { t } from "@shared/i18n/translate";
import type { QueryReply } from "@shared/records/record-replies";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { entityOf, hasMany, recordModel } from "@test/support/records/record-model";
import { recordReference } from "@test/support/records/records";
import { expect, test } from "vitest";

const SUNDAY = "2027-02-07";
const LISTS = ["grocery_week", "family_calendar_context", "grocery_request", "family_source_status"];

const family = recordModel(
  [
    entityOf("household", { relations: LISTS.map((list) => hasMany(list, list, "household_id")) }),
    ...LISTS.map((list) => entityOf(list)),
  ],
  { workspaceKind: "shared_workspace" },
);
const without = (queryId: string): ZolModel => ({
  ...family,
  queries: family.queries.filter(({ id }) => id !== queryId),
});

const row = (id: string, values: ZolRecord["values"] = {}): ZolRecord => ({
  reference: recordReference("household", id),
  title: id,
  revision: "1",
  values,
  references: {},
});
const rowsOf = (count: number) => Array.from({ length: count }, (_, index) => row(String(index)));

/** A list; with a total of its own it ends before that. */
interface List {
  rows: ZolRecord[];
  total?: number;
  error?: string;
}

/** Reads the week from a service with these lists, and tells what it was asked. */
async function readWeek(lists: Record<string, List> = {}, { model = family, sunday = SUNDAY } = {}) {
  const asked: string[] = [];
  const reply = await readFamilyWeek(
    {
      model: async () => {
        asked.push("model");
        return { ok: true, value: model };
      },
      query: async (_workspace, { queryId, offset = 0, limit = 0 }) => {
        const name = queryId.split(":").at(-1) ?? "";
        asked.push(`${name} ${offset}`);
        const {
          rows,
          total = rows.length,
          error,
        } = lists[name] ?? { rows: name === "all" ? [row("h")] : [] };
        if (error) return { ok: false, error, definitive: false };
        return { ok: true, value: { rows: rows.slice(offset, offset + limit), total } as QueryReply };
      },
    },
    "ws",
    sunday,
  );
  return { reply, asked, error: reply.ok ? null : reply.error };
}

test.each<
  [what: string, lists: Record<string, List>, options: Parameters<typeof readWeek>[1], error: string]
>([
  ["a day that no calendar has", {}, { sunday: "2024-02-30" }, "invalid"],
  ["a workspace of another kind", {}, { model: recordModel(family.entities) }, "unsupported"],
  ["a model without households", {}, { model: without("household:all") }, "unsupported"],
  ["no household", { all: { rows: [] } }, {}, "unavailable"],
  ["two households", { all: { rows: rowsOf(2) } }, {}, "unavailable"],
  ["a list that ends early", { grocery_request: { rows: rowsOf(100), total: 120 } }, {}, "unavailable"],
  ["a list without end", { grocery_request: { rows: rowsOf(10_001) } }, {}, "unavailable"],
  [
    "two failed lists, of which the first counts",
    { grocery_request: { rows: [], error: "offline" }, grocery_week: { rows: [], error: "access-denied" } },
    {},
    "access-denied",
  ],
])("the week is not read from %s", async (_, lists, options, error) => {
  expect((await readWeek(lists, options)).error).toBe(error);
});

test("a week is read whole: every page of its lists, the events by their time, the first plan", async () => {
  const events = [
    row("evening", { starts_on: "2027-02-08", starts_at: "2027-02-08T18:00:00Z" }),
    row("all day", { starts_on: "2027-02-08" }),
    row("before", { starts_on: "2027-02-07", starts_at: "2027-02-07T09:00:00Z" }),
    // In New York, and the same from another calendar.
    row("night", { starts_on: "2027-02-08", starts_at: "2027-02-09T01:00:00Z" }),
    row("dinner", { starts_on: "2027-02-08", starts_at: "2027-02-08T19:00:00-05:00" }),
    row("birthday", { starts_on: "2027-02-09", starts_at: "2027-02-09T00:00:00Z", all_day: true }),
    // In Auckland.
    row("breakfast", { starts_on: "2027-02-10", starts_at: "2027-02-09T19:00:00Z" }),
    row("holiday", { starts_on: "2027-02-10", all_day: true }),
  ];
  const { reply, asked } = await readWeek(
    {
      grocery_week: { rows: rowsOf(2) },
      family_calendar_context: { rows: events },
      family_source_status: { rows: rowsOf(250) },
    },
    { model: without("household:related:grocery_request") },
  );
  if (!reply.ok) throw new Error(reply.error);
  const { value: week } = reply;
  expect(week.events.map(({ title }) => title)).toEqual([
    "before",
    "all day",
    "evening",
    "dinner",
    "night",
    "birthday",
    "holiday",
    "breakfast",
  ]);
  expect([week.week?.title, week.requests, week.groceriesVisible]).toEqual(["0", [], true]);
  expect(asked.filter((query) => query.startsWith("family_source_status"))).toHaveLength(3);
  expect(asked.join()).not.toContain("grocery_request");
  expect((await readWeek({}, { sunday: "soon" })).asked).toEqual([]);
});

test.each([
  ["https://calendar.google.com/event?eid=1", true],
  ["http://calendar.google.com/event", false],
  ["https://evil.calendar.google.com/event", false],
  ["https://calendar.google.com.example.com/event", false],
  ["https://ada:secret@calendar.google.com/event", false],
  ["javascript:alert(1)", false],
  ["", false],
  [7, false],
])("the event's page %o is offered: %o", (address, isOffered) => {
  expect(googleEventURL(address)).toBe(isOffered ? address : null);
});

test.each([
  [{ all_day: true, starts_at: "2027-02-08T18:00:00Z" }, "All day"],
  [{ starts_at: "2027-02-08T18:00:00Z" }, "Time not captured"],
  [{ starts_at: "2027-02-08T18:00:00Z", ends_at: "later" }, "Time not captured"],
  [{ starts_at: "2027-02-08T18:00:00Z", ends_at: "2027-02-08T19:30:00Z" }, "1:00 PM–2:30 PM"],
])("an event with %o is at: %s", (values, label) => {
  const unknownZone = householdTimeZone(row("h", { timezone: "Mars/Olympus" }));
  expect(timeLabel(row("e", values), unknownZone, "en", t).replaceAll("\u202f", " ")).toBe(label);
});

const writer = (writable: boolean, sourceCapturedAt: string | null = null) => ({
  writer: { format: "family-writer/1" as const, writable, sourceCapturedAt },
});
const snapshot = { snapshot: { capturedAt: "20240601T120000Z", readOnly: true as const } };

test.each<[Partial<ZolModel>, label: string, date: string | undefined]>([
  [writer(true, "20240602T080000"), "Connected Family model", "2024-06-02"],
  [writer(false, "2024-06-02"), "Dated read-only copy", undefined],
  [{ ...writer(true, "20240602"), ...snapshot }, "Connected Family model", "2024-06-01"],
  [snapshot, "Dated read-only copy", "2024-06-01"],
  [{}, "Not available here yet", undefined],
])("a model with %o is told as: %s, %s", (members, label, date) => {
  const model = { ...family, ...members };
  expect([t(connectionLabel(model)), snapshotLabel(model)]).toEqual([label, date]);
});

test("an area lists the first of its entities that can be listed; the next event is one that isn't over", () => {
  const media = recordModel([entityOf("media_title"), entityOf("family_media_title")]);
  media.queries = media.queries.filter(({ entity }) => entity === "media_title");
  expect(familyAreaEntity(media, "family-media")?.key).toBe("media_title");
  expect(familyAreaEntity(media, "family-money")).toBeUndefined();

  const events = [row("over", { ends_before: "2027-02-08" }), row("today", { ends_before: "2027-02-09" })];
  expect(upcomingEvent(events, "2027-02-08")?.title).toBe("today");
  expect(upcomingEvent(events, "2027-02-09")).toBeUndefined();
});
