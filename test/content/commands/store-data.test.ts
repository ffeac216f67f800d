/*
 * Checks what a store holds besides pages and files: the status feed, bookings, saved views and
 * pinned records, as well as its own beginning. Commands go through run and refusals are matched
 * by code, while the feed also depends on a clock that the test moves by hand. Bookings and views
 * use the same revision rule, where 0 stands for something new.
 */
import { existsSync } from "node:fs";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import type { ContentCommand } from "@shared/content/content-command";
import { createStore } from "@test/support/content-store";
import { recordReference } from "@test/support/records/records";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

const widget = (scenario: "normal" | "stale" | "failure", enabled = true): ContentCommand => ({
  type: "widget",
  enabled,
  scenario,
});

test("the status feed gives its first reading at once, and the next when it is due", () => {
  const { run, store, clock } = createStore("travel");
  const { now } = clock;
  // The stale scenario dates its reading 300,000 ms back, but the next one is still counted from
  // now, 30,000 ms ahead.
  expect(run(widget("stale")).widget).toMatchObject({
    sequence: 1,
    error: false,
    observedAt: now - 300_000,
    nextAt: now + 30_000,
  });
  const { revision } = store.snapshot();
  // No time has passed since the first reading, so the refresh changes nothing and the store's
  // revision stays the same.
  expect(run({ type: "refresh" }).revision).toBe(revision);
  // At 29,999 ms the reading is not yet due. One millisecond later exactly 30,000 have passed, and
  // tick reports a change.
  clock.now += 29_999;
  expect(store.tick()).toBe(false);
  clock.now += 1;
  expect(store.tick()).toBe(true);
  // Switching to the failing scenario reports no error by itself. The refresh a second later does:
  // it keeps sequence 2 and sets the next attempt 60,000 ms ahead.
  expect(run(widget("failure")).widget).toMatchObject({ error: false, sequence: 2 });
  clock.now += 1_000;
  expect(run({ type: "refresh" }).widget).toMatchObject({
    error: true,
    sequence: 2,
    nextAt: clock.now + 60_000,
  });
  expect(run(widget("normal", false)).widget?.nextAt).toBeNull();
});

test("bookings and the status feed belong to travel stores", () => {
  const { run, refuses } = createStore("blank");
  const booking = { name: " Hotel ", date: "2026-02-28", status: "planned" } as const;
  refuses("invalid", () => run({ type: "save-booking", id: null, expectedRevision: 0, ...booking }));
  refuses("invalid", () => run(widget("normal")));
  refuses("missing", () => run({ type: "refresh" }));

  const travel = createStore("travel");
  const [saved] = travel.run({ type: "save-booking", id: null, expectedRevision: 0, ...booking }).bookings;
  const id = String(saved?.id);
  const confirmed = { ...booking, status: "confirmed" } as const;
  // Saving under the known id replaces the booking and raises it to revision 2, with its name
  // trimmed, instead of adding a second one. The same command with revision 1 is stale after that.
  const { bookings } = travel.run({ type: "save-booking", id, expectedRevision: 1, ...confirmed });
  expect(bookings).toEqual([{ id, revision: 2, name: "Hotel", date: "2026-02-28", status: "confirmed" }]);
  travel.refuses("conflict", () => travel.run({ type: "save-booking", id, expectedRevision: 1, ...booking }));
  travel.refuses("missing", () =>
    travel.run({ type: "save-booking", id: "other", expectedRevision: 0, ...booking }),
  );
});

test("a saved view keeps its versions", () => {
  const { run, refuses } = createStore();
  // A view carries its own revision, which has to be one above the expected one: save(1, "Two")
  // sends a view at revision 2.
  const save = (expectedRevision: number, title: string): ContentCommand => ({
    type: "save-view",
    expectedRevision,
    view: {
      id: "v",
      revision: expectedRevision + 1,
      title,
      authorityId: "a",
      workspaceId: "w",
      modelDigest: "m",
      queryId: "client:all",
      context: null,
      filters: {},
      sort: { field: "id", direction: "asc" },
      columns: [],
      layout: "table",
    },
  });
  run(save(0, "One"));
  refuses("conflict", () => run(save(0, "Again")));
  // Both versions stay in the list, in the order in which they were saved.
  expect(run(save(1, "Two")).savedViews.map(({ title }) => title)).toEqual(["One", "Two"]);
  const placed = run({ type: "set-page-views", id: "home", expectedRevision: 1, views: [{ id: "v" }] });
  expect(placed.page?.queryViews).toEqual([{ id: "v" }]);
  // Placing the view raised the home page to revision 2, so the number is right and the refusal is
  // due to the unknown view.
  refuses("invalid", () =>
    run({ type: "set-page-views", id: "home", expectedRevision: 2, views: [{ id: "other" }] }),
  );
});

test("a record is pinned once, at the end", () => {
  const { store, refuses } = createStore();
  const pin = (id: number, title = `${id}`) => ({ reference: recordReference("client", `${id}`), title });
  // Fills all 200 places, so that the next new pin meets the limit.
  for (let id = 0; id < 200; id += 1) store.pinRecord(pin(id), true);
  refuses("limit", () => store.pinRecord(pin(200), true));
  refuses("invalid", () => store.pinRecord(pin(1, ""), true));
  // Pinning a known record works even when the list is full: its old entry goes, and the new title
  // is added at the end. Taking pin 5 away then leaves 199.
  store.pinRecord(pin(0, "New title"), true);
  store.pinRecord(pin(5), false);
  const { recordPins } = store.snapshot();
  expect(recordPins).toHaveLength(199);
  expect(recordPins.at(-1)).toEqual(pin(0, "New title"));
});

test("a store begins once, and nothing comes before that", () => {
  const { run, refuses } = createStore();
  // createStore has already initialized this store, so beginning again is a conflict.
  refuses("conflict", () => run({ type: "initialize", starter: "blank" }));
  refuses("invalid", () => run({ type: "unknown" } as unknown as ContentCommand));
  const unused = new WorkspaceContentService("unused", tempDir());
  expect(() => unused.command(widget("normal"))).toThrow("missing");
  expect(() => unused.ingest("op", "a.txt", Buffer.from("text"), "asset", null)).toThrow("missing");
  // Refused calls must not create the folder of a store that has not begun.
  expect(existsSync(unused.root)).toBe(false);
});
