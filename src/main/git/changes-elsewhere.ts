import { t } from "@shared/i18n/translate";
import { listChangedPaths } from "./porcelain";
import { askGitPrefix } from "./workspace-status";

const MAX_NAMED_FILES = 10;

/**
 * A refusal over uncommitted changes, which names those that the user can't see: a workspace may be one folder of its
 * repository.
 */
export async function withChangesElsewhere(
  refusal: string,
  cwd: string,
  kinds: ("tracked" | "untracked")[],
): Promise<string> {
  const [prefix, changed] = await Promise.all([askGitPrefix(cwd), listChangedPaths(cwd)]);
  const elsewhere = kinds.flatMap((kind) => changed[kind]).filter((path) => !path.startsWith(prefix));
  if (elsewhere.length === 0) return refusal;
  const more = elsewhere.length > MAX_NAMED_FILES ? ["…"] : [];
  const files = [...elsewhere.slice(0, MAX_NAMED_FILES), ...more].join("\n");
  return `${refusal}\n${t("errors.git.changedElsewhere", { files })}`;
}
