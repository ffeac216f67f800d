// @vitest-environment happy-dom

import { draftKey, partsOf } from "@renderer/content/drafts";
import { tagsIn } from "@renderer/content/working-page";
import { usePageWriting } from "@renderer/pages/canvas/use-page-writing";
import type { ContentCommand } from "@shared/content/content-command";
import { textMark } from "@shared/content/text-mark";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { HostedBinding } from "@shared/hosted/hosted-workspace";
import type { SerialQueue } from "@shared/util/serial-queue";
import { contentPage, contentSnapshot } from "@test/support/content";
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";

/**
 * The cast allows a binding with only the two fields that these tests give it.
 */
const HOSTED = { accountId: "mara", visibility: "agency" } as HostedBinding;
/**
 * Runs each task at once, without waiting for an earlier one, so the order of queued tasks is not
 * under test here.
 */
const inTurn: SerialQueue = async (task) => task();
/**
 * Nothing here empties localStorage between tests, so each call of write() counts up to a new
 * contentWorkspaceId for the snapshot that draftKey gets.
 */
let stores = 0;

/** A page of a store of its own, with what the device still has of it. */
function write(
  fields: Partial<ContentPage> = {},
  { hosted, stored }: { hosted?: HostedBinding; stored?: object } = {},
) {
  const snapshot: ContentSnapshot = contentSnapshot({
    contentWorkspaceId: `store-${++stores}`,
    ...(hosted && { hosted }),
  });
  // Tests count on from this revision: 4 is the first one that is newer than what the hook began
  // with.
  const savedPage = contentPage("guide", { revision: 3, ...fields });
  const key = draftKey(snapshot, "guide");
  // Has to be written before the hook is rendered, which looks for a draft at the start. Stored
  // fields win over those of the saved page, and JSON.stringify leaves out a field that is
  // undefined.
  if (stored) localStorage.setItem(key, JSON.stringify({ ...savedPage, ...stored }));
  // An answer of true means that the save was accepted. Tests put a single other answer before it
  // with the "Once" mocks.
  const command = vi.fn(async (_change: ContentCommand) => true);
  const hook = renderHook((props) => usePageWriting(props), {
    initialProps: { snapshot, savedPage, canWrite: true, command, inTurn },
  });
  return {
    ...hook,
    command,
    // A function, because each render replaces result.current; a value taken once would go stale.
    writing: () => hook.result.current,
    stored: () => JSON.parse(localStorage.getItem(key) ?? "null"),
    // Each call starts from the first props again. After show({ canWrite: false }), a call that
    // doesn't name canWrite makes the page writable, and one without savedPage brings back the
    // first page.
    show: (changes: object) =>
      hook.rerender({ snapshot, savedPage, canWrite: true, command, inTurn, ...changes }),
  };
}

afterEach(cleanup);

test("a save sends the revision that the edits began from, and then forgets the draft", async () => {
  const { writing, stored, command } = write();
  act(() => writing().change({ title: "x".repeat(200) }));
  // The draft is on the device as soon as something is typed, before any save.
  expect(stored()).toMatchObject({ revision: 3 });
  await act(() => writing().save());
  // The title of 200 letters goes out cut to 180.
  expect(command).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ type: "save-page", expectedRevision: 3, title: "x".repeat(180) }),
  );
  expect([writing().hasDraft, stored()]).toEqual([false, null]);
  // Without a draft there is nothing to send, so the count of commands stays at one.
  await act(() => writing().save());
  expect(command).toHaveBeenCalledOnce();
});

test("a list of tags without commas can be saved, and a short tag keeps its blanks", () => {
  const many = Array.from({ length: 20 }, (_, index) => `tag${index}`);
  // The part after the comma is 109 characters long and comes apart at its blanks into 20 tags,
  // while the 12 characters of "family trips" stay one tag. The comma at the end adds no empty
  // tag.
  expect(tagsIn(`family trips, ${many.join(" ")},`)).toEqual(["family trips", ...many]);
  expect(tagsIn("旅行，京都")).toEqual(["旅行", "京都"]);
});

