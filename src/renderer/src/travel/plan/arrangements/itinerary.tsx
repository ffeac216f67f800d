import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { DrawsClosedContext } from "@renderer/kit/disclosure";
import { Head } from "@renderer/kit/head";
import { useGradualRows } from "@renderer/util/use-gradual-rows";
import { Plus } from "lucide-react";
import { useContext } from "react";
import { useTranslation } from "react-i18next";
import { DraftAddition } from "./draft-addition";
import { draftChanges, itineraryDays, itineraryEntries } from "./itinerary-days";
import { PlannedItem } from "./planned-item";
import type { TripArrangementsProps } from "./trip-arrangements";
import { useTripDay } from "./use-trip-day";

/** About what a day takes: its heading and its rows. */
const HEAD_REM = 2.5;
const ROW_REM = 4;

/** The plan day by day, with what the working draft would change. */
export function Itinerary({ view }: { view: TripArrangementsProps }) {
  const { t } = useTranslation();
  const dayText = useTripDay();
  // Whoever is led to a place needs the true height of all that is above it.
  const isLed = useContext(DrawsClosedContext);
  const { items, data, historical, currentBookingId, canDraft, onAddItem } = view;
  const drafts = historical || currentBookingId ? [] : draftChanges(data?.data.orders ?? []);
  const { shown, isComplete } = useGradualRows(itineraryEntries(items, drafts));
  return (
    <div className="grid gap-6" data-navigation-ready={isComplete || !isLed}>
      {itineraryDays(shown).map(({ date, entries }) => (
        // Out of sight, a day of a long trip costs nothing.
        <section
          key={date}
          className={cx("-mx-3 px-3", !isLed && "[content-visibility:auto]")}
          style={{ containIntrinsicHeight: `auto ${HEAD_REM + entries.length * ROW_REM}rem` }}
        >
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
