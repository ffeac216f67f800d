// @vitest-environment happy-dom

import { ZolCreateControls } from "@renderer/creation/flow/zol-create-controls";
import type { ZolCreateControlsProps } from "@renderer/creation/new-record";
import { closeCreation } from "@renderer/creation/open-creation";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import type { PendingCreation } from "@shared/records/pending-writes";
import type { ZolCreateInput } from "@shared/records/zol-create";
import type { ZolEntity } from "@shared/records/zol-model";
import { entityOf, recordModel, refField } from "@test/support/records/record-model";
import { DIGEST, recordReference, tripRecord } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ok, refused, rowsReply, scriptRecords } from "../records/scripted-bridge";
import { CreationDialog } from "./creation-dialog";

type Create = OruDesktop["zol"]["create"];

const text = { type: "text", label: "Name", required: true };
/**
 * The default for "secret" names no field of the entity. It is there to show that such a default
 * never reaches the values that are sent.
 */
const GUEST = entityOf("guest", {
  label: "Guest",
  titleField: "name",
  fields: {
    name: text,
    age: { type: "integer", label: "Age" },
    vip: { type: "boolean", label: "Important" },
    rank: { type: "number", label: "Rank" },
    fee: { type: "money", label: "Fee" },
    traveler_id: { ...refField("traveler"), label: "Traveler" },
    trip_id: { ...refField("trip"), label: "Trip" },
  },
  creation: {
    fields: ["name", "age", "vip", "rank", "fee", "traveler_id", "trip_id"],
    defaults: { rank: 3, secret: "no field of a new record" },
  },
});
const PLACE = entityOf("place", {
  label: "Place",
  fields: { latitude: { type: "number", label: "Latitude" }, name: text },
  creation: { fields: ["latitude", "name"], defaults: {} },
});
const MODEL = recordModel([GUEST, PLACE, entityOf("traveler"), entityOf("trip")]);
const TRIP = { field: "trip_id", id: "trip-1", title: "Lisbon" };

const RECORD = tripRecord({ reference: recordReference("guest", "g") });
/**
 * Builds a creation that the host still holds. A test overrides just the parts that decide whether
 * it is matched, such as the entity, the values or the request id.
 */
const pendingOf = (input: Partial<ZolCreateInput>): PendingCreation => ({
  input: { requestId: "r".repeat(36), entity: "guest", modelDigest: DIGEST, values: {}, ...input },
});

const button = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name });
const press = (name: string) => act(async () => fireEvent.click(button(name)));
const field = (name: string | RegExp) => screen.getByLabelText<HTMLInputElement>(name);
const fill = (name: string | RegExp, value: string) =>
  act(async () => fireEvent.change(field(name), { target: { value } }));
/**
 * Dispatching the event directly skips the browser's own validation, so a submit here goes through
 * even with invalid fields. Tests about validity ask the form with checkValidity instead.
 */
const submit = () => act(async () => fireEvent.submit(field(/^Name/).form!));
const isOpen = () => screen.queryByRole("dialog") !== null;
/**
 * The form is locked by disabling the fieldset around the name, so this one field speaks for the
 * whole form.
 */
const isLocked = () => field(/^Name/).closest("fieldset")!.disabled;

/**
 * Renders the controls and the dialog over a scripted bridge. Unless a test changes it, each
 * create is refused as offline and the host holds no pending creation. An entry in members
 * replaces the spy of the same name, and the spy returned here would then record nothing.
 */
async function show(
  entity: ZolEntity = GUEST,
  props: Partial<ZolCreateControlsProps> = {},
  members: Partial<OruDesktop["zol"]> = {},
) {
  const create = vi.fn<Create>(async () => refused("offline"));
  const pendingCreations = vi.fn<OruDesktop["zol"]["pendingCreations"]>(async () => ok([]));
  const script = scriptRecords(MODEL, [], { create, pendingCreations, ...members });
  const onCreated = vi.fn();
  const controls = (
    <ZolCreateControls
      {...{ workspaceId: "ws", name: "Harbour", model: MODEL, entity, onCreated, navigateOnCreated: false }}
      {...props}
    />
  );
  // The dialog stands beside the pane, not inside it, so the pane can be swapped while the dialog
  // stays mounted.
  const page = (pane = controls) => (
    <>
      {pane}
      <CreationDialog />
    </>
  );
  const view = await act(async () => renderWithTexts(page()));
  return {
    ...script,
    create,
    pendingCreations,
    onCreated,
    replacePane: () => act(async () => view.rerender(page(<p>Loading…</p>))),
  };
}

// Each test starts in the trips section. The last but one test moves on to another section and
// depends on this starting point.
beforeEach(() => useContentNavigation.getState().section("ws", "Harbour", "trips"));
// An open creation is kept outside the rendered tree, so unmounting alone would carry it into the
// next test.
afterEach(async () => {
  cleanup();
  closeCreation();
});

