// @vitest-environment happy-dom
import { FlowDialog } from "@renderer/creation/flow/flow-dialog";
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import { binding } from "@shared/records/model-binding";
import type { CreationFlowState } from "@shared/records/pending-writes";
import { rowsFor } from "@shared/records/trip-creation";
import type { CreateFlowInput, CreationFlow } from "@shared/records/zol-create-flow";
import type { ZolModel } from "@shared/records/zol-model";
import { workspaceBlueprint } from "@test/support/records/blueprint";
import { createFlowInput } from "@test/support/records/create-flow-input";
import { entityOf, recordModel } from "@test/support/records/record-model";
import { DIGEST, RECORD_WORKSPACE, tripRecord } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { ok, refused, scriptRecords } from "../records/scripted-bridge";

type Zol = OruDesktop["zol"];

/**
 * The second step is optional, so a guide can be created from the first step, where only the name
 * is required.
 */
const FLOW: CreationFlow = {
  entity: "guide",
  label: "New guide",
  page: "policy",
  steps: [
    { id: "basics", label: "Basics", kind: "fields", optional: false, fields: ["name"] },
    { id: "more", label: "More", kind: "fields", optional: true, fields: ["notes", "area"] },
  ],
};

const GUIDE = entityOf("guide", {
  label: "Guide",
  fields: {
    name: { type: "text", label: "Name", required: true },
    notes: { type: "text", label: "Notes" },
    area: { type: "text", label: "Area" },
  },
  creation: { fields: ["name", "notes", "area"], defaults: {} },
});

const blueprint = {
  key: "travel",
  version: "2",
  label: "Travel",
  digest: DIGEST,
  revision: "1",
  status: "ready" as const,
  effective: workspaceBlueprint({ creationFlows: { guide: FLOW } }),
};

const MODEL = recordModel([GUIDE], { blueprint });

/**
 * Without arguments this gives equal inputs each time, which the tests rely on when they compare
 * what was sent with a fresh request. The empty notes are there on purpose: an empty text must be
 * dropped before the request goes out.
 */
const request = (fields: Partial<CreateFlowInput> = {}): CreateFlowInput =>
  createFlowInput({
    entity: "guide",
    flowId: "guide",
    blueprint: binding(MODEL),
    values: { name: "Ana", notes: "" },
    related: {},
    operations: {},
    ...fields,
  });

/**
 * The host's answer about what it still holds. Its default scope is the one the dialog is opened
 * with, so without arguments it says that nothing is pending on this connection.
 */
const flows = (pending: CreateFlowInput[] = [], scope = "scope"): CreationFlowState => ({
  scope,
  drafts: [],
  deleted: [],
  pending: pending.map((input) => ({ input, saved: false })),
});

interface Script extends Partial<Pick<Zol, "createFlow" | "saveFlowDraft" | "flowState">> {
  model?: ZolModel;
  flow?: CreationFlow;
  record?: Zol["record"];
  input?: CreateFlowInput;
}

/**
 * Draws the dialog on its first step over a scripted host. Unless told otherwise, saving a draft
 * works and creating is refused as offline. The entity is the same GUIDE even when a test brings
 * its own model.
 */
function open({ model = MODEL, flow = FLOW, input = request(), ...members }: Script = {}) {
  const saveFlowDraft = vi.fn<Zol["saveFlowDraft"]>(members.saveFlowDraft ?? (async () => ok(null)));
  const createFlow = vi.fn<Zol["createFlow"]>(members.createFlow ?? (async () => refused("offline")));
  // The two mocks come after the other members, so they replace the plain functions of a script.
  // They still run those functions, and the calls are recorded.
  scriptRecords(model, [], { flowState: async () => ok(flows()), ...members, saveFlowDraft, createFlow });
  const onClose = vi.fn();
  const onCreated = vi.fn();
  renderWithTexts(
    <FlowDialog
      workspaceId="ws"
      name="Harbour"
      model={model}
      entity={GUIDE}
      flow={flow}
      scope="scope"
      draft={{ input, step: 0, updatedAt: 1 }}
      pending={false}
      readModel={async () => {}}
      onClose={onClose}
      onCreated={onCreated}
      navigateOnCreated={false}
    />,
  );
  return { saveFlowDraft, createFlow, onClose, onCreated };
}

