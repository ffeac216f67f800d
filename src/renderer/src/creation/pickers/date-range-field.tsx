/*
 * A form field that shows two days on one button and opens a panel to change them. The panel keeps
 * its own draft, begun from the current value each time it opens, so closing it without applying
 * leaves the value alone. The button is shared with the panel by reference: the panel is placed by
 * it, and finds the surrounding form through it.
 */
import { Star } from "@renderer/kit/field";
import { tellInput } from "@renderer/util/open-forms";
import { isCalendarDay } from "@shared/util/calendar-day";
import { dayText } from "@shared/util/day-text";
import { Calendar } from "lucide-react";
import { useId, useRef, useState } from "react";
import type { DateLimits, DateRange } from "./calendar";
import { type DateRangeCopy, DateRangePanel } from "./date-range-panel";

export type { DateRange, DateRangeCopy };

export interface DateRangeFieldProps extends DateLimits {
  label: string;
  value: DateRange;
  /** Once for each Apply. */
  onChange(value: DateRange): void;
  copy: DateRangeCopy;
  locale: string;
  /** What the caller finds wrong with the value. */
  error?: string | null;
}

/** Two days, chosen in a panel that changes nothing until the user applies it. */
export function DateRangeField({
  label,
  value,
  onChange,
  copy,
  locale,
  error,
  min,
  max,
  requiredStart,
}: DateRangeFieldProps) {
  // The label, the note and the panel derive their ids from this one, which ties them to the
  // button for assistive technology.
  const id = useId();
  const trigger = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  // An empty text is no calendar day, so an end that isn't set shows the words for that.
  const shown = (day: string) => (isCalendarDay(day) ? dayText(day, locale) : copy.unset);

  function close() {
    // The focus goes back to the button, as the panel that held it disappears. When the user has
    // already gone on to another control, the panel focuses that one after this call.
    setOpen(false);
    trigger.current?.focus();
  }

  return (
    <div>
      <span id={`${id}-label`} className="label">
        {label}
        {requiredStart && <Star />}
      </span>
      <button
        ref={trigger}
        type="button"
        id={id}
        className="field cursor-pointer text-left"
        aria-labelledby={`${id}-label ${id}`}
        aria-haspopup="dialog"
        aria-expanded={open}
        aria-controls={open ? `${id}-panel` : undefined}
        aria-invalid={error ? true : undefined}
        aria-describedby={error ? `${id}-note` : undefined}
        onClick={() => (open ? close() : setOpen(true))}
      >
        <Calendar className="icon" />
        <span className="py-1.5">
          <span className="whitespace-nowrap">
            <span className="quiet">{copy.start}:</span> {shown(value.start)}{" "}
            <span className="quiet" aria-hidden>
              →
            </span>
          </span>{" "}
          <span className="whitespace-nowrap">
            <span className="quiet">{copy.end}:</span> {shown(value.end)}
          </span>
        </span>
      </button>
      {error && (
        <p id={`${id}-note`} className="hint bad" role="alert">
          {error}
        </p>
      )}
      {open && (
        <DateRangePanel
          id={`${id}-panel`}
          label={label}
          trigger={trigger}
          initial={value}
          limits={{ min, max, requiredStart }}
          copy={copy}
          locale={locale}
          onApply={(range) => {
            // The caller has the new value before the form is told of an input, and the panel
            // closes last.
            onChange(range);
            tellInput(trigger.current);
            close();
          }}
          onClose={close}
        />
      )}
    </div>
  );
}
