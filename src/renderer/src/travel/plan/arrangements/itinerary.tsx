/*
 * Lays the plan out as one section for each day. The orders are reduced to draft changes, merged
 * with the items into sorted entries and passed through `usePlanRows`; just the rows it returns
 * are grouped by date. An entry with an item becomes a planned row, and one that has only a draft
 * becomes an added row.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import { usePlanRows } from "../use-plan-rows";
import { DraftAddition } from "./draft-addition";
import { draftChanges, itineraryDays, itineraryEntries } from "./itinerary-days";
import { PlannedItem } from "./planned-item";
import type { TripArrangementsProps } from "./trip-arrangements";
import { useTripDay } from "./use-trip-day";

/** The plan day by day, with what the working draft would change. */
export function Itinerary({ view }: { view: TripArrangementsProps }) {
  const { t } = useTranslation();
  const dayText = useTripDay();
  const { items, data, historical, currentBookingId, canDraft, onAddItem } = view;
  // An older plan, or one with a booking in focus, gets no draft changes, so its items keep their
  // own dates and times.
  const drafts = historical || currentBookingId ? [] : draftChanges(data?.data.orders ?? []);
  // Grouping follows this step, so a day gets a section once one of its entries is among `shown`.
  const { shown, isReady } = usePlanRows(itineraryEntries(items, drafts));
  return (
    <div className="grid gap-6" data-navigation-ready={isReady}>
      {itineraryDays(shown).map(({ date, entries }) => (
        <section key={date}>
          <Head of="group" title={date ? dayText(date) : t("tripFlow.unscheduledItems")}>
            {canDraft && onAddItem && (
              <Button variant="bare" size="short" icon={Plus} onClick={() => onAddItem(date)}>
                {t("tripWizard.addHere")}
              </Button>
            )}
          </Head>
          <ul className="items ruled">
            {entries.map(({ item, draft }) =>
              item ? (
                <PlannedItem key={item.id} item={item} draft={draft} view={view} />
              ) : (
                draft && <DraftAddition key={`add:${draft.change.id}`} draft={draft} view={view} />
              ),
            )}
          </ul>
        </section>
      ))}
    </div>
  );
}
