/*
 * Measures a key typed into a grocery plan of 300 items. The plan is made through the service's
 * own requests, not by hand in the window, which opens it only once it is accepted. The test then
 * types a quantity into 15 of the fields, and the median over the typed keys must stay below 16
 * ms, about one frame at 60 Hz.
 */
import { GROUPS, type GroceryDraft, type GroceryState, localToday } from "@morlex/planning";
import type { HostedService } from "@test/support/hosted-service";
import { openHousehold } from "@test/window/family/open-household";
import { expect, it } from "vitest";
import { keyTimes, median } from "./timing";

const ITEMS = 300;
const MAX_KEY_MS = 16;
const FILLED_FIELDS = 15;
const TYPED = "12.5";

/**
 * The groups are dealt out in turn, so the items spread over all of them.
 */
const itemsOf = (count: number): GroceryDraft["items"] =>
  Array.from({ length: count }, (_, index) => ({
    id: `item-${index}`,
    name: `Item ${index}`,
    group: GROUPS[index % GROUPS.length]!,
    quantity: 1,
    unit: "each",
    priceCents: 399,
    priceDate: "2026-01-04",
    reason: "manual",
    pinned: true,
    stockUnknown: true,
  }));

/** An accepted plan, with which each edit is compared. */
async function planLargeWeek({ signIn, send }: HostedService): Promise<void> {
  const token = await signIn();
  const path = "/api/v1/oru/zol/groceries";
  const read = async (reply: Response): Promise<GroceryState> => (await reply.json()).state;
  let state = await read(await send(path, undefined, token));
  // Each command names the revision that the last reply left in `state` and then replaces that
  // state. So the commands must be awaited one by one; two at once would name the same revision.
  async function command(body: object) {
    const request = { ...body, expected: state.revision, requestId: crypto.randomUUID() };
    state = await read(await send(`${path}/command`, request, token));
  }
  await command({ type: "initialize", start: localToday() });
  // The week and its draft come from the reply to initialize. Only the items of the draft are
  // replaced, the rest goes back as it came.
  const { start: week, draft } = state.weeks[0]!;
  await command({ type: "save-week", week, draft: { ...draft, items: itemsOf(ITEMS) } });
  await command({ type: "accept-week", week });
}

it("takes a key in a large grocery plan within a frame", async () => {
  const { service, page, main, sidebar } = await openHousehold();
  await planLargeWeek(service);
  await sidebar.getByText("Home & belongings").click();
  await sidebar.getByRole("button", { name: "Groceries", exact: true }).click();
  await main.getByRole("button", { name: "Open weekly proposal" }).click();
  const quantities = main.getByLabel(/^Quantity for/);
  // The fields are counted first, so that no key is timed while the list is still incomplete.
  await expect.poll(() => quantities.count()).toBe(ITEMS);

  const times = await keyTimes(page);
  for (let field = 0; field < FILLED_FIELDS; field++) {
    // Every tenth field, from 0 to 140, so the edits are spread over the first half of the list.
    await quantities.nth(field * 10).click();
    await page.keyboard.press("ControlOrMeta+a");
    await page.keyboard.type(TYPED, { delay: 60 });
  }
  const measured = await times.jsonValue();
  // 15 fields of 4 characters make 60 times. The keys that select the old value must not be among
  // them.
  expect(measured).toHaveLength(FILLED_FIELDS * TYPED.length);
  const time = median(measured);
  console.info(`a key in a plan of ${ITEMS} items takes ${time.toFixed(1)} ms at the median`);
  expect(time).toBeLessThan(MAX_KEY_MS);
});
