// @vitest-environment happy-dom

import { ContentFileOrganizer } from "@renderer/pages/files/content-file-organizer";
import { DocumentList } from "@renderer/pages/files/document-list";
import { FileConflict } from "@renderer/pages/files/file-conflict";
import { PageHistory } from "@renderer/pages/files/page-history";
import { pageReference } from "@renderer/references/follow-reference";
import { useAppStore } from "@renderer/store/app-store";
import type { InlineItem, PageDocument } from "@shared/content/page-document";
import { shownInline } from "@shared/content/workspace-references";
import { blockOf, markdownBlocks } from "@shared/markdown/markdown-blocks";
import { referenceText } from "@shared/markdown/written-text";
import { createPage } from "@test/support/content-store";
import { act, fireEvent, screen, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { contentBridge, showContent } from "./show-content";

const PAGE_FILE = "pages/ferries/page.json";
/**
 * The smallest document that holds a text: one paragraph block with the fixed id "b".
 */
const paragraph = (text: string): PageDocument => [
  { id: "b", type: "paragraph", props: {}, content: [{ type: "text", text, styles: {} }], children: [] },
];
const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));
const choose = (name: string, value: string) =>
  fireEvent.change(screen.getByLabelText(name), { target: { value } });

test("only the outside edit that the user saw is accepted, and its text then shows", async () => {
  const { run, page, file, editOutside, notice } = contentBridge();
  run(createPage("ferries", { body: "Early", document: paragraph("Early") }));
  // Changes the body alone and takes every other field from the file as it stands, so the outcome
  // is still a complete page file with the old blocks in it.
  const write = (body: string) =>
    editOutside(PAGE_FILE, JSON.stringify({ ...JSON.parse(file(PAGE_FILE)), body }, null, 2));
  write("Late");
  await showContent(({ snapshot, ...content }) => {
    const { id, revision, fileState } = snapshot.pages.find((entry) => entry.id === "ferries")!;
    // The conflict is drawn only while the file isn't ready. Once an edit is accepted it
    // disappears, which is why the test can end by finding no button.
    if (fileState === "ready") return null;
    return <FileConflict {...content} snapshot={snapshot} id={id} revision={revision} asset={false} />;
  });
  await notice();
  press("Inspect file change");
  await screen.findByText(/"Late"/);

  // The user has inspected "Late", but the file holds "Later" by the time of the click. Accepting
  // must leave the page at revision 1 with "Early" until the newer text has been inspected too.
  write("Later");
  press("Accept file as a new revision");
  await waitFor(() => expect(page("ferries")).toMatchObject({ revision: 1, body: "Early" }));
  press("Inspect file change");
  await screen.findByText(/"Later"/);
  press("Accept file as a new revision");
  // The blocks of the old text would hide it.
  await waitFor(() => expect(page("ferries")).toMatchObject({ body: "Later", document: null }));
  expect(screen.queryByRole("button")).toBeNull();
});

test("a changed file can only go back to what was saved", async () => {
  const { store, editOutside, file, notice } = contentBridge();
  store.ingest("intake", "times.txt", new TextEncoder().encode("7:30"), "asset", "home");
  const { path } = store.snapshot().items[0]!;
  // The store saved "7:30" and the disk now has "8:30". For an asset the conflict offers the way
  // back only, so the button to accept the file must be missing.
  editOutside(path, "8:30");
  await showContent((content) => <DocumentList {...content} pageId="home" />);
  await notice();
  press("Inspect file change");
  await screen.findByRole("button", { name: "Replace file with saved version" });
  expect(screen.queryByText("Accept file as a new revision")).toBeNull();
  press("Replace file with saved version");
  // The click opens a question in the app store and writes nothing yet: the file keeps "8:30"
  // until resolveConfirm(true) answers it.
  await waitFor(() => expect(useAppStore.getState().confirmRequest?.title).toContain("times.txt"));
  expect(file(path)).toBe("8:30");
  useAppStore.getState().resolveConfirm(true);
  await waitFor(() => expect(file(path)).toBe("7:30"));
  await waitFor(() => expect(screen.queryByText(/changed outside/)).toBeNull());

  // The search ignores case, so "TIMES" finds times.txt. Adding the type "quote" then leaves
  // nothing, which shows that both conditions must hold together.
  fireEvent.change(screen.getByRole("searchbox"), { target: { value: "TIMES" } });
  screen.getByRole("button", { name: "times.txt" });
  choose("Document type", "quote");
  screen.getByText("No matching documents.");
});

