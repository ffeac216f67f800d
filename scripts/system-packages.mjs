import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";
import { showWork } from "./run-step.mjs";

/**
 * @typedef {object} Need What has to come from outside the project.
 * @property {string} reason
 * @property {string[]} [packages] Those of the system that meet it.
 * @property {string} [command] Another way to meet it.
 */

export function hasProgram(name) {
  return (process.env.PATH ?? "").split(delimiter).some((folder) => existsSync(join(folder, name)));
}

async function runApt(...args) {
  const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
  const apt = spawn("apt-get", args, { stdio: ["ignore", "ignore", "inherit"], env });
  const [status] = await once(apt, "exit");
  return status === 0;
}

/** Installs on Debian or Ubuntu as root; false anywhere else, and when it failed. */
export async function tryInstallSystemPackages(names) {
  if (names.length === 0) return true;
  if (process.getuid?.() !== 0 || !hasProgram("apt-get")) return false;
  return showWork(`Installing ${names.join(", ")}`, async () => {
    await runApt("update");
    return runApt("install", "--yes", "--no-install-recommends", ...names);
  });
}

const INSTALL_COMMANDS = {
  "apt-get": "apt-get install",
  dnf: "dnf install",
  pacman: "pacman -S",
  zypper: "zypper install",
};

/** Installs what it can, or names all the rest at once and ends the script. */
export async function meetNeeds(/** @type {Need[]} */ needs) {
  const packages = needs.flatMap((need) => need.packages ?? []);
  const areInstalled = await tryInstallSystemPackages(packages);
  const unmet = needs.filter((need) => !need.packages || !areInstalled);
  if (unmet.length === 0) return;
  const manager = Object.keys(INSTALL_COMMANDS).find(hasProgram) ?? "apt-get";
  const commands = unmet.flatMap(({ command }) => command ?? []);
  if (!areInstalled) commands.unshift(`sudo ${INSTALL_COMMANDS[manager]} ${packages.join(" ")}`);
  const remedy = commands.length > 0 ? ["Run this, then try again:"] : [];
  console.error([...unmet.map(({ reason }) => reason), ...remedy].join(" "));
  for (const command of commands) console.error(`  ${command}`);
  process.exit(1);
}
