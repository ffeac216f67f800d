/*
 * Finds the user's preferred languages. Linux has them in environment variables, read anew on each
 * call; elsewhere a system program is asked and its answer kept for the life of the process.
 */
import { spawnSync } from "node:child_process";
import { QUERY_TIMEOUT_MS } from "./limits";

const LANGUAGE_TAG = /\b[a-z]{2,3}(?:-[A-Za-z0-9]{2,8})*\b/g;

/** "zh_CN.UTF-8" is "zh-CN"; "C" and "POSIX" name no language. */
function fromLocaleVariables(env: NodeJS.ProcessEnv): string[] {
  // From strongest to weakest, since the order of the result is the order of preference.
  const locales = [...(env.LANGUAGE ?? "").split(":"), env.LC_ALL, env.LC_MESSAGES, env.LANG];
  const tags = locales.map((locale = "") => locale.replace(/[.@].*/, "").replaceAll("_", "-"));
  // The set keeps the first of equal tags: LANGUAGE "de:en" with LANG "de_DE.UTF-8" gives "de",
  // "en", "de-DE". Unset variables became empty strings and drop out here, so the list can be
  // empty.
  return [...new Set(tags)].filter((tag) => !["", "C", "POSIX"].includes(tag));
}

/**
 * Blocks until the program ends or the time is up. A program that can't be started yields an empty
 * string rather than an exception.
 */
function ask(program: string, args: string[]): string {
  return (
    spawnSync(program, args, { encoding: "utf8", timeout: QUERY_TIMEOUT_MS, windowsHide: true }).stdout ?? ""
  );
}

/**
 * `reg` prints the list as "en-US\0de-DE". Left in place, the "0" would join the next tag, and the
 * pattern would find no word boundary before "de".
 */
function fromSystemSettings(): string[] {
  const list =
    process.platform === "darwin"
      ? ask("defaults", ["read", "-g", "AppleLanguages"])
      : (ask("reg", ["query", "HKCU\\Control Panel\\International\\User Profile", "/v", "Languages"])
          .split("REG_MULTI_SZ")[1]
          ?.replaceAll("\\0", " ") ?? "");
  return list.match(LANGUAGE_TAG) ?? [Intl.DateTimeFormat().resolvedOptions().locale];
}

let systemSettings: string[] | undefined;

/** BCP 47 tags, most preferred first. Where that takes a program, it is asked once, at start-up. */
export function preferredLanguages(): string[] {
  if (process.platform === "linux") return fromLocaleVariables(process.env);
  systemSettings ??= fromSystemSettings();
  return systemSettings;
}