test("every opening reads the revisions anew, and the text is that of the one chosen last", async () => {
  const { run, page, bridge } = contentBridge();
  // The brackets in the label have a meaning in Markdown too. The name must survive being written
  // as text and read back at the end of the test.
  const ana = shownInline(pageReference("w", "ana"), "Ana [skipper]");
  const mention: InlineItem = { type: "reference", props: ana };
  run(
    createPage("ferries", {
      body: referenceText(ana),
      document: [{ ...blockOf("paragraph", [mention]), id: "b" }],
    }),
  );
  const { blocks } = page("ferries");
  // Makes revision 2 with the body "Second", so the history has two revisions whose texts can't be
  // confused.
  run({ type: "save-page", id: "ferries", expectedRevision: 1, title: "Ferries", body: "Second", blocks });
  await showContent(() => <PageHistory workspaceId="w" page={page("ferries")} />);
  const details = document.querySelector("details")!;
  // Sets the state and sends the event by hand, inside an async act, so that the reading it starts
  // can settle before the next step.
  const toggle = (open: boolean) =>
    act(async () => {
      details.open = open;
      details.dispatchEvent(new Event("toggle"));
    });
  await toggle(true);
  await toggle(false);
  await toggle(true);
  // Three toggles contain two openings, and each of these must ask for the history. Closing asks
  // for nothing.
  expect(bridge.history).toHaveBeenCalledTimes(2);

  // Holds back every read and keeps the resolvers in the order of the calls: answers[0] belongs to
  // revision 2, answers[1] to revision 1.
  const answers: (() => void)[] = [];
  const read = bridge.read.getMockImplementation()!;
  bridge.read.mockImplementation(async (...args) => {
    await new Promise<void>((resolve) => answers.push(resolve));
    return read(...args);
  });
  choose("View a revision…", "2");
  choose("View a revision…", "1");
  // The answers come in the wrong order. Revision 1, chosen last, is shown first, and the late
  // answer for revision 2 must not replace it with "Second".
  await act(async () => answers[1]!());
  await act(async () => answers[0]!());
  // Pasted into a page, it is a mention again.
  const [line] = markdownBlocks(document.querySelector("pre")!.textContent, "\n");
  expect(line?.content).toEqual([mention]);
  expect(screen.queryByText("Second")).toBeNull();
});

test("a file whose page is in the trash waits for another place, and is filed once", async () => {
  const { run, store, bridge } = contentBridge();
  run(createPage("trips", { title: "Trips" }));
  run(createPage("azores", { title: "Azores", parentId: "trips" }));
  // The order matters: the file is filed under "old" while that page is still there, and the page
  // goes to the trash afterwards. The item is read last and so still names a page that can't be
  // chosen.
  run(createPage("old"));
  store.ingest("intake", "times.txt", new TextEncoder().encode("7:30"), "asset", "old");
  run({ type: "trash-page", id: "old", expectedPages: [{ id: "old", revision: 1 }] });
  const [item] = store.snapshot().items;
  const [close, saved] = [vi.fn(), vi.fn()];
  await showContent(() => (
    <ContentFileOrganizer workspaceId="w" item={item!} onClose={close} onSaved={saved} />
  ));
  const owner = screen.getByLabelText<HTMLSelectElement>("File under…");
  // The second option stands for the place the file has now. The trashed page itself isn't
  // offered, and a subpage is listed with its parent's title, as in "Trips / Azores".
  await waitFor(() =>
    expect(Array.from(owner.options, ({ text }) => text)).toEqual([
      "Workspace files",
      "Previous page is in Trash or unavailable",
      "Workspace",
      "Trips",
      "Trips / Azores",
    ]),
  );
  const save = screen.getByRole<HTMLButtonElement>("button", { name: "Save" });
  // Saving is barred while the choice still rests on the trashed page.
  expect(save.disabled).toBe(true);

  choose("File under…", "azores");
  // Both events go straight to the form, with no wait between them, so the second comes while the
  // first is under way. One command and one onSaved show that it was dropped.
  fireEvent.submit(save.form!);
  fireEvent.submit(save.form!);
  await waitFor(() => expect(close).toHaveBeenCalledOnce());
  expect(saved).toHaveBeenCalledOnce();
  expect(bridge.command).toHaveBeenCalledOnce();
  expect(store.snapshot().items[0]).toMatchObject({ subjectId: "azores", state: "placed" });
});
