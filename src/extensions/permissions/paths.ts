import { lstatSync, readlinkSync } from "node:fs";
import { homedir } from "node:os";
import { isAbsolute, join, parse, resolve, sep } from "node:path";
import { errorCode } from "@shared/util/errors";

const MAX_LINK_HOPS = 40;
export const SEPARATORS = sep === "/" ? "/" : /[\\/]/;
const HOME_FOLDER = /^(?:~|\$HOME|\$\{HOME\})(?=[\\/]|$)/;

/** Undefined for all but a link, and null where nothing can be. */
function linkTarget(path: string): string | undefined | null {
  try {
    const entry = lstatSync(path, { throwIfNoEntry: false });
    if (!entry) return null;
    return entry.isSymbolicLink() ? readlinkSync(path) : undefined;
  } catch (error) {
    return errorCode(error) === "ENAMETOOLONG" ? null : undefined;
  }
}

export const expandHome = (path: string) => path.replace(HOME_FOLDER, homedir);

export const withSlashes = (path: string) => path.replaceAll(sep, "/");

/** Walks a path as the system does, so ".." leaves a link's target. Also follows a link to a file yet to be made. */
export function physicalPath(path: string, cwd: string): string {
  let hopsLeft = MAX_LINK_HOPS;
  function walk(from: string, route: string): string {
    const root = isAbsolute(route) ? parse(route).root : "";
    let place = root ? resolve(from, root) : from;
    // Below what isn't there the disk has nothing to tell, and a command's text may be thousands of names long.
    const missing: string[] = [];
    for (const name of route.slice(root.length).split(SEPARATORS)) {
      const isPlain = !["", ".", ".."].includes(name);
      let next = join(place, name);
      if (missing.length > 0) {
        if (isPlain) missing.push(name);
        else if (name === "..") missing.pop();
        if (missing.length > 0) continue;
        next = place;
      }
      const target = linkTarget(next);
      if (target === null && isPlain) missing.push(name);
      else place = target && hopsLeft-- > 0 ? walk(place, target) : next;
    }
    return join(place, missing.join(sep));
  }
  return walk(cwd, path);
}

/** Where a tool's path argument may lead: some tools tidy ".." away before they follow links, others don't. */
export function destinations(path: string, cwd: string): string[] {
  const given = expandHome(path);
  return [physicalPath(resolve(cwd, given), cwd), physicalPath(given, cwd)];
}

/** Every absolute name under which the file may be known. */
export function namesOf(path: string, cwd: string): string[] {
  // The last is for a tool that takes "~" for a name like any other.
  return [...new Set([resolve(cwd, expandHome(path)), ...destinations(path, cwd), physicalPath(path, cwd)])];
}

/** Many file systems take names that differ only in case or in Unicode form for the same. */
export const foldName = (name: string) => name.normalize("NFKC").toLowerCase();
