import { readlinkSync, realpathSync } from "node:fs";
import { homedir } from "node:os";
import { basename, dirname, join, resolve } from "node:path";

const MAX_LINK_HOPS = 40;

function attempt(read: (path: string) => string, path: string): string | undefined {
  try {
    return read(path);
  } catch {
    return undefined;
  }
}

/** A tool's path argument as the tool reads it. */
export function absolutePath(path: string, cwd: string): string {
  return resolve(cwd, /^~([\\/]|$)/.test(path) ? homedir() + path.slice(1) : path);
}

/** Where a write would land: links are followed, also one whose target doesn't exist yet. */
export function physicalPath(path: string, hopsLeft = MAX_LINK_HOPS): string {
  const real = attempt(realpathSync, path);
  if (real || dirname(path) === path) return real ?? path;
  const parent = physicalPath(dirname(path), hopsLeft);
  const target = hopsLeft > 0 && attempt(readlinkSync, path);
  return target ? physicalPath(resolve(parent, target), hopsLeft - 1) : join(parent, basename(path));
}
