// @vitest-environment happy-dom

import { WorkspaceBlueprintPanel } from "@renderer/configuration/blueprint/workspace-blueprint-panel";
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import type { BlueprintState } from "@shared/records/blueprint-state";
import type { ZolModel } from "@shared/records/zol-model";
import type { OperationInput } from "@shared/records/zol-operations";
import { ok, refused, scriptRecords } from "@test/records/scripted-bridge";
import { workspaceBlueprint } from "@test/support/records/blueprint";
import { travelModel } from "@test/support/records/record-model";
import { RECORD_WORKSPACE } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen, within } from "@testing-library/react";
import { expect, test, vi } from "vitest";

type Zol = OruDesktop["zol"];

const definition = workspaceBlueprint();
const release = {
  definition,
  customizations: {},
  digest: "d",
  by: "Ada",
  at: "2026-01-01",
  reviewDigest: "r",
};
const button = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name });
const click = (name: string) => act(async () => void fireEvent.click(button(name)));
const dialog = () => screen.queryByRole("dialog");
const type = (label: string, value: string) =>
  act(async () => void fireEvent.input(screen.getByLabelText(label), { target: { value } }));
const pressEscape = () => act(async () => void fireEvent.keyDown(document.body, { key: "Escape" }));

/** The test's page doesn't unfold them on a click. */
function openDetails(title: string) {
  const details = screen.getByText(title).closest("details")!;
  details.open = true;
  return act(async () => void fireEvent(details, new Event("toggle")));
}

async function open(blueprint: Partial<BlueprintState> = {}) {
  const state = { revision: 7, active: release, history: [], suggestion: definition, pending: null };
  const replyWith = (changes: Partial<BlueprintState>, revision = "7") =>
    ok({
      protocol: "zol-desktop/1" as const,
      ...RECORD_WORKSPACE,
      kind: "blueprint" as const,
      reference: null,
      revision,
      canManageDefaults: true,
      data: { blueprint: { ...state, ...changes } },
    });
  const reply = replyWith(blueprint);
  const operationRead = vi.fn<Zol["operationRead"]>(async () => reply);
  const operation = vi.fn<Zol["operation"]>(async () => reply);
  const model = travelModel();
  const { change } = scriptRecords(model, [], { operationRead, operation });
  const panel = (changes = {}) => (
    <WorkspaceBlueprintPanel workspaceId="ws" model={{ ...model, ...changes }} />
  );
  const view = await act(async () => renderWithTexts(panel()));
  return {
    changeModel: (changes: Partial<ZolModel>) => act(async () => view.rerender(panel(changes))),
    operationRead,
    operation,
    replyWith,
    change,
    sent: () => operation.mock.calls.map(([, input]): OperationInput => input),
  };
}

test("a new workspace is set up with a review of the suggestion", async () => {
  const { sent, operationRead } = await open({ active: null });
  await click("Set up blueprint");
  expect(sent()).toEqual([
    expect.objectContaining({
      kind: "blueprint",
      action: "review",
      revision: "7",
      values: { definition, customizations: {}, resolutions: {} },
    }),
  ]);
  expect(operationRead).toHaveBeenCalledTimes(2);
});

test("a review without a digest can't be applied, and says what stands in its way", async () => {
  const errors = [
    { path: "release", code: "schema-migration-required" },
    { path: "experience", code: "odd" },
  ];
  const pending = { customizations: {}, resolutions: {}, digest: null, errors, conflicts: [], changes: [] };
  const { sent } = await open({ pending });
  expect(screen.getAllByRole("alert").map(({ textContent }) => textContent)).toEqual([
    expect.stringMatching(/^release: This update requires a different record model/),
    expect.stringMatching(/^experience: Unsupported or invalid definition \(odd\)/),
  ]);
  expect(button("Apply to this workspace").disabled).toBe(true);
  expect(button("Customize for this workspace").disabled).toBe(true);
  await click("Discard review");
  expect(sent()).toEqual([expect.objectContaining({ action: "cancel", values: {} })]);
});

