/*
 * Sets up a client's working pages, then uses the client's page as a starting point: its cards
 * must show trips, people, preferences and notes, the page must take in a change made at the
 * service, and the cards must lead on to the notes and to a person. The note written on the way in
 * comes back as an entry of a card.
 */
import { daySpanText } from "@shared/util/day-text";
import { day } from "@test/stand-ins/hosted/seeds/days";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip } from "../travel/open-trip";

test.runIf(canHaveKeyring)(
  "a client's page follows what others change, and leads to trips, people and notes",
  async () => {
    const { service, page, pageErrors, main, button } = await openTrip();
    const sidebar = page.locator("[data-sidebar]");
    const client = service.reference("client", "client-rivera");

    await sidebar.getByRole("button", { name: "Clients", exact: true }).click();
    await button("Rivera family").first().click();
    await button("Documents").click();
    await button("Set up working pages").click();
    await main.getByText("Keep private working notes for this client here.").waitFor();
    await button("Write a note").press("Enter");
    await button("Back to notes").waitFor();
    await button("Open in Pages").click();
    await main.getByRole("textbox", { name: "Page title" }).waitFor();

    await main.getByRole("button", { name: "Rivera family", exact: true }).first().click();
    const band = main.getByRole("region", { name: "Client page" });
    // Looks inside the client band alone, so a region of the same name elsewhere doesn't match.
    const card = (name: string) => band.getByRole("region", { name });
    await card("Their journeys").getByRole("button", { name: "Kyoto" }).waitFor();
    await card("People").getByText("Parent").first().waitFor();
    await card("Preferences & context").getByText("food, gardens").waitFor();
    // The note written above was given no title, hence this name.
    await card("Advisor notes").getByRole("button", { name: "Untitled note" }).waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);

    await service.record("client", client.recordId, { city: "Porto" });
    await page.evaluate(() => window.dispatchEvent(new Event("focus")));
    await band.getByText("Porto").waitFor();

    await card("Their journeys").getByRole("button", { name: "Previous trips" }).press("Space");
    // The span is built from day offsets 7 apart with the shared formatter, so the expected text
    // needs no fixed date.
    await card("Their journeys")
      .getByText(daySpanText(day(-400), day(-393), "en"))
      .waitFor();
    await card("Advisor notes").getByRole("button", { name: "Add a note" }).press("Enter");
    // Focus may arrive some time after the key press, so it is polled; the focused element has to
    // carry the section's title.
    await expect
      .poll(() => page.evaluate(() => document.activeElement?.textContent))
      .toContain("Advisor notes");
    await card("People").getByRole("button", { name: "Mia Rivera" }).press("Enter");
    await main.getByRole("heading", { level: 1, name: "Mia Rivera" }).waitFor();
    expect(pageErrors).toEqual([]);
  },
);
