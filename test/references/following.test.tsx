// @vitest-environment happy-dom

import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { followReference, pageReference } from "@renderer/references/follow-reference";
import { useReferencePreview } from "@renderer/references/previewed-reference";
import { ReferenceDialog } from "@renderer/references/reference-dialog";
import { useReference } from "@renderer/references/use-reference";
import { useAppStore } from "@renderer/store/app-store";
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { PageDocument } from "@shared/content/page-document";
import { parseReferenceURL } from "@shared/content/reference-links";
import type { ReferenceResolution } from "@shared/content/types";
import {
  type ContentReference,
  referenceURL,
  zolContentReference,
} from "@shared/content/workspace-references";
import { createEmitter } from "@shared/util/emitter";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { travelModel } from "@test/support/records/record-model";
import { recordReference } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";

/**
 * Picks the content half of the bridge type, so the mocks below are checked against the signatures
 * that the renderer calls.
 */
type Content = OruDesktop["content"];

/**
 * The `as const` keeps `ok` at the literal `true`, so a wrapped value fits the success side of a
 * reply type that is told apart by `ok`.
 */
const ok = <Value,>(value: Value) => ({ ok: true as const, value });
const REFUSED = { ok: false as const, error: "storage", definitive: true };
const PAGE = pageReference("store", "guide");
/**
 * BLOCK and FILE share the ids of PAGE and differ in kind, so a test that tells them apart depends
 * on `targetKind` and `blockId` alone.
 */
const BLOCK: ContentReference = { ...PAGE, targetKind: "block", blockId: "b1" } as ContentReference;
const FILE: ContentReference = { ...PAGE, targetKind: "file" } as ContentReference;
const TRIP = zolContentReference(recordReference("trip", "7"));
const READY: ReferenceResolution = {
  state: "ready",
  workspaceId: "harbour",
  workspaceName: "Harbour",
  title: "Guide",
};

/**
 * Reads the store anew at each call, so a test that calls it after an await sees where navigation
 * stands by then.
 */
const target = () => useContentNavigation.getState().target;
const previewed = () => useReferencePreview.getState().reference;

/** A page on which the workspace "harbour" is active. */
function scriptBridge() {
  // One emitter joins the two ends: the stubbed `content.onChanged` subscribes to it, and
  // `change()` fires it. The `act` around the emit lets the updates that follow settle before a
  // test goes on to its assertions.
  const contentChanged = createEmitter<[string]>();
  // The defaults describe a ready page, no backlinks, and a refused read and model. A test
  // overrides only the reply it is about, and can do so after rendering, because the stub below
  // holds these same mock functions.
  const bridge = {
    resolveReference: vi.fn<Content["resolveReference"]>(async () => ok(READY)),
    backlinks: vi.fn<Content["backlinks"]>(async () => ok({ items: [], incomplete: false })),
    read: vi.fn<Content["read"]>(async () => REFUSED),
    open: vi.fn<Content["open"]>(async () => ok(null)),
    model: vi.fn<OruDesktop["zol"]["model"]>(async () => REFUSED),
    change: () => act(async () => contentChanged.emit("harbour")),
  };
  vi.stubGlobal("oruDesktop", {
    system: { platform: "linux" },
    content: { ...bridge, onChanged: contentChanged.on },
    zol: { model: bridge.model, onChanged: () => () => {} },
    hosted: { status: async () => ok(null), onChanged: () => () => {} },
  });
  return bridge;
}

// The stores outlive a single test. Passing `true` replaces the state instead of merging into it,
// so keys that an earlier test added go too. Navigation is cleared first and then placed in
// "harbour", which is where each test starts.
beforeEach(() => {
  useAppStore.setState(useAppStore.getInitialState(), true);
  useContentNavigation.getState().clear();
  useContentNavigation.getState().section("harbour", "Harbour", "home");
  useReferencePreview.setState({ reference: null });
});

// The last case has a slash, a space and a letter outside ASCII in its id. It comes back equal
// only if the id is escaped on writing and unescaped on reading.
test.each([PAGE, BLOCK, { ...FILE, revision: 3 } as ContentReference, TRIP, { ...TRIP, itemId: "a/b ü" }])(
  "only the very text that was written for a reference is read back as one: %o",
  (reference) => {
    const url = referenceURL(reference as ContentReference);
    expect(parseReferenceURL(url)).toEqual(reference);
    // Each text is the written one with a single change: a fragment, an empty query, a slash, one
    // more parameter, a user name, or a leading space. A reader that merely parsed the URL could
    // overlook several of these. `replace` touches only the first `//`, the one after the scheme.
    const foreign = [`${url}#x`, `${url}?`, `${url}/`, `${url}&a=b`, url.replace("//", "//me@"), ` ${url}`];
    for (const text of foreign) expect(parseReferenceURL(text), text).toBeNull();
  },
);

