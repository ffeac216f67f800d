import { NowContext } from "@renderer/util/relative-time";
import type { Translate } from "@shared/i18n/translate";
import { use } from "react";
import { useTranslation } from "react-i18next";

const MINUTE_MS = 60_000;
const RELATIVE_DAYS = 7;

/** Shorter than the chat's wording, to fit a column: "38m ago". */
export function formatRelativeTime(timestamp: number, t: Translate, language: string, now: number): string {
  const minutes = Math.floor((now - timestamp) / MINUTE_MS);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (minutes < 1) return t("time.justNow");
  if (hours < 1) return t("sessions.time.minutes", { count: minutes });
  if (days < 1) return t("sessions.time.hours", { count: hours });
  if (days < RELATIVE_DAYS) return t("sessions.time.days", { count: days });
  return new Date(timestamp).toLocaleDateString(language);
}

export function SessionAge({ timestamp }: { timestamp: number }) {
  const { t, i18n } = useTranslation();
  return (
    <span className="small quiet figures whitespace-nowrap">
      {formatRelativeTime(timestamp, t, i18n.language, use(NowContext))}
    </span>
  );
}
