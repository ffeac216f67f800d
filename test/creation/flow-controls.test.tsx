// @vitest-environment happy-dom
// It loads on demand; here its code is ready, however busy the machine.
import "@renderer/creation/flow/flow-draft-picker";
import { ZolCreateControls } from "@renderer/creation/flow/zol-create-controls";
import { closeCreation } from "@renderer/creation/open-creation";
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import type { CreationFlowState } from "@shared/records/pending-writes";
import type { CreationFlow, FlowDraft } from "@shared/records/zol-create-flow";
import { workspaceBlueprint } from "@test/support/records/blueprint";
import { entityOf, recordModel } from "@test/support/records/record-model";
import { DIGEST } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen, waitFor } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { ok, refused, scriptRecords } from "../records/scripted-bridge";
import { CreationDialog } from "./creation-dialog";

type Zol = OruDesktop["zol"];

const FLOW: CreationFlow = {
  entity: "guide",
  label: "New guide",
  page: "policy",
  steps: [
    { id: "basics", label: "Basics", kind: "fields", optional: false, fields: ["name", "pace", "trip"] },
  ],
};

/**
 * Each field is labelled with its own key, so the tests find an input by "name". The default for
 * pace is there to show that a new draft is filled from the entity as well.
 */
const GUIDE = entityOf("guide", {
  label: "Guide",
  fields: Object.fromEntries(["name", "pace", "trip"].map((key) => [key, { type: "text", label: key }])),
  creation: { fields: ["name", "pace", "trip"], defaults: { pace: "slow" } },
});

const MODEL = recordModel([GUIDE], {
  blueprint: {
    key: "travel",
    version: "2",
    label: "Travel",
    digest: DIGEST,
    revision: "1",
    status: "ready",
    effective: workspaceBlueprint({ creationFlows: { guide: FLOW } }),
  },
});

/** The controls of a trip's page, and a host that keeps drafts. */
function show(members: Partial<Zol> = {}) {
  // Stands for what the host has stored. The replies below read it anew at each call, so a test
  // can change it at any moment and the next request sees the change.
  const state: CreationFlowState = { scope: "scope", drafts: [], deleted: [], pending: [] };
  // Drafts are told apart by their request id. Taking the old one out before the new one is put in
  // front keeps a draft from being listed twice, however often it is saved.
  const without = (drafts: FlowDraft[], { input }: FlowDraft) =>
    drafts.filter((each) => each.input.requestId !== input.requestId);
  const bridge = scriptRecords(MODEL, [], {
    flowState: async () => ok({ ...state }),
    saveFlowDraft: async (_id, { draft }) => {
      state.drafts = [draft, ...without(state.drafts, draft)];
      return ok(null);
    },
    // Moves the draft from one list to the other. It is taken out of both and put back into one,
    // so deleting and restoring are the same step with the flag turned.
    setFlowDraftDeleted: async (_id, { draft, deleted }) => {
      state.drafts = [...(deleted ? [] : [draft]), ...without(state.drafts, draft)];
      state.deleted = [...(deleted ? [draft] : []), ...without(state.deleted, draft)];
      return ok({ ...state });
    },
    ...members,
  });
  // The dialog stands beside the controls, not within them. Without a trip the controls go, but
  // the dialog keeps its place among the children, so React keeps it mounted with what was typed.
  const page = (tripId?: string) => (
    <>
      {tripId && (
        <ZolCreateControls
          workspaceId="ws"
          name="Harbour"
          model={MODEL}
          entity={GUIDE}
          initialValues={{ name: "Ana" }}
          context={{ field: "trip", id: tripId, title: "Lisbon" }}
        />
      )}
      <CreationDialog />
    </>
  );
  const view = renderWithTexts(page("trip-1"));
  return { ...bridge, state, showTrip: (id?: string) => view.rerender(page(id)) };
}

const button = (name: string | RegExp) => screen.findByRole<HTMLButtonElement>("button", { name });
/**
 * Waits until the button can be used, because a click on a disabled button does nothing and the
 * test would fail only later, at a step that has no fault.
 */
const press = async (name: string | RegExp) => {
  const found = await button(name);
  await waitFor(() => expect(found.disabled).toBe(false));
  await act(async () => fireEvent.click(found));
};

// What is open is held outside the React tree and outlasts the unmounting, so it has to be closed
// by hand or the next test would begin with a dialog. Unmounting first leaves nothing on the page
// to be redrawn by the closing.
afterEach(() => {
  cleanup();
  closeCreation();
});

