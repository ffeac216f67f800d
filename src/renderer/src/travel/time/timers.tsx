/*
 * Lists the user's running timer, whichever trip it belongs to, above the stopped ones, which a
 * trip's page narrows to that trip. The buttons save nothing themselves: they hand a builder from
 * the time forms to ask, which opens the form. The running time is drawn by a small component with
 * its own clock, while a stopped timer's length is fixed by its stored times.
 */
import { Button } from "@renderer/kit/button";
import { Item, Items } from "@renderer/kit/item";
import { localTime } from "@renderer/util/local-time";
import type { FlatRow, TravelOperations } from "@shared/records/travel-operations";
import { travelText, tripTitle } from "@shared/travel/travel-values";
import { Timer } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import type { TravelOperationSpec } from "../forms/travel-operation-spec";
import { durationText, runningTimer, stoppedTimers, timeName, timerSeconds } from "./time-entries";
import { enterTime, stopTimer, type TimeForms } from "./time-forms";

const TICK_MS = 1_000;

interface TimersProps {
  operations: TravelOperations;
  forms: TimeForms;
  /**
   * Takes a function and not a finished spec, so that the caller can build the form from the
   * records it holds at that moment.
   */
  ask(make: (forms: TimeForms) => TravelOperationSpec): void;
}

/** The user's running timer, and those that wait to be taken into the timesheet. */
export function Timers({ operations, forms, ask }: TimersProps) {
  const { t, i18n } = useTranslation();
  const running = runningTimer(operations);
  const stopped = stoppedTimers(operations, forms.tripId);
  if (!running && stopped.length === 0) return null;
  // May find nothing, and then the line under the timer leaves out the trip's title.
  const trip = operations.records.trip?.find(({ id }) => id === running?.trip_id);
  const since = running && localTime(travelText(running, "started_at"), i18n.language);

  return (
    <Items ruled>
      {running && (
        <Item
          icon={Timer}
          title={timeName(running)}
          beside={<Elapsed timer={running} />}
          actions={
            <Button onClick={() => ask((forms) => stopTimer(forms, running))}>
              {t("travelTime.stopTimer")}
            </Button>
          }
        >
          <span className="quiet">
            {[trip && tripTitle(trip), t("travelTime.runningSince", { date: since })]
              .filter(Boolean)
              .join(" · ")}
          </span>
        </Item>
      )}
      {stopped.map((timer) => (
        <Item
          key={timer.id}
          icon={Timer}
          title={timeName(timer)}
          actions={
            <Button onClick={() => ask((forms) => enterTime(forms, { timer }))}>
              {t("travelTime.reviewElapsed")}
            </Button>
          }
        >
          <span className="quiet">
            {t("travelTime.elapsedNeedsReview", { duration: durationText(timerSeconds(timer)) })}
          </span>
        </Item>
      ))}
    </Items>
  );
}

/** Ticks by itself, so that nothing around it is drawn again. */
function Elapsed({ timer }: { timer: FlatRow }) {
  const [now, setNow] = useState(Date.now);
  // A tick only reads the clock anew and the length is counted from the start time, so late or
  // skipped ticks lose nothing: 90.4 seconds after the start it shows 0:01:30. Without the cleanup
  // the interval would go on after the timer is gone from the page.
  useEffect(() => {
    const ticking = setInterval(() => setNow(Date.now()), TICK_MS);
    return () => clearInterval(ticking);
  }, []);
  return (
    <span role="timer" className="tabular-nums">
      {durationText(timerSeconds(timer, now))}
    </span>
  );
}
