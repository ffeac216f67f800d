import { createHash } from "node:crypto";
import { readFileSync, renameSync, rmSync, symlinkSync } from "node:fs";
import { join } from "node:path";
import { createRepo, writeFiles } from "@test/support/git";
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { beforeEach, expect, test } from "vitest";

beforeEach(() => void freshHome());

async function hostOn(folder: string) {
  const host = await startHost();
  const { id } = await host.bridge.workspace.create("Project", folder);
  await host.bridge.workspace.setActive(id);
  return { ...host, files: host.bridge.files, id };
}

test("without a workspace only the status and the branch answer; bad arguments are refused first", async () => {
  const { bridge, invoke } = await startHost();
  expect([await bridge.files.getGitStatus(), await bridge.files.getGitBranch()]).toEqual([{}, null]);
  expect(await bridge.files.setWatchDemand(true)).toEqual({ watching: false });
  await expect(bridge.files.getGitPrefix()).rejects.toThrow("No active workspace");
  await expect(bridge.files.discardDiff("ws-gone", ["patch"])).rejects.toThrow("No active workspace");
  await expect(invoke("file:search", [1])).rejects.toThrow("query must be a string");
  await expect(invoke("file:write", ["a", 1])).rejects.toThrow("content must be a string");
  await expect(invoke("file:discard-diff", ["ws", []])).rejects.toThrow(
    "non-empty string patches are required",
  );
});

test("a file is written, found, shown in the diff and discarded", async () => {
  const repo = createRepo("repo", { "src/a.ts": "one\n" });
  const { files, invoke, id } = await hostOn(repo);

  expect(await files.write("src/a.ts", "two\n")).toEqual({ ok: true });
  expect(await files.searchContent("TWO")).toMatchObject([{ relativePath: "src/a.ts", line: 1 }]);
  expect(await files.getGitStatus()).toEqual({ "src/a.ts": { index: " ", worktree: "M", isStaged: false } });
  expect(await files.getGitBranch()).toBe("main");
  expect((await files.getTree(1)).children).toMatchObject([{ name: "src", children: [] }]);
  expect(await invoke("file:tree", ["1"])).toMatchObject({ children: [{ children: [{ name: "a.ts" }] }] });
  expect(await files.setWatchDemand(true)).toEqual({ watching: true });

  await files.discardDiff(id, [await files.getDiff()]);
  expect(readFileSync(join(repo, "src/a.ts"), "utf8")).toBe("one\n");
});

test("unsaved edits follow a project to its new folder, and no other project gets them", async () => {
  const [folder, other] = [tempDir("harbour"), tempDir("other")];
  for (const root of [folder, other]) writeFiles(root, { "src/a.txt": "one", "a.txt": "one" });
  const { files, bridge, id } = await hostOn(folder);
  const savedDigest = createHash("sha256").update("one").digest("hex");
  await files.keepEdits(join(folder, "src/a.txt"), { text: "mine", savedDigest });
  renameSync(folder, `${folder}-moved`);

  const { id: otherId } = await bridge.workspace.create("Other", other);
  await bridge.workspace.setActive(otherId);
  expect(await files.readEdits(join(other, "a.txt"))).toBeNull();
  await bridge.workspace.setActive(id);
  await bridge.workspace.changePath(id, `${folder}-moved`);
  expect(await files.readEdits(join(`${folder}-moved`, "src/a.txt"))).toMatchObject({ text: "mine" });
});

test("an attachment comes from the workspace or from the dialog, and never through a link that leads out", async () => {
  const [folder, outside] = [tempDir(), tempDir()];
  writeFiles(folder, { "a.txt": "inside" });
  writeFiles(outside, { "a.txt": "outside", "sub/x": "" });
  symlinkSync(join(outside, "a.txt"), join(folder, "link.txt"));
  symlinkSync(join(outside, "sub"), join(folder, "sub"));
  const { files, context } = await hostOn(folder);

  expect(await files.readAttachment(`${folder}/sub/../a.txt`)).toEqual({
    kind: "text",
    name: "a.txt",
    content: "inside",
  });
  for (const path of [join(outside, "a.txt"), join(folder, "link.txt")]) {
    await expect(files.readAttachment(path)).rejects.toThrow("Attachment path is not permitted");
  }
  context.approvedAttachmentPaths.add(join(outside, "a.txt"));
  expect(await files.readAttachment(join(outside, "a.txt"))).toMatchObject({ content: "outside" });
});

test("unsaved edits go with a renamed file, and never to another with the same text", async () => {
  const folder = tempDir("letters");
  const at = (name: string) => join(folder, name);
  writeFiles(folder, { "anna.txt": "Dear", "boris.txt": "Dear" });
  const { files } = await hostOn(folder);
  const savedDigest = createHash("sha256").update("Dear").digest("hex");
  const textIn = async (name: string) => (await files.readEdits(at(name)))?.text;

  await files.keepEdits(at("anna.txt"), { text: "Dear Anna", savedDigest });
  rmSync(at("anna.txt"));
  // It may get the inode that has just become free.
  writeFiles(folder, { "clara.txt": "Dear" });
  expect([await textIn("boris.txt"), await textIn("clara.txt")]).toEqual([undefined, undefined]);
  writeFiles(folder, { "anna.txt": "Dear" });
  expect(await textIn("anna.txt")).toBe("Dear Anna");

  await files.keepEdits(at("anna.txt"), { text: "Dear Anna,", savedDigest });
  renameSync(at("anna.txt"), at("anne.txt"));
  // The editor still has it under its old name.
  await files.keepEdits(at("anna.txt"), { text: "Dear Anne,", savedDigest });
  expect([await textIn("boris.txt"), await textIn("anne.txt")]).toEqual([undefined, "Dear Anne,"]);
});
