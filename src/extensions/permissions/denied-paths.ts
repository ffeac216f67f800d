import { existsSync, readdirSync } from "node:fs";
import { join, relative, resolve, sep } from "node:path";
import { expandHome, foldName, namesOf, withSlashes } from "./paths";
import { matchesPattern } from "./wildcards";

// A denial means a place, however the rule or the call spells it.

const RULE_WILDCARD = /\*/;
const SEARCH_WILDCARD = /[*?[{!]/;
const MAX_FOLDERS_LOOKED_INTO = 2000;
const FOLDERS_NOT_LOOKED_INTO = [".git", "node_modules"];

const comparable = (path: string) => foldName(withSlashes(path));
const asFolder = (path: string) => (path.endsWith("/") ? path : `${path}/`);

/** "a/b/c*.md" is "c*.md" in the folder "a/b/". Without a wildcard, all of it is the place. */
function splitAtWildcard(text: string, wildcard: RegExp): { place: string; rest: string } {
  const path = withSlashes(text);
  const first = path.search(wildcard);
  const end = first === -1 ? path.length : path.lastIndexOf("/", first) + 1;
  return { place: path.slice(0, end), rest: path.slice(end) };
}

/** The pattern as written, and from the root under each name of its folder. A folder stands for all that is in it. */
function readingsOf(pattern: string, cwd: string): string[] {
  const { place, rest } = splitAtWildcard(pattern, RULE_WILDCARD);
  const rooted = namesOf(place, cwd)
    .map(withSlashes)
    .flatMap((name) => (rest ? [asFolder(name) + rest] : [name, `${asFolder(name)}*`]));
  return [pattern, ...rooted]
    .map(comparable)
    .flatMap((text) => [text, text.replaceAll("/**/", "/"), text.replace(/\/$/, "/*")]);
}

export function namesDeniedPath(patterns: string[], paths: string[], cwd: string): boolean {
  const readings = patterns.flatMap((pattern) => readingsOf(pattern, cwd));
  return paths.some((path) =>
    [path, ...namesOf(path, cwd).flatMap((name) => [name, name + sep, relative(cwd, name)])]
      .map(comparable)
      .some((name) => readings.some((reading) => matchesPattern(reading, name))),
  );
}

function subfoldersOf(folder: string): string[] {
  try {
    return readdirSync(folder, { withFileTypes: true })
      .filter((entry) => entry.isDirectory() && !FOLDERS_NOT_LOOKED_INTO.includes(entry.name))
      .map(({ name }) => join(folder, name));
  } catch {
    return [];
  }
}

/** The nearest first. */
function foldersBelow(roots: string[]): string[] {
  const folders = [...new Set(roots)];
  for (const [index, folder] of folders.entries()) {
    if (index === MAX_FOLDERS_LOOKED_INTO) break;
    for (const subfolder of subfoldersOf(folder)) folders.push(subfolder);
  }
  return folders;
}

/**
 * The pattern whose folder or file a search would pass through. One for a kind of file anywhere,
 * like "*.env", has no place of its own, and would otherwise stop every search.
 */
export function patternInReach(patterns: string[], searched: string[], cwd: string): string | undefined {
  const roots = searched.flatMap((path) => namesOf(splitAtWildcard(path, SEARCH_WILDCARD).place, cwd));
  const isBelowRoot = (name: string) =>
    roots.some((root) => asFolder(comparable(name)).startsWith(asFolder(comparable(root))));
  return patterns.find((pattern) => {
    const { place, rest } = splitAtWildcard(pattern, RULE_WILDCARD);
    const exists = place !== "" && existsSync(resolve(cwd, expandHome(place)));
    if (exists && namesOf(place, cwd).some(isBelowRoot)) return true;
    // Where a wildcard is part of the folder's name, only the disk can tell.
    if (!/[^*].*[*/]$/.test(rest)) return false;
    const readings = readingsOf(pattern, cwd);
    return foldersBelow(roots)
      .map((folder) => asFolder(comparable(folder)))
      .some((name) => readings.some((reading) => matchesPattern(reading, name)));
  });
}
