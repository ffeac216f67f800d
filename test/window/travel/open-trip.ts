import { delimiter } from "node:path";
import { type LaunchOptions, launchApp } from "@test/support/app";
import { startHostedService } from "@test/support/hosted-service";
import { startKeyring } from "@test/support/keyring";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import type { Page } from "playwright-core";

/** The application at the plan of a trip whose bookings stand in every state. */
export async function openTrip(options: LaunchOptions = {}) {
  const service = await startHostedService({ profile: "travel-booked", autoApprove: true });
  const bin = tempDir("bin");
  const browser = standInProgram(bin, "xdg-open");
  const fileDialog = standInProgram(bin, "zenity", { exitCode: 1 });
  const path = bin + delimiter + process.env.PATH;
  const env = { ...service.env, ...(await startKeyring()), PATH: path, ...options.env };
  const app = await launchApp({ ignoreNetwork: true, ...options, env });
  const main = app.page.getByRole("main");
  const button = (name: string | RegExp) => main.getByRole("button", { name, exact: true });

  await app.page.getByRole("button", { name: "Sign in to Morlex" }).click();
  await showTrip(app.page);
  await button("Plan").click();
  return { ...app, service, fileDialog, browser, main, button };
}

export async function showTrip(page: Page) {
  await page.locator("[data-sidebar]").getByRole("button", { name: "Trips", exact: true }).click();
  const main = page.getByRole("main");
  await main.getByRole("button", { name: /^Rivera family · Cusco · / }).click();
}
