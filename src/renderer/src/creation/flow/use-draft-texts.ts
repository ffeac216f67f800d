/*
 * Gives drafts the words they are listed by: a title, the records they refer to, their dates and
 * their status. Names come from the draft's context and record titles from `titles`, so the texts
 * fill in as titles arrive.
 */
import { localTime } from "@renderer/util/local-time";
import type { FlowDraft } from "@shared/records/zol-create-flow";
import type { ZolEntity } from "@shared/records/zol-model";
import { dayText } from "@shared/util/day-text";
import { useTranslation } from "react-i18next";
import { draftReferenceKey, type FlowDraftContext, type FlowDraftEntry } from "./flow-drafts";
import type { RecordTitles } from "./use-record-titles";

/** How each draft is told from the others. A draft with nothing in it goes by its number among `drafts`. */
export function useDraftTexts(entity: ZolEntity, titles: RecordTitles, drafts: FlowDraft[]) {
  const { t, i18n } = useTranslation();
  // Sorted on a copy, newest first, so the draft saved last is number 1 and numbers shift when
  // another draft is saved.
  const numbered = drafts
    .toSorted((left, right) => right.updatedAt - left.updatedAt)
    .map(({ input }) => input.requestId);

  return {
    context({ input }: FlowDraft, { name, references, moreDestinations, dates }: FlowDraftContext) {
      const known = references
        .map((reference) => {
          // Undefined means the title is still loading, null that the record is unavailable.
          const title = titles[draftReferenceKey(reference)];
          return title ?? t(title === null ? "zolFlow.unavailableContext" : "zolFlow.loadingContext");
        })
        .join(" · ");
      const number = numbered.indexOf(input.requestId) + 1;
      const more = moreDestinations > 0 ? t("zolFlow.moreDestinations", { count: moreDestinations }) : "";
      // A draft without a name has its references as title already, so `references` is then left
      // empty instead of repeating them.
      return {
        title: (name || known || t("zolFlow.untitledDraft", { entity: entity.label, number })) + more,
        references: name && known,
        dates: dates.map((date) => dayText(date, i18n.language)).join(" – "),
      };
    },

    status({ updatedAt }: FlowDraft, status: FlowDraftEntry["status"] | "deleted"): string {
      if (status === "pages") return t("zolFlow.retryPages");
      if (status === "pending") return t("zolCreate.retry");
      return t("zolFlow.updatedDraft", { time: localTime(updatedAt, i18n.language) });
    },
  };
}
