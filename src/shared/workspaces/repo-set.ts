import { t } from "@shared/i18n/translate";

const MIN_REPO_SET_MEMBERS = 2;

export const REPO_ROLES = ["main", "linked"] as const;

/** The agent of a linked task starts in the one "main" repository. */
export type RepoRole = (typeof REPO_ROLES)[number];

export interface RepoSetMember {
  name: string;
  /** The top folder of the member's checkout. */
  sourcePath: string;
  role: RepoRole;
}

/** A saved group of repositories from which linked tasks are started. */
export interface RepoSet {
  id: string;
  name: string;
  members: RepoSetMember[];
  createdAt: number;
  updatedAt: number;
}

/** A proposed set: with an id it updates that set, without one it makes a new set. */
export interface RepoSetDraft {
  id?: string;
  name: string;
  members: RepoSetMember[];
}

/** The checkout a picked folder lies in. */
export interface RepoFolder {
  path: string;
  name: string;
}

type RepoSetDraftProblem =
  | { code: "nameRequired" | "tooFewRepositories" | "repositoryNameRequired" | "oneMainRepository" }
  | { code: "duplicateName"; name: string };

/** The first rule a proposed set breaks, or null. */
export function repoSetDraftProblem(
  name: string,
  members: readonly Pick<RepoSetMember, "name" | "role">[],
): RepoSetDraftProblem | null {
  if (!name.trim()) return { code: "nameRequired" };
  if (members.length < MIN_REPO_SET_MEMBERS) return { code: "tooFewRepositories" };
  const taken = new Set<string>();
  for (const member of members) {
    const memberName = member.name.trim();
    if (!memberName) return { code: "repositoryNameRequired" };
    if (taken.has(memberName.toLowerCase())) return { code: "duplicateName", name: memberName };
    taken.add(memberName.toLowerCase());
  }
  return members.filter(({ role }) => role === "main").length === 1 ? null : { code: "oneMainRepository" };
}

export function describeRepoSetDraftProblem(problem: RepoSetDraftProblem): string {
  switch (problem.code) {
    case "duplicateName":
      return t("repoSets.errors.duplicateName", { name: problem.name });
    case "tooFewRepositories":
      return t("repoSets.errors.tooFewRepositories", { minimum: MIN_REPO_SET_MEMBERS });
    default:
      return t(`repoSets.errors.${problem.code}`);
  }
}

/** The name itself when it is free, else the first free of "name-2", "name-3" and so on; case is ignored. */
export function uniqueRepoName(name: string, taken: readonly string[]): string {
  const used = new Set(taken.map((other) => other.toLowerCase()));
  let candidate = name;
  for (let number = 2; used.has(candidate.toLowerCase()); number++) candidate = `${name}-${number}`;
  return candidate;
}
