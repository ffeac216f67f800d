import { HOUSEHOLD_TIME_ZONE } from "@morlex/planning";
import { own, valueText } from "@renderer/records/display-value";
import { webLink } from "@renderer/util/web-link";
import type { TextKey, Translate } from "@shared/i18n/translate";
import type { ZolRecord } from "@shared/records/zol-record";
import { dateFormat } from "@shared/util/date-format";

/** A day of the week: "Sun, Jun 2". */
export const DAY_FORMAT = { weekday: "short", month: "short", day: "numeric" } as const;

/** Where the calendar service shows its events. */
const CALENDAR_HOSTS = ["calendar.google.com", "www.google.com"];

/** What the week lists, by the calendars that it comes from. */
export const EVENT_CATEGORIES: readonly { id: string; heading: TextKey; calendars: readonly string[] }[] = [
  { id: "school", heading: "family.school", calendars: ["Kids"] },
  { id: "care", heading: "family.care", calendars: ["Staff", "Grandparents"] },
  { id: "plans", heading: "family.plans", calendars: ["Adventure", "Birthdays"] },
];

/** The event's own page in the calendar service. Any other address that a record holds is not offered. */
export function googleEventURL(value: unknown): string | null {
  const link = typeof value === "string" ? webLink(value) : null;
  if (!link) return null;
  const { protocol, hostname } = new URL(link);
  return protocol === "https:" && CALENDAR_HOSTS.includes(hostname) ? link : null;
}

/** That of the household; the usual one where it names none, or one that nobody knows. */
export function householdTimeZone(household: ZolRecord | undefined): string {
  const timeZone = household && valueText(household, "timezone");
  if (!timeZone) return HOUSEHOLD_TIME_ZONE;
  try {
    dateFormat("en", { timeZone });
    return timeZone;
  } catch {
    return HOUSEHOLD_TIME_ZONE;
  }
}

export function timeLabel(event: ZolRecord, timeZone: string, language: string, t: Translate): string {
  if (own(event.values, "all_day")) return t("family.allDay");
  const times = ["starts_at", "ends_at"].map((key) => new Date(valueText(event, key)));
  if (times.some((time) => Number.isNaN(time.getTime()))) return t("family.timeUnknown");
  const format = dateFormat(language, { hour: "numeric", minute: "2-digit", timeZone });
  return times.map((time) => format.format(time)).join("–");
}

/** The sources whose last collection failed, so that what is known of them may be old. */
export const failedSources = (coverage: ZolRecord | null): string[] =>
  coverage
    ? valueText(coverage, "failed")
        .split(",")
        .map((source) => source.trim())
    : [];
