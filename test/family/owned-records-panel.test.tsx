// @vitest-environment happy-dom

import { FamilyOwnedRecords } from "@renderer/family/records/family-owned-records";
import { useAppStore } from "@renderer/store/app-store";
import { onFormsTyped } from "@renderer/util/open-forms";
import type { FamilyListInput, FamilyRecord } from "@shared/records/family-records";
import { renderWithTexts } from "@test/support/render";
import { cleanup, fireEvent, screen, within } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { ok } from "../records/scripted-bridge";

const note = (index: number, changes: Partial<FamilyRecord> = {}) =>
  ({
    reference: { authority: "zol", entity: "note", recordId: `note-${index}` },
    title: `Note ${index}`,
    fields: {},
    accessClass: "shared",
    ownerActor: null,
    links: [],
    evidence: [],
    archived: false,
    revision: 1,
    updatedAt: "2027-01-02T03:04:05Z",
    ...changes,
  }) as FamilyRecord;

/**
 * A draft outlives its panel, as the last test shows, so each call of showNotes takes a workspace
 * of its own to keep drafts out of the next test.
 */
let workspaces = 0;

/** The panel on as many notes; `records` can be changed as another member would, and is read on a return. */
async function showNotes(count: number, openRequest: string | null = null) {
  const records = Array.from({ length: count }, (_, index) => note(index + 1));
  // Slices the array at the time of the call, so a test that changes records plays the other
  // member, and the panel learns of it at its next read.
  const familyOwnedList = vi.fn(async (_id: string, { limit = 50, offset = 0 }: FamilyListInput) =>
    ok({ rows: records.slice(offset, offset + limit), total: records.length, limit, offset, checkedAt: 0 }),
  );
  vi.stubGlobal("oruDesktop", {
    zol: {
      // Registers nothing and so never reports a change; the panel has to be made to read again by
      // a click, a window focus or a refused save.
      onChanged: () => () => {},
      familyOwnedModel: async () => ok({ capabilities: ["family:write"] }),
      familyOwnedPending: async () => ok(openRequest && { requestId: openRequest, createdAt: "2027-01-01" }),
      familyOwnedGet: async (_id: string, id: string) =>
        ok(records.find(({ reference }) => reference.recordId === id)),
      familyOwnedList,
      // Every command is refused for good, so no test here can get a record saved.
      familyOwnedCommand: async () => ({ ok: false, error: "conflict", definitive: true }),
    },
  });
  const workspaceId = `ws-${++workspaces}`;
  const show = () =>
    renderWithTexts(<FamilyOwnedRecords workspaceId={workspaceId} kinds={["note", "document"]} writable />);
  const { unmount } = show();
  // Waits for the first page, which is why the count has to be at least 1.
  await screen.findByRole("button", { name: "Note 1" });
  return { records, familyOwnedList, workspaceId, leave: unmount, show };
}

const button = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name });

test("a long list is read a page at a time, and a page that is gone gives way to the last one", async () => {
  // One more than the page size of 50, so the second page holds Note 51 alone.
  const { records, familyOwnedList, workspaceId } = await showNotes(51);
  expect(screen.getByText("Page 1 of 2")).toBeTruthy();
  expect(button("Previous").disabled).toBe(true);
  fireEvent.click(button("Next"));
  await screen.findByRole("button", { name: "Note 51" });
  expect(familyOwnedList).toHaveBeenLastCalledWith(workspaceId, {
    kind: "note",
    includeArchived: false,
    limit: 50,
    offset: 50,
  });
  expect(button("Next").disabled).toBe(true);

  // With 50 records left, offset 50 yields no rows. The panel must fall back to the page before
  // it, and as that is now the sole page, the paging buttons go too.
  records.pop();
  fireEvent.click(button("Refresh view"));
  await screen.findByRole("button", { name: "Note 50" });
  expect(screen.queryByRole("button", { name: "Next" })).toBeNull();
});

// The pending request is there from the start, as if left by a run that ended early. Until its
// outcome is known, the panel locks adding, filtering, opening and paging alike.
test("a command left open by an earlier run holds back every other", async () => {
  await showNotes(51, "request-7");
  await screen.findByText(/check receipt request-7 before/);
  expect(screen.queryByRole("button", { name: "Add record" })).toBeNull();
  expect(screen.getByRole<HTMLSelectElement>("combobox", { name: "Record type" }).disabled).toBe(true);
  expect(screen.getByRole<HTMLInputElement>("checkbox", { name: "Include archived" }).disabled).toBe(true);
  for (const name of ["Note 1", "Next"]) expect(button(name).disabled).toBe(true);
});

