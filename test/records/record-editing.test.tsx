// @vitest-environment happy-dom

import { RecordEditControls } from "@renderer/creation/editing/record-edit-controls";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { SharedBrief } from "@renderer/records/operations/shared-brief";
import { WorkspaceBriefDefaults } from "@renderer/records/operations/workspace-brief-defaults";
import { TravelOperationForm } from "@renderer/travel/forms/travel-operation-form";
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import type { OperationReply } from "@shared/records/record-replies";
import { validEditInput, validOperationInput } from "@shared/records/zol-operations";
import { entityOf, recordModel, refField, travelModel } from "@test/support/records/record-model";
import { DIGEST, RECORD_WORKSPACE, recordReference, tripRecord } from "@test/support/records/records";
import { travelOperations } from "@test/support/records/travel-operations";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { ok, refused, scriptRecords } from "./scripted-bridge";

type Zol = OruDesktop["zol"];

/**
 * Fields that the scripted operation replies share. The revision "4" is the one that a write must
 * send back.
 */
const COMMON = {
  protocol: "zol-desktop/1" as const,
  ...RECORD_WORKSPACE,
  revision: "4",
  canManageDefaults: true,
};
const CLIENT = recordReference("client", "client-1");

/**
 * Typed as an input for its `value`, though the label may belong to a select or a text area.
 */
const field = (name: string) => screen.getByLabelText<HTMLInputElement>(name);
const press = (name: string) => act(async () => fireEvent.click(screen.getByRole("button", { name })));
const change = (name: string, value: string) =>
  act(async () => fireEvent.change(field(name), { target: { value } }));
/**
 * Fires the submit event directly, which skips the browser's own validation. Tests about valid
 * input therefore ask the form itself. Exactly one dialog must be open, or the query throws.
 */
const submit = () => act(async () => fireEvent.submit(screen.getByRole("dialog").querySelector("form")!));

test("an edit sends what was changed, as it was typed, on the revision that was opened", async () => {
  const link = entityOf("link", {
    fields: {
      nights: { type: "integer", label: "Nights" },
      leads: { type: "boolean", label: "Leads" },
      role: { type: "status", label: "Role", options: [{ key: "guide", label: "Guide" }] },
      notes: { type: "textarea", label: "Notes" },
    },
    editing: { fields: ["nights", "leads", "role", "notes"], retire: true },
  });
  // The refusal keeps the dialog open, so the test has to close it before it opens the next one.
  const edit = vi.fn<Zol["edit"]>(async () => refused("offline"));
  scriptRecords(recordModel([link]), [], { edit });
  // The removed state goes with the "Restore relationship" button that is pressed further down. It
  // is no editable field.
  const record = tripRecord({
    reference: recordReference("link", "l"),
    title: "Ana",
    values: { nights: 3, leads: false, role: "guide", relationship_state: "removed" },
  });
  const controls = (fields = {}) => (
    <RecordEditControls workspaceId="ws" entity={link} record={{ ...record, ...fields }} />
  );
  const view = renderWithTexts(controls());
  await press("Edit");
  expect(screen.getByRole("dialog", { name: "Edit Ana" })).toBeDefined();
  expect(field("Nights").value).toBe("3");
  // Typed numbers stay text: 3 was stored, but "12" is sent. The checkbox sends a real boolean,
  // and a cleared choice sends an empty text.
  await change("Nights", "12");
  await act(async () => fireEvent.click(field("Leads")));
  await change("Role", "");
  // The record changes under the open dialog. The edit must still name the revision that it was
  // opened on; sending "newer" would hide from the service that the user never saw that state.
  view.rerender(controls({ revision: "newer", title: "Bea" }));
  await submit();
  const sent = edit.mock.lastCall![1];
  expect(sent).toMatchObject({
    action: "update",
    revision: DIGEST,
    modelDigest: DIGEST,
    values: { nights: "12", leads: true, role: "" },
  });
  expect(validEditInput(sent)).toBe(true);
  // Closes the refused edit. The restore below opens afterwards and so takes the newer revision.
  await act(async () => fireEvent.keyDown(document.body, { key: "Escape" }));

  await press("Restore relationship");
  await submit();
  expect(edit.mock.lastCall![1]).toMatchObject({ action: "restore", revision: "newer", values: {} });
});

