/*
 * Runs the real grocery_sources.py collector through GrocerySourcesService against folders built
 * on disk, and checks what comes back as calendar, reminders, orders, coverage, failed and
 * lastSuccess. hubWith writes the folder and calendar wraps events into calendar text, while
 * collect reads a folder given directly. The test of select and refresh covers the path on which a
 * key's folder is kept in a data directory between service instances. The last group swaps the
 * collector for short Python scripts, so that the service's handling of bad output is tested apart
 * from the parsing. Calendar dates are computed from the current day, because long-past events are
 * expected to be dropped.
 */
import {
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { GrocerySourcesService } from "@main/family/grocery-sources-service";
import { resourcePath } from "@main/util/installation";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

const COLLECTOR = resourcePath("grocery_sources.py");

/** A folder with these files; paths use forward slashes. */
function hubWith(files: Record<string, string | Buffer>): string {
  const hub = tempDir("hub");
  for (const [path, content] of Object.entries(files)) {
    // The ".." is resolved by join, so this makes the parent of the file: "orders/2024/shop.csv"
    // creates orders/2024 before the write, which would fail without it.
    mkdirSync(join(hub, path, ".."), { recursive: true });
    writeFileSync(join(hub, path), content);
  }
  return hub;
}

const milk = (name = "Milk") => hubWith({ "reminders/list.txt": name });
/**
 * An asymmetric matcher, so it goes into toEqual and compares name and code while leaving the
 * message free.
 */
const unavailable = expect.objectContaining({ name: "ZolReadError", code: "unavailable" });

/**
 * Callers write plain line feeds and the last step turns every one into CRLF, including those
 * inside an event. The text ends right after END:VCALENDAR with no line break, which the
 * truncation test counts on.
 */
function calendar(...events: string[]): string {
  const wrapped = events.map((event) => `BEGIN:VEVENT\n${event}\nEND:VEVENT`);
  return ["BEGIN:VCALENDAR", "X-WR-CALNAME:Home\\, shared", ...wrapped, "END:VCALENDAR"]
    .join("\n")
    .replaceAll("\n", "\r\n");
}

/**
 * Counts in UTC and in steps of 86,400,000 ms, so a change of the local clock can't shift a day.
 */
const dayFromNow = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10);
const compact = (day: string) => day.replaceAll("-", "");

// All six rows of shop.csv carry order 7 and must merge into one order. The row without an item
// adds no item but supplies the total, the refund and the status. Amounts become cents whichever
// way they are written: "1.003,29 €" is 100329, "85p" is 85 and "99 ct" is 99. A missing price
// stays null, whereas a missing quantity counts as 1.
test("a folder's requests and orders become sources", async () => {
  const hub = hubWith({
    "reminders/Groceries.md": "# Saturday\n\n- [ ] Oat milk\n- [x] Bread\n* Jam\n",
    "reminders/windows.txt": Buffer.from("Käse", "latin1"),
    "orders/2024/shop.csv":
      "Order,Merchant,Date,Item,Quantity,Price,Total,Refund,Status\n" +
      '7,Corner Shop,2024-03-01T18:22:05Z,"Apples, red",2,$4.50,,0.00,\n' +
      "7,Corner Shop,2024-03-01,Zwieback — süß,,,,,\n" +
      '7,Corner Shop,2024-03-01,Cheese,"0,5","1.003,29 €",,,\n' +
      "7,Corner Shop,2024-03-01,Salt,1,85p,,,\n" +
      "7,Corner Shop,2024-03-01,Matches,1,99 ct,,,\n" +
      "7,Corner Shop,2024-03-01,,,,19.99,4.50,returned\n",
    "orders/broken.csv": "order,merchant,date\n8,Corner Shop,yesterday\n",
  });
  const sources = await new GrocerySourcesService(tempDir("data"), COLLECTOR).collect(hub);
  expect(sources.reminders.map(({ name }) => name)).toEqual(["Oat milk", "Jam", "Käse"]);
  expect(sources.orders).toEqual([
    {
      id: "7",
      merchant: "Corner Shop",
      date: "2024-03-01",
      kind: "merchandise",
      status: "returned",
      totalCents: 1999,
      refundCents: 450,
      evidence: "orders/shop.csv",
      items: [
        { name: "Apples, red", quantity: 2, priceCents: 450 },
        { name: "Zwieback — süß", quantity: 1, priceCents: null },
        { name: "Cheese", quantity: 0.5, priceCents: 100_329 },
        { name: "Salt", quantity: 1, priceCents: 85 },
        { name: "Matches", quantity: 1, priceCents: 99 },
      ],
    },
  ]);
  // The unreadable date in broken.csv marks orders as failed although order 7 was still read. The
  // folder has no calendar at all, which is neither a failure nor a success, so reminders alone
  // gets a time.
  expect(sources.failed).toEqual(["orders"]);
  expect(Object.keys(sources.lastSuccess ?? {})).toEqual(["reminders"]);
});