test("a draft is there as soon as it is begun, where it belongs, and with its newest words", async () => {
  const { state, showTrip } = show();
  await press("Add Guide");
  await screen.findByRole("dialog");
  // Nothing has been typed yet, and the draft is already stored. Its values come from three
  // places: the name from the initial values, the pace from the entity's default and the trip from
  // the context.
  expect(state.drafts[0]?.input.values).toEqual({ name: "Ana", pace: "slow", trip: "trip-1" });
  await press("Close");
  await press("New guide draft");
  await press("Close");

  // The name is matched as a whole, so this button is found only while exactly one draft is
  // counted.
  await press("Resume draft (1)");
  // Written since the list was read, as by a dialog that has just closed.
  Object.assign(state.drafts[0]!.input.values, { name: "Ana Rivera" });
  // The list still shows the old name, so the dialog must take its words from the host and not
  // from the row that was pressed.
  await press("Ana");
  expect((await screen.findByLabelText<HTMLInputElement>("name")).value).toBe("Ana Rivera");
  await press("Close");

  // The draft holds trip-1 in its context field, so the page of another trip must not offer it.
  showTrip("trip-2");
  await button("Add Guide");
  expect(screen.queryByRole("button", { name: /Resume/ })).toBeNull();
});

test("a deleted draft can be taken back at once, or later", async () => {
  const { state } = show();
  await press("Add Guide");
  await screen.findByRole("dialog");
  await press("Close");
  await press("Resume draft (1)");
  await press("Delete draft: Ana");
  expect(screen.getByText("No active drafts.")).toBeDefined();
  // The row that had the focus is gone. The active element is read before the button is awaited,
  // so the focus must have moved by the time the press is done.
  expect(document.activeElement).toBe(await button("Undo"));
  await press("Undo");
  expect(document.activeElement).toBe(await button("Ana"));

  await press("Delete draft: Ana");
  await press("Close");
  await press("Deleted drafts (1)");
  await press("Restore draft: Ana");
  expect([state.drafts.length, state.deleted.length]).toEqual([1, 0]);
});

test("a refused deletion says why, and changes nothing", async () => {
  show({ setFlowDraftDeleted: async () => refused("storage") });
  await press("Add Guide");
  await screen.findByRole("dialog");
  await press("Close");
  await press("Resume draft (1)");
  await press("Delete draft: Ana");
  expect(screen.getByRole("alert")).toBeDefined();
  // The draft is still listed; the search fails if it is not.
  await button("Ana");
});

test("what is typed outlasts its page and a connection made anew, and is saved under that", async () => {
  const { state, change, showTrip } = show({
    // Accepts a draft only under the scope that is current at the time of the call, so a dialog
    // that goes on using the scope it was opened with is refused.
    saveFlowDraft: async (_id, { scope, draft }) => {
      if (scope !== state.scope) return refused("disconnected");
      state.drafts = [draft];
      return ok(null);
    },
  });
  await press("Add Guide");
  const name = await screen.findByLabelText<HTMLInputElement>("name");
  showTrip(undefined);
  // The scope changes before anything is announced, so the next save still carries the old one and
  // fails.
  state.scope = "made anew";
  await act(async () => fireEvent.change(name, { target: { value: "Ana Rivera" } }));
  await screen.findByText(/This draft could not be saved/);
  // Nothing more is typed after this: the announcement alone must make the dialog save again, now
  // under the new scope.
  await change("connection");
  await waitFor(() => expect(state.drafts[0]?.input.values.name).toBe("Ana Rivera"));
  // The input is the very element found at the start, so the dialog was not built anew on the way.
  expect(name.isConnected).toBe(true);
  expect(screen.queryByText(/This draft could not be saved/)).toBeNull();
});

test("nothing starts before the drafts of a new connection are known", async () => {
  const flowState = vi.fn<Zol["flowState"]>(async () =>
    ok({ scope: "scope", drafts: [], deleted: [], pending: [] }),
  );
  const { change } = show({ flowState });
  await waitFor(async () => expect((await button("Add Guide")).disabled).toBe(false));
  // A reply that never comes keeps the drafts unknown for the rest of the test. A change of
  // content leaves the button usable all the same; a change of connection does not, because the
  // known drafts belonged to the old one.
  flowState.mockReturnValue(new Promise(() => {}));
  await change("content");
  expect((await button("Add Guide")).disabled).toBe(false);
  await change("connection");
  expect((await button("Add Guide")).disabled).toBe(true);
});
