import { type ChangeSpec, EditorState } from "@codemirror/state";
import { toEditorText, toFileContent } from "@renderer/files/editor/file-text";
import { gitLineMarkers, setGitLineMarkers } from "@renderer/files/editor/git-gutter";
import { parseGitLineMarkers } from "@renderer/files/editor/git-line-markers";
import { ownIndent } from "@renderer/files/editor/own-indent";
import { toFileUrl } from "@renderer/files/preview/file-url";
import { expect, test } from "vitest";

test.each([
  ["LF", "a\nb\n", "a\nx\nb\n", "a\nx\nb\n"],
  ["CRLF and a byte order mark", "\uFEFFa\r\nb", "a\nx\nb\n", "\uFEFFa\r\nx\r\nb\r\n"],
  ["CR", "a\rb\r", "b\n", "b\r"],
  ["no line end yet", "", "a\nb", "a\nb"],
  ["mixed ends", "a\r\nb\nc\r\nd\ne\r\nf\r\n", "A\nb\nnew\nd\nE\nf\n", "A\r\nb\nnew\r\nd\nE\r\nf\r\n"],
  ["mixed ends on equal lines", "x\nx\r\nx\ny", "x\nx\nx\nz\n", "x\nx\r\nx\nz\n"],
])("a file with %s keeps its form", (_form, content, edited, saved) => {
  expect(toFileContent(toEditorText(content), content)).toBe(content);
  expect(toFileContent(edited, content)).toBe(saved);
});

test.each([
  ["def f(a):\n    b = a\n    return b\n", "    "],
  ["all:\n\techo hi\n", "\t"],
  ["/**\n * One.\n */\n/**\n * Two.\n */\nif (a) {\n  b();\n}\n", "  "],
  ["f(a,\n        b)\nif a:\n   c\n   if d:\n      e\n", "   "],
  ["plain\n", "  "],
])("new lines in %j are indented by %j", (text, indent) => {
  expect(ownIndent(text)).toBe(indent);
});

test.each([
  ["@@ -3,3 +3,4 @@\n a\n-b\n+c\n+d\n e", "4 modified, 5 added"],
  ["@@ -5,2 +4,0 @@\n-a\n-b", "5 deleted"],
  ["@@ -1,2 +0,0 @@\n-a\n-b", "1 deleted"],
  ["@@ -1,5 +1,3 @@\n \n-a\n-b\n-c\n+d\n e", "2 modified, 3 deleted"],
  ["--- /dev/null\n+++ b/a\n@@ -0,0 +1,2 @@\n+a\n+++b\n\\ No newline at end of file", "1 added, 2 added"],
  ["@@ -7 +7 @@\n-a\n+b\ndiff --git a/b b/b\n--- a/b\n+++ b/b", "7 modified"],
])("the diff %j marks %s", (diff, marks) => {
  expect(
    parseGitLineMarkers(diff)
      .map(({ line, kind }) => `${line} ${kind}`)
      .join(", "),
  ).toBe(marks);
});

test.each<[string, ChangeSpec, string[]]>([
  ["typing on another line", { from: 1, insert: "x" }, ["two", "four"]],
  ["typing at a marked line's start", { from: 4, insert: "x" }, ["xtwo", "four"]],
  ["a new line at its start", { from: 4, insert: "new\n" }, ["two", "four"]],
  ["deleting its first character", { from: 4, to: 5 }, ["four"]],
  ["joining it to the line above", { from: 3, to: 4 }, ["onetwo", "four"]],
])("marks stay at the start of their lines after %s", (_edit, changes, lines) => {
  const effects = setGitLineMarkers.of([
    { line: 2, kind: "added" },
    { line: 5, kind: "deleted" },
  ]);
  const marked = EditorState.create({ doc: "one\ntwo\nthree\nfour", extensions: gitLineMarkers }).update({
    effects,
  });
  const { state } = marked.state.update({ changes });
  const found: string[] = [];
  for (const mark = state.field(gitLineMarkers).iter(); mark.value; mark.next())
    found.push(state.sliceDoc(mark.from, state.doc.lineAt(mark.from).to));
  expect(found).toEqual(lines);
});

test.each([
  ["/x y/a#b?.html", "file:///x%20y/a%23b%3F.html"],
  ["/a\\b/100%.pdf", "file:///a%5Cb/100%25.pdf"],
  ["C:\\a b\\x.pdf", "file:///C:/a%20b/x.pdf"],
  ["\\\\server\\share/x.pdf", "file://server/share/x.pdf"],
])("%s has the address %s", (path, url) => expect(toFileUrl(path)).toBe(url));