/**
 * Part of a label is enough, since the label may carry more than the field's name. A text that
 * occurs in two labels makes the search fail.
 */
const field = (name: string) => screen.getByLabelText<HTMLInputElement>(name, { exact: false });
const type = (name: string, value: string) => fireEvent.change(field(name), { target: { value } });
const button = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name });
const press = (name: string) => act(async () => fireEvent.click(button(name)));
/**
 * Submits the form itself, without going through a button.
 */
const submit = () => act(async () => fireEvent.submit(screen.getByRole("dialog").querySelector("form")!));

test("every keystroke is stored at once, and only the last save tells whether the draft is safe", async () => {
  // Holds the answers back, one for each save in the order of the calls, so that the test can give
  // them in another order.
  const replies: ((ok: boolean) => void)[] = [];
  const { saveFlowDraft } = open({
    saveFlowDraft: () =>
      new Promise((resolve) => replies.push((isOk) => resolve(isOk ? ok(null) : refused("storage")))),
  });
  // The first name is left out because opening the dialog has already saved it. The two changes
  // make three saves in all, though none has been answered yet.
  for (const text of ["Ana", "Ana ", "Ana B"].slice(1)) type("Name", text);
  const names = saveFlowDraft.mock.calls.map(([, { scope, draft }]) => [scope, draft.input.values.name]);
  expect(names).toEqual(["Ana", "Ana ", "Ana B"].map((name) => ["scope", name]));

  await act(async () => replies[2]?.(false));
  expect(screen.getByRole("alert").textContent).toContain("could not be saved");
  expect(screen.queryByText("Draft saved on this device")).toBeNull();
  // This answers the second save after the third has failed. A late success for older words must
  // not hide that the newest ones are not stored.
  await act(async () => replies[1]?.(true));
  expect(screen.getByRole("alert")).toBeDefined();
  // Makes a fourth save, whose answer has the index 3. As the newest one, its success clears the
  // warning.
  type("Name", "Ana Be");
  await act(async () => replies[3]?.(true));
  expect(screen.getByText("Draft saved on this device")).toBeDefined();
});

test("Continue asks for its own step, and Create leads back to the first that lacks something", async () => {
  // The related entries name a step that the flow does not have. They must not keep Continue from
  // working.
  const { createFlow } = open({ input: request({ values: {}, related: { gone: [] } }) });
  await press("Continue");
  expect(screen.getByText("Name is required.")).toBeDefined();
  type("Name", "Ana");
  // The message goes as soon as the field is filled, before Continue is pressed again.
  expect(screen.queryByText("Name is required.")).toBeNull();
  await press("Continue");
  expect(document.activeElement).toBe(field("Notes"));
  await press("Back");
  type("Name", "");
  // The entry marked as current tells which step is shown; after Back it is the first.
  const more = screen.getByRole("list", { name: "Creation steps" });
  expect(more.querySelector("[aria-current]")?.textContent).toContain("Basics");
  await submit();
  // The focus goes to the element that holds the message, so that it is noticed.
  expect(document.activeElement?.textContent).toContain("Name is required.");
  expect(createFlow).not.toHaveBeenCalled();
});

test("a double click on Continue leads one step further, and submits nothing", async () => {
  const { createFlow } = open();
  await press("Continue");
  // The button that submits stands where Continue stood.
  await act(async () => fireEvent.click(button("Create guide"), { detail: 2 }));
  expect(createFlow).not.toHaveBeenCalled();
  await press("Create guide");
  expect(createFlow).toHaveBeenCalledOnce();
});

/**
 * After a failure the form may be edited only if the host surely does not have the request. That
 * takes a refusal, and then an answer for the same scope in which the request is not pending. An
 * empty list from another connection proves nothing, nor does silence: the record may exist
 * already, and an edited request could create a second one.
 */
const submissions: [string, Partial<Script>, editable: boolean][] = [
  ["refused, and the host dropped it", { createFlow: async () => refused("model-changed") }, true],
  ["refused, and the host holds it", { flowState: async () => ok(flows([request()])) }, false],
  ["refused, and the connection is another", { flowState: async () => ok(flows([], "other")) }, false],
  ["refused, and nobody can tell", { flowState: () => Promise.reject(new Error("gone")) }, false],
  ["never answered", { createFlow: () => Promise.reject(new Error("gone")) }, false],
];

