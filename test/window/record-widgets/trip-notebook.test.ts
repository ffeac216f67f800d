/*
 * Builds up a trip's notebook from its Documents view, then moves to the workspace's page tree.
 * Notes come from a template, a travel pack and an empty note, and after each one the list has to
 * show it. The second part opens the settings of a page, upgrades the trip's page and follows the
 * new fees page back to the trip. The upgrade comes before the search for Fees, since that page is
 * what it adds.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openTrip } from "../travel/open-trip";

test.runIf(canHaveKeyring)("a trip gets its missing pages at once, and a notebook to write in", async () => {
  const { page, pageErrors, main, button } = await openTrip();
  await button("Documents").click();
  await button("Set up working pages").click();
  // The editor, which loads later, repeats the title.
  await main.getByRole("heading", { name: "Advisor notes" }).first().waitFor();

  await button("Create").press("Enter");
  await page.getByRole("menuitem", { name: "From template" }).click();
  // Limited to the form, because the notebook has a Create button of its own.
  await main.locator("form").getByRole("button", { name: "Create" }).click();
  await button("Back to notes").click();
  await main.getByRole("button", { name: "Notes & decisions" }).waitFor();

  await button("Create").click();
  await page.getByRole("menuitem", { name: "Travel pack" }).click();
  await button("Back to notes").waitFor();
  await button("Back to notes").click();
  await main
    .getByRole("button", { name: /Travel pack/ })
    .last()
    .waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  await button("Create").click();
  await page.getByRole("menuitem", { name: "Note", exact: true }).click();
  // The keys typed next go to whatever has focus, so the title must have it first.
  await main.locator("[aria-label='Page title']:focus").waitFor();
  await page.keyboard.type("Garden rooms");
  await page.keyboard.press("Control+s");
  await button("Back to notes").click();
  await main.getByRole("button", { name: /^Garden rooms/ }).waitFor();

  // The notes stand there without their title until it is asked for.
  await button("Page actions").click();
  await page.getByRole("menuitem", { name: "Rename" }).click();
  await main.locator("[aria-label='Page title']:focus").waitFor();

  await page.locator("[data-sidebar]").getByRole("button", { name: "Pages", exact: true }).click();
  const tree = main.getByRole("complementary");
  // The keyboard goes on in the settings, though the clients above them are still being read.
  await tree.getByRole("button", { name: "Clients", exact: true }).click({ button: "right" });
  await page.getByRole("menuitem", { name: "Page settings" }).click();
  await main.locator("section:focus", { hasText: "Page layout" }).waitFor();

  await main.getByPlaceholder("Find a page…").fill("Rivera");
  await tree.getByRole("button", { name: /^Rivera family · Cusco · / }).click();
  await button("Review page upgrade").click();
  // The review names the page to be added before anything is applied.
  await main.getByText("fees · New page → Money").waitFor();
  await button("Apply reviewed page upgrade").click();
  // The button goes away once the upgrade is through; searching earlier could miss the new page.
  await button("Apply reviewed page upgrade").waitFor({ state: "detached" });
  await main.getByPlaceholder("Find a page…").fill("Fees");
  await button("Fees").click();
  await main.getByRole("heading", { name: "Fees & contract" }).waitFor();
  await button(/^Trip: Rivera family · Cusco · /).press("Enter");
  // The record's navigation shows that the link led to the trip itself, not to another written
  // page.
  await main.getByRole("navigation", { name: "Record views" }).waitFor();
  expect(pageErrors).toEqual([]);
});
