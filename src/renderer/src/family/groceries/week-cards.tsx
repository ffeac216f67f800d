/*
 * Lays out weeks as cards, each a button that selects its week in the plan. The callers choose
 * which weeks to pass, and the order is kept. A card sums up the week's draft, while its calendar
 * count and its status are worked out from the whole state.
 */
import { calendarFor, type GroceryState, type GroceryWeek } from "@morlex/planning";
import { Badge } from "@renderer/kit/badge";
import type { Translate } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";
import type { GroceryPlan } from "./grocery-plan";
import { type GroceryView, weekRange, weekStatus } from "./week-view";

interface WeekCardsProps {
  weeks: GroceryWeek[];
  view: GroceryView;
  plan: GroceryPlan;
}

/** One card opens one week. */
export function WeekCards({ weeks, view: { state, isDirty }, plan }: WeekCardsProps) {
  // All cards are disabled while there are unsaved edits, so a click can't move on from a draft
  // that is still open. `start` serves as key and as the week to select, so it must be unique in
  // the list.
  return (
    <ul className="grid grid-cols-[repeat(auto-fill,minmax(14rem,1fr))] gap-3">
      {weeks.map((week) => (
        <li key={week.start} className="grid">
          <button
            type="button"
            className="card grid content-start justify-items-start"
            disabled={isDirty}
            onClick={() => plan.selectWeek(week.start)}
          >
            <WeekCard week={week} state={state} />
          </button>
        </li>
      ))}
    </ul>
  );
}

function householdLine({ people, awayDays, guestMeals }: GroceryWeek["draft"]["context"], t: Translate) {
  // Days away take the place of the number of people. With 4 people, 2 days away and 3 guest
  // meals, the line tells of the 2 days and the 3 meals, and the 4 appears only when `awayDays` is
  // 0.
  const home = awayDays
    ? t("groceries.daysAway", { count: awayDays })
    : t("groceries.people", { count: people });
  return guestMeals > 0 ? `${home} · ${t("groceries.guestMealsCount", { count: guestMeals })}` : home;
}

function WeekCard({ week, state }: { week: GroceryWeek; state: GroceryState }) {
  const { t } = useTranslation();
  const { start, merchant, draft } = week;
  const events = calendarFor(state, week).length;
  // Decides the badge: a status other than the three below shows none.
  const status = weekStatus(state, week);
  return (
    <>
      <span className="small quiet">{weekRange(start)}</span>
      <strong className="strong">{draft.context.skip ? t("groceries.skipped") : merchant}</strong>
      <span className="small soft">{householdLine(draft.context, t)}</span>
      <span className="small soft">
        {events > 0 ? t("groceries.calendarCount", { count: events }) : t("groceries.noCalendarContext")}
      </span>
      {status === "draft" && <Badge className="mt-2">{t("groceries.outline")}</Badge>}
      {status === "changed" && (
        <Badge variant="warn" className="mt-2">
          {t("groceries.changed")}
        </Badge>
      )}
      {status === "accepted" && (
        <Badge variant="good" className="mt-2">
          {t("groceries.accepted")}
        </Badge>
      )}
    </>
  );
}
