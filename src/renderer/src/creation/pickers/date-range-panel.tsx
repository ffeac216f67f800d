import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { Field } from "@renderer/kit/field";
import { IconButton } from "@renderer/kit/icon-button";
import { Toolbar } from "@renderer/kit/toolbar";
import { useEscape } from "@renderer/kit/use-escape";
import { pointToUnfinished } from "@renderer/util/point-to-unfinished";
import { useMediaQuery } from "@renderer/util/use-media-query";
import { isCalendarDay } from "@shared/util/calendar-day";
import { ChevronLeft, ChevronRight } from "lucide-react";
import {
  type KeyboardEvent,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { flushSync } from "react-dom";
import {
  type DateLimits,
  type DateRange,
  isApplicable,
  monthOf,
  movedDay,
  reachableDay,
  seedDay,
} from "./calendar";
import styles from "./date-range.module.css";
import { FloatingPanel } from "./floating-panel";
import { MonthGrid } from "./month-grid";
import { NARROW_WINDOW, placeDates } from "./placement";

export interface DateRangeCopy {
  /** The names of the two ends. */
  start: string;
  end: string;
  apply: string;
  cancel: string;
  clearStart: string;
  clearEnd: string;
  /** The names of the month buttons. */
  previous: string;
  next: string;
  /** Why the dates can't be applied as they are. */
  invalid: string;
  /** Stands for a day that is not set. */
  unset: string;
}

interface DateRangePanelProps {
  id: string;
  label: string;
  trigger: RefObject<HTMLElement | null>;
  initial: DateRange;
  limits: DateLimits;
  copy: DateRangeCopy;
  locale: string;
  onApply(range: DateRange): void;
  onClose(): void;
}

/** Sends the form around the field, or leads to its next step. */
const goesOn = (target: EventTarget | null) =>
  target instanceof Element && target.closest("footer :is([type=submit], .primary)") !== null;

export function DateRangePanel({
  id,
  label,
  trigger,
  initial,
  limits,
  copy,
  locale,
  onApply,
  onClose,
}: DateRangePanelProps) {
  const [draft, setDraft] = useState(initial);
  /** Which end the next chosen day fills. */
  const [active, setActive] = useState<keyof DateRange>(initial.start ? "end" : "start");
  const [day, setDay] = useState(() => seedDay(initial, limits));
  const [month, setMonth] = useState(() => monthOf(day));
  const isNarrow = useMediaQuery(`(width <= ${NARROW_WINDOW}px)`);
  const months = isNarrow ? [month] : [month, month + 1];
  const ends = useRef<HTMLDivElement>(null);
  const grids = useRef<HTMLDivElement>(null);
  const movesFocus = useRef(false);
  const applicable = isApplicable(draft, limits);
  const isChanged = draft.start !== initial.start || draft.end !== initial.end;
  useEscape(onClose);

  /** The form's next field or button. The days make the form higher, which would move it away before its click. */
  const pressed = useRef<HTMLElement>(null);

  /** A press beside the panel drops the days, unless the form goes on there. */
  function leave(target: EventTarget | null) {
    if (goesOn(target)) return;
    if (!(target instanceof Element)) return onClose();
    const control =
      target.closest("label")?.control ?? target.closest<HTMLElement>("input, textarea, select, button");
    if (!control || !trigger.current?.closest("form")?.contains(control)) return onClose();
    pressed.current = control;
  }

  function goOnAt(control: HTMLElement) {
    const isTaken = isChanged && applicable && !pointToUnfinished(ends.current);
    flushSync(() => (isTaken ? onApply(draft) : onClose()));
    control.focus();
  }

  /** Tab has led on to the rest of the form, which lies below the panel. Days that can't be applied yet stay open. */
  const followTab = useEffectEvent(({ key, target }: globalThis.KeyboardEvent) => {
    const field = trigger.current?.parentElement;
    const isBeside = target instanceof HTMLElement && !field?.contains(target) && !goesOn(target);
    const isUnfinished = (isChanged && !applicable) || ends.current?.querySelector(":invalid");
    if (key === "Tab" && isBeside && !isUnfinished) goOnAt(target);
  });

  /** Whoever goes on with the form takes the days along, or is held up by those that can't be applied. */
  const takeAlong = useEffectEvent((event: MouseEvent) => {
    const { current } = pressed;
    if (event.target instanceof Node && current?.contains(event.target)) return goOnAt(current);
    if (!goesOn(event.target)) return;
    if (applicable) return flushSync(apply);
    event.preventDefault();
    event.stopPropagation();
  });
  useEffect(() => {
    const listening = new AbortController();
    window.addEventListener("click", (event) => takeAlong(event), {
      capture: true,
      signal: listening.signal,
    });
    window.addEventListener("keyup", (event) => followTab(event), { signal: listening.signal });
    return () => listening.abort();
  }, []);

  useLayoutEffect(() => {
    if (movesFocus.current) grids.current?.querySelector<HTMLElement>(`[data-day="${day}"]`)?.focus();
    movesFocus.current = false;
  });

  function goTo(next: string) {
    setDay(next);
    movesFocus.current = true;
  }

  function choose(chosen: string) {
    setDraft({ ...draft, [active]: chosen });
    setActive("end");
    goTo(chosen);
  }

  function type(end: keyof DateRange, typed: string) {
    setDraft({ ...draft, [end]: typed });
    // While a year is being typed, its first digits are read as one of long ago.
    if (!isCalendarDay(typed) || typed < "1000") return setActive(end);
    setActive(end === "start" || draft.start ? "end" : "start");
    setDay(typed);
    if (!months.includes(monthOf(typed))) setMonth(monthOf(typed));
  }

  function clear(end: keyof DateRange) {
    setDraft({ ...draft, [end]: "" });
    // A day that was typed in part is no value yet, and would stay.
    const input = ends.current?.querySelectorAll("input")[end === "start" ? 0 : 1];
    if (input) input.value = "";
  }

  function move(event: KeyboardEvent, from: string) {
    const next = movedDay(event.key, from, limits);
    if (!next) return;
    event.preventDefault();
    const nextMonth = monthOf(next);
    if (event.key.startsWith("Page") || !months.includes(nextMonth)) setMonth(nextMonth);
    goTo(next);
  }

  function apply() {
    if (applicable && !pointToUnfinished(ends.current)) onApply(draft);
  }

  function applyOnEnter(event: KeyboardEvent) {
    if (event.key !== "Enter") return;
    // It would submit the form around the field.
    event.preventDefault();
    apply();
  }

  return (
    <FloatingPanel
      id={id}
      role="dialog"
      aria-label={label}
      control={trigger}
      place={placeDates}
      onPressOutside={leave}
    >
      <div className={styles.content}>
        <div ref={ends} className={styles.ends}>
          {(["start", "end"] as const).map((end) => (
            <Field
              key={end}
              type="date"
              label={copy[end]}
              className={cx(end === active && styles.active)}
              min={limits.min}
              max={limits.max}
              value={draft[end]}
              onFocus={() => setActive(end)}
              // It may still have the focus from typing.
              onClick={() => setActive(end)}
              onKeyDown={applyOnEnter}
              onChange={({ target }) => type(end, target.value)}
            />
          ))}
        </div>
        <div ref={grids} className={styles.months}>
          <span className={styles.pager}>
            <IconButton
              icon={ChevronLeft}
              size="short"
              label={copy.previous}
              // The page's tooltip would lie behind the panel.
              tooltip=""
              title={copy.previous}
              onClick={() => setMonth(month - 1)}
            />
            <IconButton
              icon={ChevronRight}
              size="short"
              label={copy.next}
              tooltip=""
              title={copy.next}
              onClick={() => setMonth(month + 1)}
            />
          </span>
          {months.map((each) => (
            <MonthGrid
              key={each}
              month={each}
              range={draft}
              limits={limits}
              locale={locale}
              reachable={reachableDay(day, months, limits)}
              onChoose={choose}
              onKeyDown={move}
            />
          ))}
        </div>
      </div>
      {!applicable && (
        <p className="hint bad px-4" role="alert">
          {copy.invalid}
        </p>
      )}
      <Toolbar className="p-4 pt-3">
        {!limits.requiredStart && (
          <Button variant="bare" onClick={() => clear("start")}>
            {copy.clearStart}
          </Button>
        )}
        <Button variant="bare" onClick={() => clear("end")}>
          {copy.clearEnd}
        </Button>
        <Button className="end" onClick={() => onClose()}>
          {copy.cancel}
        </Button>
        <Button variant="primary" disabled={!applicable} onClick={apply}>
          {copy.apply}
        </Button>
      </Toolbar>
    </FloatingPanel>
  );
}
