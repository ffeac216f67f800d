// @vitest-environment happy-dom
import { blueprintFacts, compactBlueprintVersionText } from "@renderer/content/blueprint-version-text";
import { familyNavigation, familyNavigationLabel } from "@renderer/content/family-navigation";
import {
  accountAmongAlike,
  describeEntry,
  personalEntry,
  workspaceEntry,
} from "@renderer/frame/switcher/picker-entries";
import { calmRuntimeState, indicatedState, runtimeState } from "@renderer/sessions/runtime-state";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { BUNDLED_LANGUAGES } from "@shared/i18n/languages";
import { i18n, t } from "@shared/i18n/translate";
import { labelAmongAlike } from "@shared/workspaces/alike";
import { expect, test } from "vitest";
import { connection, VERSION, workspace } from "./fixtures";

test.each([
  ["running", null, undefined, "idle", "Ready"],
  ["stopped", null, undefined, "stopped", "Ready"],
  ["stopped", "failed", "failed", "failed", "Needs attention"],
  ["starting", "needs-approval", "working", "needs approval", "Needs your decision"],
  ["error", "completed", "completed", "failed", "Needs attention"],
  ["error", "working", "working", "working", "Needs attention"],
  ["starting", "failed", "working", "working", "Needs attention"],
  ["running", "completed", "completed", "completed", "Reply ready to review"],
] as const)("%s and %s: mark %s, word %s, calmly %s", (status, activity, ...readings) => {
  const runtime = { status, activity };
  expect([indicatedState(runtime), runtimeState(runtime, t), calmRuntimeState(runtime, t)]).toEqual(readings);
});

test("the answered question of a command waits for nobody", () => {
  const asked = { status: "running", activity: "needs-approval", asksBetweenTurns: true } as const;
  expect([indicatedState({ ...asked, hasQuestion: true }), indicatedState(asked)]).toEqual([
    "needsApproval",
    undefined,
  ]);
});

test("a family has an area for trips only when it travels, and none for settings", () => {
  const ids = (travel: boolean) =>
    familyNavigation(travel)
      .map(({ id }) => id)
      .join(" ");
  expect(ids(false)).toBe("home communication money family planning household documents");
  expect(ids(true)).toBe("home communication money family planning household family-trips documents");
  familyNavigation(false)[0]?.sections.pop();
  expect(familyNavigation(false)[0]?.sections).toEqual(["home"]);
});

test.each(BUNDLED_LANGUAGES)("in %s no area of a household is called like the private messages", (lng) => {
  const areas = familyNavigation(true).map(({ id }) =>
    familyNavigationLabel(id, (key) => i18n.t(key, { lng })),
  );
  expect(areas).not.toContain(i18n.t("commsView.title", { lng }));
});

const upgradable = {
  ...VERSION,
  state: "update-available",
  latestAvailable: { id: "2.5", label: "2.5" },
} as const;

test.each([
  [{}, null, "Version unknown"],
  [{}, connection({ blueprintVersion: upgradable }), "Travel 2.4 · 2.5 available"],
  [
    { blueprintVersion: upgradable },
    connection({ availability: "offline" }),
    "Travel 2.4 · Update check unavailable",
  ],
  [
    { blueprintVersion: { ...VERSION, custom: true } },
    connection({ workspaceSlug: "harbour" }),
    "Travel 2.4 · Custom harbour.v3 · Current",
  ],
  [
    { blueprintVersion: VERSION, modelSource: { ...VERSION.source.model, digest: "other" } },
    connection(),
    "Model travel · Blueprint unverified",
  ],
  [{ presentation: { status: "ready", version: "7" } } as const, null, "Presentation 7 · Source unverified"],
])("blueprint text %#", (model, hosted, text) => {
  expect(compactBlueprintVersionText(blueprintFacts(model, hosted), t)).toBe(text);
});

test("of projects that are called alike, each says where it lies", () => {
  const named = (name: string, path: string) => workspace(path, { name, path });
  const paths = ["/w/a/app", "/w/b/app", "/w/a/lib/web", "/w/b/lib/web"];
  const all = [...paths.map((path) => named(path.split("/").at(-1)!, path)), named("docs", "/w/docs")];
  expect(all.map((each) => labelAmongAlike(each, all))).toEqual([
    "app · a/app",
    "app · b/app",
    "web · a/lib/web",
    "web · b/lib/web",
    "docs",
  ]);
});

test("of the rows of one workspace that two accounts share, each says whose it is", () => {
  const rowOf = (id: string, workspaceName = "Harbour") =>
    workspaceEntry(workspace(id, { kind: "hosted" }), [
      { workspaceId: id, connection: connection({ workspaceName, accountEmail: `${id}@example.com` }) },
    ]);
  const rows = [rowOf("ada"), rowOf("ben"), rowOf("eve", "Quay"), workspaceEntry(workspace("Quay"), [])];
  const accounts = ["ada@example.com", "ben@example.com", "", ""];
  expect(rows.map((row) => accountAmongAlike(row, rows))).toEqual(accounts);
});

test("what the switcher says under a name", () => {
  const catalog = [
    { workspaceId: "team", connection: connection({ personal: connection().binding }) },
    {
      workspaceId: "family",
      connection: connection({ zol: { authorityId: "z", workspaceId: "family-groceries" } }),
    },
  ];
  const line = (record = workspace("team"), model?: null) =>
    describeEntry(workspaceEntry(record, catalog), model, t);
  expect(line()).toBe("Team · Loading workspaces…");
  expect(line(workspace("team"), null)).toBe("Team · Version unknown");
  expect(line(workspace("family"))).toBe("Team");
  expect(line(workspace("lost", { kind: "hosted" }))).toBe(
    "Team · Connection needs attention · Version unknown",
  );
  expect(line(workspace("tab", { kind: "worktree" }))).toBe("On this computer");
  const ofOwner = connection({ binding: { ...connection().binding, visibility: "personal" } });
  const bound = workspaceEntry(workspace("notes"), [{ workspaceId: "notes", connection: ofOwner }]);
  expect([bound.name, describeEntry(bound, undefined, t)]).toEqual(["notes", "Only you"]);

  const personal = (reached: HostedConnection | null) =>
    describeEntry(personalEntry(reached, t), undefined, t);
  expect(personal(ofOwner)).toBe("Only you");
  expect(personal(catalog[0]!.connection)).toBe("Only you");
  expect(personal(catalog[1]!.connection)).toBe("On this computer");
  expect(personal({ ...ofOwner, availability: "disconnected", showsOwnContent: true })).toBe(
    "On this computer",
  );
});
