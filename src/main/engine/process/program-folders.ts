/**
 * Programs run in folders from anywhere, and start others by name. An entry of the PATH that depends on the current folder
 * would let a cloned one choose what runs, so only the user's own shell keeps such entries.
 */
import { delimiter } from "node:path";

const FIXED_WINDOWS_ENTRY = /^([a-z]:[\\/]|[\\/]{2})/i;

/** The host's PATH, and the user's that it was made from. */
let adopted: { host?: string; users?: string } = {};

/** The folders of a PATH that are the same wherever a program runs. */
export function fixedFolders(path: string, isWindows = process.platform === "win32"): string[] {
  if (!isWindows) return path.split(":").filter((entry) => entry.startsWith("/"));
  return path
    .split(";")
    .map((entry) => entry.replace(/^"(.*)"$/, "$1"))
    .filter((entry) => FIXED_WINDOWS_ENTRY.test(entry));
}

export const withoutRelativeFolders = (path: string) => fixedFolders(path).join(delimiter);

/** Gives the host, and so whatever it starts, the fixed folders of the user's PATH. */
export function useProgramFolders(users = process.env.PATH): void {
  const host = withoutRelativeFolders(users ?? "");
  // Windows keeps the name as it was first written, and a copy of the environment could then have it twice.
  delete process.env.PATH;
  // An empty one would stand for the current folder.
  if (host) process.env.PATH = host;
  adopted = { host: process.env.PATH, users };
}

/** The host's environment with the user's own PATH, for a shell in which they type. */
export const environmentOfUser = (): NodeJS.ProcessEnv =>
  adopted.users !== undefined && adopted.host === process.env.PATH
    ? { ...process.env, PATH: adopted.users }
    : process.env;
