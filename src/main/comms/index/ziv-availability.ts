import { existsSync, readFileSync, statSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";

const ZIV_MODEL = "ziv-1.13.0";

const KEY_NAME = "TYPESAFE_API_KEY";
const OTHERS = 0o077;

type ZivAvailability =
  | { status: "ok"; model: typeof ZIV_MODEL }
  | { status: "error"; code: "credential-file-not-private" | "ziv-unavailable" | "ziv-not-connected" };

/** The last line that gives the key holds. */
function keyIn(text: string): string {
  let key = "";
  for (const line of text.split(/\r?\n/)) {
    const equals = line.indexOf("=");
    if (equals < 0 || line.slice(0, equals).trim() !== KEY_NAME) continue;
    key = line
      .slice(equals + 1)
      .trim()
      .replace(/^["']/, "")
      .replace(/["']$/, "");
  }
  return key;
}

/** Whether the judgment service that classifies messages is set up. Asks nobody, and keeps the key to itself. */
export function readZivAvailability(env: NodeJS.ProcessEnv = process.env): ZivAvailability {
  let key = env[KEY_NAME];
  const file = join(homedir(), ".config/hearthkeep/relationships/providers.env");
  try {
    if (!key && existsSync(file)) {
      // Windows reports such bits for every file.
      if (process.platform !== "win32" && statSync(file).mode & OTHERS)
        return { status: "error", code: "credential-file-not-private" };
      key = keyIn(readFileSync(file, "utf8"));
    }
  } catch {
    return { status: "error", code: "ziv-unavailable" };
  }
  return key ? { status: "ok", model: ZIV_MODEL } : { status: "error", code: "ziv-not-connected" };
}
