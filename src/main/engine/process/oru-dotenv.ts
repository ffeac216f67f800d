import { readFileSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { appLog } from "@main/log/app-log";
import { errorCode } from "@shared/util/errors";
import { parse } from "dotenv";
import { childProcessEnv } from "./windows-exe-search";

/** The user's file of variables for engine runs, such as provider keys. */
function oruDotenvPath(home = homedir()): string {
  return join(home, ".oru", ".env");
}

/** The file's variables that `inherited` doesn't hold; none when there is no file. */
function readOruDotenv(path: string, inherited: NodeJS.ProcessEnv): Record<string, string> {
  try {
    const variables = Object.entries(parse(readFileSync(path, "utf8")));
    return Object.fromEntries(variables.filter(([name]) => inherited[name] === undefined));
  } catch (error) {
    if (errorCode(error) === "ENOENT") return {};
    throw error;
  }
}

export function loadOruDotenv(path = oruDotenvPath()): Record<string, string> {
  try {
    return readOruDotenv(path, process.env);
  } catch (error) {
    appLog.warn("oru", `Could not read ${path}`, error);
    return {};
  }
}

export function buildOruRunEnv(
  needsShell: boolean,
  base: NodeJS.ProcessEnv = process.env,
): NodeJS.ProcessEnv {
  return childProcessEnv(needsShell, { ...loadOruDotenv(), ...base });
}
