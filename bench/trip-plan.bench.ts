/*
 * Times how soon the Itinerary and Bookings tabs show their items once 200 have been added to a
 * trip. The plan is built through the service's API: the trip is read, its draft order cancelled,
 * the items added one by one and the new draft approved. Then each tab is opened seven times from
 * Decisions and judged by the median.
 */
import type { ZolReference } from "@shared/content/workspace-references";
import type { OperationAction, TripOperationState } from "@shared/records/zol-operations";
import type { HostedService } from "@test/support/hosted-service";
import { openTrip } from "@test/window/travel/open-trip";
import { expect, it } from "vitest";
import { median, paintMilliseconds } from "./timing";

const ITEMS = 200;
const KINDS = ["lodging", "dining", "experience", "transport"];
const ROUNDS = 7;
const MAX_PAINT_MS = 80;

/** Approves a plan with 200 things more, each of which leads to work at a supplier. */
async function planLargeTrip({ signIn, send, state }: HostedService, reference: ZolReference): Promise<void> {
  const token = await signIn();
  const { modelDigest } = await state();
  const target = { kind: "trip", reference };
  const ask = async (path: string, body: object): Promise<TripOperationState> =>
    (await send(`/api/v1/oru/zol/${path}`, body, token)).json();
  let trip = await ask("workspace-read", target);
  // Searches the newest `trip` at each call, so it must not be kept across commands. The `!`
  // checks nothing: without a draft order, reading `id` throws.
  const draft = () => trip.data.orders.find(({ status }) => status === "draft")!;
  async function act(action: OperationAction, values: object) {
    // Each command carries the revision of the reply before it, so commands have to be awaited in
    // turn.
    const { revision } = trip;
    const requestId = crypto.randomUUID();
    trip = await ask("workspace-command", { ...target, requestId, modelDigest, revision, action, values });
  }
  await act("cancel", { orderId: draft().id });
  const { start } = trip.tripDates!;
  for (let index = 0; index < ITEMS; index++) {
    // Spreads the items over the trip's first ten days: index 23 falls three days after the start.
    const day = new Date(Date.parse(start!) + (index % 10) * 86_400_000);
    await act("add-item", {
      reason: "The whole journey",
      name: `Day trip ${index}`,
      kind: KINDS[index % KINDS.length],
      date: day.toISOString().slice(0, 10),
      time: "10:30",
      description: "From the market to the table.",
    });
  }
  await act("approve", { orderId: draft().id, reviewDigest: draft().approvalDigest });
}

it("the plan and the bookings of a large trip are painted soon after the service's answer", async () => {
  const { service, page, button } = await openTrip();
  await button("Decisions").click();
  await planLargeTrip(service, service.reference("trip", "trip-peru"));
  for (const tab of ["Itinerary", "Bookings"]) {
    const times: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      await button("Decisions").click();
      await page.waitForTimeout(500);
      times.push(await paintMilliseconds(page, "main li.item", () => button(tab).click()));
    }
    const time = median(times);
    console.info(`${tab} of ${ITEMS}: painted ${time.toFixed(0)} ms after the click or the answer`);
    // Soft, so that a slow Itinerary doesn't keep Bookings from being measured.
    expect.soft(time, tab).toBeLessThan(MAX_PAINT_MS);
  }
});
