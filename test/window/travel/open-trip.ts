/*
 * Launches the application signed in with "travel-booked", goes through the sidebar to one trip
 * and returns the app with its main area and a button finder.
 */
import type { LaunchOptions } from "@test/support/app";
import { launchSignedIn } from "@test/support/signed-in-app";
import type { Page } from "playwright-core";

/** The application at the plan of a trip whose bookings stand in every state. */
export async function openTrip(options: LaunchOptions = {}) {
  const app = await launchSignedIn("travel-booked", options);
  const main = app.page.getByRole("main");
  // A string must match the whole name; Playwright ignores exact for a pattern.
  const button = (name: string | RegExp) => main.getByRole("button", { name, exact: true });

  await showTrip(app.page);
  await button("Plan").click();
  return { ...app, main, button };
}

export async function showTrip(page: Page) {
  await page.locator("[data-sidebar]").getByRole("button", { name: "Trips", exact: true }).click();
  const main = page.getByRole("main");
  await main.getByRole("button", { name: /^Rivera family · Cusco · / }).click();
}
