/*
 * Shows the time entries of one day, with totals by class above a list in which each entry can be
 * ticked for billing or opened for editing. The day comes from `forms`, the entries from
 * `operations`, and the ticks live in the selection passed in, so nothing is stored here. An edit
 * only asks the parent for a form.
 */
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Fact, Facts } from "@renderer/kit/facts";
import { Item, Items } from "@renderer/kit/item";
import type { TravelOperations } from "@shared/records/travel-operations";
import type { TimeEntry } from "@shared/travel/time-billing";
import { travelNumber, travelText } from "@shared/travel/travel-values";
import { useTranslation } from "react-i18next";
import type { TravelOperationSpec } from "../forms/travel-operation-spec";
import {
  CLASSES,
  classLabel,
  durationText,
  entryDuration,
  isBillable,
  isEditable,
  secondsByClass,
  type TimeClass,
  timeName,
} from "./time-entries";
import { enterTime, type TimeForms } from "./time-forms";
import type { Selection } from "./timesheet-props";

interface DayEntriesProps {
  operations: TravelOperations;
  forms: TimeForms;
  selection: Selection;
  /**
   * Takes a function that makes the form, not a finished one, so the caller decides which forms it
   * is built from.
   */
  ask(make: (forms: TimeForms) => TravelOperationSpec): void;
}

/** What everybody did on one day. */
export function DayEntries({ operations, forms, selection, ask }: DayEntriesProps) {
  const { t } = useTranslation();
  // The totals are made from these same entries, so they agree with the list below, whether or not
  // an entry is billable.
  const entries = (operations.records.time_entry ?? []).filter(({ date }) => date === forms.day);
  const totals = secondsByClass(entries);
  return (
    <>
      <Facts variant="across" className="mb-4">
        {(Object.keys(CLASSES) as TimeClass[]).map((each) => (
          <Fact key={each} label={t(CLASSES[each])}>
            {durationText(totals[each])}
          </Fact>
        ))}
      </Facts>
      {entries.length === 0 ? (
        <p className="quiet">{t("travelTime.noEntries")}</p>
      ) : (
        <Items ruled>
          {entries.map((entry) => (
            <EntryItem
              key={entry.id}
              entry={entry}
              selection={selection}
              edit={() => ask((forms) => enterTime(forms, { entry }))}
            />
          ))}
        </Items>
      )}
    </>
  );
}

interface EntryItemProps {
  entry: TimeEntry;
  selection: Selection;
  edit(): void;
}

/**
 * An entry that isn't billable has its checkbox locked, though it still shows as ticked if its id
 * is selected. The button calls the same edit for every entry; only its label changes, to that of
 * a correction, when the entry can't be edited.
 */
function EntryItem({ entry, selection, edit }: EntryItemProps) {
  const { t } = useTranslation();
  const title = timeName(entry);
  // Only a rate of null brings the text about missing costs. Empty and false parts are filtered
  // out before joining, so no stray dots appear.
  const details = [
    travelText(entry, "actor"),
    travelText(entry, "notes"),
    travelNumber(entry, "internal_rate_minor") === null && t("travelTime.costNotConfigured"),
  ];
  return (
    <Item
      lead={
        <Checkbox
          className="mt-0.5 self-start"
          aria-label={title}
          checked={selection.ids.includes(entry.id)}
          disabled={!isBillable(entry)}
          onChange={() => selection.toggle(entry.id)}
        />
      }
      title={title}
      actions={
        <Button variant="bare" size="short" onClick={edit}>
          {t(isEditable(entry) ? "travelTime.editEntry" : "travelTime.correctBilled")}
        </Button>
      }
    >
      <span>{[entryDuration(entry, t), t(classLabel(entry))].join(" · ")}</span>
      <span className="quiet">{details.filter(Boolean).join(" · ")}</span>
    </Item>
  );
}