test("a record that is edited again at once opens as it was saved, and later as the page has read it", async () => {
  const trip = entityOf("trip", {
    fields: { name: { type: "text", label: "Name" } },
    editing: { fields: ["name"] },
  });
  // Each save adds a plus sign to the revision it was given and returns the sent values. The
  // revisions thus show which state an edit was based on.
  const edit = vi.fn<Zol["edit"]>(async (_id, { requestId, revision, values }) => {
    const record = tripRecord({ revision: `${revision}+`, values });
    return ok({ protocol: "zol-desktop/1", ...RECORD_WORKSPACE, requestId, record });
  });
  scriptRecords(recordModel([trip]), [], { edit });
  const controls = (revision: string, name: string, recordId = "1") => (
    <RecordEditControls
      workspaceId="ws"
      entity={trip}
      record={tripRecord({ reference: recordReference("trip", recordId), revision, values: { name } })}
    />
  );
  const view = renderWithTexts(controls("a", "Lima"));
  const names: string[] = [];
  // Notes the name that the dialog opens with before typing the new one, so `names` holds what
  // each edit started from.
  async function rename(name: string) {
    await press("Edit");
    names.push(field("Name").value);
    await change("Name", name);
    await submit();
  }
  await rename("Cusco");
  // The page still passes revision "a" with "Lima", but the dialog opens with the saved "Cusco" on
  // "a+".
  await rename("Puno");
  // Rendering the same old record again is no news: the next edit starts from "Puno" on "a++".
  view.rerender(controls("a", "Lima"));
  await rename("Ica");
  // A revision other than "a" means that the page has read the record anew, so "Nazca" on "b"
  // replaces what was saved here.
  view.rerender(controls("b", "Nazca"));
  await rename("Tacna");
  // Another record with the same revision "b". What was saved for the first one must not leak into
  // it, so the dialog opens with "Bonn" and not with "Tacna".
  view.rerender(controls("b", "Bonn", "2"));
  await rename("Ulm");
  expect(names).toEqual(["Lima", "Cusco", "Puno", "Nazca", "Bonn"]);
  expect(edit.mock.calls.map(([, { revision }]) => revision)).toEqual(["a", "a+", "a++", "b", "b"]);
});

test("what a record points to is chosen by its title, and an end can't be set before the start", async () => {
  const trip = entityOf("trip", {
    fields: {
      client_id: { ...refField("client"), label: "Client" },
      start_date: { type: "date", label: "Start" },
      end_date: { type: "date", label: "End" },
    },
    editing: { fields: ["client_id", "start_date", "end_date"] },
  });
  const client = tripRecord({ reference: CLIENT, title: "Ana Rivera" });
  scriptRecords(recordModel([trip, entityOf("client")]), [], {
    // The linked client is read for its title; the trip's own values hold just its id.
    record: async () => ok({ protocol: "zol-desktop/1", ...RECORD_WORKSPACE, record: client }),
  });
  // The stored end lies eleven days before the start. A limit set from the beginning would make
  // the form invalid before anything was touched.
  const values = { client_id: "client-1", start_date: "2027-06-12", end_date: "2027-06-01" };
  renderWithTexts(<RecordEditControls workspaceId="ws" entity={trip} record={tripRecord({ values })} />);
  await press("Edit");
  expect(screen.getByRole<HTMLInputElement>("combobox", { name: "Client" }).value).toBe("Ana Rivera");
  // Days that were stored so hold up no other change.
  expect(field("End").min).toBe("");
  // Once the start is changed, it becomes the earliest end: the limit goes from none to
  // 2027-06-14.
  await change("Start", "2027-06-14");
  expect(field("End").min).toBe("2027-06-14");
});

test("an amount that was stored so holds up no other change, and a typed one goes by its currency", async () => {
  const item = entityOf("item", {
    fields: { cost: { type: "money", label: "Cost" }, currency: { type: "text", label: "Currency" } },
    editing: { fields: ["cost", "currency"] },
  });
  scriptRecords(recordModel([item]));
  // Euros have two decimals, so 1.255 would not be accepted if it were typed.
  const record = tripRecord({ values: { cost: 1.255, currency: "EUR" } });
  renderWithTexts(<RecordEditControls workspaceId="ws" entity={item} record={record} />);
  await press("Edit");
  // Asks the form's constraints, which decide whether a browser would let it be submitted.
  const isSent = () => field("Cost").form!.checkValidity();
  expect(isSent()).toBe(true);
  // Typing brings the rule into force. "1.250" has three decimals, which is one too many for euros
  // even though the last is a zero.
  await change("Cost", "1.250");
  expect(isSent()).toBe(false);
  // The Kuwaiti dinar has three decimals, so the same text becomes valid without being touched.
  // The rule has to follow the currency in the form, not the stored one.
  await change("Currency", "KWD");
  expect(isSent()).toBe(true);
});

