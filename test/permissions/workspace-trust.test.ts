/*
 * Checks which folders count as trusted, both in memory and in the JSON list on disk. A change
 * applies in memory at once while its save runs on, so the tests compare the store's answer with
 * the file separately. Most use the store directly; the last goes through the bridge to see what a
 * running engine is told.
 */
import { existsSync, mkdirSync, readFileSync, renameSync, rmdirSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { WorkspaceTrustStore } from "@main/trust/workspace-trust";
import { startEngineHost } from "@test/engine/engine-host";
import { freshHome } from "@test/support/sandbox";
import { beforeEach, expect, test, vi } from "vitest";

/**
 * Set again before each test to a path in a fresh home. The last test points it at the host's own
 * data folder.
 */
let file: string;
const stored = () => JSON.parse(readFileSync(file, "utf8"));

beforeEach(() => {
  file = join(freshHome().dataDir, "trusted-workspaces.json");
});

test("nothing is trusted or written until the user says so", async () => {
  const store = new WorkspaceTrustStore();
  await Promise.all([store.revoke("/a"), store.trust(""), store.trust(null)]);
  expect(["/a", "", null].some((path) => store.isTrusted(path))).toBe(false);
  expect(existsSync(file)).toBe(false);
});

test("trust is for exactly one folder, counts at once and survives a restart", async () => {
  const store = new WorkspaceTrustStore();
  // The saves are deliberately not awaited before the check below. Paths are normalized: "/a/b/"
  // loses its slash, and "/c/../c" revokes "/c".
  const saves = [store.trust("/a/b/"), store.trust("/c"), store.trust("/d"), store.revoke("/c/../c")];
  expect(["/a/b", "/a/B", "/a/b/c", "/c"].map((path) => store.isTrusted(path))).toEqual([
    true,
    false,
    false,
    false,
  ]);
  await Promise.all(saves);
  expect(stored()).toEqual(["/a/b", "/d"]);
  expect(new WorkspaceTrustStore().isTrusted("/d")).toBe(true);
});

// A relative path is resolved against the working directory. An object or broken JSON yields no
// paths, and the new entry is still saved.
test.each([
  ['[1, "", "/kept", "relative"]', ["/kept", resolve("relative")]],
  ['{"/a": true}', []],
  ['["/a"', []],
])("of the file %s only paths are taken", async (content, paths) => {
  writeFileSync(file, content);
  await new WorkspaceTrustStore().trust("/new");
  expect(stored()).toEqual([...paths, "/new"]);
});

test("a change that can't be saved still holds for this run", async () => {
  const complaint = vi.spyOn(console, "error").mockImplementation(() => {});
  // A folder in the file's place makes the save fail.
  mkdirSync(file);
  const store = new WorkspaceTrustStore();
  await store.trust("/a");
  expect(store.isTrusted("/a")).toBe(true);
  expect(complaint).toHaveBeenCalledOnce();
});

test("a revocation fails for as long as it can't be saved, and still takes the trust from the engine", async () => {
  const host = await startEngineHost();
  const { setWorkspaceTrust, workspaceStatus } = host.bridge.permissionRules;
  await setWorkspaceTrust(true);
  await host.bridge.oru.start();
  file = getGuiDataPath("trusted-workspaces.json");
  renameSync(file, `${file}.aside`);
  mkdirSync(file);

  await expect(setWorkspaceTrust(false)).rejects.toThrow("trusted again after a restart");
  expect(await workspaceStatus()).toMatchObject({ trusted: false });
  expect(host.engine.processes().at(-1)?.env.ORU_DESKTOP_WORKSPACE_TRUSTED).toBe("0");
  // Trust is already gone from memory here, but the saved list still holds it, so a repeated
  // revocation must try the save again and not report success.
  await expect(setWorkspaceTrust(false)).rejects.toThrow("trusted again after a restart");

  rmdirSync(file);
  renameSync(`${file}.aside`, file);
  await setWorkspaceTrust(false);
  expect(stored()).toEqual([]);
});
