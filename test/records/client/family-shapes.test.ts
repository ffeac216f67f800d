import { validFamilyCommand } from "@shared/records/family-commands";
import { validFamilyCashSnapshot, validFamilyCoverage } from "@shared/records/family-overview";
import { validFamilyRecord } from "@shared/records/family-records";
import { validFamilyTripCommand } from "@shared/records/family-travel";
import { accepted } from "@test/support/records/changed";
import { RECORD_WORKSPACE, recordReference } from "@test/support/records/records";
import { expect, it } from "vitest";

const note = {
  kind: "note",
  title: "Boiler",
  fields: { notes: "until spring" },
  accessClass: "shared",
  ownerActor: null as string | null,
  links: [],
  evidence: [],
};

it("lets the desktop write notes, with an owner exactly when they are personal", () => {
  const create = {
    format: "family-command/1",
    type: "record.create",
    requestId: "r",
    expectedRevision: 0,
    record: note,
  };
  const personal = { ...note, accessClass: "personal", ownerActor: "ada" };
  expect(validFamilyCommand(create)).toBe(true);
  expect(validFamilyCommand({ ...create, record: personal })).toBe(true);
  expect(
    accepted(validFamilyCommand, create, [
      ["recordId", "a"],
      ["expectedRevision", 1],
      ["requestId", "a b"],
      ["type", "record.delete"],
      ["record.kind", "person"],
      ["record.accessClass", "finance"],
      ["record.accessClass", "personal"],
      ["record.ownerActor", "ada"],
      ["record.fields.amount", 1],
      ["record.title", " "],
      ["record.more", 1],
    ]),
  ).toEqual([]);

  const archive = {
    format: "family-command/1",
    type: "record.archive",
    requestId: "r",
    recordId: "a",
    expectedRevision: 1,
  };
  expect(validFamilyCommand(archive)).toBe(true);
  expect(
    accepted(validFamilyCommand, archive, [
      ["record", note],
      ["expectedRevision", 0],
    ]),
  ).toEqual([]);
});

it("shows a record only with the access that its kind has", () => {
  const { kind: _kind, ...body } = note;
  const record = {
    ...body,
    accessClass: "health",
    reference: recordReference("health_record", "a"),
    archived: false,
    revision: 1,
    createdAt: "2026-01-02",
    updatedAt: "2026-01-02T03:04:05Z",
  };
  const isValid = (value: unknown) => validFamilyRecord(value, RECORD_WORKSPACE);
  expect(isValid(record)).toBe(true);
  expect(isValid({ ...record, reference: recordReference("note", "a") })).toBe(true);
  expect(
    accepted(isValid, record, [
      ["accessClass", "personal"],
      ["reference.workspaceId", "another"],
      ["reference.entity", "trip"],
      ["revision", 0],
      ["updatedAt", "yesterday"],
      ["evidence", [{ source: "mail", id: "1", url: "http://example.com" }]],
      ["fields.long", "x".repeat(30_000)],
    ]),
  ).toEqual([]);
});

it("takes only a trip's plan without contradictions", () => {
  const document = {
    title: "Rome",
    status: "idea",
    destination: null,
    startDate: "2026-05-01",
    endDate: "2026-05-02",
    travelers: [{ personId: "ada", role: "organizer", attendance: "confirmed" }],
    days: [
      { day: 1, items: [{ id: "a", title: "Forum" }] },
      { day: 2, items: [{ id: "b", title: "Lunch", time: "13:00" }] },
    ],
  };
  const replace = {
    format: "family-command/1",
    type: "travel.trip.draft.replace",
    requestId: "r",
    tripId: "rome",
    expectedRevision: 1,
    document,
  };
  expect(validFamilyTripCommand(replace)).toBe(true);
  expect(
    accepted(validFamilyTripCommand, replace, [
      ["expectedRevision", 0],
      ["type", "travel.trip.delete"],
      ["document.destination", undefined],
      ["document.endDate", null],
      ["document.endDate", "2026-04-30"],
      ["document.days.1.day", 1],
      ["document.days.1.items.0.id", "a"],
      ["document.travelers", [document.travelers[0], document.travelers[0]]],
    ]),
  ).toEqual([]);
});

it("tells an unknown figure from a missing one", () => {
  const source = {
    sourceKey: "bank",
    ownerScope: "household",
    status: "current",
    rangeStart: null,
    rangeEnd: null,
    lastSuccessAt: "2026-01-02",
    lastAttemptAt: null,
    itemCount: null,
    sourceHash: null,
    failureCode: null,
  };
  const coverage = {
    format: "family-coverage/1",
    workspaceId: "harbour",
    checkedAt: "2026-01-02",
    domains: [{ domain: "finance", status: "partial", sources: [source] }],
  };
  expect(validFamilyCoverage(coverage)).toBe(true);
  expect(
    accepted(validFamilyCoverage, coverage, [
      ["domains.0.status", "restricted"],
      ["domains.0.sources.0.itemCount", undefined],
      ["domains.0.sources.0.sourceHash", "abc"],
    ]),
  ).toEqual([]);

  const cash = {
    format: "family-finance-cash-snapshot/1",
    month: "2026-01",
    status: "not-imported",
    entities: [],
  };
  expect(validFamilyCashSnapshot(cash)).toBe(true);
  expect(validFamilyCashSnapshot({ ...cash, status: "historical-workbook-snapshot" })).toBe(false);
});
