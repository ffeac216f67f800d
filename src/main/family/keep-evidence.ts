import type { GrocerySources } from "@morlex/planning";

type Entry<Source extends "calendar" | "reminders" | "orders"> = GrocerySources[Source][number];

/** As the collector sorts them: an accepted plan has to find the same again. */
const placeOf = ({ start, title, id }: Entry<"calendar">) => [start, title, id].join("\n");

/** Those with a file that can't be read, as it was named when it last could. */
function partialCalendars(stored: GrocerySources, { calendars = {} }: GrocerySources): Set<unknown> {
  const unreadable = Object.keys(calendars).filter((file) => calendars[file] === null);
  return new Set(unreadable.map((file) => stored.calendars?.[file]));
}

/**
 * A calendar that was read has lost what isn't in it any more; the others stay. So does one in several files while any of
 * them can't be read: what is missing may stand there.
 */
function mergeCalendars(stored: GrocerySources, collected: GrocerySources): Entry<"calendar">[] {
  const partial = partialCalendars(stored, collected);
  const read = new Set(collected.calendar.map(({ calendar }) => calendar));
  const kept = stored.calendar.filter(({ calendar }) => !read.has(calendar) || partial.has(calendar));
  return merge(kept, collected.calendar, ({ id }) => id).sort((a, b) => (placeOf(a) < placeOf(b) ? -1 : 1));
}

/** The name of an unreadable file's calendar stays known. */
function calendarNames(stored: GrocerySources, { calendars = {} }: GrocerySources) {
  const names = Object.entries(calendars).map(([file, name]) => [
    file,
    name ?? stored.calendars?.[file] ?? null,
  ]);
  return Object.fromEntries(names) as typeof calendars;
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
    calendars: calendarNames(stored, collected),
    ...(kept.includes("calendar") && { calendar: mergeCalendars(stored, collected) }),
    ...(kept.includes("reminders") && {
      reminders: merge(stored.reminders, collected.reminders, ({ id }) => id),
    }),
    ...(kept.includes("orders") && {
      orders: merge(stored.orders, collected.orders, ({ merchant, id }) => `${merchant}\n${id}`),
    }),
  };
}