test("what is typed while the page is being saved stays for the next save", async () => {
  const { writing, command, show } = write();
  const { textKey } = writing();
  act(() => writing().edit({ body: "first" }));
  command.mockImplementationOnce(async () => {
    // Plays an editor that still holds typed text when the hook asks for it. It is set only once
    // the command is running, so the text comes after what was sent, and it resets itself first so
    // that a later flush adds nothing.
    writing().session.current.flush = () => {
      writing().session.current.flush = () => {};
      writing().edit({ body: "first, second" });
    };
    return true;
  });
  await act(() => writing().save());
  // Revision 4 has exactly the text that was sent, so it becomes the new ground for the draft, and
  // "first, second" stays on top as unsaved.
  show({ savedPage: contentPage("guide", { revision: 4, body: "first" }) });
  expect(writing()).toMatchObject({
    inConflict: false,
    hasDraft: true,
    // The editor stays, with what can be undone in it.
    textKey,
    page: { revision: 4, body: "first, second" },
  });
});

test("whoever has written on from a save whose answer was lost isn't asked about it", async () => {
  const { writing, show, command } = write();
  for (const body of ["one", "one, two"]) {
    act(() => writing().edit({ body }));
    // The save counts as failed for the hook, though the store may have taken it. "one" and "one,
    // two" are both texts that were sent without a good answer.
    command.mockResolvedValueOnce(false);
    await act(() => writing().save());
  }
  act(() => writing().edit({ body: "one, two, three" }));
  // The body "one" is what the first save sent, so it is known as the user's own, and the draft
  // moves on to revision 4. "theirs" was never sent from here, so revision 5 is a conflict.
  const arrived = contentPage("guide", { revision: 4, body: "one" });
  show({ savedPage: arrived });
  expect(writing()).toMatchObject({ inConflict: false, page: { revision: 4, body: "one, two, three" } });
  show({ savedPage: { ...arrived, revision: 5, body: "theirs" } });
  expect(writing().inConflict).toBe(true);
});

test("a letter typed just before the saved page arrives is kept on top of it", async () => {
  const { writing, command, show, stored } = write();
  act(() => writing().edit({ body: "first" }));
  let answer = (_done: boolean) => {};
  // Holds the save open until answer(true) is called, so that the saved page arrives before the
  // answer does.
  command.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  // Not awaited, since it can't end before the answer further down.
  act(() => void writing().save());
  // The last letter is still in the editor when the page arrives. That the stored draft has it
  // right after show() proves that the hook fetched it while taking in revision 4.
  writing().session.current.flush = () => {
    writing().session.current.flush = () => {};
    writing().edit({ body: "first!" });
  };
  show({ savedPage: contentPage("guide", { revision: 4, body: "first" }) });
  expect(stored()).toMatchObject({ revision: 4, body: "first!" });
  await act(async () => answer(true));
  expect(writing()).toMatchObject({
    inConflict: false,
    page: { revision: 4, body: "first!" },
  });
});

test("what is typed follows its page into the trash and back and to another parent, whoever moves it", () => {
  const { writing, show, stored } = write();
  act(() => writing().edit({ body: "mine" }));
  const { textKey } = writing();
  // In the trash the page can't be written, yet what was typed stays on the screen and isn't put
  // aside as a waiting draft, as it is when the whole store becomes read-only.
  show({ savedPage: contentPage("guide", { revision: 4, trashRootId: "home" }), canWrite: false });
  expect(writing()).toMatchObject({
    page: { body: "mine" },
    inConflict: false,
    waitingDraft: false,
    textKey,
  });
  show({ savedPage: contentPage("guide", { revision: 5, parentId: "azores" }) });
  expect(writing()).toMatchObject({ page: { body: "mine", parentId: "azores" }, inConflict: false, textKey });
  // The stored draft takes over the revision and the place of the saved page, or it would put the
  // page back into the trash when read again.
  expect(stored()).toMatchObject({ revision: 5, trashRootId: null });
  show({ savedPage: contentPage("guide", { revision: 6, parentId: "faial" }) });
  expect(writing()).toMatchObject({ page: { body: "mine", parentId: "faial" }, inConflict: false, textKey });
  // The moves before left the saved text alone. This is the first revision with another body, and
  // so the first real conflict.
  show({ savedPage: contentPage("guide", { revision: 7, body: "theirs" }) });
  expect(writing().inConflict).toBe(true);
});

