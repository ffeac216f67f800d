import { realpath } from "node:fs/promises";
import { isAbsolute, relative, resolve } from "node:path";
import { resolveInsideWorkspace } from "@main/util/workspace-paths";
import { canDiscardGitPatch, gitDiffPaths, splitGitDiff } from "@shared/git/git-diff";
import { t } from "@shared/i18n/translate";
import { runBoundedGit } from "./bounded-git";
import { physicalWorktreeRoot } from "./git-repository";
import { readWorkingDiff } from "./workspace-diff";

const FORBIDDEN_PATH_PARTS = new Set(["..", ".git"]);

async function assertCurrent(workspacePath: string, patches: readonly string[]): Promise<void> {
  const current = new Set(splitGitDiff(await readWorkingDiff(workspacePath)));
  // Taking each patch out of the set also refuses one that is given twice.
  if (patches.length === 0 || !patches.every((patch) => current.delete(patch)))
    throw new Error(t("diff.discard.stale"));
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

async function applyReversePatch(top: string, workspace: string, patch: string, check: boolean) {
  const args = ["apply", "--reverse", ...(check ? ["--check"] : []), "--whitespace=nowarn", "-"];
  await runBoundedGit(args, top, { input: patch, workspace }).catch((cause) => {
    throw new Error(t("diff.discard.failed"), { cause });
  });
}

/** Reverses exactly the patches the user reviewed, all or none, in the working tree only. */
export async function discardPatches(workspacePath: string, patches: readonly string[]): Promise<void> {
  await assertCurrent(workspacePath, patches);
  const [top, realWorkspace] = await Promise.all([
    physicalWorktreeRoot(workspacePath),
    realpath(workspacePath),
  ]);
  for (const patch of patches) {
    for (const path of discardablePaths(patch)) {
      await resolveInsideWorkspace(workspacePath, relative(realWorkspace, resolve(top, path)), "write");
    }
  }
  const whole = patches.join("");
  await applyReversePatch(top, workspacePath, whole, true);
  await applyReversePatch(top, workspacePath, whole, false);
}
