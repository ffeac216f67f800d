/*
 * Sums up the family's current week in three cards, for the week, the groceries and the money,
 * each leading to its section through `open`. One read brings the week's plan, its events and the
 * household together, and the refresh button repeats it. The first two cards word their lines by
 * which parts of that read are there. The third doesn't use the read at all, only `hasWriter`.
 */
import { localToday, weekStart } from "@morlex/planning";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Waiting } from "@renderer/kit/waiting";
import type { ContentSection } from "@renderer/navigation/navigation-target";
import { valueText } from "@renderer/records/display-value";
import { useZolRead } from "@renderer/records/use-zol-read";
import { ReadErrorMessage } from "@renderer/records/zol-error-message";
import { CircleQuestionMark, RefreshCw } from "lucide-react";
import { useTranslation } from "react-i18next";
import { FamilyCard } from "./family-card";
import { upcomingEvent } from "./family-office";
import { planStateText } from "./week/plan-state";
import { readFamilyWeek } from "./week/read-family-week";
import { householdTimeZone } from "./week/week-events";

interface AttentionProps {
  workspaceId: string;
  /** Whether the record model has a family writer. */
  hasWriter: boolean;
  open(section: ContentSection): void;
}

/** What this week brings, and what isn't known of it. */
export function Attention({ workspaceId, hasWriter, open }: AttentionProps) {
  const { t } = useTranslation();
  const sunday = weekStart(localToday());
  // The week's start is part of the key, so a render in a new week asks for that week instead of
  // reusing the last one's result.
  const read = useZolRead(workspaceId, `family-office:${sunday}`, () =>
    readFamilyWeek(oruDesktop.zol, workspaceId, sunday),
  );
  // All three are undefined until a read has given a value, so the cards below can be drawn at
  // once with their fallback texts.
  const { week, events, household } = read.value ?? {};

  // The waiting text shows only while there is no value yet; during a refresh the cards keep the
  // old one. An empty list of events still counts as known and gives a count of 0, while undefined
  // events ask the user to check the coverage. The next event is picked by today's date in the
  // household's time zone. For the groceries, a merchant `Corner Shop` and a state text `Draft`
  // give `Corner Shop · Draft`, and an empty merchant is replaced by the "store unknown" text.
  return (
    <section className="in-turn">
      <Head title={t("familyOffice.attention")} line={t("familyOffice.attentionHelp")}>
        <Button icon={RefreshCw} variant="bare" disabled={read.loading} onClick={read.refresh}>
          {t("family.refresh")}
        </Button>
      </Head>
      <ReadErrorMessage {...read} />
      {!read.value && read.loading && <Waiting>{t("family.loading")}</Waiting>}
      <div className="mt-3 grid grid-cols-[minmax(0,1fr)] gap-3 @min-[34rem]/page:grid-cols-3">
        <FamilyCard
          title={t("familyOffice.week")}
          line={
            events
              ? t("familyOffice.capturedEvents", { count: events.length })
              : t("familyOffice.checkCoverage")
          }
          more={events && upcomingEvent(events, localToday(householdTimeZone(household)))?.title}
          onOpen={() => open("family-week")}
        />
        <FamilyCard
          title={t("groceries.title")}
          line={
            week
              ? t("familyOffice.proposedItems", { count: Number(valueText(week, "item_count")) })
              : t("familyOffice.noCurrentPlan")
          }
          more={
            week
              ? [valueText(week, "merchant") || t("familyOffice.storeUnknown"), planStateText(week, t)].join(
                  " · ",
                )
              : undefined
          }
          onOpen={() => open("family-groceries")}
        />
        <FamilyCard
          title={t("familyOffice.moneyAndProperties")}
          icon={CircleQuestionMark}
          line={t(hasWriter ? "familyOffice.cashSnapshotArea" : "familyOffice.moneyGap")}
          onOpen={() => open("family-money")}
        />
      </div>
    </section>
  );
}