test.each(submissions)("a request that was %s", async (_what, script, editable) => {
  const { createFlow, saveFlowDraft, onClose } = open(script);
  await submit();
  const [, sent] = createFlow.mock.lastCall!;
  // The empty notes are no longer among the values.
  expect(sent).toEqual({ scope: "scope", input: request({ values: { name: "Ana" } }) });
  expect(field("Name").closest("fieldset")?.disabled).toBe(!editable);
  expect(onClose).not.toHaveBeenCalled();
  const saves = saveFlowDraft.mock.calls.length;
  // Opening saves once. A form that is free again saves its draft a second time, while a locked
  // one leaves the stored draft as it is.
  expect(saves).toBe(editable ? 2 : 1);
  if (editable) return;
  expect(screen.getByText(/Retry uses the same record/)).toBeDefined();
  await press("Resume saved request");
  // The retry repeats the request unchanged, so the host can recognise it.
  expect(createFlow.mock.lastCall).toEqual(createFlow.mock.calls[0]);
});

test("pages that are missing are asked for with the same request, and then the record is handed over", async () => {
  const record = tripRecord();
  const pageSetups = ["retry", "complete"] as const;
  const { createFlow, onClose, onCreated } = open({
    createFlow: async () =>
      ok({
        record,
        pageId: "p",
        pageSetup: pageSetups[createFlow.mock.calls.length - 1] ?? "retry",
        pageError: "resume-required",
      }),
  });
  await submit();
  expect(screen.getByText("Guide saved. Page setup needs retry.")).toBeDefined();
  expect(screen.getByText(/Resume it from Workspace settings/)).toBeDefined();
  // The record exists by now, but it is handed over only when its pages do.
  expect(onCreated).not.toHaveBeenCalled();
  await press("Retry page setup");
  expect(createFlow.mock.calls[1]).toEqual(createFlow.mock.calls[0]);
  expect(onClose).toHaveBeenCalledOnce();
  expect(onCreated).toHaveBeenCalledExactlyOnceWith(record);
});

test("a draft of an older configuration is taken over once nothing in it is out of date", async () => {
  const { saveFlowDraft } = open({
    input: request({ modelDigest: "older", values: { name: "Ana", rank: "1" } }),
  });
  // A draft made for another model can't be submitted until it is taken over.
  expect(button("Create guide").disabled).toBe(true);
  await press("Use updated configuration");
  // Taking over is refused while a value has no field in the current flow. Nothing is dropped
  // silently: the entry is named, and it goes only when the user removes it.
  expect(screen.getByText("rank is no longer available in this flow.")).toBeDefined();
  await press("Remove unavailable entries");
  await press("Use updated configuration");
  expect(button("Create guide").disabled).toBe(false);
  // The stored draft now carries the current digest, which comes from the default request, and the
  // rank is gone.
  expect(saveFlowDraft.mock.lastCall?.[1].draft.input).toEqual(request({ values: { name: "Ana" } }));
});

test("people are created and linked together with the record", async () => {
  // A copy, because FLOW is shared by all tests here and is part of MODEL too.
  const flow = structuredClone(FLOW);
  flow.steps[1] = {
    id: "people",
    label: "People",
    kind: "related",
    optional: true,
    fields: ["name", "notes"],
    entity: "guide",
    allowExisting: true,
    relationship: { entity: "guide", sourceField: "from", targetField: "to", fields: ["area"] },
  };
  const { createFlow } = open({ flow, input: request({ values: { name: "Ana" } }) });
  await press("Continue");
  await press("Add new Guide");
  // This makes a second entry, for a profile that is not chosen yet. With the first still lacking
  // a name, both are incomplete, and even skipping the step is refused.
  await press("Link existing profile");
  await press("Skip for now");
  expect(screen.getByText("Name is required.")).toBeDefined();
  expect(screen.getByText("Check People.")).toBeDefined();
  // What is wrong in this step is nothing to mend in the one before.
  await press("Back");
  expect(screen.queryByText("Check People.")).toBeNull();
  expect(document.activeElement).toBe(field("Name"));
  await press("Continue");
  // Leaves one entry, so that each label below is found once.
  await press("Remove entry 2");
  type("Name", "Ines");
  // Filled and emptied again, the notes must be left out, as if they had never been touched.
  type("Notes", "x");
  type("Notes", "");
  type("Area", "Alfama");
  await press("Create guide");
  // The key is made while the dialog runs, so only its type can be checked. A person who is new
  // has no existing id.
  const row = { key: expect.any(String), existingId: null };
  // Area is one of the relationship's fields, so it is kept apart from the values of the person.
  expect(createFlow.mock.lastCall?.[1].input.related).toEqual({
    people: [{ ...row, values: { name: "Ines" }, relationshipValues: { area: "Alfama" } }],
  });
});