// The later cases come close to the written form: parameters in another order, a revision of `00`,
// a page that names a block, a block without an id, an escape in lower case, and a `%` that begins
// no escape.
test.each([
  "https://example.com/",
  "no link",
  "oru-content://reference/w/p?block=&kind=page&revision=0",
  "oru-content://reference/w/p?kind=page&block=&revision=00",
  "oru-content://reference/w/p?kind=page&block=b&revision=0",
  "oru-content://reference/w/p?kind=block&block=&revision=0",
  "oru-content://zol/a/b/trip/r%2f1",
  "oru-content://zol/a/b/trip/%",
])("%s is no reference", (text) => expect(parseReferenceURL(text)).toBeNull());

test("references to one target share each request, and a change asks once anew", async () => {
  const { resolveReference, change } = scriptBridge();
  const Chip = () => <i>{useReference(PAGE)?.state ?? "loading"}</i>;
  renderWithTexts(
    <>
      <Chip />
      <Chip />
      <Chip />
    </>,
  );
  // Nothing has been awaited yet, so the three chips share a request that is still under way, not
  // just a finished answer.
  expect(resolveReference).toHaveBeenCalledOnce();
  expect(await screen.findAllByText("ready")).toHaveLength(3);

  // Replaced before the change is announced, so the second request is the one that fails. Three
  // chips and two rounds make two calls, not six, and the rejection reaches every chip as
  // "unavailable".
  resolveReference.mockRejectedValue(new Error("gone"));
  await change();
  expect(resolveReference).toHaveBeenCalledTimes(2);
  expect(screen.getAllByText("unavailable")).toHaveLength(3);
});

test("following leads to the page at its block, or to the record, or else to the preview", async () => {
  const { resolveReference, model } = scriptBridge();
  await followReference(BLOCK);
  expect(target()).toMatchObject({ section: "pages", pageId: "guide", blockId: "b1" });
  expect(useAppStore.getState().currentView).toBe("project");

  // A file has no page to go to, and the model is still refused for the record, so both end in the
  // preview.
  for (const reference of [FILE, TRIP]) {
    await followReference(reference);
    expect(previewed()).toEqual(reference);
  }
  // The preview still holds TRIP from the loop, so the null below shows that going to a page also
  // clears it.
  resolveReference.mockResolvedValue(ok({ ...READY, boundPageId: "notes" }));
  await followReference(TRIP);
  expect(target()).toMatchObject({ section: "pages", pageId: "notes" });
  expect(previewed()).toBeNull();

  // The resolution still names "notes" as the bound page. With a model at hand the record's own
  // view is chosen over that page.
  model.mockResolvedValue(ok(travelModel()));
  await followReference(TRIP);
  expect(target()).toMatchObject({ section: "record", record: recordReference("trip", "7") });
  // Kept to compare by identity: with `true` as second argument, following a page fills the
  // preview and doesn't even replace the target with an equal one.
  const before = target();
  await followReference(PAGE, true);
  expect(previewed()).toEqual(PAGE);
  expect(target()).toBe(before);

  // A client that a private page mentions is one of the workspace beside it.
  useAppStore.setState({ activeWorkspace: { id: "harbour" } as WorkspaceRecord });
  useContentNavigation.getState().section(PERSONAL_CONTENT_WORKSPACE_ID, "Personal", "pages");
  await followReference(TRIP);
  expect(target()).toMatchObject({ workspaceId: "harbour", section: "record" });
});

test.each(["resolved", "failed"])(
  "a user who has gone to another workspace is left alone: %s",
  async (end) => {
    const { resolveReference } = scriptBridge();
    // The user moves while the request is under way, so `followReference` has to look again at
    // where they are once the reply comes. Both endings count: a late success must not navigate,
    // and a late failure must not open the preview.
    resolveReference.mockImplementation(async () => {
      useContentNavigation.getState().section("other", "Other", "files");
      if (end === "failed") throw new Error("gone");
      return ok(READY);
    });
    await followReference(PAGE);
    expect(target()).toMatchObject({ workspaceId: "other", section: "files" });
    expect(previewed()).toBeNull();
  },
);

