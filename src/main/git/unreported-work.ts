import { withThrowawayIndex } from "./git-index";
import { activeGitOperation, countCommitsOutsideRefs } from "./git-repository";
import { IGNORED_PORCELAIN_PREFIX, PORCELAIN_Z_ARGS, parsePorcelainZEntries } from "./porcelain";
import { outputFields, readGit } from "./run-git";

/** Folders and files that tools make again. Whatever else git ignores may be the only copy. */
const REMADE_NAMES = new Set([
  "node_modules",
  "bower_components",
  "next-env.d.ts",
  "venv",
  "DerivedData",
  "Pods",
  ".angular",
  ".cache",
  ".coverage",
  ".dart_tool",
  ".eggs",
  ".eslintcache",
  ".gradle",
  ".hypothesis",
  ".mypy_cache",
  ".next",
  ".nox",
  ".nuxt",
  ".nyc_output",
  ".parcel-cache",
  ".pnp.cjs",
  ".pnp.loader.mjs",
  ".pytest_cache",
  ".ruff_cache",
  ".svelte-kit",
  ".tox",
  ".turbo",
  ".venv",
  ".vite",
  ".yarn",
  "__pycache__",
  ".DS_Store",
]);
/** Below these folders lies what each installation of a project's packages makes. */
const REMADE_FILE = /\.(?:class|o|pyc|tsbuildinfo)$|(?:(?:^|\/)\.husky\/_|\.egg-info)\//;
/** What lies beside the open database of a project's pages. */
const PAGES_LOG = /(?:^|\/)\.zol\/state\/(?:\.gitignore|workspace\.sqlite-(?:shm|wal))$/;
/** Only where git ignores the whole folder. Sources have these names too, and their `build/.env` is not made again. */
const BUILD_OUTPUT = /(?:^|\/)(?:_build|bin|build|coverage|deps|dist|htmlcov|obj|target|vendor)\/$/;

/** How files are listed whose edits the index was told to pass over: "assume unchanged" and "skip worktree". */
const PASSED_OVER_ROW = /^[a-zS] /;

const isRemade = (path: string) =>
  [REMADE_FILE, PAGES_LOG, BUILD_OUTPUT].some((remade) => remade.test(path)) ||
  path.split("/").some((part) => REMADE_NAMES.has(part));

async function findIgnoredFile(cwd: string): Promise<string | undefined> {
  const status = await readGit([...PORCELAIN_Z_ARGS, "--ignored=matching"], cwd);
  return parsePorcelainZEntries(status).find(
    ({ index, worktree, path }) => index + worktree === IGNORED_PORCELAIN_PREFIX && !isRemade(path),
  )?.path;
}

async function findPassedOverEdit(cwd: string): Promise<string | undefined> {
  const listed = outputFields(await readGit(["ls-files", "-v", "-z"], cwd));
  if (!listed.some((row) => PASSED_OVER_ROW.test(row))) return undefined;
  return withThrowawayIndex(async (indexFile) => {
    await readGit(["read-tree", "HEAD"], cwd, { indexFile });
    const status = await readGit(PORCELAIN_Z_ARGS, cwd, { indexFile });
    return parsePorcelainZEntries(status).find(({ worktree }) => worktree === "M")?.path;
  });
}

/** Fails for a checkout that git calls clean, and would delete, though something in it exists nowhere else. */
export async function assertNoUnreportedWork(cwd: string): Promise<void> {
  const operation = await activeGitOperation(cwd);
  if (operation) throw new Error(`A ${operation} is in progress`);
  const commits = await countCommitsOutsideRefs(cwd);
  if (commits > 0) throw new Error(`Commits that are on no branch: ${commits}`);
  const file = (await findIgnoredFile(cwd)) ?? (await findPassedOverEdit(cwd));
  if (file) throw new Error(`Git does not report the work in ${file}`);
}
