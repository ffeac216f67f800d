// @vitest-environment happy-dom
import { CreationOperationFields } from "@renderer/creation/flow/rows/creation-operation-fields";
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import {
  type FeePreset,
  type FeeRow,
  type OperationRow,
  type PersonRow,
  type RouteLegRow,
  rowsFor,
  type TripHandler,
  type TripStepRows,
} from "@shared/records/trip-creation";
import type { CreateFlowInput } from "@shared/records/zol-create-flow";
import { entityOf, recordModel } from "@test/support/records/record-model";
import { recordReference, tripRecord } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen, within } from "@testing-library/react";
import { useState } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { refused, rowsReply, scriptRecords } from "../records/scripted-bridge";

type Zol = OruDesktop["zol"];

/**
 * The role has a text field with a label because one test tells two people of the same name apart
 * by it. The other entities carry no fields.
 */
const MODEL = recordModel([
  entityOf("client", { fields: {} }),
  entityOf("client_person", {
    fields: { role: { type: "text", label: "Role" } },
    creation: { fields: [], defaults: {} },
  }),
  entityOf("place", { fields: {} }),
  entityOf("traveler", { fields: {} }),
]);

interface Shown {
  values?: CreateFlowInput["values"];
  operations?: TripStepRows;
  maxLegs?: number;
  presets?: FeePreset[];
  query?: Zol["query"];
}

/** One editor, with a caller that keeps its rows. */
function show(handler: TripHandler, options: Shown = {}) {
  const { values = {}, operations = {}, query, ...limits } = options;
  // Reading a single record is refused in each test here, so what an editor shows must come from
  // its props or from a query. The query key is passed on only if the test gives one.
  scriptRecords(MODEL, [], { record: async () => refused("offline"), ...(query && { query }) });
  // These two variables live outside the component and are set anew at each render. That lets the
  // returned helpers read the latest rows and change the input without a reference to React state;
  // update has no value before the first render.
  let current: TripStepRows = operations;
  let update: (next: Partial<Pick<CreateFlowInput, "values" | "operations">>) => void;
  function Holder() {
    const [input, setInput] = useState({ values, operations });
    current = input.operations;
    // The merge is shallow: a new operations object replaces the former one whole, while values
    // stay if they aren't given. Setting only rows therefore also drops ideas.
    update = (next) => setInput((last) => ({ ...last, ...next }));
    return (
      <CreationOperationFields
        workspaceId="ws"
        model={MODEL}
        handler={handler}
        rows={input.operations.rows ?? []}
        legs={rowsFor("trip-route", input.operations.route)}
        input={input}
        change={(rows) => setInput((last) => ({ ...last, operations: { ...last.operations, rows } }))}
        {...limits}
      />
    );
  }
  renderWithTexts(<Holder />);
  return {
    // The row type is the caller's claim and isn't checked. A caller without rows yet gets an
    // empty list.
    rows: <Row extends OperationRow>() => (current.rows ?? []) as Row[],
    set: (next: Partial<Pick<CreateFlowInput, "values" | "operations">>) => act(async () => update(next)),
  };
}

const buttons = (name: string) => screen.getAllByRole<HTMLButtonElement>("button", { name });
/**
 * The index picks among buttons of the same name in page order, so 1 is the second row that has
 * such a button.
 */
const press = (name: string, at = 0) => act(async () => fireEvent.click(buttons(name).at(at)!));
const change = (label: string, value: string, at = 0) =>
  act(async () => fireEvent.change(screen.getAllByLabelText(label).at(at)!, { target: { value } }));

/**
 * The key doubles as the destination, so a list of keys shows at once which places are in which
 * order.
 */
const leg = (key: string, start = "", end = ""): RouteLegRow => ({
  key,
  destinationId: key,
  start,
  end,
  notes: "",
});

