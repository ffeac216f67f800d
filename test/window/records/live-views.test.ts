/*
 * Builds a live view from a page's settings, then takes the record service down and up again while
 * that view is on screen. It is one path through one signed-in window, so a step finds the page as
 * the step before left it. The client row loaded before the outage must outlast it, and is then
 * the way into a preview.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { launchSignedIn } from "@test/support/signed-in-app";
import { expect, test } from "vitest";

test.runIf(canHaveKeyring)("live records on a page outlast a service that goes and comes back", async () => {
  const { page, pageErrors, service } = await launchSignedIn("travel");
  const button = (name: string) => page.getByRole("button", { name, exact: true });

  await page.locator("[data-sidebar]").getByText("Example Travel").waitFor();
  await page.locator("[data-sidebar]").getByRole("button", { name: "Pages", exact: true }).click();
  await button("Page actions").click();
  await page.getByRole("menuitem", { name: "Page settings" }).click();
  await page.locator("section:focus", { hasText: "Page layout" }).waitFor();
  await button("Add live view").press("Enter");
  // Typed at the focus, with no field named: the view is looked up by this text below, so adding
  // it must have moved the focus into its name.
  await page.keyboard.type("Whom we travel with");
  await page.getByLabel("View preset").selectOption({ label: "Clients" });
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await page.getByLabel("View name").press("Enter");

  const view = page.getByRole("region", { name: "Whom we travel with" });
  const client = view.getByRole("button", { name: "Rivera family" });
  // Without this wait the service could go before there was a row to keep.
  await client.waitFor();
  await service.kill();
  await view.getByRole("button", { name: "Refresh" }).click();
  await view.getByText("The record service is offline.").waitFor();
  // isVisible does not wait, so the row must stand beside the offline notice at this very moment.
  expect(await client.isVisible()).toBe(true);
  await service.restart();
  await view.getByRole("button", { name: "Refresh" }).click();
  await view.getByText("The record service is offline.").waitFor({ state: "detached" });

  await client.click({ modifiers: ["Shift"] });
  const preview = page.getByRole("complementary", { name: "Preview reference" });
  await preview.getByText("rivera@example.com").waitFor();
  await preview.getByText("Trips", { exact: true }).click();
  await preview.getByRole("button", { name: /Kyoto/ }).click();
  await preview.getByText("Hourly rate").waitFor();
  // One Escape closes the preview, although it has moved on from the client to a trip.
  await page.keyboard.press("Escape");
  await preview.waitFor({ state: "detached" });
  expect(pageErrors).toEqual([]);
});
