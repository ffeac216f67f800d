import { readFile } from "node:fs/promises";
import { extname } from "node:path";
import type { FileSearchResult } from "@shared/files/types";
import { listEntries, type Place, placeIn } from "./folder-listing";
import type { IgnoreRule } from "./ignore-rule";

const SNIPPET_LENGTH = 200;

const TEXT_FILE_NAMES = new Set(["Makefile", "Dockerfile"]);
const TEXT_EXTENSIONS = new Set(
  `.ts .tsx .js .jsx .json .md .mdx .txt .html .css .scss .less .yaml .yml .toml .xml .svg .py .rb .go .rs .java
  .c .cpp .h .hpp .cs .swift .kt .sh .bash .zsh .fish .env .gitignore .dockerignore .prettierrc .eslintrc`.split(
    /\s+/,
  ),
);

/** What a file contributes to a search, or null when it doesn't match. */
type Matcher = (file: Place) => FileSearchResult | null | Promise<FileSearchResult | null>;

export function matchName(query: string): Matcher {
  const wanted = query.toLowerCase();
  return (file) => (file.name.toLowerCase().includes(wanted) ? { ...file, matchType: "filename" } : null);
}

function isTextFile(name: string): boolean {
  return (
    name.startsWith(".") || TEXT_FILE_NAMES.has(name) || TEXT_EXTENSIONS.has(extname(name).toLowerCase())
  );
}

async function firstMatchingLine(file: Place, wanted: string): Promise<FileSearchResult | null> {
  const lines = (await readFile(file.path, "utf8")).split("\n");
  const index = lines.findIndex((line) => line.toLowerCase().includes(wanted));
  const snippet = lines[index]?.trim().slice(0, SNIPPET_LENGTH);
  return snippet === undefined ? null : { ...file, matchType: "content", line: index + 1, snippet };
}

export function matchContent(query: string): Matcher {
  const wanted = query.toLowerCase();
  return (file) => (isTextFile(file.name) ? firstMatchingLine(file, wanted).catch(() => null) : null);
}

/** The first matches of a depth-first walk that never follows a link and ends as soon as it has enough. */
export async function findFiles(
  root: Place,
  isIgnored: IgnoreRule,
  match: Matcher,
  maxResults: number,
): Promise<FileSearchResult[]> {
  const results: FileSearchResult[] = [];
  async function walkFiles(folder: Place, depth: number): Promise<void> {
    for (const entry of await listEntries(folder.path, depth, isIgnored)) {
      if (results.length >= maxResults) return;
      const place = placeIn(folder, entry.name);
      if (entry.isDirectory()) await walkFiles(place, depth + 1);
      const result = entry.isFile() && (await match(place));
      if (result) results.push(result);
    }
  }
  await walkFiles(root, 0);
  return results;
}