// The cases write the same purchase in different local habits, and each must give 13 March 2024, a
// quantity of 0.235 and prices of 123400 and 350 cents. So "1.234 €" has to be read as thousands
// while "0.235" stays a fraction. The number counts rows that must be left out and reported: the
// sum line in the German list, and order 8 in the Swiss and American ones. The German row of bare
// separators isn't counted.
test.each<[spreadsheet: string, rows: string[], leftOut: number, encoding?: BufferEncoding]>([
  [
    "German",
    [
      "7;Käserei;13.03.24;Käse;0,235 kg;1.234 €",
      ";;;;;",
      "7;Käserei;13.03.24;Brot;;3,50 €",
      "Summe;;;;;1.237,50 €",
    ],
    1,
    "latin1",
  ],
  [
    "Swiss",
    [
      "7;Käserei;13.3.2024;Käse;0.235;Fr. 1'234.00",
      "7;Käserei;13.3.2024;Brot;1;3.50",
      "8;Käserei;1.3.2024;Tee;1/2;12.-",
    ],
    1,
  ],
  [
    "American",
    [
      '7,Käserei,3/13/2024,Käse,0.235,"$1,234"',
      "7,Käserei,3/13/2024,Brot,1x,$3.50",
      "8,Käserei,3/4/2024,Tee,1,1,95",
    ],
    1,
  ],
  [
    "French",
    ["7\tKäserei\t13/03/2024\tKäse\t0,235\t1\u202f234,00 €", "7\tKäserei\t13/03/2024 10:22\tBrot\t1\t3,50 €"],
    0,
    "utf16le",
  ],
])("a list of orders is read as a spreadsheet saves it: %s", async (_, rows, leftOut, encoding) => {
  // Taken from the first row, so the headings use the same separator as the data. Neither a
  // semicolon nor a tab means a comma.
  const separator = /[;\t]/.exec(rows[0]!)?.[0] ?? ",";
  const headings = ["Order", "Merchant", "Date", "Item", "Quantity", "Price"].join(separator);
  // Latin-1 has no room for a byte order mark, so that list goes without one. The euro sign is
  // missing there too and is written as byte 0x80, its place in Windows-1252.
  const mark = encoding === "latin1" ? "" : "\ufeff";
  const list = Buffer.from(
    mark + [headings, ...rows].join("\r\n").replaceAll("€", encoding === "latin1" ? "\x80" : "€"),
    encoding,
  );
  // The empty second list must not count as a failure, which the check of failed below relies on.
  const hub = hubWith({ "orders/list.csv": list, "orders/nothing-yet.csv": "" });
  const { orders, coverage, failed } = await new GrocerySourcesService(tempDir("data"), COLLECTOR).collect(
    hub,
  );
  // toMatchObject still compares the length of arrays, so an order 8 that slipped through would
  // fail here.
  expect(orders).toMatchObject([
    {
      date: "2024-03-13",
      merchant: "Käserei",
      items: [
        { name: "Käse", quantity: 0.235, priceCents: 123_400 },
        { name: "Brot", quantity: 1, priceCents: 350 },
      ],
    },
  ]);
  expect(failed).toEqual([]);
  // A list with nothing left out must add no line about orders to the coverage.
  const told = leftOut ? [`Orders, rows left out: ${leftOut} in list.csv`] : [];
  expect(coverage.filter((line) => line.startsWith("Orders, "))).toEqual(told);
});

