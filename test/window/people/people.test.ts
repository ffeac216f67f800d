/*
 * Takes one relationship between a traveler and a trip through assigning, editing, removal and
 * restoring, then shows the traveler's profile and written page. Records change in two ways:
 * through the window, as a user would do it, and directly at the service, as somebody else would.
 * A change at the service shows in the window once a focus event has made it read again. The steps
 * form one chain, since the row made at the start is the one that is later edited, removed and
 * restored.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip } from "../travel/open-trip";

test.runIf(canHaveKeyring)(
  "a contact joins a trip and leaves it again; the page of a person shows it live, above the notes",
  async () => {
    const { service, page, pageErrors, main, button } = await openTrip();
    const dialog = page.getByRole("dialog");
    // Asks the service, not the window, and leaves relationship_state out of the filter, so a
    // removed row is still found.
    const assignment = async () =>
      (await service.state()).records.filter(
        ({ entity, values }) =>
          entity === "participant" &&
          values.traveler_id === "traveler-luis" &&
          values.trip_id === "trip-peru",
      );

    await button("Travelers & team").click();
    await main.getByText("Rivera family · related contacts").waitFor();
    expect(await assignment()).toEqual([]);
    await button("Assign to trip").press("Enter");
    await dialog.getByText(/^Trip: Rivera family · Cusco · /).waitFor();
    await dialog.getByRole("button", { name: "Save record" }).press("Enter");
    await main.getByText("Assignment details for Luis Rivera").click();
    expect(await button("Assign to trip").count()).toBe(0);
    expect(await assignment()).toHaveLength(1);
    expect(await seriousAccessibilityFaults(page)).toEqual([]);

    // A form that is open on a row outlasts another record model.
    await button("Edit").last().click();
    const notes = dialog.getByLabel(/^Notes/);
    await notes.fill("Arrives a day later");
    await service.set({ model: { label: "Renamed agency" } });
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    // Read after the model has changed, so the poll below looks for a query made under the renamed
    // model.
    const { modelDigest } = await service.state();
    const read = { queryId: "trip:related:participants", modelDigest };
    await expect
      .poll(async () => (await service.log()).map(({ body }) => body))
      .toContainEqual(expect.objectContaining(read));
    expect(await notes.inputValue()).toBe("Arrives a day later");
    // Or the removal of that very row.
    const id = (await assignment())[0]!.id;
    const setState = (relationship_state: string) =>
      service.record("participant", id, { relationship_state });
    await setState("removed");
    // Counts requests that mention the query anywhere in their body. Earlier ones stay in the log,
    // so a new read shows as a rise above the number taken before the focus event.
    const reads = async () =>
      (await service.log()).filter(({ body }) => JSON.stringify(body).includes(read.queryId)).length;
    const before = await reads();
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await expect.poll(reads).toBeGreaterThan(before);
    // The log tells that the query arrived, not that the window has drawn the reply. Notes that
    // stay the same give nothing to wait for, hence a fixed pause.
    await page.waitForTimeout(300);
    expect(await notes.inputValue()).toBe("Arrives a day later");
    await setState("active");
    await page.keyboard.press("Escape");
    await page.getByRole("button", { name: "Discard changes" }).click();
    // The window last read the row as removed, so it is missing once the form closes, although the
    // service has it active again. The next focus event brings it back.
    await main.getByText("Assignment details for Luis Rivera").waitFor({ state: "detached" });
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await main.getByText("Assignment details for Luis Rivera").click();

    // The relationship is only marked as removed, and can be found again.
    await button("Remove relationship").click();
    await dialog.getByRole("button", { name: "Remove relationship" }).click();
    await button("Assign to trip").waitFor();
    await main.getByText("Removed assignments").click();
    await main.getByRole("checkbox", { name: "Show removed relationships only" }).press("Space");
    await main.getByText("Assignment details for Luis Rivera").click();
    await button("Restore relationship").click();
    await dialog.getByRole("button", { name: "Restore relationship" }).click();
    // The filter is still on, so the restored row drops out of the list and leaves it empty.
    await main.getByText("No removed relationships").waitFor();
    // A single state in the array also shows that restoring reused the row instead of adding a
    // second.
    expect((await assignment()).map(({ values }) => values.relationship_state)).toEqual(["active"]);
    await main.getByRole("checkbox", { name: "Show removed relationships only" }).click();

    // The profile, then the page that is written about the same person.
    await button("Luis Rivera").click();
    // A locator is looked up at each use, so this one also finds the region on the written page
    // opened later.
    const overview = main.getByRole("region", { name: "Person overview" });
    await overview.getByText("Companion · Traveling").first().waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await overview.getByRole("button", { name: "Add profile notes" }).click();
    await overview.waitFor({ state: "detached" });
    await page.locator("[data-sidebar]").getByRole("button", { name: "Pages", exact: true }).click();
    await main.getByPlaceholder("Find a page…").fill("Luis");
    await button("Luis Rivera").first().click();
    await overview.getByText("Companion · Traveling").first().waitFor();
    await service.record("traveler", "traveler-luis", { phone: "+51 555 0123" });
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await overview.getByText("+51 555 0123").waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await overview.getByRole("button", { name: "Add a note" }).press("Enter");
    await main.locator("details[open] > summary:focus", { hasText: "Profile notes" }).waitFor();
    expect(pageErrors).toEqual([]);
  },
  120_000,
);