test("a draft that another member has overtaken shows their version, and goes on from it when asked", async () => {
  const { records } = await showNotes(1);
  fireEvent.click(button("Note 1"));
  fireEvent.click(await screen.findByRole("button", { name: "Edit record" }));
  const title = screen.getByLabelText<HTMLInputElement>("Title");
  const notes = screen.getByLabelText<HTMLTextAreaElement>("Notes");
  // Just the title is changed. Notes stays untouched, which decides below whose value each field
  // gets.
  fireEvent.change(title, { target: { value: "Mine" } });

  records[0] = note(1, { revision: 2, fields: { notes: "Theirs" } });
  // Coming back to the window is what makes the panel read again and find revision 2. The typed
  // form must not change by itself; their version appears beside it as an article.
  fireEvent.focus(window);
  const theirs = await screen.findByRole("article");
  expect(within(theirs).getByText("Theirs")).toBeTruthy();
  expect([title.value, notes.value]).toEqual(["Mine", ""]);

  // From the old version, a save could only be refused.
  expect(button("Save record").disabled).toBe(true);
  // Fields are merged one by one: the title she edited stays "Mine", while the notes she never
  // touched take "Theirs". The draft now rests on revision 2, so saving is allowed again.
  fireEvent.click(within(theirs).getByRole("button", { name: "Continue from this version" }));
  expect([title.value, notes.value]).toEqual(["Mine", "Theirs"]);
  expect(button("Save record").disabled).toBe(false);
  expect(screen.queryByRole("article")).toBeNull();
});

test("a save that came too late tells so, and shows what the other member wrote", async () => {
  const { records } = await showNotes(1);
  fireEvent.click(button("Note 1"));
  fireEvent.click(await screen.findByRole("button", { name: "Edit record" }));
  fireEvent.change(screen.getByLabelText("Title"), { target: { value: "Mine" } });
  // No focus event follows, so the panel still believes in revision 1 and leaves the save button
  // enabled. The refusal of the command is what tells it.
  records[0] = note(1, { revision: 2, title: "Theirs" });
  const save = button("Save record");
  // fireEvent.click doesn't move the focus as a real click would, so it is set by hand for the
  // check below.
  save.focus();
  fireEvent.click(save);
  await within(await screen.findByRole("article")).findByText("Theirs");
  // A locked button would leave the keyboard nowhere.
  expect(document.activeElement).toBe(save.closest("[tabindex='-1']"));
  // Exactly one match, so the notice isn't repeated in a second place.
  expect(screen.getAllByText(/^The saved version changed\. Your draft is retained/)).toHaveLength(1);
});

test("half a record is never lost without a question", async () => {
  const { leave, show } = await showNotes(2);
  // Quitting asks while a form counts as typed.
  const typedChanged = vi.fn();
  // Hears of a form becoming typed or ceasing to be; an empty form that is opened and cancelled
  // must cause no call.
  onFormsTyped(typedChanged);
  const title = () => screen.getByLabelText<HTMLInputElement>("Title").value;
  fireEvent.click(await screen.findByRole("button", { name: "Add record" }));
  fireEvent.click(button("Cancel"));
  expect(screen.queryByLabelText("Title")).toBeNull();
  fireEvent.click(button("Add record"));
  fireEvent.change(screen.getByLabelText("Title"), { target: { value: "Piano tu" } });
  // Unmounting asks nothing and keeps the draft. The single call with true shows that the form
  // still counts as typed while the panel is gone, so quitting would still ask.
  leave();
  expect(typedChanged.mock.calls).toEqual([[true]]);
  show();
  expect(title()).toBe("Piano tu");

  // Presses a button that would discard the draft, waits for the question to reach the app store
  // and answers it there, since no dialog is rendered here. If no question came, the wait would
  // fail the test.
  const answer = async (name: string, isSure: boolean) => {
    fireEvent.click(await screen.findByRole("button", { name }));
    await vi.waitFor(() => expect(useAppStore.getState().confirmRequest).not.toBeNull());
    useAppStore.getState().resolveConfirm(isSure);
  };
  // Opening another record and cancelling both have to ask, and a no must leave the text as it
  // was.
  for (const name of ["Note 2", "Cancel"]) {
    await answer(name, false);
    expect(title()).toBe("Piano tu");
  }
  await answer("Note 2", true);
  await screen.findByRole("heading", { name: "Note 2" });
  // The agreed loss is reported once, as the second call after the true from typing.
  expect(typedChanged).toHaveBeenCalledTimes(2);
  // Takes down what is rendered and shows the panel afresh, to prove that the discarded draft
  // doesn't come back.
  cleanup();
  show();
  expect(screen.queryByLabelText("Title")).toBeNull();
  // Over an empty form that is still open, "Add record" would seem to do nothing.
  for (let presses = 0; presses < 2; presses++) {
    const add = await screen.findByRole("button", { name: "Add record" });
    // Moves the focus off the title field first. On the second pass the form is already open, so
    // finding the focus in Title again proves that the press did something.
    add.focus();
    fireEvent.click(add);
    await vi.waitFor(() => expect(document.activeElement).toBe(screen.getByLabelText("Title")));
  }
});
