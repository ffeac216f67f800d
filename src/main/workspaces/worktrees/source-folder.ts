import { outputLines } from "@main/git/run-git";
import { pathsEqual } from "@shared/files/path-compare";
import { PERMISSION_RULES_FILE_NAME, WORKSPACE_CONFIG_DIR } from "@shared/permissions/permission-rules";
import { sourceFolderOf, type WorkspaceRecord } from "@shared/workspaces/workspace";

/** What a tab made from `source` keeps of it: a part of the repository, or a checkout of the user's own. */
export function originFields(source: WorkspaceRecord, repoRoot: string) {
  const sourceFolder = sourceFolderOf(source) ?? source.path;
  return { repoRoot, ...(!pathsEqual(sourceFolder, repoRoot) && { sourceFolder }) };
}

const RULES_FILE = `${WORKSPACE_CONFIG_DIR}/${PERMISSION_RULES_FILE_NAME}`;
/** Git puts a path with a space in quotes. */
const isNewRulesFile = (row: string) => row.startsWith("??") && row.replace(/"$/, "").endsWith(RULES_FILE);

/** Whether the checkout lacks changes of its source. The denials in a new rules file hold in it all the same. */
export const lacksChanges = (sourceStatus: string): boolean =>
  outputLines(sourceStatus).some((row) => !isNewRulesFile(row));
