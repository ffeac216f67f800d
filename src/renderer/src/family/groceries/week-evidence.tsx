/*
 * Shows two kinds of evidence beside the grocery list: calendar events that bear on the week, and
 * the household's shared reminders. The events are for reading only. A reminder can be turned into
 * an item through plan.add, and its button is disabled once the draft holds the item that belongs
 * to it. Both sections read the state in the view and show a line of text when they have nothing
 * to list.
 */
import { calendarFor, classify, type GroceryWeek } from "@morlex/planning";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { localTime } from "@renderer/util/local-time";
import { dayText } from "@shared/util/day-text";
import { useTranslation } from "react-i18next";
import { requestItemId } from "./draft-edits";
import type { GroceryPlan } from "./grocery-plan";
import type { GroceryView } from "./week-view";

interface WeekEvidenceProps {
  week: GroceryWeek;
  view: GroceryView;
  /**
   * Needed only for adding a request; the calendar section omits it because it changes nothing.
   */
  plan: GroceryPlan;
}

/** What was captured from the household's calendar. */
export function CalendarEvidence({ week, view: { state } }: Omit<WeekEvidenceProps, "plan">) {
  const { t, i18n } = useTranslation();
  // The start of an event is a string in one of two forms: 2030-03-04T09:00 holds a T and is shown
  // as a local time, while 2030-03-04 goes to dayText as a plain day.
  const events = calendarFor(state, week);
  // An event of whole days has no time, and stands on the same day everywhere.
  const startText = (start: string) =>
    start.includes("T") ? localTime(start, i18n.language) : dayText(start, i18n.language);
  return (
    <section>
      <Head of="group" title={t("groceries.calendar")} />
      {events.length === 0 && <p className="quiet">{t("groceries.noCalendarContext")}</p>}
      <Items>
        {events.map(({ id, title, start, calendar }) => (
          <Item key={id} title={title}>
            <span className="small quiet">{`${startText(start)} · ${calendar}`}</span>
          </Item>
        ))}
      </Items>
      <p className="hint">{t("groceries.calendarHelp")}</p>
    </section>
  );
}

/** What the household has asked for in its shared list of reminders. */
export function SharedRequests({ week, view: { state, canEdit }, plan }: WeekEvidenceProps) {
  const { t } = useTranslation();
  // These come from the sources of the whole state, so the same requests show whichever week is
  // selected. Only the disabled buttons depend on the week.
  const { reminders } = state.sources;
  // Ids of the items in the draft, whatever their quantity: an item set to 0 still counts as
  // listed. A request is matched through requestItemId, not by name, so an item typed by hand with
  // the same name doesn't disable the button unless it has that id.
  const listed = new Set(week.draft.items.map(({ id }) => id));
  // The group is worked out from the name at the click, and the request's id goes along with it so
  // that the new item can be tied back to the reminder.
  return (
    <section>
      <Head of="group" title={t("groceries.reminders")} />
      {reminders.length === 0 && <p className="quiet">{t("groceries.noRequests")}</p>}
      <Items>
        {reminders.map(({ id, name }) => (
          <Item
            key={id}
            title={name}
            actions={
              <Button
                size="short"
                aria-label={`${t("groceries.add")} ${name}`}
                disabled={!canEdit || listed.has(requestItemId(id))}
                onClick={() => plan.add({ name, group: classify(name), requestId: id })}
              >
                {t("groceries.add")}
              </Button>
            }
          />
        ))}
      </Items>
      <p className="hint">{t("groceries.remindersHelp")}</p>
    </section>
  );
}
