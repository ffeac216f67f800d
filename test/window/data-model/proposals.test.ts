/*
 * Takes a proposed table from its first display to publication, and then looks back at the model
 * before it. The proposal is sent before the settings open, so the page finds it there. Publishing
 * stays blocked until the impact on the data has been checked.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openModel } from "./open-model";

test.runIf(canHaveKeyring)(
  "a proposed table is checked against the data and published, and the older model stays readable",
  async () => {
    const { page, pageErrors, propose, openSettings } = await openModel();
    const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
    const pets = page.getByRole("region", { name: "Pets" });
    const tableOf = (name: string) => page.locator("summary").filter({ hasText: name });
    await propose({});
    await openSettings();

    await pets.getByText("Traveler → Pet").waitFor();
    // Nothing may be published before the check further down has run.
    expect(await button("Approve & publish v2").isDisabled()).toBe(true);
    await pets.getByText("Inspect all additions").press("Enter");
    await pets.getByText("Reference → Traveler").waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await button("Check data impact").press("Enter");
    // The proposal copies travelers into pets, so this is the number of pets that publishing would
    // create.
    await pets.getByText("4 records to copy").waitFor();
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await button("Approve & publish v2").press("Enter");

    await page.getByText("Current version · v2").waitFor();
    // Pet has to be seen in v2 first; without that, its absence from v1 would prove nothing.
    await tableOf("Pet").waitFor();
    await button("v1 · First model").press("Enter");
    await page.getByText("Model at v1").waitFor();
    // `count` looks just once, so the heading of v1 is awaited before it.
    expect(await tableOf("Pet").count()).toBe(0);
    // The list of versions stays while another one is read, and the keyboard in it.
    expect(await button("v1 · First model").evaluate((each) => each === document.activeElement)).toBe(true);
    expect(pageErrors).toEqual([]);
  },
);