test("an edit waits for the model that it has to name, and keeps what was typed", async () => {
  const edit = vi.fn<Zol["edit"]>(async () => refused("offline"));
  const model = travelModel();
  // The entity reaches the controls as a property, so the dialog opens even though the model can't
  // be read. The edit still needs the model's digest.
  const readModel = vi.fn<Zol["model"]>(async () => refused("access-denied"));
  const { change: changeRecords } = scriptRecords(model, [], { edit, model: readModel });
  renderWithTexts(
    <RecordEditControls workspaceId="ws" entity={model.entities[0]!} record={tripRecord()} compact />,
  );
  await press("Edit");
  await submit();
  expect(edit).not.toHaveBeenCalled();
  // Nothing was sent, so there is no request that could be resumed.
  expect(screen.queryByRole("button", { name: "Resume request" })).toBeNull();
  readModel.mockResolvedValue(ok(model));
  // The announced change leads to another read of the model, which now succeeds. The dialog is
  // still open, and the same form can be submitted.
  await changeRecords("content");
  await submit();
  expect(edit).toHaveBeenCalledOnce();
});

test("what was typed can be saved again when the agency's model has changed meanwhile", async () => {
  // The two models differ in their digest alone, so the fields of an open form stay valid and just
  // the digest to be named changes.
  const [old, now] = [travelModel(), { ...travelModel(), modelDigest: "f".repeat(64) }];
  const trip = entityOf("trip", {
    fields: { name: { type: "text", label: "Name" } },
    editing: { fields: ["name"] },
  });
  const edit = vi.fn<Zol["edit"]>(async () => refused("conflict", true));
  const model = vi.fn<Zol["model"]>(async () => ok(old));
  const record = tripRecord();
  const brief: OperationReply = {
    ...COMMON,
    kind: "brief",
    reference: CLIENT,
    data: { sections: [{ label: "Wishes", text: "" }] },
  };
  const operation = vi.fn<Zol["operation"]>(async () => refused("conflict", true));
  const operationRead = vi.fn<Zol["operationRead"]>(async () =>
    ok({ ...brief, modelDigest: now.modelDigest }),
  );
  scriptRecords(old, [], {
    edit,
    model,
    record: async () => ok({ protocol: "zol-desktop/1", ...RECORD_WORKSPACE, record }),
    operation,
    operationRead,
  });
  const view = renderWithTexts(<RecordEditControls workspaceId="ws" entity={trip} record={record} />);
  await press("Edit");
  await change("Name", "Porto");
  // The model changes after the dialog was opened. The first submission still names the old digest
  // and is refused; the second names the new one, with "Porto" kept.
  model.mockImplementation(async () => ok(now));
  await submit();
  await submit();
  const sent = edit.mock.calls.map(([, { modelDigest, values }]) => [modelDigest, values]);
  expect(sent).toEqual([old, now].map(({ modelDigest }) => [modelDigest, { name: "Porto" }]));
  view.unmount();

  // The property still holds the old model while the read already reports the new digest. The
  // first submission goes by the old one, and the refusal makes the next one catch up.
  await act(async () => renderWithTexts(<SharedBrief workspaceId="ws" model={old} reference={CLIENT} />));
  await press("Edit brief");
  await change("Wishes", "Sea view");
  await submit();
  await submit();
  expect(operation.mock.calls.map(([, input]) => Object(input).modelDigest)).toEqual([
    DIGEST,
    now.modelDigest,
  ]);
  // Removes the brief and its dialog, since `submit` allows for just one dialog in the document.
  cleanup();

  const state = {
    ...COMMON,
    kind: "travel-operations" as const,
    reference: recordReference("trip", "1"),
    data: { operations: travelOperations() },
  };
  // Forgets the brief's two calls, so the last comparison counts the form's own.
  operation.mockClear();
  // So a record service on this machine says it.
  operation.mockImplementation(async () => refused("model-changed", true));
  operationRead.mockImplementation(async () => ok({ ...state, modelDigest: now.modelDigest }));
  renderWithTexts(
    <TravelOperationForm
      workspaceId="ws"
      model={old}
      state={state}
      spec={{ action: "archive-trip", title: "Archive", fields: [{ key: "reason", label: "Reason" }] }}
      close={() => {}}
      refresh={() => {}}
    />,
  );
  await change("Reason", "Over");
  await submit();
  await submit();
  // The refusal has another name here than for the brief, but the outcome must be the same: a
  // second submission under the new digest.
  expect(operation.mock.calls.map(([, input]) => Object(input).modelDigest)).toEqual([
    DIGEST,
    now.modelDigest,
  ]);
});

