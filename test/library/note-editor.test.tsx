// @vitest-environment happy-dom

import { AgencyGuide } from "@renderer/library/destinations/agency-guide";
import { LibraryNote } from "@renderer/library/library-note";
import { LibraryProfileView } from "@renderer/library/library-profile";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { referenceToRecord } from "@shared/records/record-reference";
import type { GuidePage, LibraryProfile } from "@shared/records/travel-library";
import type { ZolResult } from "@shared/records/zol-result";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

const text = () => screen.getByLabelText<HTMLTextAreaElement>("Your first note");
const type = (value: string) => fireEvent.change(text(), { target: { value } });
const submit = () => act(async () => fireEvent.submit(text().form!));
const target = () => useContentNavigation.getState().target;

const save = vi.fn();
const close = vi.fn();

/** The note on one item, found from the given place. */
function openNote(place = "cusco") {
  let answer: (reply: ZolResult<string>) => void = () => {};
  save.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  const reference = referenceToRecord({ authorityId: "a", workspaceId: "w" }, "place", place);
  const library = { reference, query: { kind: "venue" as const, id: "inn" }, refresh: true };
  renderWithTexts(<LibraryNote workspaceId="ws" name="Harbour" library={library} close={close} />);
  return (reply: ZolResult<string>) => act(async () => answer(reply));
}

beforeEach(() => {
  vi.stubGlobal("oruDesktop", { zol: { saveLibraryNote: save } });
  useContentNavigation.getState().section("ws", "Harbour", "home");
});

afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
  localStorage.clear();
  vi.clearAllMocks();
});

test("a refused note stays, also for the item as found from another place", async () => {
  const reply = openNote();
  type("   ");
  await submit();
  expect(save).not.toHaveBeenCalled();
  type(" The corner room ");
  await submit();
  await submit();
  expect(save).toHaveBeenCalledOnce();
  expect(save.mock.lastCall?.[1]).toMatchObject({ note: " The corner room ", query: { id: "inn" } });
  expect(save.mock.lastCall?.[1]).not.toHaveProperty("refresh");
  await reply({ ok: false, error: "conflict", definitive: true });
  expect(text().value).toBe(" The corner room ");
  expect(text().disabled).toBe(false);
  expect(close).not.toHaveBeenCalled();
  cleanup();
  openNote("lima");
  expect(text().value).toBe(" The corner room ");
});

test("a saved note opens, unless the user has moved on meanwhile", async () => {
  for (const moves of [false, true]) {
    const reply = openNote();
    type("The corner room");
    await submit();
    if (moves) useContentNavigation.getState().section("ws", "Harbour", "files");
    await reply({ ok: true, value: "note-page" });
    expect(target()).toMatchObject(moves ? { section: "files" } : { section: "pages", pageId: "note-page" });
    expect(Object.values(localStorage)).not.toContain("The corner room");
    cleanup();
  }
  expect(close).toHaveBeenCalledTimes(2);
});

test("a full storage is told of, and keeps nobody from saving", async () => {
  const setItem = () => {
    throw new Error("full");
  };
  vi.stubGlobal("localStorage", { getItem: () => null, setItem, removeItem() {} });
  const reply = openNote();
  type("The corner room");
  expect(screen.getByRole("alert").textContent).toMatch(/^Draft could not be retained/);
  await submit();
  await reply({ ok: true, value: "note-page" });
  expect(close).toHaveBeenCalledOnce();
});

test("a note of another member takes nothing from the one being typed", async () => {
  const reference = referenceToRecord({ authorityId: "a", workspaceId: "w" }, "place", "cusco");
  const library = { reference, query: { kind: "venue" as const, id: "inn" } };
  const profile: LibraryProfile = {
    ...{ id: "inn", name: "The inn", kind: "venue", summary: "", category: "", planningDestinations: [] },
    ...{ website: null, sourceUrl: null, updatedAt: null, coordinates: null, supplier: null, venue: null },
    facts: {
      duration: "",
      pace: "",
      mobility: "",
      seasonality: "",
      amenities: "",
      bestFor: "",
      avoidFor: "",
    },
    ...{ relationship: null, usage: null },
  };
  const theirs: GuidePage = {
    ...{ id: "page", contentWorkspaceId: "c", title: "The inn", revision: 1, updatedAt: 1, state: "ready" },
    ...{ body: "Ask for Rosa\\\nor Ben", totalCharacters: 20, truncated: false },
  };
  const view = { workspaceId: "ws", name: "Harbour", setWriting: vi.fn() };
  const conflict = { ok: false, error: "conflict", definitive: true };
  const saveNote = vi.fn().mockResolvedValue(conflict);
  vi.stubGlobal("oruDesktop", { zol: { saveLibraryNote: saveNote, saveDestinationGuide: saveNote } });

  for (const withGuide of [
    (guide: GuidePage | null, isWriting = true) => (
      <AgencyGuide {...view} isWriting={isWriting} reference={reference} guide={guide} />
    ),
    (guide: GuidePage | null, isWriting = true) => (
      <LibraryProfileView {...{ ...view, isWriting, library, profile, guide }} open={vi.fn()} />
    ),
  ]) {
    const { rerender } = renderWithTexts(withGuide(null));
    type("The corner room");
    const typed = text();
    rerender(withGuide(theirs));
    screen.getByText("Ask for Rosa or Ben");
    expect(text()).toBe(typed);
    await submit();
    expect(screen.getByRole("alert").textContent).toMatch(/^The saved version changed/);
    expect(text().value).toBe("The corner room");
    // Closed, it can be opened again, and only as long as there is something in it.
    rerender(withGuide(theirs, false));
    screen.getByRole("button", { name: "Add a note" });
    localStorage.clear();
    rerender(withGuide(theirs, false));
    expect(screen.queryByRole("button", { name: "Add a note" })).toBeNull();
    cleanup();
  }
});
