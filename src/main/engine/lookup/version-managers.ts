import { homeOf, pathsOf, type ResolutionDeps } from "./resolution-deps";

interface VersionRoot {
  /** The parts of its path; the first is absent when the variable that gives it isn't set. */
  folder: [base: string | undefined, ...rest: string[]];
  /** What lies between a version's folder and its prefix. */
  suffix?: string;
}

const fnm = (base: string | undefined, ...rest: string[]): VersionRoot => ({
  folder: [base, ...rest, "node-versions"],
  suffix: "installation",
});

function versionRoots(deps: ResolutionDeps): VersionRoot[] {
  const { env } = deps;
  const home = homeOf(deps);
  if (deps.isWindows) {
    return [
      { folder: [env.NVM_HOME] },
      { folder: [env.APPDATA, "nvm"] },
      fnm(env.APPDATA, "fnm"),
      fnm(env.LOCALAPPDATA, "fnm"),
      { folder: [env.LOCALAPPDATA, "Volta/tools/image/node"] },
    ];
  }
  return [
    { folder: [home, ".nvm/versions/node"] },
    fnm(home, ".local/share/fnm"),
    fnm(home, "Library/Application Support/fnm"),
    { folder: [home, ".volta/tools/image/node"] },
    { folder: env.ASDF_DATA_DIR ? [env.ASDF_DATA_DIR, "installs/nodejs"] : [home, ".asdf/installs/nodejs"] },
    { folder: [home, ".local/share/mise/installs/node"] },
    { folder: [home, ".nodenv/versions"] },
    { folder: ["/usr/local/n/versions/node"] },
    fnm(env.FNM_DIR),
  ];
}

function compareVersionsDesc(a: string, b: string): number {
  const left = a.match(/\d+/g) ?? [];
  const right = b.match(/\d+/g) ?? [];
  for (let index = 0; index < Math.max(left.length, right.length); index++) {
    const difference = Number(right[index] ?? 0) - Number(left[index] ?? 0);
    if (difference !== 0) return difference;
  }
  return b.localeCompare(a);
}

/** Installs made under a Node version manager sit in folders that no PATH names. Newest version first. */
export async function versionManagerPrefixes(deps: ResolutionDeps): Promise<string[]> {
  const { join } = pathsOf(deps);
  const prefixes = new Set<string>();
  for (const { folder, suffix = "" } of versionRoots(deps)) {
    const [base, ...rest] = folder;
    if (!base) continue;
    const root = join(base, ...rest);
    for (const version of (await deps.listDir(root)).toSorted(compareVersionsDesc)) {
      if (await deps.isDirectory(join(root, version))) prefixes.add(join(root, version, suffix));
    }
  }
  return [...prefixes];
}
