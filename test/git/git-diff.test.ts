import { canDiscardGitPatch, gitDiffPaths, sameSidePath, splitGitDiff } from "@shared/git/git-diff";
import { quoteGitPath, readQuotedGitPath, workspaceRelativeGitPath } from "@shared/git/git-path";
import { expect, test } from "vitest";

const patch = (...lines: string[]) => `${["diff --git a/x b/x", ...lines].join("\n")}\n`;

test.each([
  ["a\tb", '"a\\tb"'],
  ["é", '"\\303\\251"'],
  ['say "hi"\\', '"say \\"hi\\"\\\\"'],
  ["\ufeff😀\x7f", '"\\357\\273\\277\\360\\237\\230\\200\\177"'],
])("the path %j is quoted as git does and read back", (path, quoted) => {
  expect(quoteGitPath(path)).toBe(quoted);
  expect(readQuotedGitPath(`to ${quoted} and on`, 3)).toEqual({ path, end: 3 + quoted.length });
});

test.each(['"\\351"', '"\\451"', '"\\q"', '"open', '"open\\', "bare"])("%s is no quoted path", (text) => {
  expect(readQuotedGitPath(text, 0)).toBeNull();
});

test.each([
  ["a/x b/y b/x b/y", "x b/y"],
  ['"a/😀\\t" "b/😀\\t"', "😀\t"],
  ["a/x b/y", null],
  ["a/xx b/x", null],
  ["c/x b/x", null],
  ["a/ b/", null],
  ['"a/x"  "b/x"', null],
])("the header names %j stand for %j", (names, path) => {
  expect(sameSidePath(names)).toBe(path);
});

test.each([
  [patch("rename from old", 'rename to "\\303\\251"'), { oldPath: "old", newPath: "é" }],
  [patch("copy from a b", "copy to c"), { oldPath: "a b", newPath: "c" }],
  [patch("rename from old"), null],
  [patch("@@ -1 +1 @@", "rename from old"), { oldPath: "x", newPath: "x" }],
  ["not a patch", null],
])("the paths of %j", (text, paths) => {
  expect(gitDiffPaths(text)).toEqual(paths);
});

test("a diff splits into whole patches, without what lies between them", () => {
  const sly = patch("+text\rdiff --git a/y b/y");
  expect(splitGitDiff(`notice\n${sly}\n\ndiff --cc z\n++both\n${patch("+b").trimEnd()}`)).toEqual([
    sly,
    patch("+b"),
  ]);
  expect(splitGitDiff("")).toEqual([]);
});

test("only changes to text files can be discarded", () => {
  expect(canDiscardGitPatch(patch("index 1a..2b 100644", "+text"))).toBe(true);
  const marks = [
    "Binary files a/x and b/x differ",
    "GIT binary patch",
    "new file mode 120000",
    "index 1a..2b 160000",
    "+\0",
    "rename to y",
  ];
  expect(marks.filter((mark) => canDiscardGitPatch(patch(mark)))).toEqual([]);
});

test("a path from the repository root is rebased onto the workspace folder", () => {
  expect(workspaceRelativeGitPath("pkg/app/x", "pkg/app/")).toBe("x");
  expect(workspaceRelativeGitPath("pkg/other/x", "pkg/app/")).toBe("../../pkg/other/x");
});
