/*
 * Covers the ways permission rules enter and leave the app: validation of parsed data, the global
 * and workspace files, and export and import through dialogs. The file tests go through the bridge
 * and then look at the disk or read the rules back. Many of them set up links or broken files
 * first, because a workspace folder's content can come from a repository and not from the user.
 */
import { mkdirSync, readFileSync, symlinkSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { getGlobalPermissionRulesPath } from "@main/trust/rules-paths";
import { type PermissionRule, validatePermissionRulesFile } from "@shared/permissions/permission-rules";
import { startEngineHost } from "@test/engine/engine-host";
import { tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";

/**
 * One rule has an empty match and the other has none. Both are valid, and they must come back from
 * a file unchanged.
 */
const rules: PermissionRule[] = [
  { action: "allow", tool: "bash", match: "" },
  { action: "deny", tool: "*" },
];
/**
 * The rule under test comes after a valid one, so the "rule 2" in the messages proves that rules
 * are counted from 1.
 */
const withSecondRule = (rule: unknown) => ({ version: 1, rules: [rules[0], rule] });

// The order of checks matters: the second case has both a wrong version and an extra key, and the
// key is reported. A version of "1" as text is not converted, and a match of null is refused
// although a missing match is fine.
it.each([
  [[], "permission rules must be a JSON object"],
  [{ version: 2, more: 1 }, 'unknown key "more" in permission rules file'],
  [{ version: "1", rules }, "unsupported permission rules version (expected 1)"],
  [{ version: 1 }, '"rules" must be an array'],
  [withSecondRule(null), "rule 2 must be an object"],
  [withSecondRule({ action: "ask", tool: "a" }), 'rule 2: action must be "allow" or "deny"'],
  [withSecondRule({ action: "deny", tool: "" }), "rule 2: tool must be a non-empty string"],
  [withSecondRule({ action: "deny", tool: "a", match: null }), "rule 2: match must be a string"],
])("refuses %j", (data, message) => expect(() => validatePermissionRulesFile(data)).toThrow(message));

it("does not read a device that a repository names as its rules", async () => {
  const { bridge, workspace } = await startEngineHost();
  mkdirSync(join(workspace.path, ".oru-desktop"));
  // Reading /dev/zero never reaches an end, so the file type has to be checked before the content
  // is read.
  symlinkSync("/dev/zero", join(workspace.path, ".oru-desktop/permission-rules.json"));
  expect(await bridge.permissionRules.get("workspace")).toEqual({
    ok: false,
    error: "permission rules must be a regular file",
  });
});

it("saves, reports and removes a workspace's rules", async () => {
  const { bridge, workspace } = await startEngineHost();
  const { get, set, workspaceStatus, removeWorkspace } = bridge.permissionRules;
  // Saving twice shows that the workspace is entered just once in the acknowledged list checked
  // below.
  await set("workspace", rules);
  expect(await set("workspace", rules)).toEqual({ ok: true });
  expect(await get("workspace")).toEqual({ ok: true, rules, exists: true });
  expect(await get("global")).toEqual({ ok: true, rules: [], exists: false });
  expect((await bridge.settings.getAll()).permissionRulesAckWorkspaces).toEqual([workspace.path]);
  expect(await workspaceStatus()).toEqual({
    hasWorkspaceRules: true,
    workspacePath: workspace.path,
    acknowledged: true,
    trusted: false,
    hasAllowRules: true,
  });

  // A file that can't be parsed still counts as present, but no allow rules are reported from it.
  writeFileSync(join(workspace.path, ".oru-desktop/permission-rules.json"), "{");
  expect(await get("workspace")).toMatchObject({ ok: false });
  expect(await workspaceStatus()).toMatchObject({ hasWorkspaceRules: true, hasAllowRules: false });
  // The two removals run one after the other, and the second succeeds although nothing is left to
  // remove.
  expect([await removeWorkspace(), await removeWorkspace()]).toEqual([{ ok: true }, { ok: true }]);
  expect(await get("all" as never)).toEqual({ ok: false, error: 'scope must be "global" or "workspace"' });
});

it("leaves the global rules alone when a repository links its rules folder to them", async () => {
  const { bridge, workspace } = await startEngineHost();
  const { get, set, removeWorkspace } = bridge.permissionRules;
  await set("global", rules);
  // The link covers the whole folder, so deleting or saving inside it would hit the global file.
  // Both calls must refuse, and the global rules are read back to prove it.
  symlinkSync(dirname(getGlobalPermissionRulesPath()), join(workspace.path, ".oru-desktop"));
  const refusal = { ok: false, error: expect.stringContaining(".oru-desktop is a link") };
  expect([await removeWorkspace(), await set("workspace", [])]).toEqual([refusal, refusal]);
  expect(await get("global")).toEqual({ ok: true, rules, exists: true });
});

it("follows a link to the user's own rules, and none that a repository has in their place", async () => {
  const { bridge, workspace } = await startEngineHost();
  const own = join(tempDir("dotfiles"), "rules.json");
  // The target doesn't exist yet, so the global save has to create it through the link. The
  // workspace link points to the same target, and an empty list written through it would wipe out
  // the user's rules.
  symlinkSync(own, getGlobalPermissionRulesPath());
  mkdirSync(join(workspace.path, ".oru-desktop"));
  symlinkSync(own, join(workspace.path, ".oru-desktop/permission-rules.json"));
  await bridge.permissionRules.set("global", rules);
  await bridge.permissionRules.set("workspace", []);
  expect(JSON.parse(readFileSync(own, "utf8"))).toEqual({ version: 1, rules });
  expect(await bridge.permissionRules.get("workspace")).toMatchObject({ rules: [] });
});

it("exports and imports rules through the file dialogs", async () => {
  const { bridge, shell } = await startEngineHost();
  const { exportToFile, importFromFile } = bridge.permissionRules;
  const path = join(tempDir(), "rules.json");
  // Until the dialogs are given a path below, both calls end as canceled, which is an ordinary
  // result and not a thrown error.
  expect([await exportToFile(rules), await importFromFile()]).toEqual(
    Array(2).fill({ ok: false, canceled: true }),
  );

  shell.dialogs.save.mockResolvedValue(path);
  shell.dialogs.open.mockResolvedValue([path]);
  await exportToFile(rules);
  expect(readFileSync(path, "utf8")).toBe(`${JSON.stringify({ version: 1, rules }, null, 2)}\n`);
  expect(await importFromFile()).toEqual({ ok: true, rules });
  // 524,289 spaces are one byte over the limit of 524,288. They aren't valid JSON either, so the
  // message shows that the size is checked before parsing.
  writeFileSync(path, " ".repeat(524_289));
  expect(await importFromFile()).toEqual({ ok: false, error: "rules file too large (limit 524288 bytes)" });
});

it("does not write one workspace's rules into another", async () => {
  const { bridge, workspace } = await startEngineHost();
  const other = await bridge.workspace.create("other", tempDir("other"));
  await bridge.workspace.setActive(other.id);
  const { get, set } = bridge.permissionRules;
  // The third argument names the workspace the rules were meant for. It is no longer the active
  // one, so the save is refused and the active workspace stays without a file.
  expect(await set("workspace", rules, workspace.id)).toMatchObject({ ok: false });
  expect(await get("workspace")).toMatchObject({ exists: false });
  expect(await set("workspace", rules, other.id)).toEqual({ ok: true });
});