test("a trip waits for the surname of its client, and a client that can't be read holds nothing up", async () => {
  const flow = structuredClone(FLOW);
  Object.assign(flow.steps[1]!, { handler: "trip-route" });
  const client = entityOf("client", { fields: { lead_surname: { type: "text", label: "Surname" } } });
  const model = recordModel([GUIDE, client], { blueprint });
  const input = request({ values: { name: "Ana", client_id: "okafor" } });
  const reply = { protocol: "zol-desktop/1" as const, ...RECORD_WORKSPACE };
  open({
    flow,
    model,
    input,
    // The surname is a single blank, which must count as missing just like an empty one.
    record: async () => ok({ ...reply, record: tripRecord({ values: { lead_surname: " " } }) }),
  });
  expect(await screen.findByText(/Set a lead client surname/)).toBeDefined();
  expect([button("Continue").disabled, button("Create guide").disabled]).toEqual([true, true]);
  // The first dialog has to go, or each button would be found twice.
  cleanup();

  open({ flow, model, input, record: async () => refused("unavailable") });
  // Lets the refusal arrive before the button is looked at.
  await act(async () => {});
  expect(button("Continue").disabled).toBe(false);
});

test.each([
  ["another client", "Create guide", /The client changed after this person was added/],
  ["another client", "Continue", /The client changed after this person was added/],
  ["other days", "Create guide", /2027-08-03 is outside the trip dates \(2027-09-01 – Date not set\)/],
])("people who were added for %s are shown once, by %s", async (reason, way, warning) => {
  const flow = structuredClone(FLOW);
  // The first step must hold the client and the start date, since the people are checked against
  // both.
  flow.steps[0]!.fields.push("client_id", "start_date");
  const step = { id: "people", label: "People", handler: "trip-people" } as const;
  flow.steps.splice(1, 0, { ...step, kind: "operation", optional: true, fields: [] });
  const [person] = rowsFor("trip-people", createFlowInput().operations?.people);
  const isDated = reason === "other days";
  // Each case differs from the trip in one thing only. For other days the client is the same and
  // August 3 lies before the start on September 1; otherwise there are no days, and the client
  // stays that of the sample row.
  const days = { start: isDated ? "2027-08-03" : "", end: "", ...(isDated && { clientId: "okafor" }) };
  const row = { ...person!, scope: "all" as const, addToClient: false, ...days };
  const fit = { ...row, key: "person-0", clientId: "okafor", start: "" };
  // The first person fits and the other two do not. So two warnings are expected, and the focus
  // belongs in the second group, not the first.
  const people = [fit, row, { ...row, key: "person-2" }];
  const values = { name: "Ana", client_id: "okafor", start_date: "2027-09-01" };
  const client = entityOf("client", { fields: {} });
  const fields = ["name", "client_id", "start_date"];
  const guide = entityOf("guide", { ...GUIDE, creation: { fields, defaults: {} } });
  const { createFlow } = open({
    flow,
    model: recordModel([guide, client], { blueprint }),
    input: request({ values, operations: { people } }),
  });
  await press(way);
  expect(screen.getAllByText(warning)).toHaveLength(2);
  expect(screen.getByRole("group", { name: "Person 2" }).contains(document.activeElement)).toBe(true);
  expect(createFlow).not.toHaveBeenCalled();
  // The warning has been shown, so the same people now pass, and they are sent exactly as they
  // were.
  await press("Continue");
  await press("Create guide");
  expect(createFlow.mock.lastCall?.[1].input.operations).toEqual({ people });
});
