import { isClockTime, isLikelyDay } from "@shared/util/calendar-day";
import type { Unsubscribe } from "@shared/util/emitter";

const MONTHS = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"];
const ENGLISH_DAY = /^(?:[A-Z][a-z]+, )?([A-Z][a-z]{2})[a-z]* (\d{1,2}), (\d{4})$/;
const CHINESE_DAY = /^(\d{4})年(\d{1,2})月(\d{1,2})日\D*$/;

const written = (...numbers: (string | number)[]) =>
  numbers.map((number) => String(number).padStart(2, "0")).join("-");

/** Reads a day as the window writes them: "2027-02-11", "Thu, Feb 11, 2027" or "2027年2月11日周四". */
function dayOf(text: string): string | undefined {
  const day = text
    .replace(ENGLISH_DAY, (_text, month, date, year) => written(year, MONTHS.indexOf(month) + 1, date))
    .replace(CHINESE_DAY, (_text, year, month, date) => written(year, month, date));
  return isLikelyDay(day) ? day : undefined;
}

/** The moment that a field shows after a text is pasted into it. */
function pastedMoment({ type, value }: HTMLInputElement, text: string): string | undefined {
  if (type === "time") return isClockTime(text) ? `1970-01-01T${text}` : undefined;
  const [, words = "", time] = /^(.*?)(?:[T ](\d\d:\d\d))?$/.exec(text) ?? [];
  const day = dayOf(words);
  const ownTime = value.split("T")[1] ?? "00:00";
  return day && `${day}T${type === "date" ? "00:00" : (time ?? ownTime)}`;
}

function onPaste(event: ClipboardEvent): void {
  const { target: field, clipboardData } = event;
  if (!(field instanceof HTMLInputElement) || !/^(date|datetime-local|time)$/.test(field.type)) return;
  const moment = pastedMoment(field, clipboardData?.getData("text/plain").trim() ?? "");
  if (!moment || field.readOnly || field.disabled) return;
  event.preventDefault();
  // React would not notice a new `value`.
  field.valueAsNumber = Date.parse(`${moment}Z`);
  field.dispatchEvent(new Event("input", { bubbles: true }));
}

/** The browser itself pastes nothing into the fields of days and times. */
export function pasteDates(): Unsubscribe {
  document.addEventListener("paste", onPaste);
  return () => document.removeEventListener("paste", onPaste);
}
