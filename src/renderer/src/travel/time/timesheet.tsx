import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { Segments } from "@renderer/kit/segments";
import { Toolbar } from "@renderer/kit/toolbar";
import { useToday } from "@renderer/util/use-today";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { TravelOperationForm } from "../forms/travel-operation-form";
import { madeFrom, type TravelOperationSpec } from "../forms/travel-operation-spec";
import { BillingReview } from "./billing-review";
import { DayEntries } from "./day-entries";
import { Profitability } from "./profitability";
import { isBillable, runningTimer } from "./time-entries";
import { enterTime, startTimer, type TimeForms } from "./time-forms";
import { Timers } from "./timers";
import type { Selection, TimesheetProps } from "./timesheet-props";
import { UnbilledWork } from "./unbilled-work";
import { unsavedWeek, WeekEntries } from "./week-entries";
import { weekDays } from "./week-grid";

type View = "day" | "week";

interface ChosenDay {
  day: string;
  /** The day on which the user chose it. */
  on: string;
}

/** Who chose today, or a day of the current week beside that week, goes on with the calendar. */
const hasGoneBy = ({ day, on }: ChosenDay, today: string, view: View): boolean =>
  (day === on && today !== on) ||
  (view === "week" && weekDays(on).includes(day) && !weekDays(on).includes(today));

/** What is open, on the timesheet as it was then: nothing that is read meanwhile may change it. */
type Opened = { on: TimesheetProps } & ({ form: TravelOperationSpec } | { billed: string[] });

/** The days and weeks, the timers, and what of it can be billed. */
export function Timesheet(sheet: TimesheetProps) {
  const { t } = useTranslation();
  const { model, reference, state, refresh } = sheet;
  const { operations } = state.data;
  const [view, setView] = useState<View>("day");
  const today = useToday();
  const [chosen, setChosen] = useState<ChosenDay | null>(null);
  const chosenDay = chosen && !hasGoneBy(chosen, today, view) ? chosen.day : null;
  const setDay = (day: string | null) => setChosen(day === null ? null : { day, on: today });
  const day = chosenDay ?? today;
  const tripId = reference?.entity === "trip" ? reference.recordId : "";
  const weekKeys = `week-hours:${[sheet.workspaceId, operations.actor, tripId].join(":")}:`;
  // The grid stays on the week of unsaved hours, though another one begins or the user looks elsewhere.
  const [unsavedDay, setUnsavedDay] = useState(() => unsavedWeek(weekKeys));
  const weekDay = chosenDay ?? unsavedDay ?? today;
  const [ticked, setTicked] = useState<string[]>([]);
  const [opened, setOpened] = useState<Opened>();

  const forms: TimeForms = { t, records: operations.records, model, tripId, day };
  const ask = (make: (forms: TimeForms) => TravelOperationSpec) =>
    setOpened({
      form: madeFrom(operations.records, (records) => make({ ...forms, records })),
      on: sheet,
    });
  const close = () => setOpened(undefined);
  const weekKey = `${weekKeys}${weekDays(weekDay)[0]}`;
  const billable = new Set(operations.records.time_entry?.filter(isBillable).map(({ id }) => id));
  // What was billed or changed meanwhile can no longer be chosen, nor be let go.
  const ids = ticked.filter((id) => billable.has(id));
  const selection: Selection = {
    ids,
    toggle: (id) => setTicked(ids.includes(id) ? ids.filter((each) => each !== id) : [...ids, id]),
  };

  function showDay(date: string) {
    setDay(date);
    setView("day");
  }

  return (
    <>
      <Head of="tab" title={t("operational.time")} line={t("travelTime.contextHint")} className="mb-0">
        <Toolbar>
          {!runningTimer(operations) && (
            <Button onClick={() => ask(startTimer)}>{t("travelTime.startTimer")}</Button>
          )}
          <Button variant="primary" onClick={() => ask(enterTime)}>
            {t("travelTime.enterTime")}
          </Button>
        </Toolbar>
      </Head>
      <Timers operations={operations} forms={forms} ask={ask} />
      <section>
        <Toolbar className="mb-4">
          <Segments<View>
            label={t("operational.time")}
            value={view}
            options={[
              { value: "day", label: t("travelTime.day") },
              { value: "week", label: t("travelTime.week") },
            ]}
            onChange={(next) => {
              setView(next);
              // The other view begins with what this one shows.
              setDay(chosenDay);
            }}
          />
          <Field
            type="date"
            aria-label={t("travelOps.date")}
            value={view === "week" ? weekDay : day}
            onChange={({ target }) => setDay(target.value)}
          />
        </Toolbar>
        {view === "day" && (
          <DayEntries operations={operations} forms={forms} selection={selection} ask={ask} />
        )}
        {/* Only hidden, so that a look at the day costs none of the hours typed. */}
        <div hidden={view !== "week"}>
          <WeekEntries
            key={weekKey}
            {...sheet}
            draftKey={weekKey}
            day={weekDay}
            onDay={showDay}
            onUnsaved={setUnsavedDay}
          />
        </div>
      </section>
      <UnbilledWork
        operations={operations}
        day={view === "day" ? day : undefined}
        selection={selection}
        review={() => setOpened({ billed: ids, on: sheet })}
      />
      <Profitability operations={operations} />
      {opened && "billed" in opened && (
        <BillingReview
          {...opened.on}
          selected={opened.billed}
          close={close}
          refresh={() => {
            setTicked([]);
            refresh();
          }}
        />
      )}
      {opened && "form" in opened && (
        <TravelOperationForm {...opened.on} spec={opened.form} close={close} refresh={refresh} />
      )}
    </>
  );
}
