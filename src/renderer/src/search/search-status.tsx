import { LinkButton } from "@renderer/kit/button";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";
import type { ContentSearch } from "./use-content-search";
import type { OpenState } from "./use-row-opener";

const WORTH_RETRYING: TextKey[] = ["workspaceSearch.failed", "workspaceSearch.recordsUnavailable"];

interface SearchStatusProps {
  openState: OpenState;
  search: ContentSearch;
  query: string;
  hasRows: boolean;
  onRetry(): void;
}

function statusText({ openState, search, query, hasRows }: SearchStatusProps) {
  const records = search.state === "ready" && search.records;
  if (openState === "failed") return "workspaceSearch.openFailed";
  if (openState === "opening") return "workspaceSearch.opening";
  if (search.state === "loading") return "workspaceSearch.loading";
  if (search.state === "failed") return "workspaceSearch.failed";
  if (records === "unavailable") return "workspaceSearch.recordsUnavailable";
  if (records === "disconnected") return "workspaceSearch.disconnected";
  if (query && !hasRows) return "workspaceSearch.empty";
  return query ? "workspaceSearch.topMatches" : "workspaceSearch.start";
}

export function SearchStatus(props: SearchStatusProps) {
  const { t } = useTranslation();
  const text = statusText(props);
  return (
    <p className="small quiet flex flex-none gap-2 px-5 pt-2 pb-3 wrap-anywhere">
      <span role="status">{t(text, { query: props.query })}</span>
      {WORTH_RETRYING.includes(text) && (
        <LinkButton className="flex-none self-start" onClick={() => props.onRetry()}>
          {t("workspaceSearch.retry")}
        </LinkButton>
      )}
    </p>
  );
}
