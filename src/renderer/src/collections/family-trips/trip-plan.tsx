/*
 * Draws the days of a plan, each with its items as text fields, and turns every click and
 * keystroke into a change passed to `edit`. Days are told apart by their number and items by their
 * id within a day, so both serve as keys and as the address of a change. New days and items are
 * put at the end, and adding an item relies on that to find its field. When read-only, the fields
 * are disabled and the buttons are gone.
 */
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { focusBeside } from "@renderer/kit/focus-beside";
import { Head } from "@renderer/kit/head";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { MAX_TRIP_TEXT_LENGTH } from "@shared/records/family-travel";
import { Plus } from "lucide-react";
import { type MouseEvent, useRef } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import { renameItem, withDay, withItem, withoutItem } from "./trip-document";
import type { TripTabProps } from "./trip-tab";

/** What is planned for each day. */
export function TripPlan({ trip, readOnly, edit }: TripTabProps) {
  const { t } = useTranslation();
  // Can be focused by code, but not reached with the Tab key.
  const box = useRef<HTMLDivElement>(null);
  useKeptFocus(box, () => box.current);

  /** Whoever adds an item goes on with what it is. */
  function addItem({ currentTarget }: MouseEvent, day: number) {
    // Draws the new item at once. With an ordinary update, the query below would run too early and
    // find the item that was last before, or none in an empty day.
    flushSync(() => edit((current) => withItem(current, day, t("familyTravel.newItem"))));
    // The button's parent is the day's section, so the search stays within that day. Its last
    // entry is the new one, since `withItem` appends.
    const added = currentTarget.parentElement?.querySelector<HTMLInputElement>("li:last-child input");
    added?.focus();
    // Selects the placeholder title, so that the first key typed replaces it.
    added?.select();
  }

  return (
    <div ref={box} tabIndex={-1} className="outline-none">
      <Head of="tab" title={t("familyTravel.dayPlan")}>
        {!readOnly && (
          <Button icon={Plus} onClick={() => edit(withDay)}>
            {t("familyTravel.addDay")}
          </Button>
        )}
      </Head>
      <div className="grid gap-6">
        {trip.days.map(({ day, items }) => (
          <section key={day}>
            <Head of="group" title={t("familyTravel.day", { number: day })} />
            <ul className="grid gap-2">
              {items.map(({ id, title }) => (
                <li key={id} tabIndex={-1} className="lineup">
                  <Field
                    className="fill"
                    aria-label={t("familyTravel.itemTitle")}
                    maxLength={MAX_TRIP_TEXT_LENGTH}
                    value={title}
                    disabled={readOnly}
                    onChange={({ target }) => edit((current) => renameItem(current, day, id, target.value))}
                  />
                  {!readOnly && (
                    <Button
                      variant="bare"
                      onClick={(event) => {
                        // Goes first, while the row that is about to be removed is still there.
                        focusBeside(event);
                        // The item is found by day and id in the newest document, so its place in
                        // the drawn list doesn't matter.
                        edit((current) => withoutItem(current, day, id));
                      }}
                    >
                      {t("familyTravel.remove")}
                    </Button>
                  )}
                </li>
              ))}
            </ul>
            {!readOnly && (
              <Button
                variant="bare"
                icon={Plus}
                className="mt-1 -ml-3"
                onClick={(event) => addItem(event, day)}
              >
                {t("familyTravel.addItem")}
              </Button>
            )}
          </section>
        ))}
      </div>
      <p className="small quiet mt-6">{t("familyTravel.unknownBookings")}</p>
    </div>
  );
}
