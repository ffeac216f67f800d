// @vitest-environment happy-dom
// The dialogs load on demand; here their code is ready, however busy the machine.
import "@renderer/creation/flow/flow-dialog";
import "@renderer/creation/flow/flow-draft-picker";
import { ZolCreateControls } from "@renderer/creation/flow/zol-create-controls";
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

type Zol = OruDesktop["zol"];

const FLOW: CreationFlow = {
  entity: "guide",
  label: "New guide",
  page: "policy",
  steps: [
    { id: "basics", label: "Basics", kind: "fields", optional: false, fields: ["name", "pace", "trip"] },
  ],
};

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
  const state: CreationFlowState = { scope: "scope", drafts: [], deleted: [], pending: [] };
  const without = (drafts: FlowDraft[], { input }: FlowDraft) =>
    drafts.filter((each) => each.input.requestId !== input.requestId);
  const bridge = scriptRecords(MODEL, [], {
    flowState: async () => ok({ ...state }),
    saveFlowDraft: async (_id, { draft }) => {
      state.drafts = [draft, ...without(state.drafts, draft)];
      return ok(null);
    },
    setFlowDraftDeleted: async (_id, { draft, deleted }) => {
      state.drafts = [...(deleted ? [] : [draft]), ...without(state.drafts, draft)];
      state.deleted = [...(deleted ? [draft] : []), ...without(state.deleted, draft)];
      return ok({ ...state });
    },
    ...members,
  });
  const controls = (tripId: string) => (
    <ZolCreateControls
      workspaceId="ws"
      name="Harbour"
      model={MODEL}
      entity={GUIDE}
      initialValues={{ name: "Ana" }}
      context={{ field: "trip", id: tripId, title: "Lisbon" }}
    />
  );
  const view = renderWithTexts(controls("trip-1"));
  return { ...bridge, state, showTrip: (id: string) => view.rerender(controls(id)) };
}

const button = (name: string | RegExp) => screen.findByRole<HTMLButtonElement>("button", { name });
const press = async (name: string | RegExp) => {
  const found = await button(name);
  await waitFor(() => expect(found.disabled).toBe(false));
  await act(async () => fireEvent.click(found));
};
const dialog = () => screen.queryByRole("dialog");

afterEach(cleanup);

test("a draft is there as soon as it is begun, where it belongs, and with its newest words", async () => {
  const { state, showTrip } = show();
  await press("Add Guide");
  await screen.findByRole("dialog");
  expect(state.drafts[0]?.input.values).toEqual({ name: "Ana", pace: "slow", trip: "trip-1" });
  await press("Close");
  await button("New guide draft");

  await press("Resume draft (1)");
  // Written since the list was read, as by a dialog that has just closed.
  Object.assign(state.drafts[0]!.input.values, { name: "Ana Rivera" });
  await press("Ana");
  expect((await screen.findByLabelText<HTMLInputElement>("name")).value).toBe("Ana Rivera");
  await press("Close");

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
  await button("Ana");
});

test("another connection closes the dialog, and nothing starts before its drafts are known", async () => {
  const flowState = vi.fn<Zol["flowState"]>(async () =>
    ok({ scope: "scope", drafts: [], deleted: [], pending: [] }),
  );
  const { change } = show({ flowState });
  await press("Add Guide");
  await screen.findByRole("dialog");
  flowState.mockReturnValue(new Promise(() => {}));
  await change("content");
  expect(dialog()).not.toBeNull();
  await change("connection");
  expect(dialog()).toBeNull();
  expect((await button("Add Guide")).disabled).toBe(true);
});
