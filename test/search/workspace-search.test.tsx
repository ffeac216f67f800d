// @vitest-environment happy-dom

import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useReferencePreview } from "@renderer/references/previewed-reference";
import { WorkspaceSearch } from "@renderer/search/workspace-search";
import { useAppStore } from "@renderer/store/app-store";
import type { ReferenceMatch, WorkspaceSearchResult } from "@shared/content/types";
import type { LocalReference } from "@shared/content/workspace-references";
import { entityOf, recordModel } from "@test/support/records/record-model";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { ok, press, REFUSED, scriptContent, titles, type } from "./scripted-content";

const store = useAppStore.getState;
const target = () => useContentNavigation.getState().target;
const click = (text: string) => fireEvent.click(screen.getByText(text, { selector: "strong, button" }));

function hit(label: string, targetKind: LocalReference["targetKind"], blockId = ""): ReferenceMatch {
  const reference = { workspaceId: "store", itemId: label, targetKind, blockId, revision: 0 };
  return {
    label,
    breadcrumb: "",
    workspaceName: "",
    reference: { authority: "workspace-content", ...reference },
  };
}

const TRIP = { authority: "zol", authorityId: "a", workspaceId: "w", entity: "trip" } as const;
const HITS: ReferenceMatch[] = [
  {
    ...hit("Azores", "page"),
    reference: { ...TRIP, itemId: "7", targetKind: "record", blockId: "", revision: 0 },
  },
  hit("Guide", "page"),
  hit("Hotels", "section", "b1"),
  hit("invoice.csv", "file"),
];
const found = (items = HITS, records: WorkspaceSearchResult["records"] = "ready") => ok({ items, records });
const readyIn = (workspaceId: string) =>
  ok({ state: "ready" as const, workspaceId, workspaceName: "", title: "", revision: 1 });

function openSearch(content = scriptContent()) {
  content.searchWorkspace.mockResolvedValue(found());
  content.resolveReference.mockResolvedValue(readyIn("harbour"));
  store().setWorkspaceSearch(true);
  renderWithTexts(<WorkspaceSearch />);
  return content;
}

async function searchFor(query: string) {
  const content = openSearch();
  type(query);
  await screen.findByText("Top matches in this workspace.");
  return content;
}

test("without a query it offers six pages, then the sections and collections", async () => {
  const content = scriptContent();
  content.model.mockResolvedValue(
    ok(
      recordModel([entityOf("boat")], {
        presentation: { status: "ready", experience: { kind: "generic", navigation: ["boat"] } },
      }),
    ),
  );
  content.searchWorkspace.mockResolvedValueOnce(
    found([...HITS, ...[..."abcdef"].map((name) => hit(name, "page"))]),
  );
  openSearch(content);
  await screen.findByText("Guide");
  expect(titles()).toEqual(["Guide", ..."abcde", "Home", "boats", "Pages", "Files", "Settings"]);
  click("boats");
  await waitFor(() => expect(target()).toMatchObject({ section: "collection", entityKey: "boat" }));
});

test("asks once per pause in typing, filters without asking, and follows its own workspace's changes", async () => {
  const { searchWorkspace, announceChange } = await searchFor("lisbon");
  type("lisbon ");
  click("Records");
  act(() => announceChange("other"));
  expect(titles()).toEqual(["Azores"]);
  expect(searchWorkspace.mock.calls).toEqual([[{ workspaceId: "harbour", query: "lisbon" }]]);

  searchWorkspace.mockResolvedValue(found([]));
  act(() => announceChange("harbour"));
  screen.getByText("Searching this workspace…");
  await screen.findByText("No matches for “lisbon”.");
});

test("a late answer to an earlier query changes nothing, and a failure can be tried again", async () => {
  const { searchWorkspace } = openSearch();
  let answerLate = () => {};
  const late = new Promise<ReturnType<typeof found>>((resolve) => {
    answerLate = () => resolve(found());
  });
  searchWorkspace.mockReturnValueOnce(late).mockResolvedValueOnce(REFUSED);
  await waitFor(() => expect(searchWorkspace).toHaveBeenCalled());
  type("home");
  await screen.findByText("Search could not be completed.");
  await act(async () => answerLate());
  expect(titles()).toEqual(["Home"]);
  click("Try again");
  await screen.findByText("Azores");
});

test.each([
  ["Azores", { section: "record", record: { ...TRIP, recordId: "7" } }, undefined],
  ["Hotels", { section: "pages", pageId: "Hotels", blockId: "b1" }, undefined],
  ["invoice.csv", { section: "files" }, "invoice.csv"],
])("choosing %s opens its place", async (title, place, previewed) => {
  useReferencePreview.setState({ reference: null });
  await searchFor("lisbon");
  click(title);
  await waitFor(() => expect(target()).toMatchObject({ workspaceId: "harbour", ...place }));
  expect(store()).toMatchObject({ workspaceSearchOpen: false, currentView: "project" });
  expect(useReferencePreview.getState().reference?.itemId).toBe(previewed);
});

test.each([
  ["opens what is found for them", () => {}, "7"],
  ["opens nothing once more is typed", () => type("lisbon by"), undefined],
  ["opens nothing once something else is marked", () => press("ArrowDown"), undefined],
])("Enter right behind the words %s", async (_, goOn, recordId) => {
  const { searchWorkspace } = openSearch();
  await screen.findByText("Guide");
  type("lisbon");
  press("Enter");
  goOn();
  await waitFor(() => expect(searchWorkspace).toHaveBeenCalledTimes(2));
  await act(async () => {});
  expect(target()?.record?.recordId).toBe(recordId);
  expect(store().workspaceSearchOpen).toBe(recordId === undefined);
});

test("what is marked stays so when results come in above it, and Enter waits while it is looked for again", async () => {
  const { announceChange } = openSearch();
  await screen.findByText("Guide");
  const marked = () => screen.getByRole("option", { selected: true }).querySelector("strong")?.textContent;
  type("s");
  press("ArrowDown");
  expect(marked()).toBe("Files");
  await screen.findByText("Azores");
  expect(marked()).toBe("Files");

  for (const _ of ["Pages", "invoice.csv", "Hotels"]) press("ArrowUp");
  expect(marked()).toBe("Hotels");
  act(() => announceChange("harbour"));
  expect(titles()).toEqual(["Pages", "Files", "Settings"]);
  press("Enter");
  await waitFor(() => expect(target()).toMatchObject({ section: "pages", pageId: "Hotels" }));
});

test("Enter behind the whole name of a place doesn't wait for what else has it", async () => {
  const { searchWorkspace } = openSearch();
  await screen.findByText("Guide");
  searchWorkspace.mockReturnValue(new Promise(() => {}));
  type("settings");
  press("Enter");
  await waitFor(() => expect(store().workspaceSearchOpen).toBe(false));
});

test.each([ok({ state: "trashed" as const }), readyIn("other"), REFUSED])(
  "a hit that has gone keeps the search open: %j",
  async (reply) => {
    (await searchFor("lisbon")).resolveReference.mockResolvedValue(reply);
    for (const key of ["ArrowUp", "ArrowDown", "Enter"]) press(key);
    await screen.findByText(/no longer available/);
    expect(document.activeElement).toHaveProperty("value", "lisbon");
    expect(target()).toBeNull();
  },
);

test("closing while a hit is being looked up leaves the view as it is", async () => {
  await searchFor("lisbon");
  click("Guide");
  fireEvent.click(screen.getByLabelText("Close search"));
  await act(async () => {});
  expect(store().currentView).toBe("home");
});
