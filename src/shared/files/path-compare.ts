/** The host and the extensions have a process object; the page has only what its bridge tells it. */
interface PlatformSources {
  process?: { platform?: string };
  oruDesktop?: { system?: { platform?: string } };
}

export function runningPlatform(): string | undefined {
  const { process, oruDesktop } = globalThis as PlatformSources;
  return oruDesktop?.system?.platform ?? process?.platform;
}

/** The text under which a path is kept in maps: no trailing separators, and lower case on Windows. */
export function pathGroupKey(path: string, caseInsensitive = runningPlatform() === "win32"): string {
  let end = path.length;
  while (path[end - 1] === "/" || path[end - 1] === "\\") end--;
  const trimmed = path.slice(0, end);
  return caseInsensitive ? trimmed.toLowerCase() : trimmed;
}

/** Compares texts only: dot segments, doubled separators and links all make two paths differ. */
export function pathsEqual(a: string, b: string, caseInsensitive?: boolean): boolean {
  return pathGroupKey(a, caseInsensitive) === pathGroupKey(b, caseInsensitive);
}
