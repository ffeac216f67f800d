// @vitest-environment happy-dom

import { ZolQueryView, type ZolQueryViewProps } from "@renderer/records/zol-query-view";
import type { ZolRecord } from "@shared/records/zol-record";
import { entityOf, recordModel, refField } from "@test/support/records/record-model";
import { DIGEST, recordReference, tripRecord } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { rowsReply, scriptRecords } from "./scripted-bridge";

const text = { type: "text", label: "Route" };
const status = { type: "status", label: "Status", options: [{ key: "booked", label: "Booked" }] };
/**
 * The trip declares six fields but lists four columns, so the table and the card tests start from
 * different sets. The has-many relation of the fee is what the query "fee:related:installments" is
 * named after, and EUR is the currency shown for a fee that names none.
 */
const MODEL = recordModel(
  [
    entityOf("trip", {
      titleField: "route_summary",
      fields: {
        route_summary: text,
        client_id: refField("client"),
        status,
        end_date: { type: "date", label: "End" },
        start_date: text,
        a: text,
      },
      columns: ["route_summary", "status", "client_id", "end_date"],
    }),
    entityOf("fee", {
      relations: [{ kind: "has-many", as: "installments", entity: "installment", field: "fee" }],
    }),
    entityOf("installment"),
  ],
  { currency: "EUR" },
);
const TRIPS = { queryId: "trip:all", modelDigest: DIGEST };

const fee = (values: ZolRecord["values"]) =>
  tripRecord({ reference: recordReference("fee", "f"), title: "Planning fee", values, references: {} });
/**
 * A string name has to match the whole accessible name, and getByRole throws on no match or on
 * several, so looking a button up is already an assertion.
 */
const button = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name });
const press = (name: string) => act(async () => fireEvent.click(button(name)));
const cells = () => screen.getAllByRole("cell").map((cell) => cell.textContent);

async function show(props: Partial<ZolQueryViewProps> = {}) {
  // Each update is laid over the props first given to show, not over those of an earlier update. A
  // test that began with the cards layout therefore keeps it when it changes only the columns.
  const element = (more: Partial<ZolQueryViewProps> = {}) => (
    <ZolQueryView workspaceId="ws" model={MODEL} query={TRIPS} {...props} {...more} />
  );
  // The async act lets the scripted replies settle before the test goes on, so the rows are there
  // when show returns.
  const view = await act(async () => renderWithTexts(element()));
  return { update: (more: Partial<ZolQueryViewProps>) => act(async () => view.rerender(element(more))) };
}

test("a row shows what its values mean, and opens here or beside", async () => {
  scriptRecords(MODEL, [tripRecord()]);
  const open = vi.fn();
  await show({ open });
  const heads = screen.getAllByRole("columnheader").map((head) => head.textContent);
  expect(heads).toEqual(["Record", "Status", "client", "End"]);
  // Four headings but three cells: the record's own column holds the button that opens it and
  // isn't found under the role "cell". The dash stands for the end date, which has no value.
  expect(cells()).toEqual(["Booked", "Okafor", "—"]);
  const trip = button("Okafor · Lisbon and Porto · Mar 2026");
  fireEvent.click(trip, { shiftKey: true });
  fireEvent.click(trip);
  // The second argument of open tells whether the record goes beside: true for the click with
  // shift, false for the plain one.
  expect(open.mock.calls.map(([, beside]) => beside)).toEqual([true, false]);
});

test("pages turn by fifty, the focus stays with the pager, and another query begins at the first", async () => {
  const { query, lastQuery } = scriptRecords(MODEL);
  // One row is sent with a total of 51, as paging goes by the total. At 50 a page, the second page
  // starts at offset 50 and holds only the 51st record, so Next ends there.
  query.mockImplementation(async () => rowsReply([tripRecord()], 51));
  const { update } = await show();
  expect(button("Previous").disabled).toBe(true);
  button("Next").focus();
  await press("Next");
  expect(lastQuery()).toEqual({ ...TRIPS, offset: 50, limit: 50 });
  expect(button("Next").disabled).toBe(true);
  // Next had the focus and is now disabled, so the focus has to move to the other button or a
  // keyboard user would lose their place.
  expect(document.activeElement).toBe(button("Previous"));
  await update({ query: { ...TRIPS, search: "Lisbon" } });
  expect(lastQuery()).toMatchObject({ search: "Lisbon", offset: 0 });
  // A total of exactly 50 fills one page, so there must be no second, empty one to turn to.
  query.mockImplementation(async () => rowsReply([tripRecord()], 50));
  await update({ query: { ...TRIPS, search: "Porto" } });
  expect(button("Next").disabled).toBe(true);
});

test("cards show five fields, and a column that the entity lacks refuses the view", async () => {
  scriptRecords(MODEL, [tripRecord()]);
  const columns = Object.keys(MODEL.entities[0]!.fields);
  const { update } = await show({ layout: "cards", columns });
  expect(screen.getAllByRole("term")).toHaveLength(5);
  // "toString" is inherited by every plain object, so a check that looks beyond an entity's own
  // fields would take it for a column.
  await update({ columns: ["status", "toString"] });
  expect(screen.getByRole("status").textContent).toMatch(/^This configuration is invalid/);
  expect(screen.queryByRole("button")).toBeNull();
});

// With 90 an hour and 4 hours the estimate is 90 × 4 = 360, told apart from the final charge,
// which is still null. "EURO" isn't a three-letter currency code, so the rate appears as a bare
// number with that word instead of failing to format.
test.for([
  [{ rate: 90, estimated_hours: 4, amount: null }, ["€90.00 / hour", "€360.00", "Final charge is unset"]],
  [{ rate: 90, amount: 5, currency: "EURO" }, ["90 EURO / hour"]],
  [{}, []],
] as const)("of a fee by the hour, %o is told as %o", async ([values, texts]) => {
  scriptRecords(MODEL, [fee({ billing_basis: "hourly", ...values })]);
  await show({ query: { queryId: "fee:all", modelDigest: DIGEST } });
  for (const part of texts) expect(screen.getByText(part, { exact: false })).toBeDefined();
  // Only the first case has estimated hours, so the other two also prove that no estimate is shown
  // without them.
  expect(screen.queryByText(/^Estimate only/) !== null).toBe("estimated_hours" in values);
});

test("the installments of a fee are read while they are open", async () => {
  const { lastQuery, query } = scriptRecords(MODEL, [fee({ billing_basis: "fixed" })]);
  await show({ query: { queryId: "fee:all", modelDigest: DIGEST } });
  const schedule = screen.getByText("Collection schedule · Planning fee").closest("details")!;
  async function toggle(open: boolean) {
    await act(async () => {
      // The property is set before the event goes out, so a handler that reads the element's open
      // state finds the new one.
      schedule.open = open;
      fireEvent(schedule, new Event("toggle"));
    });
  }
  expect(query).toHaveBeenCalledOnce();
  await toggle(true);
  const context = recordReference("fee", "f");
  expect(lastQuery()).toMatchObject({ queryId: "fee:related:installments", context });
  await toggle(false);
  await toggle(true);
  // One read for the list, one for the first opening and one for the second make three. Closing
  // adds none, and reopening reads again instead of showing the earlier rows.
  expect(query).toHaveBeenCalledTimes(3);
});
