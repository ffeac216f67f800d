import { i18n, t } from "@shared/i18n/translate";
import { createContext, type ReactNode, use, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const JUST_NOW_LIMIT = 45 * SECOND;
const RELATIVE_DAYS_LIMIT = 30 * DAY;
const TICK_MS = 30 * SECOND;

/** Each is made when first needed, and kept: making a formatter costs far more than using it. */
let formats: { language: string; ago?: Intl.RelativeTimeFormat; date?: Intl.DateTimeFormat } | undefined;

export function formatRelativeTime(timestamp: number, now: number): string {
  const { language } = i18n;
  if (formats?.language !== language) formats = { language };
  const age = now - timestamp;
  if (age < JUST_NOW_LIMIT) return t("time.justNow");
  if (age >= RELATIVE_DAYS_LIMIT) {
    formats.date ??= new Intl.DateTimeFormat(language, { month: "short", day: "numeric", year: "numeric" });
    return formats.date.format(timestamp);
  }
  formats.ago ??= new Intl.RelativeTimeFormat(language, { numeric: "auto" });
  if (age < HOUR) return formats.ago.format(-Math.max(1, Math.floor(age / MINUTE)), "minute");
  if (age < DAY) return formats.ago.format(-Math.floor(age / HOUR), "hour");
  return formats.ago.format(-Math.floor(age / DAY), "day");
}

export const NowContext = createContext(Date.now());

/** One clock for all labels below it; a tick redraws nothing but them. */
export function TickingNow({ children }: { children: ReactNode }) {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), TICK_MS);
    return () => clearInterval(timer);
  }, []);
  return <NowContext value={now}>{children}</NowContext>;
}

export function RelativeTime({ timestamp }: { timestamp: number }) {
  useTranslation();
  return formatRelativeTime(timestamp, use(NowContext));
}
