/*
 * Adds the two landmarks that the tests work from to a signed-in launch, and returns only once the
 * Home view is drawn, so callers can click at once.
 */
import type { LaunchOptions } from "@test/support/app";
import { launchSignedIn } from "@test/support/signed-in-app";

/** The application, signed in to the workspace of a household. */
export async function openHousehold(options: LaunchOptions = {}) {
  const app = await launchSignedIn("family", options);
  const main = app.page.getByRole("main");
  const sidebar = app.page.getByRole("navigation", { name: "Workspace navigation" }).first();
  await sidebar.getByRole("button", { name: "Home", exact: true }).click();
  await main.getByText("Family command center").waitFor();
  return { ...app, main, sidebar };
}