test("values are sent as the fields hold them, with the record that the new one belongs to", async () => {
  const { create, query, onCreated } = await show(GUEST, { context: TRIP });
  await press("Add Guest");
  // The trip is given by the context, so it is shown as plain text and can't be chosen or changed
  // in the form.
  expect(screen.queryByLabelText("Trip")).toBeNull();
  expect(screen.getByText("Lisbon").parentElement?.textContent).toBe("Trip: Lisbon");
  const traveler = tripRecord({ reference: recordReference("traveler", "t"), title: "Ada", references: {} });
  query.mockImplementation(async () => rowsReply([traveler]));
  await act(async () => fireEvent.click(field("Traveler")));
  await act(async () => fireEvent.click(screen.getByRole("option", { name: "Ada" })));
  // The name was empty, so choosing a traveler fills it with that person's title.
  expect(field(/^Name/).value).toBe("Ada");
  await fill("Age", "41");
  // Two clicks leave the box unchecked after it has been touched, and false must then be among the
  // sent values.
  await act(async () => fireEvent.click(field("Important")));
  await act(async () => fireEvent.click(field("Important")));
  create.mockImplementation(async () => ok({ record: RECORD, pageId: null }));
  await submit();
  // What was typed stays text: the age is sent as "41" and not as a number, while the rank keeps
  // its numeric default of 3.
  const values = { rank: 3, trip_id: "trip-1", traveler_id: "t", name: "Ada", age: "41", vip: false };
  expect(create.mock.lastCall).toMatchObject(["ws", { entity: "guest", modelDigest: DIGEST, values }]);
  // The match above allows additional keys. Comparing the sorted keys catches an untouched fee or
  // the stray default being sent along.
  expect(Object.keys(create.mock.lastCall![1].values).sort()).toEqual(Object.keys(values).sort());
  expect(onCreated.mock.calls).toEqual([[RECORD]]);
  expect(isOpen()).toBe(false);
});

test("an amount is refused as a payment's is, and another number is not", async () => {
  await show();
  await press("Add Guest");
  await fill(/^Name/, "Ada");
  const isSent = () => field(/^Name/).form!.checkValidity();
  // The same text goes into both fields to show that the rule depends on the type: "1.250" is a
  // fine number, but has three decimals where an amount may have two.
  await fill("Rank", "1.250");
  expect(isSent()).toBe(true);
  await fill("Fee", "1.250");
  expect([isSent(), screen.getByRole("alert").textContent]).toEqual([
    false,
    "Enter an amount above 0 with at most two decimals, such as 1200 or 1200.50.",
  ]);
  await fill("Fee", "1250");
  expect([isSent(), screen.queryByRole("alert")]).toEqual([true, null]);
});

test("the name that came with a person follows the next choice, and a typed one stays", async () => {
  const { query } = await show();
  const people = ["Ada", "Bea"].map((title) =>
    tripRecord({ reference: recordReference("traveler", title), title, references: {} }),
  );
  await press("Add Guest");
  query.mockImplementation(async () => rowsReply(people));
  async function choose(title: string) {
    await act(async () => fireEvent.click(field("Traveler")));
    await act(async () => fireEvent.click(screen.getByRole("option", { name: title })));
    return field(/^Name/).value;
  }
  // The first choice fills the name and the second replaces it, because the user hasn't edited it.
  // Once "Countess" is typed, a further choice leaves the name alone.
  expect([await choose("Ada"), await choose("Bea")]).toEqual(["Ada", "Bea"]);
  await press("Clear Traveler");
  expect(await choose("Ada")).toBe("Ada");
  await fill(/^Name/, "Countess");
  expect(await choose("Bea")).toBe("Countess");
});

test("whoever joins a trip is a chosen person, or at least has a name", async () => {
  // The name is made optional in the model, so the requirement seen below comes from the form's
  // own rule for participants. It is lifted once a traveler is chosen.
  const fields = { ...GUEST.fields, name: { ...text, required: false } };
  const { query } = await show({ ...GUEST, key: "participant", label: "Participant", fields });
  await press("Add Participant");
  expect(field("Name").required).toBe(true);
  const ada = tripRecord({ reference: recordReference("traveler", "t"), title: "Ada", references: {} });
  query.mockImplementation(async () => rowsReply([ada]));
  await act(async () => fireEvent.click(field("Traveler")));
  await act(async () => fireEvent.click(screen.getByRole("option", { name: "Ada" })));
  expect(field("Name").required).toBe(false);
});

test("only what the host still holds is sent again unchanged; the rest can be corrected as another request", async () => {
  const { create, pendingCreations } = await show();
  await press("Add Guest");
  await fill(/^Name/, "Ada");
  const sent = () => create.mock.calls.map(([, input]) => input);
  // Applies to the first send only; later ones fall back to the offline refusal. The host holds
  // nothing at this point, so the form stays open for correction.
  create.mockImplementationOnce(async () => refused("invalid", true));
  await submit();
  expect([isLocked(), screen.getByRole("alert").textContent]).toEqual([
    false,
    "Nothing was saved. Check the entered values, then save again.",
  ]);
  await fill(/^Name/, "Ada Lovelace");
  // The id is read when the host is asked, which is after the second send. Reading it earlier
  // would fail, as that request doesn't exist yet.
  pendingCreations.mockImplementation(async () => ok([pendingOf({ requestId: sent()[1]!.requestId })]));
  await submit();
  // The corrected values go out under a new request id. Now the host does report this id as
  // pending, so the form locks and offers to resume.
  expect(sent()[1]!.requestId).not.toBe(sent()[0]!.requestId);
  expect(isLocked()).toBe(true);
  screen.getByText(/^The record service is offline/);
  await press("Resume saved request");
  // Identity is checked, not just equality: resuming hands over the very same input and doesn't
  // build it again from the fields.
  expect(sent()[2]).toBe(sent()[1]);
  // Nobody knows, so it may be held.
  pendingCreations.mockImplementation(async () => refused("storage"));
  await press("Resume saved request");
  expect([isLocked(), sent()[3]]).toEqual([true, sent()[1]]);
});