test("a calendar that hasn't arrived whole counts as unreadable, not as emptied", async () => {
  const whole = calendar("UID:a\nSUMMARY:Swimming\nDTSTART:20200101T100000Z");
  const page = "<!doctype html>\n<title>Sign in</title>";
  // Cutting 20 characters removes END:VCALENDAR, the CRLF before it and the last five letters of
  // END:VEVENT, so half.ics breaks off inside its event.
  const files = { "whole.ics": whole, "half.ics": whole.slice(0, -20), "none.ics": "", "page.ics": page };
  const hub = hubWith(
    Object.fromEntries(Object.entries(files).map(([name, text]) => [`calendar/${name}`, text])),
  );
  const { failed, coverage } = await new GrocerySourcesService(tempDir("data"), COLLECTOR).collect(hub);
  expect(failed).toEqual(["calendar"]);
  expect(coverage).toContain("Calendar, not readable: half.ics, none.ics, page.ics");
});

// The swim series has four weekly dates, days 0, 7, 14 and 21. EXDATE takes out day 7 and the
// event with RECURRENCE-ID replaces day 14, so "Swimming" is left on days 0 and 21. The birthday
// falls on the last day of February in any year, while 30 February never comes and must neither
// yield an event nor hang the collector.
test("a calendar's events are told on the household's days, each repetition by itself", async () => {
  const [first, second, third] = [0, 7, 14].map(dayFromNow).map(compact);
  const hub = hubWith({
    "calendar/home.ics": calendar(
      `UID:trip\nSUMMARY:Away\\; all of\n  us\nDTSTART;VALUE=DATE:${first}\nDTEND;VALUE=DATE:${second}`,
      `UID:swim\nSUMMARY:Swimming\nDTSTART;TZID="Asia/Tokyo":${first}T090000\nDURATION:PT1H30M\n` +
        `RRULE:FREQ=WEEKLY;COUNT=4\nEXDATE;TZID=Asia/Tokyo:${second}T090000`,
      `UID:swim\nSUMMARY:Swimming late\nRECURRENCE-ID;TZID=Asia/Tokyo:${third}T090000\n` +
        `DTSTART;TZID=Asia/Tokyo:${third}T110000\nDTEND;TZID=Asia/Tokyo:${third}T120000`,
      `UID:old\nSUMMARY:Long ago\nDTSTART:20200101T100000Z`,
      `UID:off\nSUMMARY:Called off\nSTATUS:CANCELLED\nDTSTART;VALUE=DATE:${first}`,
      "UID:birthday\nSUMMARY:Birthday\nDTSTART;VALUE=DATE:19800229\nRRULE:FREQ=YEARLY;BYMONTH=2;BYMONTHDAY=-1",
      "UID:never\nSUMMARY:Never\nDTSTART;VALUE=DATE:20200130\nRRULE:FREQ=YEARLY;BYMONTH=2;BYMONTHDAY=30",
    ),
  });
  const { calendar: events } = await new GrocerySourcesService(tempDir("data"), COLLECTOR).collect(hub);
  const named = (title: string) => events.filter((event) => event.title === title);

  expect(named("Away; all of us")).toMatchObject([
    { start: dayFromNow(0), end: dayFromNow(7), calendar: "Home, shared" },
  ]);
  // Tokyo keeps +09:00 all year, so the offset can be fixed. Comparing instants leaves the
  // collector free to write the times in another zone.
  const at = (day: string, time: string) => Date.parse(`${day}T${time}:00+09:00`);
  expect(named("Swimming").map(({ start, end }) => [Date.parse(start), Date.parse(end)])).toEqual(
    [0, 21].map((days) => [at(dayFromNow(days), "09:00"), at(dayFromNow(days), "10:30")]),
  );
  expect(named("Swimming late").map(({ start }) => Date.parse(start))).toEqual([at(dayFromNow(14), "11:00")]);
  expect(named("Birthday")[0]?.start).toMatch(/-02-2[89]$/);
  expect(events.map(({ title }) => title).filter((title) => /Long ago|Called off|Never/.test(title))).toEqual(
    [],
  );
  // The repetitions of swim share one UID, so an id has to tell them apart as well.
  expect(new Set(events.map(({ id }) => id)).size).toBe(events.length);
});

