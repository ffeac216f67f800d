/*
 * Puts one route edit through a conflict and two failed replies, then checks what the service
 * holds. A leg is added at the service while the form is open, so the first save is refused and
 * the form takes in the new leg beside the user's words. The second save gets an unreadable reply
 * and its first resumption a dropped one; the next resumption closes the form. The log of sent
 * commands then tells new requests from repeated ones.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip } from "../travel/open-trip";

test.runIf(canHaveKeyring)(
  "a route is edited while somebody else adds a leg, and both changes stay, through lost replies",
  async () => {
    const { service, page, pageErrors, main, button } = await openTrip();
    const dialog = page.getByRole("dialog");
    // A command counts once it is logged, whatever became of its reply. The destructuring at the
    // end relies on the log being in the order of sending.
    const sent = async () =>
      (await service.log())
        .filter(({ path }) => path.endsWith("/workspace-command"))
        .map(({ body }) => body as { requestId: string; values: object });

    await button("Overview").click();
    await main.getByText("2 people assigned to this trip").waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);

    // By keyboard. The leg that somebody adds meanwhile first shows through the conflict.
    await button("Edit route").press("Enter");
    // Legs in a new order are no less work than words.
    await dialog.getByRole("button", { name: "Move leg later" }).first().click();
    await page.keyboard.press("Escape");
    await page.getByRole("button", { name: "Keep editing" }).click();
    // Takes the move back: legs A, B became B, A, and moving the last one earlier gives A, B
    // again.
    await dialog.getByRole("button", { name: "Move leg earlier" }).last().click();
    await dialog
      .getByLabel(/^Notes/)
      .first()
      .fill("By the slow train");
    const [trip_id, destination_id] = ["trip-peru", "place-peru"];
    await service.record("trip_leg", "leg-coast", { trip_id, destination_id, notes: "By car" });
    await page.keyboard.press("Enter");
    await dialog.getByText(/^Leg 3 · Peru/).waitFor();
    // all() takes the fields present at that moment, so the third leg has to be there first.
    const notes = await dialog.getByLabel(/^Notes/).all();
    expect(await Promise.all(notes.map((field) => field.inputValue()))).toEqual([
      "By the slow train",
      "",
      "By car",
    ]);

    // What was planned for a removed leg needs another place.
    await dialog
      .getByRole("button", { name: /^Remove/ })
      .nth(1)
      .click();
    // This choice is stored as a null trip_leg_id, which is checked on item-boat below.
    await dialog.getByLabel(/^Reassign entries from/).selectOption("Whole trip / not assigned");
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    // The route is sent with the trip's rate, which somebody has just changed.
    await service.record("trip", trip_id, { hourly_rate: 110 });
    // Neither a reply that can't be read nor a lost one tells what became of the request.
    await service.fault({ path: "/workspace-command", mode: "garbage" });
    await dialog.getByRole("button", { name: "Save changes" }).click();
    const resume = dialog.getByRole("button", { name: "Resume saved request" });
    await resume.waitFor();
    await service.fault({ path: "/workspace-command", mode: "drop-after" });
    await resume.press("Enter");
    // Three by now: the refused save, the one answered with garbage and the one whose reply was
    // dropped.
    await expect.poll(async () => (await sent()).length).toBe(3);
    await resume.waitFor();
    expect(
      await dialog
        .getByLabel(/^Notes/)
        .first()
        .isDisabled(),
    ).toBe(true);
    await resume.press("Enter");
    await dialog.waitFor({ state: "detached" });
    await expect
      .poll(() => button("Edit route").evaluate((opener) => opener === document.activeElement))
      .toBe(true);
    await main.getByText("By car").waitFor();

    const { records } = await service.state();
    const legs = records.filter(({ entity, values }) => entity === "trip_leg" && values.trip_id === trip_id);
    // Keyed by id, so the comparison also fails if the removed leg is still there or a note sits
    // on the wrong leg.
    expect(Object.fromEntries(legs.map(({ id, values }) => [id, values.notes]))).toEqual({
      "leg-cusco": "By the slow train",
      "leg-coast": "By car",
    });
    expect(records.find(({ id }) => id === "item-boat")?.values.trip_leg_id).toBeNull();
    expect(records.find(({ id }) => id === trip_id)?.values.hourly_rate).toBe(110);
    const [refused, unread, ...resumed] = await sent();
    // A resumed command repeats its body whole, requestId included, whereas the save after the
    // conflict carries a new id.
    expect(resumed).toEqual([unread, unread]);
    expect(unread?.requestId).not.toBe(refused?.requestId);
    expect(pageErrors).toEqual([]);
  },
  120_000,
);