test("a record that is refused for a newer model says what has changed in it, and is created next time", async () => {
  const model = vi.fn(async () => ok(MODEL));
  const { create } = await show(GUEST, {}, { model });
  await press("Add Guest");
  await fill(/^Name/, "Ada");
  await fill("Age", "41");
  const { age: _, ...fields } = GUEST.fields;
  // The newer model drops the age, adds a diet with a default and raises the default rank from 3
  // to 5.
  const newer = {
    ...GUEST,
    fields: { ...fields, diet: { type: "text", label: "Diet" } },
    creation: { fields: ["name", "rank", "diet"], defaults: { rank: 5, diet: "None" } },
  };
  // The model is changed only after the form has been opened and filled, so the form still works
  // from the older one when it is sent.
  model.mockImplementation(async () =>
    ok({ ...recordModel([newer, PLACE]), modelDigest: "e".repeat(64) } as typeof MODEL),
  );
  create.mockImplementationOnce(async () => refused("model-changed"));
  await submit();
  expect(screen.getByText(/^Changed meanwhile/).textContent).toContain("Age");
  // The form stays editable, shows the new field with its default and no longer has the age.
  expect([isLocked(), field("Diet").value, screen.queryByLabelText("Age")]).toEqual([false, "None", null]);
  // This send is refused as offline, which doesn't matter here: only the input it carried is
  // examined. The rank is still 3, so a value already in the form isn't overwritten by the newer
  // default.
  await submit();
  expect(create.mock.lastCall![1]).toMatchObject({
    modelDigest: "e".repeat(64),
    values: { name: "Ada", rank: 3, diet: "None" },
  });
  expect(create.mock.lastCall![1].values).not.toHaveProperty("age");
});

test("a creation that was begun is offered where it belongs, and goes on as it was sent", async () => {
  const { create, pendingCreations, change } = await show(GUEST, { context: TRIP });
  const mine = pendingOf({ values: { name: "Ada", trip_id: "trip-1" } });
  // Of the three, one has another trip and one another entity. Only the first matches both the
  // entity and the trip of these controls.
  pendingCreations.mockImplementation(async () =>
    ok([mine, pendingOf({ values: { name: "Bob", trip_id: "trip-2" } }), pendingOf({ entity: "place" })]),
  );
  await press("Add Guest");
  await act(async () => fireEvent.keyDown(document.body, { key: "Escape" }));
  // The held creations were set up after the first render, and this change makes the controls pick
  // them up.
  await change("content");
  expect(screen.getAllByRole("button").map((each) => each.textContent)).toEqual([
    "Add Guest",
    "Resume setup: Ada",
  ]);
  await press("Resume setup: Ada");
  expect([isLocked(), field(/^Name/).value]).toEqual([true, "Ada"]);
  await press("Resume saved request");
  // The whole input is compared, so the original request id must be sent again too.
  expect(create.mock.lastCall).toEqual(["ws", mine.input]);
});

test("what is typed outlasts the view, and nothing happens to a user who has gone elsewhere", async () => {
  const { create, change, replacePane, onCreated } = await show();
  await press("Add Guest");
  await fill(/^Name/, "Ada");
  await replacePane();
  await change("connection");
  expect(field(/^Name/).value).toBe("Ada");
  let reply!: (result: Awaited<ReturnType<Create>>) => void;
  // The reply is held back, which keeps the request under way while the user presses Escape and
  // then moves to another section.
  create.mockImplementation(() => new Promise((resolve) => (reply = resolve)));
  await submit();
  await act(async () => fireEvent.keyDown(document.body, { key: "Escape" }));
  // Escape can't close the dialog while a request is unanswered.
  expect(isOpen()).toBe(true);
  useContentNavigation.getState().section("ws", "Harbour", "files");
  await act(async () => reply(ok({ record: RECORD, pageId: null })));
  // The late success still closes the dialog, but the callback is not run because the user has
  // left the section where the creation began.
  expect([isOpen(), onCreated.mock.calls]).toEqual([false, []]);
});

test("a place asks for little at first", async () => {
  await show(PLACE);
  await press("Add Place");
  expect(field(/^Name/)).toBeTruthy();
  // Latitude comes first in the creation fields, and yet it isn't offered at once; only the
  // heading for further details is visible.
  expect(screen.queryByLabelText("Latitude")).toBeNull();
  expect(screen.getByText("Coordinates and other details")).toBeTruthy();
});
