import type { TripOrder } from "@shared/records/trip-operation-state";

const DAY_MS = 86_400_000;

/** Counts the days since 1970. */
const dayNumber = (day: string) => Date.parse(`${day}T00:00:00Z`) / DAY_MS;
const dayText = (number: number) => new Date(number * DAY_MS).toISOString().slice(0, 10);
const isDay = (day: string | null | undefined): day is string => Number.isInteger(dayNumber(day ?? ""));

/** An order with the days on which the advisor works on it. */
export type ScheduledOrder = TripOrder & { workStart: string; workEnd: string };

export const isScheduled = (order: TripOrder): order is ScheduledOrder =>
  isDay(order.workStart) && isDay(order.workEnd);

/** The day of the approval. Until there is one, it's expected when the work ends. */
function milestoneOf({ approval, workEnd }: ScheduledOrder): string {
  const day = approval?.at.slice(0, 10);
  return isDay(day) ? day : workEnd;
}

const daysOf = (order: ScheduledOrder) => ({
  from: dayNumber(order.workStart),
  to: dayNumber(order.workEnd),
  milestone: dayNumber(milestoneOf(order)),
});

/** Where things stand on the track, in percent of its width. */
export interface GanttPlace {
  left: number;
  width: number;
  milestone: number;
}

/** The days that the orders reach over, and the place of each order on them. */
export function ganttScale(orders: ScheduledOrder[]) {
  const days = orders.map(daysOf).flatMap(({ from, to, milestone }) => [from, to, milestone]);
  const start = Math.min(...days);
  const end = Math.max(...days);
  const percent = (count: number) => (count / (end - start + 1)) * 100;
  return {
    start: dayText(start),
    end: dayText(end),
    place(order: ScheduledOrder): GanttPlace {
      const { from, to, milestone } = daysOf(order);
      return {
        left: percent(from - start),
        width: percent(to - from + 1),
        milestone: percent(milestone - start),
      };
    },
  };
}
