/*
 * Draws a file's git status as one coloured letter, from the index column if staged and from the
 * worktree column otherwise, with "?" shown as U.
 */
import { cx } from "@renderer/kit/class-names";
import type { GitFileStatus } from "@shared/files/types";

const COLOURS: Record<string, string> = {
  "?": "good",
  M: "warn",
  A: "good",
  D: "bad",
  R: "special",
  C: "text-tone",
};

export function GitStatusBadge({ status }: { status: GitFileStatus }) {
  // Git marks an unchanged column with a space, which trims to an empty string and draws nothing.
  const column = (status.isStaged ? status.index : status.worktree).trim();
  if (!column) return null;
  return (
    <span className={cx("small w-4 flex-none text-center font-semibold", COLOURS[column] ?? "quiet")}>
      {column === "?" ? "U" : column}
    </span>
  );
}
