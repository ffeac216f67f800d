import type { GrocerySources } from "@morlex/planning";

type Entry<Source extends "calendar" | "reminders" | "orders"> = GrocerySources[Source][number];

/** As the collector sorts them: an accepted plan has to find the same again. */
const placeOf = ({ start, title, id }: Entry<"calendar">) => [start, title, id].join("\n");

/** A calendar that was read has lost what isn't in it any more; the others stay. */
function mergeCalendars(stored: Entry<"calendar">[], collected: Entry<"calendar">[]): Entry<"calendar">[] {
  const read = new Set(collected.map(({ calendar }) => calendar));
  const unread = stored.filter(({ calendar }) => !read.has(calendar));
  return [...unread, ...collected].sort((a, b) => (placeOf(a) < placeOf(b) ? -1 : 1));
}

/** Each as it was read last, in its old place. */
function merge<Kind>(stored: Kind[], collected: Kind[], idOf: (entry: Kind) => string): Kind[] {
  return [...new Map([...stored, ...collected].map((entry) => [idOf(entry), entry])).values()];
}

/**
 * What was collected, with what the plan already has in place of what couldn't be read: an unreadable file mustn't take
 * its entries from the household. A source that is gone altogether counts as failed while the plan lives on those.
 */
export function keepEvidence(collected: GrocerySources, stored: GrocerySources): GrocerySources {
  const { failed = [], lastSuccess } = collected;
  const kept = (["calendar", "reminders", "orders"] as const).filter(
    (source) => stored[source].length > 0 && (failed.includes(source) || !lastSuccess?.[source]),
  );
  return {
    ...collected,
    lastSuccess: { ...stored.lastSuccess, ...lastSuccess },
    failed: [...new Set([...failed, ...kept])],
    ...(kept.includes("calendar") && { calendar: mergeCalendars(stored.calendar, collected.calendar) }),
    ...(kept.includes("reminders") && {
      reminders: merge(stored.reminders, collected.reminders, ({ id }) => id),
    }),
    ...(kept.includes("orders") && {
      orders: merge(stored.orders, collected.orders, ({ merchant, id }) => `${merchant}\n${id}`),
    }),
  };
}
