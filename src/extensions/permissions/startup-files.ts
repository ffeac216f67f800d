import { homedir } from "node:os";
import { join } from "node:path";

// What is run without anybody's asking. The application itself looks for engines through a login shell.

/** Of a login, a shell and the desktop. */
const IN_HOME = [
  ".profile",
  ".bash_profile",
  ".bash_login",
  ".bashrc",
  ".bash_aliases",
  ".bash_logout",
  ".zshenv",
  ".zprofile",
  ".zshrc",
  ".zlogin",
  ".zlogout",
  ".pam_environment",
  ".xprofile",
  ".xinitrc",
  ".xsession",
  ".xsessionrc",
  ".ssh",
  "bin",
  ".local/bin",
  ".local/share/applications",
  ".local/share/dbus-1",
  ".local/share/systemd",
  "Library/LaunchAgents",
  "AppData/Roaming/Microsoft/Windows/Start Menu/Programs/Startup",
  "Documents/PowerShell",
  "Documents/WindowsPowerShell",
];
const IN_CONFIG = ["autostart", "environment.d", "fish", "plasma-workspace", "systemd"];

/** Engines and consultants start the servers, hooks and extensions that a project names here. */
const IN_PROJECT = [".oru", ".quon", ".claude", ".codex", ".mcp.json"];

export function startupPlaces(projects: string[]): string[] {
  const home = homedir();
  const config = process.env.XDG_CONFIG_HOME || join(home, ".config");
  return [
    ...IN_HOME.map((name) => join(home, name)),
    ...IN_CONFIG.map((name) => join(config, name)),
    ...projects.flatMap((project) => IN_PROJECT.map((name) => join(project, name))),
  ];
}
