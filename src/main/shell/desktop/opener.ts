import { spawn } from "node:child_process";
import { dirname, resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { runProgram } from "@main/util/run-program";
import type { Opener } from "../desktop-types";
import { OPENER_SETTLE_MS, QUERY_TIMEOUT_MS } from "./limits";

/** What is opened belongs to the user, so it is detached and outlives the application. */
function launch(program: string, args: string[], { exitCodeCounts = true } = {}): Promise<void> {
  return new Promise((done, fail) => {
    const child = spawn(program, args, { detached: true, stdio: "ignore" });
    child.unref();
    setTimeout(done, OPENER_SETTLE_MS).unref();
    child.on("error", (error) => fail(new Error(`Could not run ${program}: ${error.message}`)));
    child.on("exit", (code) => {
      if (code === 0 || !exitCodeCounts) done();
      else fail(new Error(`${program} could not open it (exit code ${code})`));
    });
  });
}

async function showInFileManager(path: string): Promise<boolean> {
  const args = [
    "--session",
    "--print-reply",
    "--dest=org.freedesktop.FileManager1",
    "/org/freedesktop/FileManager1",
    "org.freedesktop.FileManager1.ShowItems",
    // dbus-send splits its lists at commas.
    `array:string:${pathToFileURL(path).href.replaceAll(",", "%2C")}`,
    "string:",
  ];
  const result = await runProgram("dbus-send", args, { timeoutMs: QUERY_TIMEOUT_MS }).catch(() => null);
  return result?.exitCode === 0;
}

export const opener: Opener = {
  async openUrl(url) {
    // Parsed first, so that nothing but an address reaches the program, never a switch.
    const { href } = new URL(url);
    if (process.platform === "win32") return launch("rundll32", ["url.dll,FileProtocolHandler", href]);
    return launch(process.platform === "darwin" ? "open" : "xdg-open", [href]);
  },

  async revealFile(file) {
    const path = resolve(file);
    if (process.platform === "darwin") return launch("open", ["-R", path]);
    // Explorer exits with 1 even when all went well.
    if (process.platform === "win32")
      return launch("explorer", ["/select,", path], { exitCodeCounts: false });
    if (!(await showInFileManager(path))) await launch("xdg-open", [dirname(path)]);
  },
};
