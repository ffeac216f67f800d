/*
 * Shows a pull request as a small button that passes its address to `openExternal`, with a
 * description that adds the given name to the number.
 */
import { LinkButton } from "@renderer/kit/button";
import { openExternal } from "@renderer/util/open-external";
import { useTranslation } from "react-i18next";

export function PullRequestLink({ url, name }: { url: string; name: string }) {
  const { t } = useTranslation();
  // The number is whatever follows the last slash, so a path ending in `/pull/42` gives 42.
  const number = url.split("/").at(-1);
  const label = t("repoSets.bar.openPullRequest", { number });
  const description = t("repoSets.bar.openPullRequestAriaLabel", { number, name });
  return (
    <LinkButton
      className="small flex-none"
      aria-label={`${label}: ${description}`}
      data-tooltip={description}
      onClick={() => openExternal(url)}
    >
      {label}
    </LinkButton>
  );
}