test("a series of whole days reads as it does in the program that wrote it, and an empty line says nothing", async () => {
  const days = Array.from({ length: 6 }, (_, index) => compact(dayFromNow(index)));
  // Begins with the semicolon because it follows the property name directly. It gives a clock time
  // to exceptions of a series whose DTSTART is a bare date, and the two must still be matched by
  // day.
  const midnight = (day = "") => `;TZID=W. Europe Standard Time:${day}T000000`;
  // UNTIL at 23:00 UTC on day 3 is already day 4 in that zone, so Camp runs over days 0 to 4. Day
  // 1 is excluded and day 2 is moved to day 5, which leaves 0, 3 and 4. Holiday ends on the day it
  // starts and has empty repeat lines, and must come out as one whole day.
  const hub = hubWith({
    "calendar/outlook.ics": calendar(
      `UID:camp\nSUMMARY:Camp\nDTSTART;VALUE=DATE:${days[0]}\nDTEND;VALUE=DATE:${days[1]}\n` +
        `RRULE:FREQ=DAILY;UNTIL=${days[3]}T230000Z\nEXDATE${midnight(days[1])}`,
      `UID:camp\nSUMMARY:Moved\nRECURRENCE-ID${midnight(days[2])}\nDTSTART;VALUE=DATE:${days[5]}`,
      `UID:holiday\nSUMMARY:Holiday\nDTSTART;VALUE=DATE:${days[0]}\nDTEND;VALUE=DATE:${days[0]}\nRRULE:\nRDATE:`,
    ),
  });
  const { calendar: events } = await new GrocerySourcesService(tempDir("data"), COLLECTOR).collect(hub);
  const startsOf = (title: string) =>
    events.filter((event) => event.title === title).map(({ start }) => start);
  expect(startsOf("Camp")).toEqual([0, 3, 4].map(dayFromNow));
  expect(startsOf("Moved")).toEqual([dayFromNow(5)]);
  expect(events).toContainEqual(
    expect.objectContaining({ title: "Holiday", start: dayFromNow(0), end: dayFromNow(1) }),
  );
});

test("each key remembers the real folder behind its last successful choice", async () => {
  const data = tempDir("data");
  const service = new GrocerySourcesService(data, COLLECTOR);
  await expect(service.refresh("w:1")).rejects.toMatchObject({ code: "disconnected" });

  const link = join(tempDir("links"), "hub");
  // The choice is made through a link that is then renamed. A later refresh can find the milk
  // folder only if its resolved path was stored.
  symlinkSync(milk(), link);
  await service.select("w:1", link);
  renameSync(link, `${link}-gone`);
  await expect(service.select("w:1", tempDir("no-hub"))).rejects.toEqual(unavailable);
  await expect(service.select("w:1", link)).rejects.toThrow("ENOENT");

  // A new instance on the same data directory proves that the choice is on disk, and that the two
  // failed selections above did not replace it.
  const { reminders } = await new GrocerySourcesService(data, COLLECTOR).refresh("w:1");
  expect(reminders).toMatchObject([{ name: "Milk" }]);
  await expect(service.refresh("w:2")).rejects.toMatchObject({ code: "disconnected" });

  const folder = join(data, "grocery-sources");
  const [file = ""] = readdirSync(folder);
  expect([statSync(folder).mode & 0o777, statSync(join(folder, file)).mode & 0o777]).toEqual([0o700, 0o600]);
  // A cut-off file must read as no choice at all. The instance that made the choice is asked, so
  // it has to look at the file again instead of answering from memory.
  writeFileSync(join(folder, file), readFileSync(join(folder, file), "utf8").slice(0, -2));
  await expect(service.refresh("w:1")).rejects.toMatchObject({ code: "disconnected" });
});

/**
 * The scripts below vary this value, so that each case differs from plain output in one respect.
 */
const EMPTY = { coverage: [], calendar: [], reminders: [], orders: [] };

// The 5,000,000 spaces leave the JSON valid, so size alone must cause the refusal. The last case
// puts its 4,000,000 letters inside the value, in an extra property. It drops the opening brace of
// EMPTY with slice(1) to join both parts into one object.
test.each([
  ["fails", "raise SystemExit(3)"],
  ["prints something else", "print('hello')"],
  ["prints two values", `print('${JSON.stringify(EMPTY)}' * 2)`],
  ["prints sources that the planner can't read", `print('${JSON.stringify({ ...EMPTY, orders: [{}] })}')`],
  ["prints too much", `print('${JSON.stringify(EMPTY)}' + ' ' * 5_000_000)`],
  [
    "prints more than a command can carry",
    `print('{"x":"' + 'x' * 4_000_000 + '",' + '${JSON.stringify(EMPTY).slice(1)}')`,
  ],
])("a collector that %s makes the sources unavailable", async (_, script) => {
  const collector = join(tempDir("collector"), "collector.py");
  writeFileSync(collector, script);
  await expect(new GrocerySourcesService(tempDir("data"), collector).collect("/")).rejects.toEqual(
    unavailable,
  );
});
