// @vitest-environment happy-dom

import { Collection } from "@renderer/collections/collection";
import { WorkspaceOverview } from "@renderer/collections/workspace-overview";
import { localDate } from "@renderer/util/local-date";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import { entityOf, recordModel, travelModel } from "@test/support/records/record-model";
import { DIGEST, recordReference, tripRecord } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test } from "vitest";
import { rowsReply, scriptRecords } from "../records/scripted-bridge";

const TRAVEL = travelModel();
const PLACE = { workspaceId: "ws", name: "Harbour" };

const button = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name });
const press = (name: string) => act(async () => fireEvent.click(button(name)));
const draw = (view: ReactNode) => act(async () => renderWithTexts(view));

function show(model: ZolModel, entityKey: string) {
  const entity = model.entities.find(({ key }) => key === entityKey)!;
  return draw(<Collection {...PLACE} model={model} entity={entity} intro="" />);
}

/** The travel model with another shape of its trips. */
function withTrip(fields: ZolEntity["fields"]): ZolModel {
  const entities = TRAVEL.entities.map((entity) =>
    entity.key === "trip" ? { ...entity, fields: { ...entity.fields, ...fields } } : entity,
  );
  return { ...TRAVEL, entities };
}

test("a collection turns its pages by 24, and a search begins again with the first", async () => {
  const { query, lastQuery } = scriptRecords(TRAVEL);
  const client = tripRecord({ reference: recordReference("client", "1"), title: "Okafor" });
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  query.mockImplementation(async (_, { offset }) => {
    await answered;
    return rowsReply(offset ? [client] : Array(24).fill(client), 25);
  });
  await show(TRAVEL, "client");
  // Nobody knows yet how many there are.
  expect(screen.queryByText(/\d records/)).toBeNull();
  await act(async () => answer());
  expect(screen.getByText("25 records")).toBeDefined();
  expect(screen.getByText("1–24 of 25")).toBeDefined();
  await press("Next");
  expect(screen.getByText("25–25 of 25")).toBeDefined();
  expect(button("Next").disabled).toBe(true);
  query.mockImplementation(async () => rowsReply([client], 24));
  await act(async () => fireEvent.change(screen.getByRole("searchbox"), { target: { value: "Oka" } }));
  expect(lastQuery()).toEqual({
    queryId: "client:all",
    modelDigest: DIGEST,
    search: "Oka",
    offset: 0,
    limit: 24,
  });
  expect(screen.queryByRole("button", { name: "Next" })).toBeNull();
});

test("who looks at the last page while its last record goes is led to the one before", async () => {
  const client = tripRecord({ reference: recordReference("client", "1"), title: "Okafor" });
  const { query, change } = scriptRecords(TRAVEL);
  let total = 25;
  query.mockImplementation(async (_, { offset = 0 }) =>
    rowsReply(Array(Math.min(24, total - offset)).fill(client), total),
  );
  await show(TRAVEL, "client");
  await press("Next");
  total = 24;
  await change("content");
  expect(screen.getAllByRole("button", { name: "Okafor" })).toHaveLength(24);
});

test("the layout is remembered for each entity, also for a newer model", async () => {
  scriptRecords(TRAVEL, [tripRecord()]);
  localStorage.setItem(
    `oru-desktop:collection-layout:${JSON.stringify(["ws", "z", "harbour", "traveler"])}`,
    "wide",
  );
  await show(TRAVEL, "trip");
  expect(screen.getByRole("table", { name: "trips" })).toBeDefined();
  await press("Cards");
  cleanup();
  await show({ ...TRAVEL, modelDigest: "f".repeat(64) }, "trip");
  expect(screen.queryByRole("table")).toBeNull();
  expect(button("Cards").getAttribute("aria-pressed")).toBe("true");
  expect(button("Okafor · Lisbon and Porto · Mar 2026 booked Open record")).toBeDefined();
  cleanup();
  await show(TRAVEL, "traveler");
  expect(button("Table").getAttribute("aria-pressed")).toBe("true");
});

test("trips are asked for by the statuses of their group, and not at all when it has none", async () => {
  const { query, lastQuery } = scriptRecords(TRAVEL, [tripRecord()]);
  await show(TRAVEL, "trip");
  expect(lastQuery()?.filters).toEqual({ status: ["planning", "booked"] });
  await press("Previous trips");
  expect(lastQuery()?.filters).toEqual({ status: ["completed", "refunded"] });
  await press("All trips");
  expect(lastQuery()?.filters).toBeUndefined();
  cleanup();

  query.mockClear();
  const closed = { type: "status", label: "Status", options: [{ key: "completed", label: "Completed" }] };
  await show(withTrip({ status: closed }), "trip");
  expect(screen.getByText("Nothing here yet.")).toBeDefined();
  expect(query).not.toHaveBeenCalled();
  cleanup();

  await show(withTrip({ status: { type: "text", label: "Status" } }), "trip");
  expect(screen.queryByRole("group", { name: "Filter trips" })).toBeNull();
  expect(lastQuery()?.filters).toBeUndefined();
});

test("the home of a practice shows the next departures, as far as its model can tell", async () => {
  const { lastQuery } = scriptRecords(TRAVEL, [tripRecord()]);
  await draw(<WorkspaceOverview {...PLACE} model={TRAVEL} />);
  expect(lastQuery()).toEqual({ queryId: "trip:all", modelDigest: DIGEST, offset: 0, limit: 4 });
  cleanup();
  await draw(
    <WorkspaceOverview {...PLACE} model={withTrip({ start_date: { type: "date", label: "Start" } })} />,
  );
  expect(lastQuery()).toMatchObject({
    sort: { field: "start_date", direction: "asc" },
    filters: { status: ["planning", "booked"], start_date: { op: "gte", value: localDate() } },
  });
});

test("the home of any other workspace leads to its collections, or helps to set it up", async () => {
  const model = recordModel([entityOf("project", { plural: "Projects" })]);
  scriptRecords(model);
  await draw(<WorkspaceOverview {...PLACE} model={model} />);
  expect(button("Projects")).toBeDefined();
  expect(screen.queryByText("Personalized setup help")).toBeNull();
  cleanup();
  await draw(<WorkspaceOverview {...PLACE} model={recordModel([])} />);
  expect(screen.getByText("Personalized setup help")).toBeDefined();
});
