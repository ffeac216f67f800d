// @vitest-environment happy-dom
import { draftKey, readDraft, writeDraft } from "@renderer/content/drafts";
import { HostedMigration } from "@renderer/hosted/hosted-migration";
import { useAppStore } from "@renderer/store/app-store";
import type { MigrationInventory } from "@shared/hosted/migration-inventory";
import { contentPage } from "@test/support/content";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { show } from "../frame/fixtures";

const row = (id: string, excluded = false) => ({
  id,
  name: id,
  kind: "page" as const,
  revision: 1,
  excluded,
});

/**
 * Mounts the migration and takes it as far as the list of rows. The default store has one row that
 * may move and one that is excluded, and inventory overrides parts of it. The returned mock
 * answers with one id and three revisions, whatever was chosen.
 */
async function review(inventory: Partial<MigrationInventory>, personal = true, content = {}) {
  const migrate = vi.fn(async () => ({ ok: true, value: { ids: ["plan"], revisions: 3 } }));
  const value = {
    sourceAuthority: "store",
    sourceRevision: 7,
    rows: [row("plan"), row("bookings", true)],
    recordCount: 0,
    ...inventory,
  };
  show(
    <HostedMigration workspaceId="w" personal={personal} />,
    {},
    {
      hosted: { inventory: async () => ({ ok: true, value }), migrate },
      content,
      ui: { keepText: async () => true },
    },
  );
  fireEvent(screen.getByRole("group"), new Event("toggle"));
  fireEvent.click(await screen.findByRole("button", { name: "Review local content" }));
  // The list comes with an asynchronous reply, so tests may touch the boxes only after this.
  await screen.findByText("plan");
  return migrate;
}

const importButton = () => screen.getByRole<HTMLButtonElement>("button", { name: "Import selected content" });
const box = (name: string | RegExp) => screen.getByRole<HTMLInputElement>("checkbox", { name });

test("what may move is copied once, and again only after another review", async () => {
  const migrate = await review({ recordCount: 1 });
  // What may move is ticked from the start; an excluded row is neither ticked nor can be.
  expect([box("plan").checked, box("bookings").checked, box("bookings").disabled]).toEqual([
    true,
    false,
    true,
  ]);
  fireEvent.click(box(/^Archive/));
  fireEvent.click(box("plan"));
  // With no row chosen there is nothing to import. The archive box is locked but keeps its tick,
  // so the choice still counts when plan is ticked again.
  expect([box(/^Archive/).checked, box(/^Archive/).disabled, importButton().disabled]).toEqual([
    true,
    true,
    true,
  ]);
  fireEvent.click(box("plan"));
  await act(async () => fireEvent.click(importButton()));
  // The revision of the reviewed inventory goes along, and the excluded row isn't among the ids.
  expect(migrate.mock.calls).toEqual([
    ["w", { sourceRevision: 7, ids: ["plan"], visibility: "personal", archive: true }],
  ]);
  expect(screen.getByText("Saved 1 item to Morlex with 3 retained revisions.")).toBeTruthy();
  // The finished import locks the button, so another click can't copy the same rows again; a new
  // review unlocks it.
  expect(importButton().disabled).toBe(true);
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Review local content" })));
  expect(importButton().disabled).toBe(false);
});

test("an account without a private space has to choose the shared one", async () => {
  // Without a personal space no destination is chosen beforehand, so the import waits for one
  // although plan is ticked.
  await review({}, false);
  expect(importButton().disabled).toBe(true);
  fireEvent.click(screen.getByRole("button", { name: "Shared agency workspace" }));
  expect(importButton().disabled).toBe(false);
});

test("an archived store gives nothing away any more", async () => {
  await review({ archived: true });
  expect([box("plan").disabled, importButton().disabled]).toEqual([true, true]);
});

test("what was typed and not saved is saved first, and where that fails the user decides", async () => {
  // Names the same store that review reports as its source, which is how the draft belongs to the
  // row "plan".
  const store = { workspaceId: "w", contentWorkspaceId: "store", hosted: undefined };
  const key = draftKey(store, "plan");
  const saveLocalPage = vi.fn(async () => ({ ok: false }));
  const migrate = await review({}, true, { saveLocalPage });
  // Written after the review, so drafts have to be looked up when the button is pressed. Its
  // revision 2 comes back as expectedRevision in the save.
  writeDraft(key, contentPage("plan", { revision: 2, body: "mine" }));
  const answer = (confirmed: boolean) => act(async () => useAppStore.getState().resolveConfirm(confirmed));
  const question = () => useAppStore.getState().confirmRequest;

  await act(async () => fireEvent.click(importButton()));
  expect(question()).toMatchObject({ confirmLabel: "Save and move", detail: "plan" });
  await answer(true);
  expect(saveLocalPage).toHaveBeenCalledWith(
    "w",
    expect.objectContaining({ body: "mine", expectedRevision: 2 }),
  );
  // The save has failed, so a second question follows and names the page that would be left behind
  // unsaved.
  expect(question()).toMatchObject({ confirmLabel: "Move without them", detail: "plan" });
  await answer(false);
  // Declining costs nothing: no row is moved and the typed text is still there.
  expect(migrate).not.toHaveBeenCalled();
  expect(readDraft(key)).toMatchObject({ body: "mine" });

  // Nothing was moved, so the same review can be used for another try, this time with a save that
  // works.
  saveLocalPage.mockResolvedValue({ ok: true });
  await act(async () => fireEvent.click(importButton()));
  await answer(true);
  expect(migrate).toHaveBeenCalledOnce();
  // Once its text is saved the draft is removed, and the move follows without the second question.
  expect(readDraft(key)).toBeNull();
});