test("another text under the same revision, as on another branch, is read anew, and what was typed is in conflict with it", async () => {
  const { writing, show, command } = write({ body: "ours" });
  // Two saved pages that differ in nothing but their text. The revision number alone can't tell
  // them apart.
  const [ours, theirs] = ["ours", "theirs"].map((body) => contentPage("guide", { revision: 3, body }));
  // The editor has held this revision before, and another text since.
  act(() => writing().edit({ body: "ours, longer" }));
  await act(() => writing().save());
  show({ savedPage: contentPage("guide", { revision: 4, body: "ours, longer" }) });
  // Goes from revision 4 back to 3, then to the other text of 3, and back again. The editor must
  // get a new textKey each time, even for a text it has shown before, or it would go on showing
  // the old one.
  for (const savedPage of [ours, theirs, ours]) {
    const { textKey } = writing();
    show({ savedPage });
    expect(writing().textKey).not.toBe(textKey);
    expect(writing()).toMatchObject({ page: { body: savedPage!.body }, inConflict: false });
  }

  act(() => writing().edit({ body: "mine" }));
  const { textKey } = writing();
  show({ savedPage: theirs });
  expect(writing()).toMatchObject({ inConflict: true, page: { body: "mine" }, textKey });
  // A higher revision in another place doesn't settle the conflict, as the text is still the other
  // one.
  show({ savedPage: contentPage("guide", { revision: 4, body: "theirs", parentId: "azores" }) });
  expect(writing().inConflict).toBe(true);
  // The draft began from this text, so once it is back there is nothing left to decide.
  show({ savedPage: ours });
  expect(writing().inConflict).toBe(false);

  show({ savedPage: theirs });
  act(() => writing().keepDraft());
  expect(writing()).toMatchObject({ inConflict: false, textKey });
  await act(() => writing().save());
  // Both texts have revision 3, so the save also names the text that the user agreed to replace.
  const expectedText = textMark(theirs!);
  expect(command).toHaveBeenLastCalledWith(expect.objectContaining({ body: "mine", expectedText }));
});

test("a service that stores a text in another form brings nobody into conflict with what they saved", async () => {
  const { writing, show, command } = write({}, { hosted: HOSTED });
  act(() => writing().edit({ body: "mine " }));
  // More is typed while "mine " is on its way, so a draft is left when the saved page comes back.
  command.mockImplementationOnce(async () => {
    writing().edit({ body: "mine and more" });
    return true;
  });
  await act(() => writing().save());
  // A hosted save names no expected text. The service may keep "mine" where "mine " was sent, and
  // a mark of the sent text wouldn't fit that.
  expect(command.mock.lastCall?.[0]).not.toHaveProperty("expectedText");
  show({ savedPage: contentPage("guide", { revision: 4, body: "mine" }) });
  expect(writing()).toMatchObject({ inConflict: false, page: { revision: 4, body: "mine and more" } });
});

test("a draft found on a hosted store waits until the user resumes it", async () => {
  const { writing, stored } = write(
    {},
    { hosted: HOSTED, stored: { title: undefined, name: "Old title", body: "mine" } },
  );
  expect(writing()).toMatchObject({
    pendingDraft: true,
    hasDraft: false,
    page: { title: "guide", body: "" },
  });
  // Until the draft is resumed, neither typing nor saving may touch it; otherwise "lost" would
  // overwrite the only copy of "mine".
  act(() => writing().change({ body: "lost" }));
  await act(() => writing().save());
  expect(stored()).toMatchObject({ body: "mine" });
  const { textKey } = writing();
  act(() => writing().resume());
  expect(writing()).toMatchObject({ pendingDraft: false, page: { title: "Old title", body: "mine" } });
  // Resuming puts another text on the screen, so the editor has to start anew.
  expect(writing().textKey).not.toBe(textKey);
});