test("a brief is written on the state that was opened, and its editor outlives a failed read", async () => {
  // The second text is a single space, so its section counts as blank but can still be filled in.
  const sections = [
    { label: "Background", text: "Since 2019" },
    { label: "Wishes", text: " " },
  ];
  const brief: OperationReply = { ...COMMON, kind: "brief", reference: CLIENT, data: { sections } };
  const operation = vi.fn<Zol["operation"]>(async () => ok(brief));
  const operationRead = vi.fn<Zol["operationRead"]>(async () => ok(brief));
  const { change: changeRecords } = scriptRecords(travelModel(), [], { operation, operationRead });
  await act(async () =>
    renderWithTexts(<SharedBrief workspaceId="ws" model={travelModel()} reference={CLIENT} compact />),
  );
  expect(screen.getByText("Agency brief")).toBeDefined();
  // A blank section is left out of the shown brief. The editor offers it all the same, under its
  // label.
  expect(screen.queryByText("Wishes")).toBeNull();
  await press("Edit brief");
  await change("Wishes", "Sea view");
  // From here on each read is refused. The change below triggers one while the editor is open, and
  // what was typed must survive it.
  operationRead.mockImplementation(async () => refused("access-denied"));
  await changeRecords("connection");
  expect(field("Wishes").value).toBe("Sea view");
  await submit();
  const sent = operation.mock.lastCall![1];
  // The sections are sent as a whole list: the untouched "Background" goes along with the new
  // wishes. The revision is the one that was read before the refusal.
  expect(sent).toMatchObject({
    kind: "brief",
    revision: "4",
    values: { sections: [sections[0], { label: "Wishes", text: "Sea view" }] },
  });
  expect(validOperationInput(sent)).toBe(true);
  expect(screen.queryByRole("dialog")).toBeNull();
  // With the editor closed, the refused read shows: the brief can't be opened for editing again.
  expect(screen.queryByRole("button", { name: "Edit brief" })).toBeNull();
});

test("defaults are trimmed lines, and are not sent from another place", async () => {
  const defaults: OperationReply = {
    ...COMMON,
    kind: "defaults",
    reference: null,
    data: { templates: { client: ["A", "B"], gone: [] } },
  };
  // The refusal keeps the dialog open for the second submission below.
  const operation = vi.fn<Zol["operation"]>(async () => refused("invalid", true));
  scriptRecords(travelModel(), [], { operation, operationRead: async () => ok(defaults) });
  await act(async () => renderWithTexts(<WorkspaceBriefDefaults workspaceId="ws" model={travelModel()} />));
  expect(screen.getByText("A · B")).toBeDefined();
  await press("Edit");
  // One entry per line: the spaces around "Background" and "Wishes" go, and so do the blank lines
  // between and after them. The untouched empty list under `gone` is sent along as it was.
  await change("client", " Background \n\n  Wishes\n");
  await submit();
  const templates = { client: ["Background", "Wishes"], gone: [] };
  expect(operation.mock.lastCall![1]).toMatchObject({ kind: "defaults", values: { templates } });
  // Moves the navigation to another section while the dialog stays open. The next submission must
  // send nothing, so the count stays at the one call from before, and a message asks for the
  // dialog to be closed.
  useContentNavigation.getState().section("ws", "Harbour", "files");
  await submit();
  expect(operation).toHaveBeenCalledOnce();
  expect(screen.getByText(/^Close this review\./)).toBeDefined();
});
