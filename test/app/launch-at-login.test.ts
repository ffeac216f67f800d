/*
 * Checks how starting at login is set up on Linux: when the autostart entry is written or removed,
 * how its command is quoted, and which environment variables steer the command and path. The first
 * test works on real files in a fresh home; the others call the builders directly.
 */
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { getAppIconPath } from "@main/app/app-icon";
import { buildLinuxDesktopEntry, linuxAutostartPath, linuxLaunchExec } from "@main/app/login/autostart-linux";
import { applyRunOnStartup } from "@main/app/login/startup-launch";
import { loginItem } from "@main/shell/desktop/login-item";
import { createFakeShell } from "@test/support/fake-shell";
import { freshHome } from "@test/support/sandbox";
import { expect, test } from "vitest";

test.runIf(process.platform === "linux")("the autostart entry follows the setting", async () => {
  const entry = join(freshHome().home, ".config", "autostart", "oru-desktop.desktop");
  const shell = createFakeShell();
  // Turning the setting off with no entry present must simply succeed.
  await applyRunOnStartup(shell, false);
  await applyRunOnStartup(shell, true);
  expect(readFileSync(entry, "utf8")).toBe(`[Desktop Entry]
Type=Application
Name=Morlex Oru
Exec=/opt/morlex-oru/start
Icon=${getAppIconPath()}
Terminal=false
X-GNOME-Autostart-enabled=true
Comment=Automatically start Morlex Oru at login
`);
  await applyRunOnStartup(shell, false);
  expect(existsSync(entry)).toBe(false);

  // An entry with foreign content stays while the app is unpackaged and goes once `isPackaged` is
  // true, so a development run can't remove the installed app's entry.
  writeFileSync(entry, "another copy's");
  await applyRunOnStartup(shell, false);
  expect(existsSync(entry)).toBe(true);
  shell.app.isPackaged = true;
  await applyRunOnStartup(shell, false);
  expect(existsSync(entry)).toBe(false);
});

// Arguments are quoted only when needed, and `%` is doubled because it starts a field code in
// `Exec`. Quotes and dollar signs get two backslashes, since the value is unescaped once as a
// string and again as a command; a single backslash therefore becomes four. The newline turns into
// `\n`, so "Hidden=true" can't become a key of its own.
test.each([
  [["/opt/My App/node", "/opt/app.js"], '"/opt/My App/node" /opt/app.js'],
  [["/opt/100%"], "/opt/100%%"],
  [['/a"$b'], String.raw`"/a\\"\\$b"`],
  [["/a\\b\nHidden=true"], String.raw`"/a\\\\b\nHidden=true"`],
])("the command %j is quoted", (exec, line) => {
  // Index 3 is the `Exec` line, after the header, `Type` and `Name`.
  expect(buildLinuxDesktopEntry({ exec, icon: "" }).split("\n")[3]).toBe(`Exec=${line}`);
});

test("blank variables count as unset", () => {
  expect(linuxLaunchExec({ APPIMAGE: " " }, ["start"])).toEqual(["start"]);
  // The value is trimmed and, when something remains, replaces the given command.
  expect(linuxLaunchExec({ APPIMAGE: " /a.AppImage " }, ["start"])).toEqual(["/a.AppImage"]);
  expect(linuxAutostartPath({ XDG_CONFIG_HOME: " " }, "/h")).toBe("/h/.config/autostart/oru-desktop.desktop");
  expect(linuxAutostartPath({ XDG_CONFIG_HOME: "/c" }, "/h")).toBe("/c/autostart/oru-desktop.desktop");
});

test("the command that a login runs is made of files that exist", () => {
  // Comparing the missing paths with an empty list makes a failure name them.
  expect(loginItem.command.filter((path) => !existsSync(path))).toEqual([]);
});
