import { diffCommitSelection, openableDiffPath, parseDiff } from "@renderer/git/diff/diff-model";
import { filterSessionDiffFiles } from "@renderer/git/diff/session-diff";
import type { ChatMessage, ChatToolCall } from "@renderer/transcript/chat-types";
import { joinWorkspacePath, workspaceRelativeGitPath } from "@renderer/util/workspace-path";
import { expect, test } from "vitest";

const edit = (path: string) =>
  `diff --git a/${path} b/${path}\n--- a/${path}\n+++ b/${path}\n@@ -1 +1 @@\n-a\n+b\n`;
const RENAME = `diff --git a/pkg/old.ts b/pkg/new.ts
rename from pkg/old.ts
rename to pkg/new.ts
--- a/pkg/old.ts
+++ b/pkg/new.ts
@@ -7,2 +9,2 @@ function f()
 same\r
--- dashes
\\ No newline at end of file
+++ pluses
`;
const UNREADABLE = 'diff --git "a/\\351" "b/\\351"\nold mode 100644\nnew mode 100755\n';

test("lines are numbered from their hunk's starts, and the patch stays as git wrote it", () => {
  expect(parseDiff(`diff --cc conflict\n@@@ -1 -1 +1 @@@\n++x\n${RENAME}`)).toMatchObject([
    {
      patch: RENAME,
      label: "pkg/new.ts",
      added: 1,
      removed: 1,
      hunks: [
        [
          { type: "hunk", content: "@@ -7,2 +9,2 @@ function f()" },
          { type: "context", content: "same\r", oldLine: 7, newLine: 9 },
          { type: "remove", content: "-- dashes", oldLine: 8 },
          { type: "add", content: "++ pluses", newLine: 10 },
        ],
      ],
    },
  ]);
});

test("a commit takes both names of a rename, and none that can't be read", () => {
  const files = parseDiff(RENAME + UNREADABLE + edit("pkg2/x.ts"));
  expect(diffCommitSelection(files)).toEqual({ files: 3, paths: ["pkg/old.ts", "pkg/new.ts", "pkg2/x.ts"] });
  expect(files.map((file) => openableDiffPath(file, "pkg/"))).toEqual(["new.ts", null, null]);
});

test("a backslash separates only on Windows", () => {
  expect(workspaceRelativeGitPath("pkg/a\\b", "pkg/", false)).toBe("a\\b");
  expect(workspaceRelativeGitPath("pkg\\a\\b", "pkg\\", true)).toBe("a/b");
  expect(joinWorkspacePath("/home/re\\po/", "src/a\\b")).toBe("/home/re\\po/src/a\\b");
  expect(joinWorkspacePath("C:\\work\\repo\\", "src/a.ts")).toBe("C:\\work\\repo\\src\\a.ts");
});

function touched(
  path: string,
  call: Partial<ChatToolCall> = {},
  { failed = false, root = "/repo/pkg" } = {},
) {
  const line = { id: "m", content: "", timestamp: 0 };
  const messages: ChatMessage[] = [
    {
      ...line,
      role: "assistant",
      toolCalls: [{ id: "c", name: "edit", arguments: JSON.stringify({ path }), ...call }],
    },
    { ...line, role: "toolResult", toolCallId: "c", isError: failed },
  ];
  const files = parseDiff(RENAME + UNREADABLE + edit("pkg/a.ts"));
  return filterSessionDiffFiles(files, messages, "/repo/pkg", "pkg/", root).map(({ label }) => label);
}

test("the session's files are those that its edits reached, however it wrote their paths", () => {
  for (const path of ["./a.ts", "x/../a.ts", "/repo/pkg/a.ts"]) expect(touched(path)).toEqual(["pkg/a.ts"]);
  expect(touched("old.ts")).toEqual(["pkg/new.ts"]);
  for (const call of [{ name: "read" }, { isError: true }, { isExecuting: true }])
    expect(touched("a.ts", call)).toEqual([]);
  expect(touched("a.ts", {}, { failed: true })).toEqual([]);
});

test("in a linked task, the same name in another repository is another file", () => {
  expect(touched("a.ts", {}, { root: "/other/pkg" })).toEqual([]);
  expect(touched("../../other/pkg/a.ts", {}, { root: "/other/pkg" })).toEqual(["pkg/a.ts"]);
});
