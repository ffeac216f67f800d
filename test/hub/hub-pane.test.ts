/*
 * Checks which pane a navigation place leads to, given the workspace's model and whether that is
 * still loading. A table runs places against a travel, a generic and a family model, so one
 * section can give different panes. The last test takes the model away to separate what needs it
 * from what doesn't.
 */
import { type HubPane, hubPane } from "@renderer/hub/hub-pane";
import type { ContentNavigationTarget } from "@renderer/navigation/navigation-target";
import type { ZolModel } from "@shared/records/zol-model";
import { entityOf, recordModel, travelModel } from "@test/support/records/record-model";
import { recordReference } from "@test/support/records/records";
import { expect, test } from "vitest";

/**
 * Only the section is required, so a case can leave out details such as the record and show what
 * happens without them.
 */
type Place = Partial<ContentNavigationTarget> & Pick<ContentNavigationTarget, "section">;

/** Collections are told by their entity. */
function shown(place: Place, model: ZolModel | null, loading = false): string {
  const pane: HubPane = hubPane(place, model, loading);
  return pane.kind === "collection" ? `collection of ${pane.entity.key}` : pane.kind;
}

const travel = travelModel();
/**
 * Without client or trip entities, travel sections have nothing to list here and fall back to the
 * overview.
 */
const generic = recordModel([entityOf("project"), entityOf("place")]);
const family = recordModel([entityOf("household"), entityOf("personal_trip")], {
  workspaceKind: "shared_workspace",
});
const record = (entity: string): Place => ({ section: "record", record: recordReference(entity, "1") });
/**
 * Entity and id match a valid trip and only the workspace differs, so a refusal can't have another
 * cause.
 */
const elsewhere = { ...recordReference("trip", "1"), workspaceId: "another" };
/**
 * The reference is valid by default. The library then depends on the model's placeLibrary, and
 * with that set, on the reference's workspace.
 */
const library = (reference = recordReference("trip", "1")): Place => ({
  section: "library",
  library: { reference, query: { kind: "venue" } },
});

// A missing target and a wrong one differ: a record section without a record, or a collection of
// an unknown entity, gives the overview, while a record that can't belong here is "unavailable".
test.each<[place: Place, model: ZolModel, pane: string]>([
  [{ section: "home" }, travel, "overview"],
  [{ section: "clients" }, travel, "collection of client"],
  [{ section: "trips" }, travel, "collection of trip"],
  [{ section: "collection", entityKey: "traveler" }, travel, "collection of traveler"],
  [{ section: "collection", entityKey: "unknown" }, travel, "overview"],
  [{ section: "work" }, travel, "work"],
  [record("trip"), travel, "record"],
  [record("unknown"), travel, "unavailable"],
  [{ section: "record", record: elsewhere }, travel, "unavailable"],
  [{ section: "record" }, travel, "overview"],
  [library(), travel, "unavailable"],
  [library(), { ...travel, placeLibrary: true }, "library"],
  [library(elsewhere), { ...travel, placeLibrary: true }, "unavailable"],

  [{ section: "clients" }, generic, "overview"],
  [{ section: "family-week" }, generic, "overview"],
  [record("place"), generic, "destination"],

  [{ section: "home" }, family, "family-home"],
  [{ section: "family-money" }, family, "family-area"],
  [{ section: "work" }, family, "family-work"],
  [{ section: "trips" }, family, "collection of personal_trip"],
  [record("personal_trip"), family, "family-trip"],
  [record("household"), family, "record"],
])("%o is shown as it fits the workspace", (place, model, pane) => {
  expect(shown(place, model)).toBe(pane);
});

test("pages, files and settings never wait for the model; the rest shows the landing without one", () => {
  // No model and still loading is the hardest case; these sections must show their content even
  // then.
  for (const section of ["pages", "files", "explorer"] as const)
    expect(shown({ section }, null, true)).toBe("content");
  expect(shown({ section: "settings" }, null, true)).toBe("settings");
  // Without a model, the loading flag decides between waiting and the landing. Once a model is
  // there the flag no longer matters, so a reload doesn't take the collection off the screen.
  expect(shown({ section: "trips" }, null, true)).toBe("loading");
  expect(shown({ section: "trips" }, null)).toBe("landing");
  expect(shown({ section: "trips" }, travel, true)).toBe("collection of trip");
});
