import { realpath } from "node:fs/promises";
import { isAbsolute, relative, resolve } from "node:path";
import { resolveInsideWorkspace } from "@main/util/workspace-paths";
import { canDiscardGitPatch, gitDiffPaths, splitGitDiff } from "@shared/git/git-diff";
import { t } from "@shared/i18n/translate";
import { runBoundedGit } from "./bounded-git";
import { physicalWorktreeRoot } from "./git-repository";
import { readWorkingDiff } from "./workspace-diff";

const FORBIDDEN_PATH_PARTS = new Set(["..", ".git"]);
const NEW_FILE = /^new file mode /m;

/** The bytes of the patches. As text, which the page has, a file in another encoding than UTF-8 has lost some. */
async function currentBytes(workspacePath: string, patches: readonly string[]): Promise<Buffer> {
  const diff = await readWorkingDiff(workspacePath, { encoding: "latin1" });
  const current = new Map(
    splitGitDiff(diff).map((patch) => {
      const bytes = Buffer.from(patch, "latin1");
      return [bytes.toString(), bytes];
    }),
  );
  const given = patches.flatMap((patch) => {
    const bytes = current.get(patch);
    // So that one which is given twice is refused.
    current.delete(patch);
    return bytes ?? [];
  });
  if (given.length === 0 || given.length < patches.length) throw new Error(t("diff.discard.stale"));
  return Buffer.concat(given);
}

function isForbiddenPath(path: string): boolean {
  return isAbsolute(path) || path.split(/[/\\]/).some((part) => FORBIDDEN_PATH_PARTS.has(part.toLowerCase()));
}

function discardablePaths(patch: string): string[] {
  const sides = canDiscardGitPatch(patch) && gitDiffPaths(patch);
  const paths = sides ? [sides.oldPath, sides.newPath] : [];
  if (!sides || paths.some(isForbiddenPath)) throw new Error(t("diff.discard.unsupported"));
  return paths;
}

async function applyReversePatch(top: string, workspace: string, patch: Buffer, check: boolean) {
  const args = ["apply", "--reverse", ...(check ? ["--check"] : []), "--whitespace=nowarn", "-"];
  await runBoundedGit(args, top, { input: patch, workspace }).catch((cause) => {
    throw new Error(t("diff.discard.failed"), { cause });
  });
}

/**
 * A text that comes back has the line ends that git gives it, and so perhaps another size than the index knows. Git would
 * take that for a change for ever, with an empty diff; where the index knows no size, it compares the text.
 */
async function forgetOldSizes(top: string, workspace: string, patches: readonly string[]) {
  const restored = patches
    .filter((patch) => !NEW_FILE.test(patch))
    .map((patch) => gitDiffPaths(patch)?.oldPath);
  const paths = new Set(restored);
  const changed = await runBoundedGit(["ls-files", "--modified", "--stage", "-z"], top, { workspace });
  const entries = changed
    .split(/(?<=\0)/)
    .filter((entry) => paths.has(entry.slice(entry.indexOf("\t") + 1, -1)));
  if (entries.length === 0) return;
  await runBoundedGit(["update-index", "-z", "--index-info"], top, { input: entries.join(""), workspace });
}

/** Reverses exactly the patches the user reviewed, all or none, in the working tree only. */
export async function discardPatches(workspacePath: string, patches: readonly string[]): Promise<void> {
  const bytes = await currentBytes(workspacePath, patches);
  const [top, realWorkspace] = await Promise.all([
    physicalWorktreeRoot(workspacePath),
    realpath(workspacePath),
  ]);
  for (const patch of patches) {
    for (const path of discardablePaths(patch)) {
      await resolveInsideWorkspace(workspacePath, relative(realWorkspace, resolve(top, path)), "write");
    }
  }
  await applyReversePatch(top, workspacePath, bytes, true);
  await applyReversePatch(top, workspacePath, bytes, false);
  // Everything is back already, even if another git has the index just now.
  await forgetOldSizes(top, workspacePath, patches).catch(() => undefined);
}
