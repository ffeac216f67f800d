// @vitest-environment happy-dom

import { RecordExperience } from "@renderer/record-pages/record-experience";
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import { ok, refused, scriptRecords } from "@test/records/scripted-bridge";
import { entityOf, recordModel } from "@test/support/records/record-model";
import { RECORD_WORKSPACE, recordReference, tripRecord } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";

type Zol = OruDesktop["zol"];

const reference = recordReference("claim", "c");
/**
 * The statement may be edited but the record can't be retired. Together with the correction
 * command in the model, this gives the page both an "Edit" and a "Correct this fact" button.
 */
const claim = entityOf("claim", {
  fields: { statement: { type: "textarea", label: "Said" } },
  editing: { fields: ["statement"], retire: false },
});
const model = recordModel([claim], { commands: [{ id: "relationship.correct", entity: "claim" }] });
const found = ok({
  protocol: "zol-desktop/1" as const,
  ...RECORD_WORKSPACE,
  record: tripRecord({ reference, title: "Tea", values: { statement: "Likes tea" } }),
  checkedAt: 1,
});

const press = (name: string) => act(async () => fireEvent.click(screen.getByRole("button", { name })));
/**
 * The label tells the two forms apart: the correction calls its field "Statement", while the edit
 * dialog takes "Said" from the entity above.
 */
const field = (name: string) => screen.getByLabelText<HTMLTextAreaElement>(name);
const type = (name: string, value: string) =>
  act(async () => fireEvent.change(field(name), { target: { value } }));

/**
 * The first read succeeds. A test then gives `record` another answer and calls `change`, which
 * makes the page read again; the new answer alone would alter nothing on the screen.
 */
async function show() {
  const record = vi.fn<Zol["record"]>(async () => found);
  const { change } = scriptRecords(model, [], { record });
  await act(async () =>
    renderWithTexts(
      <RecordExperience
        workspaceId="ws"
        name="Harbour"
        model={model}
        reference={reference}
        navigationRoot={null}
      />,
    ),
  );
  return { record, change };
}

test("an outage offers no correction, but leaves the one that is being written", async () => {
  const { record, change } = await show();
  await press("Correct this fact");
  await type("Statement", "Likes coffee");
  record.mockResolvedValue(refused("offline"));
  await change("content");
  screen.getByText(/^The record service is offline/);
  // The message about the outage and the half-written correction stand side by side, so the failed
  // read must not unmount the form.
  expect(field("Statement").value).toBe("Likes coffee");
  // Closing the form is what makes the outage count for it: the button that opened it is no longer
  // there.
  await press("Cancel");
  expect(screen.queryByRole("button", { name: "Correct this fact" })).toBeNull();
});

test("an edit outlasts the access to its record, which goes as soon as the dialog is closed", async () => {
  const { record, change } = await show();
  await press("Edit");
  await type("Said", "Likes coffee");
  record.mockResolvedValue(refused("access-denied"));
  await change("connection");
  // The refusal has already arrived, but the open dialog still holds what was typed.
  expect(field("Said").value).toBe("Likes coffee");
  // Escape closes the dialog. Nothing holds the record on the screen after that, so its old
  // statement has to go and the refusal takes its place.
  await act(async () => fireEvent.keyDown(document.body, { key: "Escape" }));
  expect(screen.queryByText("Likes tea")).toBeNull();
  screen.getByText(/^Access denied/);
});
