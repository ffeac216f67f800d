/*
 * Puts the status of a repository into words as sibling elements without a wrapper, so that the
 * parent decides their layout.
 */
import { Badge } from "@renderer/kit/badge";
import { cx } from "@renderer/kit/class-names";
import type { LinkedRepoStatus } from "@shared/workspaces/linked-task";
import { useTranslation } from "react-i18next";

/** A repository's name, role and state, for a line that spaces them: "shop main 2 changed". */
export function RepositoryWords({ repo: { name, role, exists, changedFiles } }: { repo: LinkedRepoStatus }) {
  const { t } = useTranslation();
  // Worked out even for a repository that does not exist, though the missing text then takes its
  // place whatever the count. For an existing one, 3 changed files give the counted text and 0 the
  // clean text in a quiet style.
  const changes =
    changedFiles > 0 ? t("repoSets.bar.changed", { count: changedFiles }) : t("repoSets.bar.clean");
  return (
    <>
      <span className="max-w-48 truncate">{name}</span>
      {role === "main" && <Badge className="px-1.5">{t("repoSets.bar.main")}</Badge>}
      <span className={cx("small figures font-normal", exists ? changedFiles === 0 && "quiet" : "bad")}>
        {exists ? changes : t("repoSets.bar.missing")}
      </span>
    </>
  );
}
