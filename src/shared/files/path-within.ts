import { runningPlatform } from "./path-compare";

/** A drive ("c:") or a network share ("//server/share"), after separators were made "/". */
const WINDOWS_VOLUME = /^(?:[a-z]:|\/\/[^/]+\/+[^/]+)/;

function workingFolder(): string {
  return (globalThis as { process?: { cwd?(): string } }).process?.cwd?.() ?? "/";
}

function splitVolume(path: string, windows: boolean): { volume: string; rest: string } {
  if (!windows) return { volume: "", rest: path };
  const folded = path.replaceAll("\\", "/").toLowerCase();
  const volume = WINDOWS_VOLUME.exec(folded)?.[0] ?? "";
  const rest = folded.slice(volume.length);
  return { volume, rest: volume.startsWith("//") ? `/${rest}` : rest };
}

/** The volume, then the names leading to the path once it is absolute and free of "." and "..". */
function absoluteSegments(path: string, windows: boolean): string[] {
  const { volume, rest } = splitVolume(path, windows);
  const base = splitVolume(workingFolder(), windows);
  const startsAtBase = !rest.startsWith("/") && (!volume || volume === base.volume);
  const names: string[] = [];
  for (const name of (startsAtBase ? `${base.rest}/${rest}` : rest).split("/")) {
    if (name === "..") names.pop();
    else if (name !== "" && name !== ".") names.push(name);
  }
  return [volume || base.volume, ...names];
}

/**
 * Whether `candidate` is `root` or lies below it. Lexical: resolve links first where the physical place matters.
 * It errs on the safe side: a child whose name begins with ".." counts as outside.
 */
export function isPathWithin(root: string, candidate: string, platform = runningPlatform()): boolean {
  const windows = platform === "win32";
  const outer = absoluteSegments(root, windows);
  const inner = absoluteSegments(candidate, windows);
  return outer.every((name, index) => name === inner[index]) && !inner[outer.length]?.startsWith("..");
}
