import { spawnSync } from "node:child_process";
import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

export function hasProgram(name) {
  return (process.env.PATH ?? "").split(delimiter).some((folder) => existsSync(join(folder, name)));
}

/** Installs on Debian or Ubuntu as root; false anywhere else, and when it failed. */
export function tryInstallSystemPackages(names) {
  if (names.length === 0) return true;
  if (process.getuid?.() !== 0 || !hasProgram("apt-get")) return false;
  console.log(`Installing ${names.join(", ")}.`);
  const options = {
    stdio: ["ignore", "ignore", "inherit"],
    env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" },
  };
  spawnSync("apt-get", ["update"], options);
  return (
    spawnSync("apt-get", ["install", "--yes", "--no-install-recommends", ...names], options).status === 0
  );
}

const INSTALL_COMMANDS = {
  "apt-get": "apt-get install",
  dnf: "dnf install",
  pacman: "pacman -S",
  zypper: "zypper install",
};

/** Installs the packages, or says the one command to type and ends the script. */
export function requireSystemPackages(names, reason) {
  if (tryInstallSystemPackages(names)) return;
  const manager = Object.keys(INSTALL_COMMANDS).find(hasProgram) ?? "apt-get";
  console.error(
    `${reason} Run this, then try again:\n  sudo ${INSTALL_COMMANDS[manager]} ${names.join(" ")}`,
  );
  process.exit(1);
}
