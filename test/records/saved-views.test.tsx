// @vitest-environment happy-dom

import { ZolPageSections } from "@renderer/records/zol-page-sections";
import type { ContentCommand } from "@shared/content/content-command";
import { type SavedZolView, validSavedZolView, type ZolViewInstance } from "@shared/content/saved-views";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { ZolReference } from "@shared/content/workspace-references";
import { contentSnapshot } from "@test/support/content";
import { entityOf, recordModel, refField } from "@test/support/records/record-model";
import { DIGEST, RECORD_WORKSPACE, recordReference, tripRecord } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen, within } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { refused, scriptRecords } from "./scripted-bridge";

/**
 * The relation named "trips" gives the client the preset "client:related:trips", next to the
 * "trip:all" of the trip itself.
 */
const MODEL = recordModel([
  entityOf("client", { relations: [{ kind: "has-many", as: "trips", entity: "trip", field: "client_id" }] }),
  entityOf("trip", {
    fields: {
      name: { type: "text", label: "Name" },
      client_id: refField("client"),
      start: { type: "date", label: "Start" },
    },
    columns: ["name"],
  }),
]);
const CLIENT = recordReference("client", "client-1");

/**
 * A complete view that fits MODEL. Tests override single members and also use it to spell out the
 * exact view they expect to be stored.
 */
const view = (fields: Partial<SavedZolView> = {}): SavedZolView => ({
  id: "v",
  revision: 1,
  title: "All trips",
  ...RECORD_WORKSPACE,
  modelDigest: DIGEST,
  queryId: "trip:all",
  context: null,
  filters: {},
  sort: { field: "id", direction: "asc" },
  columns: ["name"],
  layout: "table",
  ...fields,
});

/**
 * The label "client" belongs to more than one control, and getByLabelText throws on several
 * matches, so callers can narrow the search to the select.
 */
const field = (name: string, selector = "input, select") =>
  screen.getByLabelText<HTMLInputElement>(name, { selector });
const button = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name });
const press = (name: string) => act(async () => fireEvent.click(button(name)));
const change = (name: string, value: string, selector?: string) =>
  act(async () => fireEvent.change(field(name, selector), { target: { value } }));
/**
 * Submits the form itself, so saving doesn't depend on whether the button is enabled.
 */
const save = () => act(async () => fireEvent.submit(field("View name").form!));

interface Page {
  views?: SavedZolView[];
  placed?: ZolViewInstance[];
  record?: ZolReference;
}

/** A page with its settings open. The store answers as `accepts` says. */
async function showPage({ views = [], placed = [], record }: Page = {}, accepts = vi.fn(() => true)) {
  const bridge = scriptRecords(MODEL, [tripRecord()]);
  const commands: ContentCommand[] = [];
  // A command is recorded before it is answered, so those that the store refuses are listed as
  // well.
  async function command(next: ContentCommand) {
    commands.push(next);
    return accepts();
  }
  // The casts let a test give just the members named here instead of a full snapshot and page.
  const snapshot = { workspaceId: "ws", savedViews: views } as ContentSnapshot;
  const page = { id: "p", revision: 7, queryViews: placed, recordBinding: record } as ContentPage;
  await act(async () =>
    renderWithTexts(
      <ZolPageSections snapshot={snapshot} page={page} command={command} showControls hideProperties />,
    ),
  );
  return { ...bridge, commands };
}

test("a new view is tried, stored, and placed on the page", async () => {
  const { commands, query, lastQuery } = await showPage({ placed: [{ id: "gone" }], record: CLIENT });
  await press("Add live view");
  expect(field("View name").value).toBe("trips");
  // A blank name counts as none, so choosing a preset fills in its own: "trips" gives way to
  // "trip".
  await change("View name", "  ");
  await change("View preset", "trip:all");
  expect(field("View name").value).toBe("trip");
  await act(async () => fireEvent.click(field("Start")));
  // Setting and then clearing the start leaves an empty string, and the filter stays a range that
  // is bounded only at its end.
  await change("Start From", "2027-01-01");
  await change("Start From", "");
  await change("Start Through", "2027-02-01");
  await change("client", "trip-1", "select");

  // Saving first tries the view with a query for a single row. When that is refused, no command
  // may reach the store.
  query.mockImplementation(async () => refused("invalid"));
  await save();
  expect(screen.getByRole("alert").textContent).toMatch(/^This configuration is invalid/);
  expect(commands).toEqual([]);
  const filters = { start: { op: "between", from: "", to: "2027-02-01" }, client_id: "trip-1" };
  expect(lastQuery()).toEqual({
    queryId: "trip:all",
    modelDigest: DIGEST,
    filters,
    sort: { field: "id", direction: "asc" },
    limit: 1,
  });

  // Puts a new bridge in place whose query succeeds with no rows, so the second save goes through.
  // An empty result is no reason to refuse a view.
  scriptRecords(MODEL);
  await save();
  // The order matters: the view is stored before the page refers to it. Revision 0 is expected
  // because the view doesn't exist yet, and the view itself carries revision 1.
  const [stored, placedViews] = commands as [Extract<ContentCommand, { type: "save-view" }>, ContentCommand];
  expect(stored).toMatchObject({ type: "save-view", expectedRevision: 0 });
  expect(stored.view).toEqual({
    ...view({ id: stored.view.id, title: "trip", columns: ["name", "start"] }),
    filters,
  });
  expect(validSavedZolView(stored.view)).toBe(true);
  // The entry "gone" has no saved view behind it, yet it stays in the list. The expected revision
  // 7 is that of the page, not of the view.
  const views = [{ id: "gone" }, { id: stored.view.id }];
  expect(placedViews).toEqual({ type: "set-page-views", id: "p", expectedRevision: 7, views });
  expect(screen.queryByRole("dialog")).toBeNull();
});

