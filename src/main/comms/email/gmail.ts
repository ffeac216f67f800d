import { homedir } from "node:os";
import { join } from "node:path";
import { runProgram } from "@main/util/run-program";
import { parseJson } from "@shared/util/json";
import { recordOf } from "@shared/util/loose";

/** The mail tool's settings of each mailbox, by the profile that the index names. */
const ACCOUNTS = {
  personal: "google",
  work: "google-work-read",
  family: "google-family-read",
} as const;

type EmailProfile = keyof typeof ACCOUNTS;

export const isEmailProfile = (profile: string | null): profile is EmailProfile =>
  profile !== null && Object.hasOwn(ACCOUNTS, profile);

/** The first use may wait for the user to sign in. */
const TIMEOUT_MS = 4_500_000;
const MAX_OUTPUT_BYTES = 12 * 1024 * 1024;

/** The message as the mail service keeps it. */
export async function gmail(profile: EmailProfile, sourceId: string): Promise<Record<string, unknown>> {
  const program = process.env.MORLEX_GWS_PATH || join(homedir(), ".volta/bin/gws");
  const params = JSON.stringify({ userId: "me", id: sourceId, format: "full" });
  const run = await runProgram(
    program,
    ["gmail", "users", "messages", "get", "--params", params, "--format", "json"],
    {
      env: {
        ...process.env,
        GOOGLE_WORKSPACE_CLI_CONFIG_DIR: join(homedir(), ".config/hearthkeep", ACCOUNTS[profile]),
        GOOGLE_WORKSPACE_CLI_KEYRING_BACKEND: "keyring",
      },
      timeoutMs: TIMEOUT_MS,
      maxBuffer: MAX_OUTPUT_BYTES,
    },
  );
  // No word of its output in the message, which is logged.
  if (run.exitCode !== 0) throw new Error(`The mail tool failed (${run.stopped ?? run.exitCode}).`);
  const mail = parseJson(run.stdout);
  if (mail === undefined) throw new Error("The mail tool's answer is not JSON.");
  return recordOf(mail);
}
