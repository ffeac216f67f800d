/*
 * Tells how fresh the collected sources are and offers to import or refresh them. The dates and
 * the coverage lines are read from the view's state, and the two buttons hand over to the plan. A
 * source that failed keeps the time of its last success and gets a warning beside it.
 */
import type { GrocerySources } from "@morlex/planning";
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Meta } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { localTime } from "@renderer/util/local-time";
import { useTranslation } from "react-i18next";
import type { GroceryPlan } from "./grocery-plan";
import type { GroceryView } from "./week-view";

/** What the suggestions rest on: when it was collected, and what is missing. */
export function SourcesBar({ plan, view }: { plan: GroceryPlan; view: GroceryView }) {
  const { t } = useTranslation();
  const { sources } = view.state;
  // Both buttons share one lock. It holds while something is under way, while the draft has
  // unsaved edits, and where the snapshot doesn't allow an import.
  const locked = view.isBusy || view.isDirty || !view.snapshot.canImport;
  return (
    <Toolbar className="items-start">
      <div className="flex-[1_1_22rem] pt-1.5">
        <SourceDates sources={sources} />
        <Disclosure variant="slight" title={t("groceries.coverage")}>
          <ul className="small quiet grid gap-1">
            {sources.coverage.map((line, index) => (
              <li key={index}>{line}</li>
            ))}
            <li>{t("groceries.planningOnly")}</li>
          </ul>
        </Disclosure>
      </div>
      <Toolbar>
        <Button size="short" disabled={locked} onClick={plan.importSources}>
          {t("groceries.chooseHub")}
        </Button>
        <Button size="short" disabled={locked} onClick={plan.refreshSources}>
          {t("groceries.refreshSources")}
        </Button>
      </Toolbar>
    </Toolbar>
  );
}

function SourceDates({ sources: { capturedAt, lastSuccess, failed = [] } }: { sources: GrocerySources }) {
  const { t, i18n } = useTranslation();
  // The name must be spelled as it is in `failed`. For a source that hasn't failed this gives
  // false, which React renders as nothing.
  const stale = (source: string) =>
    failed.includes(source) && <span className="warn">{t("family.stale")}</span>;
  // The whole record may be missing, or just one of its times. With only a calendar time, the
  // calendar shows it and the reminders get the word for unknown, which goes through `localTime`
  // in place of a time.
  const { calendar = t("groceries.unknown"), reminders = t("groceries.unknown") } = lastSuccess ?? {};
  return (
    <Meta small>
      <span>
        {capturedAt
          ? t("groceries.sourcesAsOf", { date: localTime(capturedAt, i18n.language) })
          : t("groceries.noSources")}
      </span>
      <span>
        {t("groceries.calendarLastSuccess", { time: localTime(calendar, i18n.language) })} {stale("calendar")}
      </span>
      <span>
        {t("groceries.remindersLastSuccess", { time: localTime(reminders, i18n.language) })}{" "}
        {stale("reminders")}
      </span>
    </Meta>
  );
}
