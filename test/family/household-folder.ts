/*
 * Writes a sample household folder in the layout the collector reads: one calendar file for each
 * entry of CALENDARS, a list of requests and a list of orders. Days are offsets from this week's
 * Sunday, fixed once when the module loads, so the content stays current whenever the tests run.
 * Tests afterwards edit or delete these files by name.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { addDays, localToday, weekStart } from "@morlex/planning";

const sunday = weekStart(localToday());

interface Event {
  title: string;
  /** Counted from this week's Sunday. */
  day: number;
  /**
   * Length of a whole-day event, 1 if left out; it has no effect when hours is set.
   */
  days?: number;
  /** From one full hour to another. */
  hours?: [number, number];
  weekly?: boolean;
}

const CALENDARS: Record<string, Event[]> = {
  Kids: [
    { title: "Piano lesson", day: 1, hours: [16, 17], weekly: true },
    { title: "Class trip to the museum", day: 4 },
  ],
  Grandparents: [{ title: "Grandma stays for the weekend", day: 5, days: 3 }],
  Birthdays: [{ title: "Ben’s birthday", day: 6 }],
};

const compact = (day: number) => addDays(sunday, day).replaceAll("-", "");

/**
 * DTEND names the first day after the event: a start on day 5 with 3 days gives Friday to the
 * following Monday, so Sunday is the last day covered. The title is also the UID, so replacing a
 * title in the written file turns it into a different event.
 */
function eventLines({ title, day, days = 1, hours, weekly }: Event): string[] {
  const at = (hour: number) => `:${compact(day)}T${String(hour).padStart(2, "0")}0000Z`;
  const [start, end] = hours
    ? hours.map(at)
    : [day, day + days].map((each) => `;VALUE=DATE:${compact(each)}`);
  return [
    "BEGIN:VEVENT",
    `UID:${title}`,
    `SUMMARY:${title}`,
    `DTSTART${start}`,
    `DTEND${end}`,
    ...(weekly ? ["RRULE:FREQ=WEEKLY"] : []),
    "END:VEVENT",
  ];
}

const USUAL: [item: string, quantity: number, price: string][] = [
  ["Chicken thighs", 2, "8.99"],
  ["Salmon fillet", 1, "14.99"],
  ["[Organic] Carrots", 2, "2.49"],
  ["Spinach", 1, "3.29"],
  ["Apples", 3, "4.99"],
  ["Rye bread", 1, "6.25"],
];

const HEADINGS = "order,merchant,date,item,quantity,price,kind,status,total,refund";

/**
 * Cells are joined without quoting, so no value may contain a comma. The status and total belong
 * to the whole order and are repeated on each of its rows; the refund stays empty.
 */
const orderLines = (id: number, day: number, status: string) =>
  USUAL.map(([item, quantity, price]) =>
    [
      id,
      "Corner Market",
      addDays(sunday, day),
      item,
      quantity,
      price,
      "merchandise",
      status,
      "68.42",
      "",
    ].join(","),
  );

/** A household's folder as it would choose it: calendars, shared requests and what was bought. */
export function writeHouseholdFolder(folder: string): void {
  const files: Record<string, string[]> = {
    "reminders/Groceries.txt": ["Honey", "Birthday candles", "- [x] Butter"],
    "orders/corner-market.csv": [
      HEADINGS,
      ...orderLines(101, -18, "delivered"),
      ...orderLines(102, -11, "delivered"),
      `103,Corner Market,${addDays(sunday, -9)},Store credit,1,50.00,prepaid,completed,50.00,`,
    ],
  };
  for (const [name, events] of Object.entries(CALENDARS)) {
    const lines = ["BEGIN:VCALENDAR", `X-WR-CALNAME:${name}`, ...events.flatMap(eventLines), "END:VCALENDAR"];
    files[`calendar/${name}.ics`] = lines;
  }
  for (const [path, lines] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), `${lines.join("\n")}\n`);
  }
}
