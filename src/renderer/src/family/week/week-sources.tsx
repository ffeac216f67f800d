/*
 * Tells how current a week's data is, in two pieces that share only the coverage record. One shows
 * the times of the last collection and a link to the household's record; the other folds the
 * details away under a title. Both accept a null coverage and then show the word for an unknown
 * time.
 */
import { LinkButton } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Meta } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { valueText } from "@renderer/records/display-value";
import { openReference } from "@renderer/references/follow-reference";
import { localTime } from "@renderer/util/local-time";
import { zolContentReference } from "@shared/content/workspace-references";
import { useTranslation } from "react-i18next";
import { snapshotLabel } from "../family-office";
import type { FamilyWeek } from "./read-family-week";
import { failedSources } from "./week-events";

/** How fresh the week is, and whose it is. */
export function SourceLines({ model, household, coverage }: FamilyWeek) {
  const { t, i18n } = useTranslation();
  // Whole names are compared, after the split at commas: "calendar, reminders" marks both lines
  // below, while an empty text or a null coverage marks neither.
  const failed = failedSources(coverage);
  // A null coverage and an empty value both end in the translated word for unknown, and that word
  // also passes through localTime.
  const timeOf = (key: string) =>
    localTime((coverage && valueText(coverage, key)) || t("groceries.unknown"), i18n.language);
  const stale = <span className="text-warn">{t("family.stale")}</span>;
  return (
    <div className="grid gap-1">
      <Meta small role="status">
        <span>
          {model.snapshot
            ? t("family.hostedSnapshot", { date: snapshotLabel(model) })
            : t("family.localSource")}
        </span>
        <span>{t("family.lastAttempt", { time: timeOf("captured_at") })}</span>
        <span>
          {t("family.calendarLastSuccess", { time: timeOf("calendar_last_success_at") })}
          {failed.includes("calendar") && stale}
        </span>
        <span>
          {t("family.remindersLastSuccess", { time: timeOf("reminders_last_success_at") })}
          {failed.includes("reminders") && stale}
        </span>
      </Meta>
      <Meta small>
        <LinkButton onClick={() => openReference(zolContentReference(household.reference))}>
          {household.title}
        </LinkButton>
        <span>{t("family.shared")}</span>
        <span>{t("family.privateBoundary")}</span>
      </Meta>
    </div>
  );
}

export function SourceDetails({ coverage }: Pick<FamilyWeek, "coverage">) {
  const { t, i18n } = useTranslation();
  const textOf = (key: string) => (coverage ? valueText(coverage, key) : "");
  // Shown as stored, with its commas, and not split as the lines above need it. An empty text is
  // falsy, so without failures, or without coverage, the notice stays away.
  const failed = textOf("failed");
  return (
    <Disclosure title={t("family.coverage")}>
      <div className="grid gap-2">
        <p>
          {t("family.lastAttempt", {
            time: localTime(textOf("captured_at") || t("groceries.unknown"), i18n.language),
          })}
        </p>
        {failed && (
          <Notice variant="warn" slim>
            {t("family.failedSources", { sources: failed })}
          </Notice>
        )}
        <p className="wrap-anywhere">{textOf("coverage") || t("family.noCoverage")}</p>
        <p className="small quiet">{t("family.coverageHelp")}</p>
      </div>
    </Disclosure>
  );
}
