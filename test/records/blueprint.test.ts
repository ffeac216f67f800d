import { validBlueprintState } from "@shared/records/blueprint-state";
import {
  validBlueprint,
  validBlueprintProjection,
  validChildTree,
} from "@shared/records/workspace-blueprint";
import { workspaceBlueprint } from "@test/support/records/blueprint";
import { accepted, changed } from "@test/support/records/changed";
import { expect, test } from "vitest";

const CLIENT_PAGE = { format: "client-page/1", widgets: [] };
const PERSON_PAGE = { format: "person-page/1", widgets: [] };

test("a blueprint holds configuration of the known forms only", () => {
  const good: [string, unknown][] = [
    ["operationalDefaults.time.roundingMinutes", "15"],
    ["creationFlows", undefined],
    ["pageTemplates.client.presentation", CLIENT_PAGE],
    ["pageTemplates.trip.presentation.widgets", []],
  ];
  expect(validBlueprint(workspaceBlueprint())).toBe(true);
  expect(accepted(validBlueprint, workspaceBlueprint(), good)).toHaveLength(good.length);

  const trip = "pageTemplates.trip";
  const [child] = workspaceBlueprint().pageTemplates.trip?.children ?? [];
  const widget = { kind: "route", span: "full" };
  const refused: [string, unknown][] = [
    ["experience", { kind: "generic", navigation: [] }],
    ["requires.0.version", undefined],
    ["requires.0.digest", "short"],
    [`${trip}.presentation`, null],
    [`${trip}.presentation`, CLIENT_PAGE],
    [`${trip}.presentation.cover`, undefined],
    [`${trip}.presentation.widgets`, [widget, widget]],
    [`${trip}.presentation.widgets.0.size`, 2],
    [`${trip}.collection.key`, "constructor"],
    [`${trip}.collection.label`, " "],
    [`${trip}.children.1.parentKey`, "unknown"],
    [`${trip}.children.0.presentation.section`, "photos"],
    [`${trip}.children`, Array.from({ length: 17 }, (_, n) => ({ ...child, key: `${n}` }))],
    ["pageTemplates.client.children", [child]],
    ["pageTemplates.person", { ...workspaceBlueprint().pageTemplates.client, presentation: PERSON_PAGE }],
    ["pageTemplates.__proto__", {}],
    ["creationFlows.trip.steps", []],
    ["operationalDefaults.time.roundingMinutes", 7],
    ["briefDefaults.client", Array(9).fill("")],
  ];
  expect(accepted(validBlueprint, workspaceBlueprint(), refused)).toEqual([]);
});

test("child pages hang in a tree", () => {
  const child = (key: string, parentKey?: string) => ({ key, ...(parentKey && { parentKey }) });
  expect(validChildTree([child("a", "b"), child("b"), child("c", "a")])).toBe(true);
  expect(validChildTree([child("a", "b"), child("b", "a")])).toBe(false);
  expect(validChildTree([child("a", "a")])).toBe(false);
  expect(validChildTree([child("a"), child("a")])).toBe(false);
  expect(validChildTree([child("a"), null])).toBe(false);
  expect(validChildTree([{ key: "a", parentKey: null }])).toBe(false);
});

test("a projection is ready with a blueprint, or incompatible with reasons", () => {
  const identity = { key: "travel", version: "2", label: "Travel", digest: "d", revision: "1" };
  const ready = { ...identity, status: "ready", effective: workspaceBlueprint() };
  const errors = [{ path: "profiles.boat", code: "unknown-entity" }];
  expect(validBlueprintProjection(ready)).toBe(true);
  expect(validBlueprintProjection({ ...identity, status: "incompatible", errors })).toBe(true);
  expect(validBlueprintProjection({ ...identity, status: "incompatible" })).toBe(false);
  expect(validBlueprintProjection(changed(ready, "effective.format", "other"))).toBe(false);
});

test("a pending change needs a sound definition unless it reports errors", () => {
  const definition = workspaceBlueprint();
  const signed = { digest: "d", by: "Ada", at: "today", reviewDigest: "r" };
  const release = { ...signed, definition, customizations: {} };
  const state = {
    revision: 3,
    active: release,
    history: [release],
    suggestion: definition,
    pending: {
      customizations: {},
      resolutions: {},
      digest: null,
      errors: [] as object[],
      conflicts: [{ path: "label", choice: null }],
      changes: [],
      definition,
    },
  };
  expect(validBlueprintState(state)).toBe(true);
  const withErrors = changed(state, "pending.errors", [{ path: "label", code: "missing" }]);
  expect(validBlueprintState(changed(withErrors, "pending.definition", undefined))).toBe(true);
  const refused: [string, unknown][] = [
    ["active", undefined],
    ["history", Array(51).fill(release)],
    ["pending.definition", undefined],
    ["pending.sourceReleaseId", "release-1"],
    ["pending.conflicts.0.choice", "mine"],
  ];
  expect(accepted(validBlueprintState, state, refused)).toEqual([]);
});
