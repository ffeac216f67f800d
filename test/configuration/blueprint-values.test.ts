import {
  availableSourceUpgrade,
  conflictReviewValues,
} from "@renderer/configuration/blueprint/blueprint-review-values";
import { effective } from "@renderer/configuration/blueprint/effective";
import {
  addNavigationItem,
  moveNavigationItem,
  navigationGroup,
} from "@renderer/configuration/customization/navigation";
import type { BlueprintRelease, BlueprintReview } from "@shared/records/blueprint-state";
import { VERSION } from "@test/frame/fixtures";
import { workspaceBlueprint } from "@test/support/records/blueprint";
import { expect, test } from "vitest";

function effectiveWith(customizations: string) {
  const definition = workspaceBlueprint();
  const active = { definition, customizations: JSON.parse(customizations) } as BlueprintRelease;
  const result = effective({ revision: 1, active, history: [], suggestion: definition, pending: null });
  return { definition, result };
}

test("the workspace's own parts replace, add and take away those of the release, which stays as it was", () => {
  const experience = { kind: "generic", navigation: ["task"] };
  const { definition, result } = effectiveWith(
    JSON.stringify({
      experience,
      "briefDefaults.trip": ["One"],
      "pageTemplates.trip": null,
      "added.part": 1,
    }),
  );
  expect(result).toMatchObject({ experience, briefDefaults: { trip: ["One"] }, added: { part: 1 } });
  expect(result.pageTemplates).not.toHaveProperty("trip");
  expect(definition).toEqual(workspaceBlueprint());
});

test.each([
  "__proto__.polluted",
  "constructor.polluted",
  "profiles.__proto__",
  "toString.polluted",
  "label.polluted",
  "profiles",
])("the path %s reaches nothing outside the blueprint", (path) => {
  const { result } = effectiveWith(`{ ${JSON.stringify(path)}: { "polluted": true } }`);
  expect({}).not.toHaveProperty("polluted");
  expect(Object.prototype.toString).not.toHaveProperty("polluted");
  expect(Object.getPrototypeOf(result.profiles)).toBe(Object.prototype);
  expect(result.label).toBe(workspaceBlueprint().label);
});

test("a decided conflict is sent with the workspace's value of every conflict", () => {
  const definition = workspaceBlueprint();
  const pending: BlueprintReview = {
    definition,
    customizations: { kept: 1 },
    resolutions: { earlier: "company" },
    sourceReleaseId: "travel-3",
    sourceEvent: 1,
    digest: null,
    errors: [],
    changes: [],
    conflicts: [
      { path: "experience", choice: null, local: { kind: "travel" } },
      { path: "briefDefaults.trip", choice: null },
    ],
  };
  expect(conflictReviewValues(pending, "experience", "blueprint")).toEqual({
    definition,
    customizations: { kept: 1, experience: { kind: "travel" }, "briefDefaults.trip": null },
    resolutions: { earlier: "company", experience: "blueprint" },
    sourceReleaseId: "travel-3",
  });
});

test("only a version that is pinned to the model's own source can be upgraded", () => {
  const latestAvailable = { id: "travel-2.5", label: "Travel 2.5" };
  const version = { ...VERSION, state: "update-available", latestAvailable } as const;
  const { model } = VERSION.source;
  expect(availableSourceUpgrade(version, model)).toEqual(latestAvailable);
  expect(availableSourceUpgrade(version, undefined)).toBeNull();
  expect(availableSourceUpgrade(version, { ...model, version: "other" })).toBeNull();
  expect(availableSourceUpgrade({ ...version, state: "review-upgrade" }, model)).toBeNull();
});

test.each([
  ["playbook_run", "travel", "automation"],
  ["message", "generic", "advanced"],
  ["task", "travel", "everyday"],
  ["trip", "travel", "everyday"],
  ["trip", "generic", "other"],
  ["trip_leg", "travel", "travel"],
  ["trip_budget", "travel", "finance"],
  ["time_session", "travel", "advanced"],
  ["constructor", "travel", "other"],
] as const)("%s of a %s workspace is among %s", (key, kind, group) => {
  expect(navigationGroup(key, kind)).toBe(group);
});

test("the sidebar's list takes each available item once, up to twelve, and keeps its ends", () => {
  const twelve = Array.from({ length: 12 }, (_, index) => `item${index}`);
  expect(addNavigationItem(["a"], "b", ["a", "b"])).toEqual(["a", "b"]);
  for (const [list, key] of [
    [["a"], "a"],
    [["a"], "gone"],
    [twelve, "b"],
  ] as const)
    expect(addNavigationItem([...list], key, ["a", "b"])).toEqual(list);

  expect(moveNavigationItem(["a", "b", "c"], 2, -1)).toEqual(["a", "c", "b"]);
  expect(moveNavigationItem(["a", "b"], 0, -1)).toEqual(["a", "b"]);
  expect(moveNavigationItem(["a", "b"], 1, 1)).toEqual(["a", "b"]);
});
