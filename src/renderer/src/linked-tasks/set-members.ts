// Edits of a set's members that leave it with exactly one main repository.
import { type RepoFolder, type RepoSetMember, uniqueRepoName } from "@shared/workspaces/repo-set";

export function withRepository(members: RepoSetMember[], { path, name }: RepoFolder): RepoSetMember[] {
  const taken = members.map((member) => member.name);
  // Only a repository added to an empty set becomes main; later ones leave the role where it is.
  const role = members.length === 0 ? "main" : "linked";
  return [...members, { name: uniqueRepoName(name, taken), sourcePath: path, role }];
}

/**
 * The main one is found by object identity, so it has to come from this very array. An equal copy
 * would leave each member linked.
 */
export function withMain(members: RepoSetMember[], main: RepoSetMember | undefined): RepoSetMember[] {
  return members.map((member) => ({ ...member, role: member === main ? "main" : "linked" }));
}

export function withoutMember(members: RepoSetMember[], removed: RepoSetMember): RepoSetMember[] {
  const rest = members.filter((member) => member !== removed);
  // The role passes to the first that remains: with A as main before B and C, removing A makes B
  // main. If nobody remains, `rest[0]` is undefined and the result is an empty list.
  return removed.role === "main" ? withMain(rest, rest[0]) : rest;
}
