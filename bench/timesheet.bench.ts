/*
 * Measures how long a key takes in a weekly timesheet with forty rows, while the service holds a
 * thousand entries. The entries are recorded first, then the week is opened and the key listeners
 * are added, so that only the typing that follows is timed.
 */
import { localDate } from "@renderer/util/local-date";
import type { HostedService } from "@test/support/hosted-service";
import { openTrip } from "@test/window/travel/open-trip";
import { expect, it } from "vitest";
import { keyTimes, median } from "./timing";

const WORKS = 40;
const ENTRIES = 1_000;
const MAX_KEY_MS = 16;
const FILLED_CELLS = 15;

/** A thousand hours that nobody has paid for, and this week forty kinds of work. */
async function fillTimesheet({ record }: HostedService): Promise<void> {
  for (let index = 0; index < ENTRIES; index++) {
    await record("time_entry", `time-${index}`, {
      actor: "user-ada",
      title: `Call ${index}`,
      trip_id: "trip-peru",
      client_id: "client-rivera",
      activity: `activity-${index % WORKS}`,
      date: index < WORKS ? localDate() : "2026-01-05",
      classification: "hourly_billable",
      status: "logged",
      currency: "EUR",
      duration_seconds: 1800,
      rate_minor: 9500,
      internal_rate_minor: 4000,
      notes: "",
    });
  }
}

it("takes a key in a large weekly timesheet within a frame", async () => {
  const { service, page, main, button } = await openTrip();
  await fillTimesheet(service);
  await button("Finance").click();
  await button("Time entries").click();
  await button("Week").click();
  await main.locator("td input:enabled").nth(WORKS).click();
  const delays = await keyTimes(page);
  for (let cell = 0; cell < FILLED_CELLS; cell++) {
    await page.keyboard.type("1.25", { delay: 60 });
    await page.keyboard.press("Tab");
  }

  const times = await delays.jsonValue();
  // Four characters in each of 15 cells make 60 times. Tab is a key too but causes no input event,
  // so it adds none; any other count means that a character was lost or counted twice.
  expect(times).toHaveLength(FILLED_CELLS * "1.25".length);
  const time = median(times);
  console.info(`a key in a week of ${WORKS} rows takes ${time.toFixed(1)} ms at the median`);
  expect(time).toBeLessThan(MAX_KEY_MS);
});
