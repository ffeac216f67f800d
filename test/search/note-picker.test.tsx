// @vitest-environment happy-dom
import { draftKey, writeDraft } from "@renderer/content/drafts";
import { NotePicker } from "@renderer/search/note-picker";
import { useAppStore } from "@renderer/store/app-store";
import type { ContentPage, LibraryEntry } from "@shared/content/types";
import { contentPage, contentSnapshot } from "@test/support/content";
import { renderWithTexts } from "@test/support/render";
import { act, screen, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { ok, press, REFUSED, scriptContent, titles, type, workspace } from "./scripted-content";

const store = useAppStore.getState;

const page = (title: string, more: Partial<ContentPage> = {}) =>
  contentPage(title, { body: `Text of ${title}`, isPrompt: true, ...more });

const stored = (more?: Partial<ContentPage>) => ok(contentSnapshot({ pages: [page("Review", more)] }));

function entry(id: string, name: string, pages: ContentPage[]): LibraryEntry {
  return { id, name, pages, personal: false, contentWorkspaceId: id, status: "ready", files: [] };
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
      migration: { imported: 0, pending: [], error: null },
      workspaces: [
        entry("personal-content", "Personal", [page("Summary", { tags: ["Weekly"] })]),
        entry("harbour", "Harbour", own),
        entry("other", "Other", [page("Foreign")]),
      ],
    }),
  );
  store().setNotePickerOpen(true);
  renderWithTexts(<NotePicker />);
  await screen.findByText("Review");
  return content;
}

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
  get.mockResolvedValue(ok(contentSnapshot({ pages: [page("Summary")] })));
  press("Enter", { isComposing: true });
  for (const key of ["ArrowDown", "ArrowDown", "Enter", "Enter"]) press(key);
  await waitFor(() => expect(store().pendingInsert?.text).toBe("Text of Summary"));
  expect(get.mock.calls).toEqual([["personal-content"]]);
  expect(store().notePickerOpen).toBe(false);
});

test("a prompt loses the marks that only Markdown needs, and its code and commands keep their signs", async () => {
  const code =
    "```sh\nferry book \\\n  --to Pico\n```\n\nferry book \\\n  --to Faial\n\n^\\d+\\.\\*$ and `a\\_b`\n\nC:\\me\\\n";
  const body = `Answer briefly:\\\nfirst the \\_price\\_,\\\nthen the day.\n\n${code}`;
  (await openPicker()).get.mockResolvedValue(stored({ body }));
  press("Enter");
  const text = `Answer briefly:\nfirst the _price_,\nthen the day.\n\n${code}`;
  await waitFor(() => expect(store().pendingInsert?.text).toBe(text));
});

test("a prompt comes with the edits that are not saved yet", async () => {
  const snapshot = contentSnapshot({ pages: [page("Review")] });
  const key = draftKey(snapshot, "Review");
  writeDraft(key, { ...page("Review"), body: "Newer text" });
  (await openPicker()).get.mockResolvedValue(ok(snapshot));
  press("Enter");
  await waitFor(() => expect(store().pendingInsert?.text).toBe("Newer text"));
  writeDraft(key, null);
});

test.each([
  ["was edited", stored({ revision: 2 })],
  ["is no prompt any more", stored({ isPrompt: false })],
  ["is in the trash", stored({ trashRootId: "x" })],
  ["can't be read", REFUSED],
])("a page that %s is not inserted", async (_, reply) => {
  (await openPicker()).get.mockResolvedValue(reply);
  press("Enter");
  await screen.findByRole("alert");
  expect(store().pendingInsert).toBeNull();
  expect(titles()).toHaveLength(2);
});

test("an answer that comes after closing inserts nothing", async () => {
  (await openPicker()).get.mockResolvedValue(stored());
  press("Enter");
  press("Escape");
  await act(async () => {});
  expect(store()).toMatchObject({ notePickerOpen: false, pendingInsert: null });
});