test("the preview shows saved content with its references, and what links to it", async () => {
  const { resolveReference, backlinks, change } = scriptBridge();
  const block = { id: "b", props: {}, children: [] };
  // A reference inside a paragraph's content. Its label is what the preview offers as a button,
  // and the click on "Rates" below must yield exactly FILE, without the label and view.
  const nested = { type: "reference", props: { ...FILE, label: "Rates", view: "inline" } };
  const document = [
    {
      ...block,
      type: "checkListItem",
      props: { checked: true },
      content: [{ type: "text", text: "Call", styles: {} }],
    },
    { ...block, id: "c", type: "paragraph", content: [nested] },
  ] as unknown as PageDocument;
  // `truncated` brings the note that the preview is shortened, as `incomplete` does further down
  // for the backlinks.
  resolveReference.mockResolvedValue(ok({ ...READY, document, truncated: true }));
  const link = { reference: BLOCK, workspaceName: "Office", title: "Plan", snippet: "see Guide", ordinal: 0 };
  backlinks.mockResolvedValue(ok({ items: [link] as never, incomplete: true }));
  const close = vi.fn();
  renderWithTexts(<ReferenceDialog reference={PAGE} recordDetails={() => null} onClose={close} />);

  expect(await screen.findByRole("heading", { name: "Guide" })).toBeTruthy();
  expect(screen.getByText("Harbour · Latest saved content · read only")).toBeTruthy();
  expect(screen.getByText("☑ Call")).toBeTruthy();
  expect(screen.getByText(/Preview shortened/)).toBeTruthy();
  fireEvent.click(screen.getByRole("button", { name: "Rates" }));
  expect(previewed()).toEqual(FILE);

  fireEvent.click(screen.getByText("Linked from"));
  expect(await screen.findByText(/These backlinks may be incomplete/)).toBeTruthy();
  // Set before the click, so that following BLOCK finds it in Trash and ends in the preview, not
  // on the page.
  resolveReference.mockResolvedValue(ok({ state: "trashed" }));
  await act(async () => fireEvent.click(screen.getByRole("button", { name: "Plan" })));
  expect(previewed()).toEqual(BLOCK);
  // The dialog was rendered with PAGE and keeps that prop, whatever the store holds. It shows the
  // new state only because the change makes it ask again.
  await change();
  expect(screen.getByRole("status").textContent).toMatch(/in Trash/);
  fireEvent.keyDown(window, { key: "Escape" });
  expect(close).toHaveBeenCalledOnce();
});

// The number is how often `onClose` has been called once the user is in "other": a page stays
// open, a record closes.
test.each([
  ["a page", PAGE, 0],
  ["a record", TRIP, 1],
])(
  "%s that is shown beside stays, or goes, when the user leaves its workspace",
  async (_what, shown, closed) => {
    scriptBridge();
    const close = vi.fn();
    renderWithTexts(<ReferenceDialog reference={shown} recordDetails={() => null} onClose={close} />);
    const go = (workspaceId: string) =>
      act(async () => useContentNavigation.getState().section(workspaceId, "", "home"));
    // Going to the workspace one is already in sets the target again, but must not count as
    // leaving.
    await go("harbour");
    expect(close).not.toHaveBeenCalled();
    await go("other");
    expect(close).toHaveBeenCalledTimes(closed);
  },
);

test("a linked file that can't be shown opens from its preview, which says why it doesn't", async () => {
  const { read, open } = scriptBridge();
  // Only the first `open` fails. The reply without a body is what leaves the preview nothing to
  // show but the button.
  open.mockResolvedValueOnce({ ok: false, error: "sign-in-again" });
  read.mockResolvedValue(ok({ format: "file", body: null, diskBody: null, diskDigest: null }));
  renderWithTexts(<ReferenceDialog reference={FILE} recordDetails={() => null} onClose={() => {}} />);
  fireEvent.click(await screen.findByRole("button", { name: "Show in folder" }));
  // The file is opened in "harbour", the workspace that the resolution names, and not in "store"
  // from the reference.
  expect(open).toHaveBeenCalledWith("harbour", FILE.itemId);
  await screen.findByText("Sign in to Morlex again to continue.");
});

test("a link to a part that has gone still leads to its page", async () => {
  const { resolveReference } = scriptBridge();
  // The answer depends on the block: BLOCK is told that its part is gone, while the same page
  // asked for without a block is ready.
  resolveReference.mockImplementation(async ({ blockId }) =>
    ok(blockId ? { state: "missing-block" } : READY),
  );
  await followReference(BLOCK);
  renderWithTexts(<ReferenceDialog reference={BLOCK} recordDetails={() => null} onClose={() => {}} />);
  fireEvent.click(await screen.findByRole("button", { name: "Open page" }));
  // The click handler returns before the page has been resolved, so the target is awaited.
  await vi.waitFor(() => expect(target()).toMatchObject({ section: "pages", pageId: "guide" }));
});