test("legs are ordered, dated after each other, and kept while an idea needs them", async () => {
  // The idea names its leg by the key "porto", which is what keeps the second leg from being
  // removed below.
  const idea = { key: "i", name: "Fado", kind: "dining", leg: "porto", date: "", time: "" };
  const route = [leg("lisbon"), leg("porto")];
  const { rows, set } = show("trip-route", {
    values: { start_date: "2027-05-01", end_date: "2027-05-10" },
    operations: { rows: route, ideas: [idea] },
    maxLegs: 3,
  });
  const keys = () => rows().map(({ key }) => key);

  await press("Remove row", 1);
  expect(screen.getByRole("alert").textContent).toContain("This leg is used");
  expect(keys()).toEqual(["lisbon", "porto"]);
  // These operations come without ideas, so nothing refers to Porto any more and the same press
  // now removes it.
  await set({ operations: { rows: route } });
  await press("Remove row", 1);
  expect(screen.queryByRole("alert")).toBeNull();
  // Lisbon is the one leg left, and the last leg can't be removed.
  expect(buttons("Remove row")[0]?.disabled).toBe(true);

  await press("Use trip dates");
  expect(rows<RouteLegRow>()[0]).toMatchObject({ start: "2027-05-01", end: "2027-05-10" });
  // Three legs reach the limit of maxLegs, which disables adding.
  await set({ operations: { rows: [leg("lisbon", "2027-05-01", "2027-05-04"), leg("porto"), leg("faro")] } });
  expect(buttons("Add leg").every(({ disabled }) => disabled)).toBe(true);
  await press("Use previous departure as arrival");
  expect(rows<RouteLegRow>()[1]).toMatchObject({ start: "2027-05-04", end: "" });
  // Lisbon ends on 4 May and Porto starts on 4 May. Sharing the day of travel doesn't count as an
  // overlap.
  expect(screen.queryByText(/they overlap another leg/)).toBeNull();
  await press("Move leg later");
  expect(keys()).toEqual(["porto", "lisbon", "faro"]);
  // Pressed again, it goes on with the same leg.
  expect(document.activeElement).toBe(buttons("Move leg later")[1]);
  // Porto now starts on 3 May, a day before Lisbon ends. That is an overlap although Porto has no
  // end date yet.
  await set({
    operations: { rows: [leg("lisbon", "2027-05-01", "2027-05-04"), leg("porto", "2027-05-03")] },
  });
  expect(screen.getByText(/they overlap another leg/)).toBeDefined();
});

test("a new leg is ready for its destination", async () => {
  show("trip-route", { operations: { rows: [leg("lisbon")] } });
  await press("Add leg");
  const added = screen.getByRole("group", { name: "Leg 2" });
  // The search is limited to the group of the new leg, since the first leg has a destination field
  // too.
  expect(document.activeElement).toBe(within(added).getByRole("combobox"));
});

