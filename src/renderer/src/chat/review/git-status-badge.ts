/*
 * Reduces a file's two git status letters to one badge; the first rule that matches wins.
 */
import type { GitFileStatus } from "@shared/files/types";

export type GitStatusBadge = "NEW" | "DEL" | "ADD" | "REN" | "STG" | "MOD" | "CHG";

export function formatGitStatus({ index, worktree, isStaged }: GitFileStatus): GitStatusBadge {
  if (index === "?" && worktree === "?") return "NEW";
  // Tested before "A", so a file added and then deleted on disk shows DEL.
  if (index === "D" || worktree === "D") return "DEL";
  if (index === "A") return "ADD";
  if (index === "R") return "REN";
  if (index === "M" || worktree === "M") return isStaged ? "STG" : "MOD";
  return "CHG";
}
