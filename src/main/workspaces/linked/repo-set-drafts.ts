import { basename, resolve } from "node:path";
import { inspectGitRepository } from "@main/git/git-repository";
import { gitValue, isMissingRepositoryError } from "@main/git/run-git";
import { pathExists } from "@main/util/path-exists";
import { pathGroupKey } from "@shared/files/path-compare";
import { t } from "@shared/i18n/translate";
import {
  describeRepoSetDraftProblem,
  type RepoFolder,
  type RepoSetDraft,
  type RepoSetMember,
  repoSetDraftProblem,
} from "@shared/workspaces/repo-set";

export const folderKey = (path: string) => pathGroupKey(resolve(path));

/** A folder inside a repository counts as that repository, so a set never holds half a checkout. */
export async function inspectRepoFolder(path: string): Promise<RepoFolder> {
  if (!(await pathExists(path))) throw new Error(t("repoSets.errors.folderMissing", { path }));
  try {
    const top = resolve(await gitValue(["rev-parse", "--show-toplevel"], path));
    return { path: top, name: basename(top) };
  } catch (cause) {
    throw isMissingRepositoryError(cause)
      ? new Error(t("repoSets.errors.notGitRepository", { path }), { cause })
      : cause;
  }
}

/** The draft with its names trimmed; fails with the first rule it breaks. */
export function validateRepoSetDraft(draft: RepoSetDraft): RepoSetDraft {
  const name = draft.name.trim();
  const members = draft.members.map((member) => ({ ...member, name: member.name.trim() }));
  const problem = repoSetDraftProblem(name, members);
  if (problem) throw new Error(describeRepoSetDraftProblem(problem));

  const folders = new Set<string>();
  for (const { sourcePath: path } of members) {
    if (folders.has(folderKey(path))) throw new Error(t("repoSets.errors.duplicateFolder", { path }));
    folders.add(folderKey(path));
  }
  return { ...draft, name, members };
}

/** The valid draft with every folder replaced by the top of its checkout. */
export async function resolveRepoSetDraft(proposed: RepoSetDraft): Promise<RepoSetDraft> {
  const draft = validateRepoSetDraft(proposed);
  const members: RepoSetMember[] = [];
  const repositories = new Set<string>();
  for (const member of draft.members) {
    const { path } = await inspectRepoFolder(member.sourcePath);
    // A task gives every member a branch of one name, which a repository can't check out twice.
    const repository = folderKey((await inspectGitRepository(path)).repoRoot);
    if (repositories.has(repository))
      throw new Error(t("repoSets.errors.sameRepository", { name: member.name }));
    repositories.add(repository);
    members.push({ ...member, sourcePath: path });
  }
  return validateRepoSetDraft({ ...draft, members });
}
