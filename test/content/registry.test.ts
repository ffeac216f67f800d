import { accessSync, copyFileSync, cpSync, renameSync, utimesSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import { openRegistry } from "@test/support/content-registry";
import { createPage } from "@test/support/content-store";
import { createFakeConnections, hostedBinding } from "@test/support/fake-connections";
import { tempDir } from "@test/support/sandbox";
import { expect, test, vi } from "vitest";

vi.mock("node:fs", { spy: true });

/** Workspaces "a" and "b" in folders, and "office", which is hosted; `active` is what the user looks at. */
function openHostedRegistry() {
  const { registry, projects } = openRegistry("a", "b");
  projects.push({ ...projects[0]!, id: "office", name: "Office", path: tempDir(), kind: "hosted" });
  const service = createFakeConnections();
  const window = { active: "a" as string | null };
  registry.configureHosted(service.hosted, () => window.active);
  const visible = async () => (await registry.visibleWorkspaces()).map(({ id }) => id);
  return { registry, service, window, visible };
}

test("shows a hosted workspace by itself, and the others without it", async () => {
  const { registry, service, window, visible } = openHostedRegistry();
  expect(await visible()).toEqual(["personal-content", "a", "b", "office"]);
  await expect(registry.store("office")).rejects.toThrow("access-removed");
  service.connect("office", hostedBinding("office"));
  expect(await visible()).toEqual(["personal-content", "a", "b"]);
  window.active = "office";
  expect(await visible()).toEqual(["personal-content", "office"]);
});

test("hands out one store for each sign-in", async () => {
  const { registry, service } = openHostedRegistry();
  service.connect("office", hostedBinding("office"));
  const [first, same] = await Promise.all([registry.store("office"), registry.store("office")]);
  expect(same).toBe(first);
  service.move("office");
  const next = await registry.store("office");
  expect(next).not.toBe(first);
  await expect(first.snapshot()).rejects.toThrow("access-removed");
  expect(await next.snapshot()).toMatchObject({ workspaceId: "office", contentWorkspaceId: "office" });
  await expect(registry.store("nobody")).rejects.toThrow("missing");
  await expect(registry.store(1)).rejects.toThrow("invalid");
});

test("the personal space follows the active workspace, unless it has a sign-in of its own", async () => {
  const { registry, service, window } = openHostedRegistry();
  const personal = async () => (await registry.store("personal-content")).hosted?.contentAuthorityId;
  expect(await personal()).toBeUndefined();
  window.active = "office";
  await expect(personal()).rejects.toThrow("access-removed");
  const mine = hostedBinding("mine", { visibility: "personal" });
  service.connect("office", hostedBinding("office"), mine);
  expect(await personal()).toBe("mine");
  // The same space over two connections: the end of one must not take the other along.
  service.connect("a", hostedBinding("a"), mine);
  window.active = "a";
  const overA = await registry.store("personal-content");
  service.disconnect("office");
  await overA.snapshot();
  service.connect("personal-content", hostedBinding("own", { visibility: "personal" }));
  expect(await personal()).toBe("own");
});

test("a store that was opened while it was read-only is opened again once it can be written", () => {
  const { registry } = openRegistry("a");
  registry.close();
  vi.mocked(accessSync).mockImplementation(() => {
    throw new Error("EROFS");
  });
  const readOnly = registry.get("a");
  // As SQLite opens such a file.
  readOnly.db?.pragma("query_only = ON");
  expect(() => readOnly.command(createPage("p"))).toThrow("readonly");
  expect(registry.get("a")).toBe(readOnly);
  expect(readOnly.snapshot().pages).toHaveLength(1);

  vi.mocked(accessSync).mockRestore();
  expect(registry.get("a").command(createPage("p")).pages).toHaveLength(2);
});

test("a workspace whose folder moved gets a new store, and one that is gone loses its store silently", async () => {
  const { registry, projects } = openRegistry("a", "b");
  const before = registry.get("a");
  const moved = join(tempDir(), "moved");
  renameSync(projects[0]!.path, moved);
  projects[0] = { ...projects[0]!, path: moved };
  const after = registry.get("a");
  expect(after).not.toBe(before);
  expect(before.closed).toBe(true);
  expect(after.snapshot().initialized).toBe(true);

  const changed = vi.fn();
  await registry.tick(changed);
  expect(changed).not.toHaveBeenCalled();
  writeFileSync(join(after.root, "pages/home/page.json"), "{}");
  const gone = registry.get("b");
  projects.pop();
  await registry.tick(changed);
  expect(changed.mock.calls).toEqual([["a"]]);
  expect(gone.closed).toBe(true);
});

test("a store goes on in the folder that is there, whoever made or replaced it", async () => {
  const { registry, projects } = openRegistry("a");
  const { root } = registry.get("a");
  const older = join(tempDir(), "older");
  cpSync(root, older, { recursive: true });
  renameSync(root, `${older}-aside`);
  renameSync(older, root);
  const changed = vi.fn();
  // Something else may read the store before the next look.
  registry.get("a");
  await registry.tick(changed);
  expect(changed.mock.calls).toEqual([["a"]]);
  await registry.tick(changed);
  expect(changed).toHaveBeenCalledOnce();
  registry.get("a").command(createPage("p"));
  registry.close();
  expect(registry.get("a").snapshot().pages).toMatchObject([{ id: "home" }, { id: "p", fileState: "ready" }]);

  projects.push({ ...projects[0]!, id: "b", path: tempDir() });
  expect(registry.get("b").snapshot().initialized).toBe(false);
  const other = new WorkspaceContentService("b", projects[1]!.path);
  other.command({ type: "initialize", starter: "blank" });
  const store = registry.get("b");
  expect(store.snapshot()).toEqual(other.snapshot());
  await registry.tick(changed);
  changed.mockClear();
  other.command(createPage("p"));
  expect(registry.get("b")).toBe(store);
  expect(store.snapshot()).toEqual(other.snapshot());
  await registry.tick(changed);
  await registry.tick(changed);
  expect(changed.mock.calls).toEqual([["b"]]);
  utimesSync(join(store.root, ".zol/state/workspace.sqlite"), 1, 1);
  expect(registry.get("b")).toBe(store);
});

test.each([
  ["that takes the place of the open one at once", renameSync, false],
  ["that takes the place of the open one after a while", renameSync, true],
  ["that is copied into the open one at once", copyFileSync, false],
  ["that is copied into the open one after a while", copyFileSync, true],
])("an older database %s is whole", async (_what, put, hasTicked) => {
  const { registry } = openRegistry("a");
  const database = join(registry.get("a").root, ".zol/state/workspace.sqlite");
  registry.close();
  const older = join(tempDir(), "older");
  cpSync(database, older);
  for (const id of ["p", "q"]) registry.get("a").command(createPage(id, { body: "x".repeat(50_000) }));
  if (hasTicked) await registry.tick(() => {});
  put(older, database);
  expect(
    registry
      .get("a")
      .command(createPage("new"))
      .pages.map(({ id }) => id),
  ).toEqual(["home", "new"]);
  expect(registry.get("a").db?.pragma("integrity_check", { simple: true })).toBe("ok");
});

test("the library lists what can be read, and says why the rest can't", async () => {
  const { registry, projects } = openRegistry("a", "b");
  registry.get("a").command(createPage("p", { body: "long" }));
  writeFileSync(join(registry.get("b").root, ".zol/model/content.json"), "{}");
  projects.push({ ...projects[0]!, id: "c", path: join(tempDir(), "missing") });
  const { workspaces } = await registry.contentLibrary();
  expect(workspaces).toMatchObject([
    { id: "personal-content", personal: true, status: "uninitialized" },
    { id: "a", status: "ready", pages: [{ id: "home" }, { id: "p" }] },
    { id: "b", status: "unavailable", error: "model" },
    { id: "c", status: "unavailable", error: "storage" },
  ]);
  expect(workspaces[1]!.pages[1]).not.toHaveProperty("body");
});

test("a template comes to another workspace with its views, once for each request", async () => {
  const { registry } = openRegistry("a", "b");
  const [source, target] = [registry.get("a"), registry.get("b")];
  const view = {
    id: "trips",
    revision: 1,
    title: "Trips",
    authorityId: "a",
    workspaceId: "r",
    modelDigest: "m",
    queryId: "trip:all",
    context: null,
    filters: {},
    sort: { field: "id", direction: "asc" as const },
    columns: [],
    layout: "table" as const,
  };
  source.command({ type: "save-view", expectedRevision: 0, view });
  const queryViews = [{ id: "trips", layout: "cards" as const }];
  source.command(createPage("t", { isTemplate: true, queryViews, tags: ["x"], body: "Hello" }));

  const copy = (destination: string, operation: string, revision = 1) =>
    registry.fromTemplateAsync("a", "t", revision, destination, operation);
  expect(await copy("b", "one")).toEqual({ workspaceId: "b", pageId: "one" });
  await copy("b", "one");
  await copy("b", "two");
  const { pages, savedViews } = target.snapshot();
  const id = expect.stringMatching(/^view-[0-9a-f]{40}$/);
  expect(savedViews).toEqual([{ ...view, id }]);
  const page = { isTemplate: false, body: "Hello", tags: ["x"], queryViews: [{ id, layout: "cards" }] };
  expect(pages.slice(1)).toMatchObject([
    { ...page, id: "one", title: "t" },
    { ...page, id: "two", title: "t (2)" },
  ]);
  await copy("a", "own");
  expect(source.snapshot().pages.at(-1)).toMatchObject({ id: "own", queryViews });

  await expect(copy("b", "three", 2)).rejects.toThrow("conflict");
  await expect(copy("nowhere", "three")).rejects.toThrow("access-removed");
  await expect(copy("b", "x".repeat(91))).rejects.toThrow("invalid");
});
