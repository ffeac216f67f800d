import { delimiter } from "node:path";
import { type LaunchOptions, launchApp } from "@test/support/app";
import { startHostedService } from "@test/support/hosted-service";
import { startKeyring } from "@test/support/keyring";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";

/** The application, signed in to the workspace of a household. */
export async function openHousehold(options: LaunchOptions = {}) {
  const service = await startHostedService({ profile: "family", autoApprove: true });
  const bin = tempDir("bin");
  const browser = standInProgram(bin, "xdg-open");
  const fileDialog = standInProgram(bin, "zenity", { exitCode: 1 });
  const path = bin + delimiter + process.env.PATH;
  const env = { ...service.env, ...(await startKeyring()), PATH: path, ...options.env };
  const app = await launchApp({ ignoreNetwork: true, ...options, env });
  const main = app.page.getByRole("main");

  await app.page.getByRole("button", { name: "Sign in to Morlex" }).click();
  const sidebar = app.page.getByRole("navigation", { name: "Workspace navigation" }).first();
  await sidebar.getByRole("button", { name: "Home", exact: true }).click();
  await main.getByText("Family command center").waitFor();
  return { ...app, service, browser, fileDialog, main, sidebar };
}
