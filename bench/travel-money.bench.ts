/*
 * Measures how soon four money tabs of a large trip show their rows. The trip is recorded once;
 * each round then starts from the time entries, opens one tab and waits for its first row with
 * actions. The clock starts at the click, or at the last large answer if one arrives, so the
 * service's own time is left out.
 */
import type { HostedService } from "@test/support/hosted-service";
import { openTrip } from "@test/window/travel/open-trip";
import { expect, it } from "vitest";
import { median, paintMilliseconds } from "./timing";

const ITEMS = 200;
const ROUNDS = 5;
const MAX_PAINT_MS = 80;

/** A trip with 200 things to do, and a thousand rows about what they cost. */
async function fillTrip({ record }: HostedService): Promise<void> {
  const place = { client_id: "client-rivera", trip_id: "trip-peru", currency: "EUR" };
  const parties = { payer: "Rivera family", payee: "Example Travel", source: "Offer" };
  // Six records an item: the item itself and five about money, which makes the thousand. Their ids
  // share the index, so line-7 joins invoice-7 to charge-7, and charge-7 belongs to item-7.
  for (let index = 0; index < ITEMS; index++) {
    const name = `Day trip ${index}`;
    const amount = { amount_minor: 12_345, ...place, name };
    const id = (table: string) => `${table}-${index}`;
    await record("trip_item", id("item"), { name, trip_id: place.trip_id, kind: "activity" });
    await record("money_obligation", id("charge"), {
      ...amount,
      ...parties,
      booking_id: id("item"),
      route: "agency",
    });
    // Two receipts for each charge, both over the full amount and with the same reference.
    for (const table of ["first", "second"]) {
      await record("money_transaction", id(table), {
        ...amount,
        ...parties,
        kind: "client_receipt",
        status: "confirmed",
        date: "2027-01-05",
        external_reference: id("R"),
      });
    }
    const invoice_id = id("invoice");
    await record("invoice", invoice_id, {
      ...place,
      number: `N-${index}`,
      status: "sent",
      ledger_managed: true,
    });
    await record("money_invoice_line", id("line"), { ...amount, invoice_id, obligation_id: id("charge") });
  }
}

it("the money of a large trip is painted soon after the service's answer", async () => {
  const { service, page, button } = await openTrip();
  await fillTrip(service);
  await button("Finance").click();
  for (const tab of ["Money", "Payments", "Invoices", "Budget"]) {
    const times: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      // Leaves the tab first, so that the rows of the round before are gone when the next click
      // comes.
      await button("Time entries").click();
      times.push(await paintMilliseconds(page, "main tbody tr .acts", () => button(tab).click()));
    }
    const time = median(times);
    console.info(`${tab}: painted ${time.toFixed(0)} ms after the click or the answer`);
    // The tab's name goes into the message, as all four share this line.
    expect(time, tab).toBeLessThan(MAX_PAINT_MS);
  }
});
