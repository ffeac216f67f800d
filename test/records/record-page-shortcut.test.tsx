// @vitest-environment happy-dom

import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { RecordPageShortcut } from "@renderer/records/record-page-shortcut";
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import type { ContentPage } from "@shared/content/types";
import { contentPage, contentSnapshot } from "@test/support/content";
import { travelModel } from "@test/support/records/record-model";
import { recordReference } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { ok, refused, scriptRecords } from "./scripted-bridge";

const client = recordReference("client", "c");

async function show(pages: ContentPage[], { entity = client, compact = false } = {}) {
  // By default setup succeeds and answers with the id of the page, "new", which the tests later
  // look for as the navigation target.
  const provisionPages = vi.fn<OruDesktop["zol"]["provisionPages"]>(async () => ok("new"));
  scriptRecords(travelModel(), [], { provisionPages });
  // This has to follow scriptRecords, which replaces the whole global bridge; a spy set earlier
  // would sit on an object no longer in use.
  const get = vi.spyOn(oruDesktop.content, "get").mockResolvedValue(ok(contentSnapshot({ pages })));
  const view = () => (
    <RecordPageShortcut
      workspaceId="ws"
      model={travelModel()}
      reference={entity}
      title="Rivera"
      compact={compact}
    />
  );
  await act(async () => renderWithTexts(view()));
  return { provisionPages, get };
}
const button = () => screen.getByRole("button");
const press = () => act(async () => fireEvent.click(button()));
const target = () => useContentNavigation.getState().target;

// The navigation store lives outside the components and so outlasts each test; a target left in it
// would show up in the next. Unmounting first means that nothing on screen reacts to the clearing.
afterEach(() => {
  cleanup();
  useContentNavigation.getState().clear();
});

// A page bound to the record is opened, or reported as in the trash if it has a trash root.
// Without a page the entity decides: a client can have one created, while a trip_item can only be
// linked to one.
test.each([
  ["Open page: Rivera", [contentPage("a", { recordBinding: client })], client],
  ["Page in Trash", [contentPage("a", { recordBinding: client, trashRootId: "a" })], client],
  ["Create linked page", [], client],
  ["Link a page", [], recordReference("trip_item", "i")],
])("offers: %s", async (name, pages, entity) => {
  await show(pages, { entity });
  // The lookup throws if there is no such button, so it needs no expect.
  screen.getByRole("button", { name });
});

test("the page is set up once, and again only after a failure", async () => {
  const { provisionPages } = await show([]);
  // Only the first call fails; the second press falls back to the default answer and leads to the
  // page "new".
  provisionPages.mockResolvedValueOnce(refused("offline"));
  await press();
  expect(button().textContent).toBe("Resume page setup");
  await press();
  expect(provisionPages).toHaveBeenCalledTimes(2);
  expect(target()).toMatchObject({ workspaceId: "ws", pageId: "new" });
});

test("whoever went elsewhere while the page was set up stays there", async () => {
  const { provisionPages } = await show([]);
  // The promise below runs its callback at once, so answer is already the real resolve before the
  // button is pressed. The empty function only gives the variable a value and a type until then.
  let answer = (_reply: ReturnType<typeof ok<string>>) => {};
  provisionPages.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  await press();
  expect(button()).toHaveProperty("disabled", true);
  // Moves to another section while the setup is pending. The late answer must not pull the user to
  // the new page, so the target remains "trips".
  useContentNavigation.getState().section("ws", "Harbour", "trips");
  await act(async () => answer(ok("new")));
  expect(target()).toMatchObject({ section: "trips" });
});

test("a compact one shows what was written", async () => {
  await show([contentPage("a", { recordBinding: client, body: "Likes trains" })], { compact: true });
  screen.getByText("Likes trains");
  fireEvent.click(screen.getByRole("button", { name: "Edit notes" }));
  // The click isn't wrapped in an async act, so the test waits until the target has changed.
  await vi.waitFor(() => expect(target()).toMatchObject({ record: client, recordTab: "notes" }));
});
