// Where a user may keep the assistant's keys outside the environment. Each source answers with a status and never fails.
import { existsSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { isAbsolute, join } from "node:path";
import { KEYCHAIN_SERVICE } from "@main/util/outside-addresses";
import { runProgram } from "@main/util/run-program";
import { recordOf, stringOf } from "@shared/util/loose";
import { z } from "zod";

const KEYCHAIN_PROGRAM = "/usr/bin/security";
const KEYCHAIN_TIMEOUT_MS = 15_000;
const KEYCHAIN_MAX_OUTPUT = 16_384;
/**
 * The exit code that readKeychain reports as missing; every other nonzero code counts as
 * unavailable.
 */
const NO_SUCH_ITEM = 44;

const SOPS_TIMEOUT_MS = 30_000;
const SOPS_MAX_OUTPUT = 4_194_304;

/**
 * DEEPSEEK_API_KEY fits; a small letter, a dash or a leading digit does not. The launcher also
 * uses this pattern to decide whether an apiKey entry names a variable.
 */
export const ENV_NAME = /^[A-Z][A-Z0-9_]*$/;

type KeychainLookup = { status: "available"; value: string } | { status: "missing" | "unavailable" };

/**
 * The values are empty under every status but available.
 */
export interface CredentialSnapshot {
  status: "not-configured" | "config-invalid" | "not-needed" | "available" | "unavailable";
  values: Record<string, string>;
}

/** The item of that account; macOS may ask the user first. */
export async function readKeychain(name: string, program = KEYCHAIN_PROGRAM): Promise<KeychainLookup> {
  const args = ["find-generic-password", "-s", KEYCHAIN_SERVICE, "-a", name, "-w"];
  try {
    const { exitCode, stdout } = await runProgram(program, args, {
      timeoutMs: KEYCHAIN_TIMEOUT_MS,
      maxBuffer: KEYCHAIN_MAX_OUTPUT,
    });
    if (exitCode === NO_SUCH_ITEM) return { status: "missing" };
    // Takes off the line break that ends the output. An item made of blanks comes out empty and
    // counts as unavailable, not as missing.
    const value = stdout.trim();
    return exitCode === 0 && value ? { status: "available", value } : { status: "unavailable" };
  } catch {
    return { status: "unavailable" };
  }
}

const absolutePath = z.string().refine(isAbsolute);

const snapshotConfig = z.object({
  version: z.literal(1),
  sops: z.object({
    file: absolutePath,
    executable: absolutePath,
    /** All that the file may supply. */
    keys: z.array(z.string().regex(ENV_NAME)),
  }),
});

/** Decrypts the file that the user named, with their own SOPS program. */
export async function readSopsCredentials({
  homeDir,
  names,
}: {
  homeDir: string;
  names: readonly string[];
}): Promise<CredentialSnapshot> {
  const path = join(homeDir, ".config", "oru-desktop", "launcher-credentials.json");
  if (!existsSync(path)) return { status: "not-configured", values: {} };
  try {
    // Text that is not JSON throws here and ends as unavailable, while JSON that breaks the schema
    // is config-invalid.
    const config = snapshotConfig.safeParse(JSON.parse(await readFile(path, "utf8")));
    if (!config.success) return { status: "config-invalid", values: {} };
    const { file, executable, keys } = config.data.sops;
    // Names that the config does not list are dropped before anything is decrypted. With keys [A]
    // and names [A, B] only A is requested; with keys [C] nothing is, and the SOPS program is not
    // started.
    const requested = names.filter((name) => keys.includes(name));
    if (requested.length === 0) return { status: "not-needed", values: {} };

    const { exitCode, stdout } = await runProgram(executable, ["--decrypt", "--output-type", "json", file], {
      timeoutMs: SOPS_TIMEOUT_MS,
      maxBuffer: SOPS_MAX_OUTPUT,
    });
    if (exitCode !== 0) return { status: "unavailable", values: {} };
    const decrypted = recordOf(JSON.parse(stdout));
    const found = requested.map((name) => [name, stringOf(decrypted[name])?.trim()] as const);
    // This status tells that decryption worked, not that each name was found: absent or blank
    // entries are left out of the values.
    return {
      status: "available",
      values: Object.fromEntries(found.filter((entry): entry is [string, string] => Boolean(entry[1]))),
    };
  } catch {
    return { status: "unavailable", values: {} };
  }
}
