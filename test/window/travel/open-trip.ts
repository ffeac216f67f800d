import { delimiter } from "node:path";
import { launchApp } from "@test/support/app";
import { startHostedService } from "@test/support/hosted-service";
import { startKeyring } from "@test/support/keyring";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";

/** The application at the plan of a trip whose bookings stand in every state. */
export async function openTrip() {
  const service = await startHostedService({ profile: "travel-booked", autoApprove: true });
  const bin = tempDir("bin");
  standInProgram(bin, "xdg-open");
  const fileDialog = standInProgram(bin, "zenity", { exitCode: 1 });
  const env = { ...service.env, ...(await startKeyring()), PATH: bin + delimiter + process.env.PATH };
  const { page, pageErrors } = await launchApp({ env, ignoreNetwork: true });
  const main = page.getByRole("main");
  const button = (name: string | RegExp) => main.getByRole("button", { name, exact: true });

  await page.getByRole("button", { name: "Sign in to Morlex" }).click();
  await page.locator("[data-sidebar]").getByRole("button", { name: "Trips", exact: true }).click();
  await button("Rivera family · Cusco · Jan 2027").click();
  await button("Plan").click();
  return { service, fileDialog, page, pageErrors, main, button };
}