test("a refused text can be corrected, whoever refused it; after any other failure the editor can only be closed", async () => {
  const { operation, sent } = await open();
  await openDetails("Updates & reuse");
  await click("Update blueprint");
  await type("Blueprint package JSON", "{");
  // The editor asks by itself, and nobody else does.
  await pressEscape();
  screen.getByText("You have changes that have not been reviewed.");
  await click("Keep editing");
  await click("Review configuration");
  expect(sent()).toEqual([]);
  expect(button("Review configuration").disabled).toBe(false);

  operation.mockResolvedValue(refused("invalid", true));
  await type("Blueprint package JSON", "{}");
  await click("Review configuration");
  expect(sent()).toEqual([expect.objectContaining({ values: expect.objectContaining({ definition: {} }) })]);
  operation.mockResolvedValue(refused("unavailable", true));
  await type("Blueprint package JSON", '{"label":"Second"}');
  await click("Review configuration");
  const [first, second] = sent();
  expect(second!.requestId).not.toBe(first!.requestId);
  expect(button("Review configuration").disabled).toBe(true);
  await pressEscape();
  expect(dialog()).toBeNull();
});

test("unreviewed changes outlast Escape, a failed read and another model", async () => {
  const { operationRead, change, changeModel, sent } = await open();
  await click("Customize for this workspace");
  const first = definition.experience.navigation[0]!;
  await act(
    async () => void fireEvent.click(within(dialog()!).getAllByRole("button", { name: /^Hide / })[0]!),
  );
  operationRead.mockResolvedValue(refused("unavailable"));
  await change("connection");
  await changeModel({ modelDigest: "f".repeat(64) });
  await pressEscape();
  screen.getByText("You have changes that have not been reviewed.");
  await click("Keep editing");
  await click("Review configuration");
  expect(sent()[0]!.modelDigest).toBe("f".repeat(64));
  expect(sent()[0]!.values.customizations).toEqual({
    experience: {
      kind: "travel",
      navigation: definition.experience.navigation.filter((key) => key !== first),
    },
  });
  expect(dialog()).toBeNull();
});

test("a blank line among the headings of new briefs is no heading", async () => {
  const { sent } = await open();
  await click("Customize for this workspace");
  await click("Defaults");
  const headings = within(dialog()!).getByRole("textbox");
  await act(async () => void fireEvent.input(headings, { target: { value: "Preferences\n\nPets\n" } }));
  await act(async () => void fireEvent.blur(headings));
  await click("Review configuration");
  expect(sent()[0]!.values.customizations).toEqual({ "briefDefaults.client": ["Preferences", "Pets"] });
});

test.each([
  ["for the first time", {}, { experience: { kind: "travel", navigation: ["trip", "place"] } }, ["place"]],
  [
    "again, after a reset",
    { experience: { kind: "travel", navigation: ["trip", "place"] } },
    {},
    ["client", "place"],
  ],
])("two owners who customize the same part %s keep each other's changes", async (_, before, theirs, kept) => {
  const all = workspaceBlueprint({ experience: { kind: "travel", navigation: ["client", "trip", "place"] } });
  const stateWith = (customizations: Record<string, unknown>) => ({
    active: { ...release, definition: all, customizations },
  });
  const { operation, operationRead, replyWith, sent } = await open(stateWith(before));
  await click("Customize for this workspace");
  await click("Hide trips");
  operation.mockResolvedValueOnce(refused("conflict", true));
  operationRead.mockResolvedValue(replyWith(stateWith(theirs), "8"));
  await click("Review configuration");
  await click("Review configuration");
  expect(sent()[1]).toMatchObject({
    revision: "8",
    values: { customizations: { experience: { navigation: kept } } },
  });
});

test("JSON edits pause the visual controls and leave their draft alone", async () => {
  await open();
  await click("Customize for this workspace");
  await click("Advanced");
  await openDetails("Workspace customization JSON");
  await type("Workspace customization JSON", '{"profiles.trip":null}');
  await click("Sidebar");
  screen.getByText(/^You are editing the configuration as JSON/);
  expect(button("Add sidebar item").closest("fieldset")!.disabled).toBe(true);
  await click("Advanced");
  await openDetails("Workspace customization JSON");
  await click("Discard JSON edits and restore visual draft");
  expect(screen.getByLabelText<HTMLTextAreaElement>("Workspace customization JSON").value).toBe("{}");
  expect(screen.queryByText(/^You are editing/)).toBeNull();
});
