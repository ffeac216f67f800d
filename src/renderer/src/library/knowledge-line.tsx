/*
 * Puts the state of a library answer and the time of its last check into one status line, leaving
 * the time out where there is none.
 */
import { localTime } from "@renderer/util/local-time";
import type { TextKey } from "@shared/i18n/translate";
import type { LibraryKnowledge } from "@shared/records/travel-library";
import { useTranslation } from "react-i18next";

/**
 * Typed as a Record over the states, so a new state does not compile until it has a text here.
 */
const TEXTS: Record<LibraryKnowledge["state"], TextKey> = {
  fresh: "destinations.sourceLabel",
  stale: "destinations.cachedOffline",
  budget: "destinations.refreshBudget",
  unavailable: "destinations.knowledgeUnavailable",
  unmapped: "destinations.noSourceLink",
};

/** Tells whether the travel library could be asked, and when it was. */
export function KnowledgeLine({ state, checkedAt }: Pick<LibraryKnowledge, "state" | "checkedAt">) {
  const { t, i18n } = useTranslation();
  // False when nothing was checked, which the filter below drops together with its separator.
  const time = checkedAt !== null && localTime(checkedAt, i18n.language);
  return (
    <p className="small quiet" role="status">
      {[t(TEXTS[state]), time && t("destinations.lastChecked", { time })].filter(Boolean).join(" · ")}
    </p>
  );
}
