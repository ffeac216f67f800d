import { execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { promisify } from "node:util";
import { vi } from "vitest";
import { isInstalled } from "./programs";

/** For `describe.skipIf(!canShowWindows)`. */
export const canShowWindows = ["Xvfb", "openbox", "xdotool", "wmctrl"].every(isInstalled);

export type Display = Awaited<ReturnType<typeof startDisplay>>;

/** An X server of its own with a window manager. */
export async function startDisplay(size = "1600x1000") {
  const server = spawn(
    "Xvfb",
    ["-displayfd", "1", "-screen", "0", `${size}x24`, "-nolisten", "tcp", "-noreset"],
    {
      stdio: ["ignore", "pipe", "ignore"],
    },
  );
  const [number] = await once(server.stdout, "data");
  const name = `:${String(number).trim()}`;
  const env = { ...process.env, DISPLAY: name };
  const manager = spawn("openbox", { env, stdio: "ignore" });

  /** Runs a program on this display: `run("xdotool", "key", "ctrl+n")` presses real keys. */
  async function run(program: string, ...args: string[]): Promise<string> {
    return (await promisify(execFile)(program, args, { env })).stdout.trim();
  }
  await vi.waitFor(() => run("wmctrl", "-m"), { timeout: 15_000 });

  return {
    name,
    run,
    /** The titles of the windows on the screen. */
    async titles(): Promise<string[]> {
      const lines = await run("wmctrl", "-l").catch(() => "");
      return lines ? lines.split("\n").map((line) => line.replace(/^(\S+\s+){3}/, "")) : [];
    },
    stop() {
      manager.kill();
      server.kill();
    },
  };
}
