export interface CommsActivityCalendarProps {
  /** Consecutive days such as 2026-12-24, oldest first. */
  days: { date: string; count: number }[];
  selectedDay?: string;
  onSelectDay(day: string): void;
}

export function CommsActivityCalendar(_props: CommsActivityCalendarProps) {
  return null;
}
