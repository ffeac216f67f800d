// @vitest-environment happy-dom

import { operationalCollectionRole } from "@renderer/pages/travel/collection-role";
import { TravelPageUpgrade } from "@renderer/pages/travel/travel-page-upgrade";
import { TRAVEL_SECTION_ROLES } from "@shared/content/travel-section";
import type { ContentPage } from "@shared/content/types";
import { contentPage, contentSnapshot } from "@test/support/content";
import { recordReference } from "@test/support/records/records";
import { renderWithTexts } from "@test/support/render";
import { cleanup, fireEvent, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";

const reference = recordReference("trip", "t");
const trip = contentPage("trip", { recordBinding: reference, revision: 7 });

afterEach(() => {
  cleanup();
  localStorage.clear();
});

function review(pages: ContentPage[]) {
  const command = vi.fn(async () => true);
  const snapshot = contentSnapshot({ pages: [trip, ...pages] });
  renderWithTexts(<TravelPageUpgrade snapshot={snapshot} page={trip} busy={false} command={command} />);
  const button = screen.queryByRole("button", { name: "Review page upgrade" });
  if (button) fireEvent.click(button);
  return { button, command };
}
const apply = () => screen.getByRole<HTMLButtonElement>("button", { name: "Apply reviewed page upgrade" });
const legacy = (id: string, fields: Partial<ContentPage> = {}) =>
  contentPage(id, {
    parentId: "trip",
    source: { kind: "template", id: `builtin-travel/1/${id}` },
    ...fields,
  });

test("the top page called home leads to the workspace, and template pages to their collections", () => {
  const template = (role: string) => ({ kind: "template" as const, id: `builtin-travel/1/${role}` });
  expect(operationalCollectionRole(contentPage("home"))).toBe("home");
  expect(operationalCollectionRole(contentPage("home", { parentId: "p" }))).toBeNull();
  expect(operationalCollectionRole(contentPage("home", { source: template("workspace") }))).toBe("workspace");
  expect(operationalCollectionRole(contentPage("a", { source: template("trips") }))).toBe("trips");
  expect(operationalCollectionRole(contentPage("a", { source: template("suppliers") }))).toBeNull();
});

test("the upgrade keeps the pages there are, adds the others, and says which revisions it means", () => {
  localStorage.setItem("content-draft:w:store:elsewhere", "{}");
  const { command } = review([legacy("itinerary", { title: "Days" }), contentPage("elsewhere")]);
  const lines = screen.getAllByRole("listitem").map(({ textContent }) => textContent);
  expect(lines).toHaveLength(12);
  expect(lines[0]).toBe("Days · Writing and files preserved");
  expect(lines[5]).toBe("Invoices · New page → Money");
  fireEvent.click(apply());
  expect(command).toHaveBeenCalledWith({
    type: "prepare-operational-pages",
    id: "trip",
    expectedRevision: 7,
    expectedPages: [{ id: "itinerary", revision: 1 }],
    protectedPageIds: ["elsewhere"],
  });
});

test.each([
  ["holds unsaved writing", {}, "itinerary"],
  ["has a changed file", { fileState: "conflict" as const }, "none"],
])("nothing is upgraded while one of the pages %s", (_, fields, draftOf) => {
  localStorage.setItem(`content-draft:w:store:${draftOf}`, "{}");
  review([legacy("itinerary", fields)]);
  screen.getByText("Save or resolve local drafts before upgrading these pages.");
  expect(apply().disabled).toBe(true);
});

test("nothing is offered once every section has its page, wherever that lies, the trash included", () => {
  const pages = TRAVEL_SECTION_ROLES.map((section) =>
    contentPage(section, {
      operational: { format: "travel-section/1", section, reference },
      trashRootId: section === "time" ? section : null,
    }),
  );
  expect(review([...pages, legacy("budget")]).button).toBeNull();
});
