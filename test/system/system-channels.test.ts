/*
 * Exercises the system channels of the host: dialogs, path checks and opening web pages. The
 * shell's dialogs and opener are mocks, so the tests set their answers and read back their calls.
 * Where an argument breaks the declared types, a test goes through invoke with the channel name
 * instead of the bridge.
 */
import { symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { startHost } from "@test/support/host";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

test("the open dialog asks for a folder unless told otherwise", async () => {
  const { bridge, shell } = await startHost();
  // With no answer set, the mocked dialog picks nothing, which arrives as null.
  expect(await bridge.system.openDialog()).toBeNull();
  shell.dialogs.open.mockResolvedValue(["/a"]);
  const filters = [{ name: "Scripts", extensions: ["js"] }];
  expect(await bridge.system.openDialog({ mode: "either", title: "Pick", filters })).toBe("/a");
  expect(shell.dialogs.open.mock.calls).toMatchObject([
    [{ kind: "folder" }],
    [{ kind: "either", title: "Pick", filters }],
  ]);
});

test("picked attachments become readable", async () => {
  const { bridge, shell, context } = await startHost();
  shell.dialogs.open.mockResolvedValue(["/a/../b.png", "/c.txt"]);
  expect(await bridge.system.openAttachmentDialog()).toEqual(["/a/../b.png", "/c.txt"]);
  // The caller gets the paths as picked, but the approved ones are kept in normal form:
  // "/a/../b.png" is stored as "/b.png".
  expect([...context.approvedAttachmentPaths]).toEqual(["/b.png", "/c.txt"]);
});

test("the kind of a path follows links and never fails", async () => {
  const { invoke } = await startHost();
  const dir = tempDir();
  writeFileSync(join(dir, "file"), "");
  // The link points to its own parent folder, so isDirectory can be true only if the link is
  // followed.
  symlinkSync(dir, join(dir, "link"));
  const kindOf = (path: unknown) => invoke("system:path-kind", [path]);
  expect(await kindOf(join(dir, "link"))).toEqual({ exists: true, isDirectory: true });
  expect(await kindOf(join(dir, "file"))).toEqual({ exists: true, isDirectory: false });
  // Node refuses a path with a null byte by throwing, and 7 is no string at all; both must give
  // the same answer as a missing file.
  for (const path of [join(dir, "missing"), " ", "a\0b", 7]) {
    expect(await kindOf(path)).toEqual({ exists: false, isDirectory: false });
  }
});

test.each([
  ["system:get-path", 1, "name must be a string"],
  ["system:get-path", "downloads", "Invalid path name: downloads"],
  ["system:open-external", null, "url must be a string"],
  ["system:open-external", "file:///etc/passwd", "Only http(s) URLs are allowed"],
  ["system:open-external", "HTTPS://a.example", "Only http(s) URLs are allowed"],
])("%s refuses %j", async (channel, argument, message) => {
  const { invoke, shell } = await startHost();
  await expect(invoke(channel, [argument])).rejects.toEqual(new Error(message));
  expect(shell.opener.openUrl).not.toHaveBeenCalled();
});

test("a double click opens one page, and fails where the system can't open it", async () => {
  const { bridge, shell } = await startHost();
  shell.opener.openUrl.mockRejectedValue(new Error("no browser"));
  // The repeated address must not open a second page, yet its call still fails like the first.
  // Three calls therefore lead to two openings.
  for (const url of ["https://a.example", "https://a.example", "https://b.example"])
    await expect(bridge.system.openExternal(url)).rejects.toThrow("no browser");
  expect(shell.opener.openUrl.mock.calls).toEqual([["https://a.example"], ["https://b.example"]]);
});
