/** Keeps Windows from looking for a bare program name in the working folder, which is often a workspace. */
const SWITCH = "NoDefaultCurrentDirectoryInExePath";

const isSwitch = (name: string) => name.toLowerCase() === SWITCH.toLowerCase();

let addedAtStartup = false;

/** Called on the host's own environment, before anything is started. */
export function disableCwdExecutableSearch(
  env: NodeJS.ProcessEnv = process.env,
  platform: NodeJS.Platform = process.platform,
): void {
  addedAtStartup = platform === "win32" && !Object.keys(env).some(isSwitch);
  if (addedAtStartup) env[SWITCH] = "1";
}

/** A child started directly gets the user's usual lookup back; one started through cmd.exe keeps the switch. */
export function childProcessEnv(viaCmd: boolean, env: NodeJS.ProcessEnv = process.env): NodeJS.ProcessEnv {
  if (viaCmd || !addedAtStartup) return env;
  return Object.fromEntries(Object.entries(env).filter(([name]) => !isSwitch(name)));
}