test("the only installment follows the amount, and a schedule is the user's own", async () => {
  // The amount is odd in cents, so two halves can't be equal: 100001 cents become 50000 and 50001,
  // with the extra cent in the last installment.
  const presets: FeePreset[] = [{ id: "p", label: "Half", amount: "1000.01", allocations: [50, 50] }];
  const { rows } = show("trip-fees", { presets });
  const amounts = () =>
    rows<FeeRow>()
      .at(-1)
      ?.installments.map(({ amount }) => amount);
  await press("Add fee");
  expect(document.activeElement).toBe(screen.getByLabelText("Description *"));
  await change("Amount · USD *", "90");
  expect(amounts()).toEqual(["90"]);
  // Hourly pricing has no installments. Going back to a fixed price brings back a single one over
  // the amount that was kept, 90.
  await change("Pricing", "hourly");
  expect(amounts()).toEqual([]);
  await change("Pricing", "fixed");
  expect(amounts()).toEqual(["90"]);
  await press("Add installment");
  const label = screen.getByLabelText<HTMLInputElement>("Payment 2 *");
  expect(document.activeElement).toBe(label);
  // However late the button is pressed again, neither a blank nor Enter is for the new name, which is typed anew.
  vi.useFakeTimers({ toFake: ["performance"] });
  onTestFinished(() => void vi.useRealTimers());
  vi.advanceTimersByTime(5_000);
  // fireEvent answers false if a handler prevented the default action, so true means that the
  // field gets the key. Enter and blank are held back until the first letter, D, and let through
  // after it.
  const isTaken = (key: string) => fireEvent.keyDown(label, { key });
  expect(["Enter", " ", "D", " ", "Enter"].map(isTaken)).toEqual([false, false, true, true, true]);
  // The whole name is selected, so typing replaces it. A fired keydown inserts no text, which is
  // why the name is still complete here.
  expect([label.selectionStart, label.selectionEnd]).toEqual([0, "Payment 2".length]);
  // With two installments the plan no longer follows the amount: the first stays at 90 and the
  // second stays blank, which leaves 10 of the 100 unplanned.
  await change("Amount · USD *", "100");
  expect(amounts()).toEqual(["90", ""]);
  expect(screen.getByText("Planned: $90.00 of $100.00").className).toContain("bad");
  await press("Split equally");
  expect(screen.getByText("Planned: $100.00 of $100.00").className).not.toContain("bad");
  expect(amounts()).toEqual(["50.00", "50.00"]);
  // Zero isn't above 0, and "1.250" has three decimals, which could also be meant as 1250. Both
  // are refused rather than read in one way; "1250" is accepted below.
  for (const refused of ["0", "1.250"]) {
    await change("Amount · USD *", refused);
    expect(buttons("Split equally")[0]?.disabled).toBe(true);
    expect(screen.getByRole("alert").textContent).toMatch(/^Enter an amount above 0/);
  }
  await change("Amount · USD *", "1250");
  expect(screen.queryByRole("alert")).toBeNull();

  // A fired change event doesn't move the focus. Without this line the check below couldn't show
  // that choosing a preset gives the focus up.
  screen.getByLabelText("Choose a preset").focus();
  await change("Choose a preset", "p");
  expect(amounts()).toEqual(["500.00", "500.01"]);
  // In the closed list, a key that scrolls would choose again.
  expect(document.activeElement).toBe(document.body);
});

test("people of a client who are called alike are told apart by their roles", async () => {
  const person = (id: string, title: string, role: string) =>
    tripRecord({
      reference: recordReference("client_person", id),
      values: { role },
      references: { person_id: { reference: recordReference("traveler", id), title } },
    });
  const { rows } = show("trip-people", {
    values: { client_id: "rivera" },
    query: async () =>
      rowsReply([person("1", "Ana", "Mother"), person("2", "Ana", "Child"), person("3", "Luis", "Father")]),
  });
  // Luis has a name of his own and so is shown without a role. Waiting for him makes sure that the
  // query has been answered.
  await screen.findByRole("button", { name: "Luis" });
  await press("Ana · Child");
  expect(rows<PersonRow>()[0]?.existingId).toBe("2");
});

test("a client's people are suggested, and join another client's only after a new yes", async () => {
  const person = (id: string, state: string) =>
    tripRecord({
      reference: recordReference("client_person", id),
      values: { relationship_state: state },
      references: { person_id: { reference: recordReference("traveler", id), title: id } },
    });
  const { rows, set } = show("trip-people", {
    values: { client_id: "rivera" },
    // Only Rivera's people can be read. After the change to Moreau the query is refused, so no
    // suggestion of the former client may remain.
    query: async (_id, { context }) =>
      context?.recordId === "rivera"
        ? rowsReply([person("Ana", "active"), person("Luis", "inactive")])
        : refused("offline"),
  });
  await screen.findByRole("button", { name: "Ana" });
  await press("Ana");
  expect(buttons("Ana")[0]?.disabled).toBe(true);
  // Luis came with the same answer as Ana, but his relationship is inactive, so he isn't
  // suggested.
  expect(screen.queryByRole("button", { name: "Luis" })).toBeNull();
  await act(async () => fireEvent.click(screen.getByLabelText("Also add to this client’s people")));
  expect(rows<PersonRow>()[0]).toMatchObject({ existingId: "Ana", addToClient: true, clientId: "rivera" });

  // Only the values change. The row still holds the consent given for Rivera, which must not pass
  // to Moreau by itself; the row's clientId follows only after the press below.
  await set({ values: { client_id: "moreau" } });
  expect(screen.queryByRole("button", { name: "Ana" })).toBeNull();
  expect(screen.getByText(/The client changed/)).toBeDefined();
  await press("Use the selected client");
  expect(rows<PersonRow>()[0]?.clientId).toBe("moreau");
});
