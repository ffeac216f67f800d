// @vitest-environment happy-dom
import { NotePicker } from "@renderer/search/note-picker";
import { useAppStore } from "@renderer/store/app-store";
import type { ContentSnapshot } from "@shared/content/types";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, screen, waitFor } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import { ok, press, REFUSED, scriptContent, titles, type, workspace } from "./scripted-content";

const store = useAppStore.getState;

function page(title: string, more: Partial<ContentSnapshot["pages"][number]> = {}) {
  return {
    id: title,
    title,
    body: `Text of ${title}`,
    tags: [],
    isPrompt: true,
    revision: 1,
    updatedAt: 1,
    ...more,
  };
}

async function openPicker() {
  const content = scriptContent();
  const own = [
    page("Review", { updatedAt: 2 }),
    page("Plain", { isPrompt: false }),
    page("Old", { trashRootId: "x" }),
  ];
  content.library.mockResolvedValue(
    ok({
      workspaces: [
        { id: "personal-content", name: "Personal", pages: [page("Summary", { tags: ["weekly"] })] },
        { id: "harbour", name: "Harbour", pages: own },
        { id: "other", name: "Other", pages: [page("Foreign")] },
      ],
    }),
  );
  store().setNotePickerOpen(true);
  renderWithTexts(<NotePicker />);
  await screen.findByText("Review");
  return content;
}

afterEach(cleanup);

test("lists the personal and the active workspace's prompts, newest first, by title or tag", async () => {
  await openPicker();
  expect(titles()).toEqual(["Review", "Summary"]);
  type(" WEEK ");
  expect(titles()).toEqual(["Summary"]);
  type("");
  act(() => useAppStore.setState({ activeWorkspace: workspace("other") }));
  await waitFor(() => expect(titles()).toEqual(["Summary", "Foreign"]));
});

test("inserts the chosen page's text, read anew from its own store", async () => {
  const { get } = await openPicker();
  get.mockResolvedValue(ok({ pages: [page("Summary")] }));
  press("Enter", { isComposing: true });
  for (const key of ["ArrowDown", "ArrowDown", "Enter", "Enter"]) press(key);
  await waitFor(() => expect(store().pendingInsert?.text).toBe("Text of Summary"));
  expect(get.mock.calls).toEqual([["personal-content"]]);
  expect(store().notePickerOpen).toBe(false);
});

test.each([
  ["was edited", ok({ pages: [page("Review", { revision: 2 })] })],
  ["is no prompt any more", ok({ pages: [page("Review", { isPrompt: false })] })],
  ["is in the trash", ok({ pages: [page("Review", { trashRootId: "x" })] })],
  ["can't be read", REFUSED],
])("a page that %s is not inserted", async (_, reply) => {
  (await openPicker()).get.mockResolvedValue(reply);
  press("Enter");
  await screen.findByRole("alert");
  expect(store().pendingInsert).toBeNull();
  expect(titles()).toHaveLength(2);
});

test("an answer that comes after closing inserts nothing", async () => {
  (await openPicker()).get.mockResolvedValue(ok({ pages: [page("Review")] }));
  press("Enter");
  press("Escape");
  await act(async () => {});
  expect(store()).toMatchObject({ notePickerOpen: false, pendingInsert: null });
});
