const twoDigits = (value: number) => String(value).padStart(2, "0");

/** "YYYY-MM-DD" in the host's time zone; such keys sort as their days do. */
export function localDayKey(date: Date): string {
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

/** Steps by calendar date, so a change of daylight-saving time neither skips nor repeats a day. */
export function dayKeyBefore(now: Date, days: number): string {
  return localDayKey(new Date(now.getFullYear(), now.getMonth(), now.getDate() - days, 12));
}
