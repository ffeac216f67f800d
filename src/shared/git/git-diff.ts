import { decodeGitPathField, readQuotedGitPath } from "./git-path";

const DIFF_HEADER = "diff --git ";
const MOVE_HEADERS = [
  ["rename from ", "rename to "],
  ["copy from ", "copy to "],
] as const;
// Only a line feed ends a line of a diff: a carriage return inside a file's text must not start a patch.
// The patterns search whole patches, which is many times quicker than cutting a large diff into lines.
const PATCH_BODY_START = /\n(?:--- |\+\+\+ |@@|Binary files |GIT binary patch)/;
const PATCH_START = /\ndiff --(?:git|cc|combined) /g;
/** Gives the first line of the old side, the first of the new one, and how many the new one has. */
export const HUNK_HEADER = /^@@ -(\d+)(?:,\d+)? \+(\d+)(?:,(\d+))? @@/;
/** The lines that mark a change to a binary file, a symbolic link or a submodule. */
const UNDISCARDABLE_LINES = [
  /\nBinary files /,
  /\nGIT binary patch(?:\n|$)/,
  /mode 1[26]0000(?:\n|$)/,
  /\nindex [0-9a-f]+\.\.[0-9a-f]+ 1[26]0000(?:\n|$)/,
];

// Settings rather than options, since a git that lacks a setting ignores it.
// Without context lines, git refuses to apply a patch.
const PARSED_DIFF_SETTINGS = ["diff.relative=false", "diff.suppressBlankEmpty=false", "diff.context=3"];
const PARSED_DIFF_OPTIONS = [
  "--no-color",
  "--no-ext-diff",
  "--src-prefix=a/",
  "--dst-prefix=b/",
  "--submodule=short",
];

/** Equal except for a rename or a copy. */
export interface GitDiffPaths {
  oldPath: string;
  newPath: string;
}

/** The arguments of a diff in the one form we parse, whatever the user's configuration says. */
export function gitDiffArgs(...options: string[]): string[] {
  return [
    ...PARSED_DIFF_SETTINGS.flatMap((setting) => ["-c", setting]),
    "diff",
    ...PARSED_DIFF_OPTIONS,
    ...options,
  ];
}

function splitSides(names: string): [string, string] | null {
  if (names.startsWith('"')) {
    const oldSide = readQuotedGitPath(names, 0);
    if (!oldSide || names[oldSide.end] !== " ") return null;
    const newSide = readQuotedGitPath(names, oldSide.end + 1);
    return newSide?.end === names.length ? [oldSide.path, newSide.path] : null;
  }
  // An unquoted name may hold blanks, even " b/": only a cut in the middle can give two equal paths.
  const middle = (names.length - 1) / 2;
  return names[middle] === " " ? [names.slice(0, middle), names.slice(middle + 1)] : null;
}

/** The one path that both names of a "diff --git" line stand for. */
export function sameSidePath(names: string): string | null {
  const [oldSide = "", newSide = ""] = splitSides(names) ?? [];
  const path = oldSide.slice("a/".length);
  return path && oldSide === `a/${path}` && newSide === `b/${path}` ? path : null;
}

export function gitDiffHeaderNames(patch: string): string {
  const [firstLine = ""] = patch.split("\n", 1);
  return firstLine.startsWith(DIFF_HEADER) ? firstLine.slice(DIFF_HEADER.length) : firstLine;
}

function headerLines(patch: string): string[] {
  const [header = ""] = patch.split(PATCH_BODY_START, 1);
  return header.split("\n").slice(1);
}

/** Null when a name can't be read exactly; nobody may act on such a patch. */
export function gitDiffPaths(patch: string): GitDiffPaths | null {
  if (!patch.startsWith(DIFF_HEADER)) return null;
  const header = headerLines(patch);
  for (const labels of MOVE_HEADERS) {
    const [from, to] = labels.map((label) =>
      header.find((line) => line.startsWith(label))?.slice(label.length),
    );
    if (from === undefined && to === undefined) continue;
    const oldPath = decodeGitPathField(from ?? "");
    const newPath = decodeGitPathField(to ?? "");
    return oldPath === null || newPath === null ? null : { oldPath, newPath };
  }
  const path = sameSidePath(gitDiffHeaderNames(patch));
  return path === null ? null : { oldPath: path, newPath: path };
}

function withOneFinalLineFeed(patch: string): string {
  let end = patch.length;
  while (patch[end - 1] === "\n") end--;
  return end < patch.length ? patch.slice(0, end + 1) : `${patch}\n`;
}

/** The whole patches of a diff; the combined diffs of conflicted files are left out. */
export function splitGitDiff(diff: string): string[] {
  const starts = [0, ...Array.from(diff.matchAll(PATCH_START), ({ index }) => index + 1)];
  return starts
    .map((start, index) => diff.slice(start, starts[index + 1]))
    .filter((piece) => piece.startsWith(DIFF_HEADER))
    .map(withOneFinalLineFeed);
}

export function canDiscardGitPatch(patch: string): boolean {
  return (
    gitDiffPaths(patch) !== null &&
    !patch.includes("\0") &&
    !UNDISCARDABLE_LINES.some((line) => line.test(patch))
  );
}