test("a read-only store shows the saved page, keeps the draft, and tells of it", () => {
  const { writing, show, stored } = write({}, { stored: { body: "mine" } });
  expect(writing().page.body).toBe("mine");
  show({ canWrite: false });
  // The saved body is empty here, so the empty body proves that the draft is hidden, and
  // waitingDraft is how the page can tell of it.
  expect(writing()).toMatchObject({ hasDraft: false, waitingDraft: true, page: { body: "" } });
  expect(stored()).toMatchObject({ body: "mine" });
});

test("a new view of the page doesn't bring its draft into conflict, another text does", async () => {
  const { writing, show } = write({}, { stored: { body: "mine" } });
  await act(async () => {
    // Changing the views raises the revision from 3 to 4 without touching the text, so the draft
    // can follow.
    await writing().changeViews({ type: "set-page-views", id: "guide", expectedRevision: 3, views: [] });
  });
  show({ savedPage: contentPage("guide", { revision: 4 }) });
  expect(writing().inConflict).toBe(false);
  const { textKey } = writing();
  show({ savedPage: contentPage("guide", { revision: 5, body: "theirs" }) });
  expect(writing()).toMatchObject({ inConflict: true, textKey, page: { body: "mine" } });
  // Keeping the draft moves it on to revision 5, so that the next save isn't measured against the
  // old one.
  act(() => writing().keepDraft());
  expect(writing()).toMatchObject({ inConflict: false, page: { revision: 5, body: "mine" } });
});

/**
 * Serves both as what the newer revision brings and as part of what the joined page should have.
 */
const theirs = {
  title: "Harbour offer Smith",
  tags: ["smith"],
  layout: "collection",
  isTemplate: true,
  blocks: ["documents"],
} as const;

// Each row has a name, what the user changed, what revision 4 changed, and the page that both make
// together. The saved page begins with the title "guide" and the body "ours". In the second row
// the newer title is set back to "guide", because a title changed on both sides would be a
// conflict. In the last row "ours " counts as unchanged, so the newer body wins.
test.each([
  ["their title, tags and settings", { body: "mine" }, theirs, { ...theirs, body: "mine" }],
  [
    "their text",
    { title: "Mine" },
    { ...theirs, title: "guide", body: "theirs" },
    { ...theirs, title: "Mine", body: "theirs" },
  ],
  [
    "a view of each",
    { blocks: ["bookings"] },
    { blocks: ["documents"] },
    { blocks: ["bookings", "documents"] },
  ],
  [
    "their text, if the user has only touched a blank",
    { title: "Mine", body: "ours " },
    { body: "theirs" },
    { title: "Mine", body: "theirs" },
  ],
] as [string, ...Partial<ContentPage>[]][])(
  "nobody is asked what the page is to have: %s",
  async (_what, own, newer, joined) => {
    const { writing, show, stored, command } = write({ body: "ours" });
    act(() => writing().edit(own!));
    const { textKey } = writing();
    show({ savedPage: contentPage("guide", { revision: 4, body: "ours", ...newer }) });
    expect(writing()).toMatchObject({ inConflict: false, hasDraft: true, page: joined! });
    // The editor starts anew only where its text was replaced from outside. Everywhere else it
    // must stay, with its cursor and what can be undone.
    expect(writing().textKey === textKey).toBe(joined!.body !== "theirs");
    expect(stored()).toMatchObject({ revision: 4 });
    await act(() => writing().save());
    // The save goes out against revision 4 with the joined fields, so it doesn't take back what
    // the other side changed.
    expect(command).toHaveBeenLastCalledWith(expect.objectContaining({ expectedRevision: 4, ...joined }));
  },
);

