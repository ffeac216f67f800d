import { outputLines } from "@main/git/run-git";
import { PERMISSION_RULES_FILE_NAME, WORKSPACE_CONFIG_DIR } from "@shared/permissions/permission-rules";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";

/** Of a task with a checkout of its own, the project that this was made from. */
export function sourceFolderOf({ kind, repoRoot, linkedTask }: WorkspaceRecord): string | undefined {
  const main = linkedTask?.repos.find(({ role }) => role === "main");
  if (main) return main.workPath === main.sourcePath ? undefined : main.sourcePath;
  return kind === "worktree" ? repoRoot : undefined;
}

const RULES_FILE = `${WORKSPACE_CONFIG_DIR}/${PERMISSION_RULES_FILE_NAME}`;
const isNewRulesFile = (row: string) => row.startsWith("??") && row.endsWith(RULES_FILE);

/** Whether the checkout lacks changes of its source. The denials in a new rules file hold in it all the same. */
export const lacksChanges = (sourceStatus: string): boolean =>
  outputLines(sourceStatus).some((row) => !isNewRulesFile(row));