test("a view that the store refuses stays open and says so, with all that was typed", async () => {
  const { commands } = await showPage(
    {},
    vi.fn(() => false),
  );
  await press("Add live view");
  // A name that was typed survives the choice of a preset, unlike the suggested or blank one in
  // the test before.
  await change("View name", "Mine");
  await change("View preset", "trip:all");
  await save();
  await save();
  const [first, second] = commands as Extract<ContentCommand, { type: "save-view" }>[];
  // Two saves make two commands, so a refused view is never placed on the page. Both carry the
  // same view with the same id, so trying again can't leave a second copy.
  expect(commands).toHaveLength(2);
  expect(second!.view).toEqual(first!.view);
  expect(field("View name").value).toBe("Mine");
  expect(screen.getByRole("alert").textContent).toBe("Not saved: Mine.");
});

test("a view of an older model loses only the fields that are gone, and counts on from its last revision", async () => {
  // Both views have the id "v", and the page shows the one with the higher revision.
  const { commands } = await showPage({
    views: [
      view(),
      view({
        revision: 2,
        title: "Old",
        modelDigest: "old",
        columns: ["gone", "start"],
        filters: { gone: "x", name: "y", client_id: "c" },
        sort: { field: "gone", direction: "desc" },
      }),
    ],
    placed: [{ id: "v" }],
  });
  const section = within(screen.getByRole("region", { name: "Old" }));
  expect(section.getByRole("status").textContent).toMatch(/record model has changed/);
  await press("Configure view");
  expect(screen.getByText(/^The model changed\./)).toBeDefined();
  expect(field("client", "select").value).toBe("c");
  await save();
  // The column "gone" is dropped and "start" kept, and sorting by "gone" falls back to the id,
  // ascending. Of the filters only client_id remains; the one on name goes too, although the model
  // has that field. The digest becomes the current one, and revision 2 is followed by 3.
  const next = { revision: 3, title: "Old", columns: ["start"], filters: { client_id: "c" } };
  expect(commands).toEqual([{ type: "save-view", expectedRevision: 2, view: view(next) }]);
});

test("a view that somebody else has saved since the editor opened has the changes of both", async () => {
  const { commands } = await showPage({ views: [view()], placed: [{ id: "v" }] });
  await press("Configure view");
  const theirs = view({ revision: 2, title: "Theirs", columns: ["name", "start"] });
  const stored = contentSnapshot({ savedViews: [view(), theirs] });
  // The page's own snapshot still holds revision 1, so the newer one can be found only by reading
  // the store again on saving. The spy comes after showPage, which replaces the bridge.
  vi.spyOn(oruDesktop.content, "get").mockResolvedValue({ ok: true, value: stored });
  await change("Layout", "cards");
  await save();
  // Only the layout was changed in the editor, so the title and columns come from the other
  // person's revision 2, and the result is stored as 3.
  const both = { ...theirs, revision: 3, layout: "cards" };
  expect(commands).toEqual([{ type: "save-view", expectedRevision: 2, view: both }]);
});

test("the layout on a page, embedding and removing each send the whole list of the page", async () => {
  const other = view({ id: "w", title: "Other" });
  const { commands } = await showPage({ views: [view(), other], placed: [{ id: "v" }, { id: "x" }] });
  await change("Layout on this page", "cards");
  await change("Reuse a saved view", "w");
  await press("Embed view");
  await press("Remove from page");
  // The page given to the component never changes here, so each list starts from v and x again:
  // the layout of the first command is absent from the second, and the removal doesn't know of w.
  // The entry x, which has no saved view, is carried along each time.
  expect(commands.map((command) => "views" in command && command.views)).toEqual([
    [{ id: "v", layout: "cards" }, { id: "x" }],
    [{ id: "v" }, { id: "x" }, { id: "w" }],
    [{ id: "x" }],
  ]);
});

test.for([
  [undefined, "Bind this page to a record to use this contextual view."],
  [CLIENT, undefined],
] as const)("a view about the page's record needs one: %o", async ([record, hint]) => {
  const trips = view({ queryId: "client:related:trips", context: "page" });
  const { query } = await showPage({ views: [trips], placed: [{ id: "v" }], record });
  expect(screen.queryByText(/^Bind this page/)?.textContent).toBe(hint);
  // The context "page" is replaced by the reference of the bound record when the query is sent.
  // Without a record there is no context to find, whether or not a query went out.
  expect(query.mock.lastCall?.[1].context).toEqual(record);
  await press("Configure view");
  expect(button("Save view").disabled).toBe(!record);
});
