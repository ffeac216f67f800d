/*
 * Builds the day-by-day plan from the view's items and the draft changes found in its orders. The
 * entries are merged and sorted first, then handed to `useGradualRows`, and what it gives back is
 * split into days. The hook's `isComplete` is written to the outer element as the sign that
 * navigation can start.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { useGradualRows } from "@renderer/util/use-gradual-rows";
import { Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import { DraftAddition } from "./draft-addition";
import { draftChanges, itineraryDays, itineraryEntries } from "./itinerary-days";
import { PlannedItem } from "./planned-item";
import type { TripArrangementsProps } from "./trip-arrangements-props";
import { useTripDay } from "./use-trip-day";

/** The plan day by day, with what the working draft would change. */
export function PlanItinerary({ view }: { view: TripArrangementsProps }) {
  const { t } = useTranslation();
  const dayText = useTripDay();
  const { items, data, historical, currentBookingId, canDraft, onAddItem } = view;
  // While the data is still absent the list of orders is empty, so the items appear as they are,
  // without draft changes.
  const drafts = historical || currentBookingId ? [] : draftChanges(data?.data.orders ?? []);
  // The hook gets sorted entries and not days, so a section can hold part of its day: of three
  // entries on one date, it lists the two that are in `shown`.
  const { shown, isComplete } = useGradualRows(itineraryEntries(items, drafts));
  return (
    <div className="grid gap-6" data-navigation-ready={isComplete}>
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