test("only what both have changed is for the user to decide, and whatever else was changed stays", () => {
  const { writing, show } = write({ body: "ours" });
  act(() => writing().edit({ title: "Mine", body: "mine" }));
  // Measured against the first page, the title was changed on both sides, the body only by the
  // user, and the tags only by the other side. So the title alone causes the conflict, and the
  // tags are taken over at once.
  show({ savedPage: contentPage("guide", { revision: 4, title: "Theirs", body: "ours", tags: ["smith"] }) });
  expect(writing()).toMatchObject({ inConflict: true, page: { title: "Mine", tags: ["smith"] } });
  act(() => writing().keepDraft());
  expect(writing()).toMatchObject({
    inConflict: false,
    page: { revision: 4, title: "Mine", body: "mine", tags: ["smith"] },
  });

  // A line that was divided is another text, too.
  const lines = write({ body: "Call Rui. Ask Ana" });
  act(() => lines.writing().edit({ body: "Call Rui. Ask Ana now" }));
  // A blank at the end makes no difference, but here a blank within the text became a new
  // paragraph, which counts as a change by the other side.
  lines.show({ savedPage: contentPage("guide", { revision: 4, body: "Call Rui.\n\nAsk Ana" }) });
  expect(lines.writing().inConflict).toBe(true);
});

test("a draft goes on from a page that was saved since the application was closed, if it knows what it began from", () => {
  const began = contentPage("guide", { revision: 3, body: "ours" });
  const stored = { ...began, body: "mine" };
  const newer = { revision: 4, title: "Theirs", body: "ours" };
  // Without a base, nothing tells whether the user or somebody else changed the title, so the user
  // is asked.
  expect(write(newer, { stored }).writing()).toMatchObject({ inConflict: true, page: { title: "guide" } });
  // The base shows that the user left the title alone and the other side left the body alone, so
  // each side's change is kept.
  const { writing } = write(newer, { stored: { ...stored, base: partsOf(began) } });
  expect(writing()).toMatchObject({
    inConflict: false,
    page: { revision: 4, title: "Theirs", body: "mine" },
  });
});

test("a save that is refused for something else than the user has changed goes out again by itself, once", async () => {
  const { writing, show, command } = write();
  act(() => writing().edit({ body: "mine" }));
  for (const revision of [4, 5])
    command.mockImplementationOnce(async () => {
      // The newer page arrives while the command still runs, so the draft is already joined with
      // it when the refusal comes.
      show({ savedPage: contentPage("guide", { revision, title: `Theirs ${revision}` }) });
      return false;
    });
  await act(() => writing().save());
  // The second refusal, with revision 5, brings no third command; otherwise two busy writers could
  // keep each other sending.
  expect(command.mock.calls).toMatchObject([
    [{ expectedRevision: 3 }],
    [{ expectedRevision: 4, title: "Theirs 4", body: "mine" }],
  ]);
  expect(writing()).toMatchObject({ inConflict: false, page: { title: "Theirs 5", body: "mine" } });
});

test("a newer revision that is the draft itself, as after a lost answer, ends the draft", () => {
  const { writing, show, stored } = write({}, { stored: { body: "mine" } });
  const { textKey } = writing();
  // The saved page has caught up with the draft. The text on the screen is the same, so the editor
  // stays while the draft is deleted.
  show({ savedPage: contentPage("guide", { revision: 4, body: "mine" }) });
  expect(writing()).toMatchObject({
    inConflict: false,
    hasDraft: false,
    textKey,
    page: { revision: 4, body: "mine" },
  });
  expect(stored()).toBeNull();
  // With no draft left, another text is simply shown instead of causing a conflict.
  show({ savedPage: contentPage("guide", { revision: 5, body: "theirs" }) });
  expect(writing().textKey).not.toBe(textKey);
});

test("the title of a record's page is the record's, whatever the draft says", () => {
  const recordBinding = {
    authority: "zol",
    authorityId: "a",
    workspaceId: "w",
    entity: "trip",
    recordId: "1",
  } as const;
  // The binding makes the record the owner of the title, so "Older" from the draft is passed over.
  const { writing } = write({ title: "Okafor · Azores", recordBinding }, { stored: { title: "Older" } });
  expect(writing().page.title).toBe("Okafor · Azores");
});
