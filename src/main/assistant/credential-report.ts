/*
 * Turns the outcome of a credential lookup into a few lines of terminal text. The lookup runs
 * first and only its report is handed on, so the resolved environment with its key values never
 * reaches the code that prints. The model's key comes first, then the encrypted file if it could
 * not be used, then the TypeSafe key.
 */
import { KEYCHAIN_SERVICE } from "@main/util/outside-addresses";
import { TYPESAFE_API_KEY_ENV } from "@shared/packages/typesafe";
import { COPILOT_ENGINE } from "./copilot-setup";
import {
  isAvailable,
  type LauncherCredentialReport,
  resolveLauncherCredentials,
} from "./launcher-credentials";

/** `npm run credentials` */
export async function reportCredentials(): Promise<void> {
  const { report } = await resolveLauncherCredentials({ settings: COPILOT_ENGINE });
  printCredentialReport(report);
}

/** Tells a user at the terminal which keys the assistant would find. */
export function printCredentialReport(
  report: LauncherCredentialReport,
  log: (line: string) => void = console.log,
): void {
  const { snapshot, sources } = report;
  log(modelLine(report));
  // The remaining statuses, such as not-configured or not-needed, are ordinary outcomes and get no
  // line.
  if (snapshot === "unavailable" || snapshot === "config-invalid") {
    log(`Encrypted credential snapshot: ${snapshot}.`);
  }
  log(
    isAvailable(sources[TYPESAFE_API_KEY_ENV])
      ? "TypeSafe suggestions: credential available."
      : "TypeSafe suggestions: credential missing or unavailable; manual filing remains available.",
  );
}

function modelLine({ ready, modelCredential, requiredEnv: name, sources }: LauncherCredentialReport): string {
  // A name is set only when the model's key has to come from a variable; without one the text
  // depends on modelCredential alone.
  if (name !== undefined) {
    const source = sources[name];
    return ready
      ? `Model credential ${name}: available from ${source}. Provider acceptance is checked when Sefa replies.`
      : `Model credential ${name}: ${source}. Sefa cannot authenticate. Supply ${name} in the launch environment, configure a SOPS reference, or save it in macOS Keychain (service ${KEYCHAIN_SERVICE}, account ${name}). See docs/launcher-credentials.md.`;
  }
  return modelCredential === "config-unreadable"
    ? "Model credential configuration could not be read. Check the engine models file; no credential values were logged."
    : "Model credentials are managed by the selected engine; startup has not verified authentication.";
}
