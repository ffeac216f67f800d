import { join } from "node:path";
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";

const LINUX_AUTOSTART_FILENAME = "oru-desktop.desktop";

const RESERVED_IN_EXEC = /[\s"'\\><~|&;$*?#()`]/;
const VALUE_ESCAPES: Record<string, string> = { "\\": "\\\\", "\n": "\\n", "\r": "\\r", "\t": "\\t" };

export function linuxAutostartPath(env: NodeJS.ProcessEnv, home: string): string {
  return join(env.XDG_CONFIG_HOME?.trim() || join(home, ".config"), "autostart", LINUX_AUTOSTART_FILENAME);
}

/** A single-file image runs from a mount that changes on every start; the variable names the file itself. */
export function linuxLaunchExec(env: NodeJS.ProcessEnv, command: string[]): string[] {
  const image = env.APPIMAGE?.trim();
  return image ? [image] : command;
}

export function buildLinuxDesktopEntry({ exec, icon }: { exec: string[]; icon: string }): string {
  return [
    "[Desktop Entry]",
    "Type=Application",
    `Name=${ORU_DESKTOP_PRODUCT_NAME}`,
    `Exec=${exec.map(quoteDesktopExec).join(" ")}`,
    `Icon=${escapeValue(icon)}`,
    "Terminal=false",
    "X-GNOME-Autostart-enabled=true",
    `Comment=Automatically start ${ORU_DESKTOP_PRODUCT_NAME} at login`,
    "",
  ].join("\n");
}

/** A reader undoes three layers: the escapes of every value, the quotes of an argument, and the "%" codes. */
function quoteDesktopExec(argument: string): string {
  const quoted = RESERVED_IN_EXEC.test(argument) ? `"${argument.replace(/["`$\\]/g, "\\$&")}"` : argument;
  return escapeValue(quoted).replaceAll("%", "%%");
}

function escapeValue(value: string): string {
  return value.replace(/[\\\n\r\t]/g, (character) => VALUE_ESCAPES[character] ?? character);
}
