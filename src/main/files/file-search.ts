/*
 * Walks a folder tree and collects the files whose name or text matches a query. `matchName` and
 * `matchContent` turn the query into a matcher, and `findFiles` awaits it for one file after
 * another, in the order of the listings. A content match reports the first matching line of a
 * file, and a file that can't be read counts as no match.
 */
import { readFile } from "node:fs/promises";
import { extname } from "node:path";
import { ownTurn } from "@main/util/own-turn";
import { finderOf } from "@shared/files/search-text";
import type { FileSearchResult } from "@shared/files/types";
import { type FilePlace, listEntries, placeIn } from "./folder-listing";
import type { IgnoreRule } from "./ignore-rule";

const SNIPPET_LENGTH = 200;
const BYTES_PER_TURN = 256 * 1024;

const TEXT_FILE_NAMES = new Set(["Makefile", "Dockerfile"]);
const TEXT_EXTENSIONS = new Set(
  `.ts .tsx .js .jsx .json .md .mdx .txt .html .css .scss .less .yaml .yml .toml .xml .svg .py .rb .go .rs .java
  .c .cpp .h .hpp .cs .swift .kt .sh .bash .zsh .fish .env .gitignore .dockerignore .prettierrc .eslintrc
  .mjs .cjs .mts .cts .vue .svelte .astro .htm .sass .styl .hbs .ejs .pug .twig .jsonc .json5 .graphql .gql .proto
  .php .sql .pl .pm .lua .r .jl .dart .scala .groovy .gradle .kts .clj .ex .exs .erl .hs .ml .fs .vb .zig .nim .sol
  .cc .cxx .hh .m .mm .asm .cmake .mk .ps1 .bat .cmd .tf .ini .cfg .conf .properties .rst .adoc .org .tex`.split(
    /\s+/,
  ),
);

/** What a file contributes to a search, or null when it doesn't match. */
type Matcher = (file: FilePlace) => FileSearchResult | null | Promise<FileSearchResult | null>;

export function matchName(query: string): Matcher {
  const isWanted = finderOf(query);
  return (file) => (isWanted(file.name) ? { ...file, matchType: "filename" } : null);
}

/**
 * A leading dot is enough, because `extname` gives nothing for a name such as ".npmrc". Extensions
 * ignore case, so "NOTES.MD" passes, but "makefile" doesn't.
 */
function isTextFile(name: string): boolean {
  return (
    name.startsWith(".") || TEXT_FILE_NAMES.has(name) || TEXT_EXTENSIONS.has(extname(name).toLowerCase())
  );
}

/** Some lines in each turn of the event loop: a project's data file may hold millions. */
async function firstMatchingLine(
  file: FilePlace,
  isWanted: (line: string) => boolean,
): Promise<FileSearchResult | null> {
  const bytes = await readFile(file.path);
  let linesBefore = 0;
  // An empty file still gets one pass, with a single empty line. The last piece sets `start` to
  // one past the length, which ends the loop.
  for (let start = 0; start <= bytes.length; ) {
    if (start > 0) await ownTurn();
    // Each piece runs to the first line feed at or after 256 KiB from its start, so neither a line
    // nor a UTF-8 character is cut in two. A longer line is decoded whole.
    const lineFeed = bytes.indexOf("\n", start + BYTES_PER_TURN);
    const end = lineFeed < 0 ? bytes.length : lineFeed;
    const lines = bytes.toString("utf8", start, end).split("\n");
    const index = lines.findIndex(isWanted);
    // Without a match the index is -1 and the lookup gives undefined, so a matching line that
    // trims to nothing still counts.
    const snippet = lines[index]?.trim().slice(0, SNIPPET_LENGTH);
    if (snippet !== undefined)
      return { ...file, matchType: "content", line: linesBefore + index + 1, snippet };
    linesBefore += lines.length;
    start = end + 1;
  }
  return null;
}

export function matchContent(query: string): Matcher {
  const isWanted = finderOf(query);
  return (file) => (isTextFile(file.name) ? firstMatchingLine(file, isWanted).catch(() => null) : null);
}

/** The first matches of a depth-first walk that never follows a link and ends as soon as it has enough. */
export async function findFiles(
  root: FilePlace,
  isIgnored: IgnoreRule,
  match: Matcher,
  maxResults: number,
): Promise<FileSearchResult[]> {
  const results: FileSearchResult[] = [];
  async function walkFiles(folder: FilePlace, depth: number): Promise<void> {
    for (const entry of await listEntries(folder.path, depth, isIgnored)) {
      // Tested before each entry, so a limit reached deep down also ends the loops of the folders
      // above.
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
