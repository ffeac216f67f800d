import { delimiter } from "node:path";
import type { Profile } from "../stand-ins/hosted/service";
import { type LaunchOptions, launchApp } from "./app";
import { startHostedService } from "./hosted-service";
import { startKeyring } from "./keyring";
import { standInProgram } from "./programs";
import { tempDir } from "./sandbox";

/** The application as it signs in to a workspace with the records of this profile. The user cancels every file dialog. */
export async function launchSignedIn(profile: Profile, options: LaunchOptions = {}) {
  const service = await startHostedService({ profile, autoApprove: true });
  const bin = tempDir("bin");
  const browser = standInProgram(bin, "xdg-open");
  const fileDialog = standInProgram(bin, "zenity", { exitCode: 1 });
  const path = bin + delimiter + process.env.PATH;
  const env = { ...service.env, ...(await startKeyring()), PATH: path, ...options.env };
  const app = await launchApp({ ignoreNetwork: true, ...options, env });
  await app.page.getByRole("button", { name: "Sign in to Morlex" }).click();
  return { ...app, service, browser, fileDialog };
}
