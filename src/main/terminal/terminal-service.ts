import { existsSync } from "node:fs";
import { homedir } from "node:os";
import { loadOruDotenv } from "@main/engine/process/oru-dotenv";
import { environmentOfUser } from "@main/engine/process/program-folders";
import { childProcessEnv } from "@main/engine/process/windows-exe-search";
import { type WatchedProcess, watchProcess } from "@main/util/reaper";
import {
  DEFAULT_TERMINAL_SIZE,
  type TerminalExit,
  type TerminalSize,
  type TerminalStartResult,
} from "@shared/terminal/types";
import { type IDisposable, type IPty, spawn } from "node-pty";
import { createOutputJoiner } from "./output-joiner";

const TERMINAL_TYPE = "xterm-256color";

export interface TerminalOptions extends Partial<TerminalSize> {
  cwd?: string;
}

function getShell(): string {
  return process.platform === "win32"
    ? process.env.COMSPEC || "powershell.exe"
    : process.env.SHELL || "/bin/bash";
}

function getCwd(requested: string | undefined): string {
  return requested && existsSync(requested) ? requested : homedir();
}

/** The shell sees the keys of the engine's environment file too, so an engine run by hand works the same. */
function buildTerminalEnv(): NodeJS.ProcessEnv {
  return childProcessEnv(false, { ...loadOruDotenv(), ...environmentOfUser(), TERM: TERMINAL_TYPE });
}

/** One interactive shell on a pseudo-terminal. */
export class TerminalService {
  private running?: { terminal: IPty; subscriptions: IDisposable[]; watched: WatchedProcess };
  private cwd = homedir();

  start(
    options: TerminalOptions,
    onData: (data: string) => void,
    onExit: (exit: TerminalExit) => void,
  ): TerminalStartResult {
    this.stop();
    const shell = getShell();
    this.cwd = getCwd(options.cwd);
    const terminal = spawn(shell, [], {
      name: TERMINAL_TYPE,
      cols: options.cols ?? DEFAULT_TERMINAL_SIZE.cols,
      rows: options.rows ?? DEFAULT_TERMINAL_SIZE.rows,
      cwd: this.cwd,
      env: buildTerminalEnv(),
      ...(process.platform !== "win32" && { encoding: "utf8" }),
    });
    const watched = watchProcess(terminal.pid, { leadsGroup: true });
    const joiner = createOutputJoiner(onData);
    const output = terminal.onData(joiner.add);
    const end = terminal.onExit(({ exitCode, signal }) => {
      if (this.running?.terminal === terminal) this.running = undefined;
      // What the user left running on purpose before leaving the shell is no longer ours.
      watched.release();
      joiner.flush();
      onExit({ exitCode, signal });
    });
    this.running = { terminal, subscriptions: [output, joiner, end], watched };
    return { pid: terminal.pid, shell, cwd: this.cwd };
  }

  write(text: string): void {
    this.running?.terminal.write(text);
  }

  resize(cols: number, rows: number): void {
    if (cols > 0 && rows > 0) this.running?.terminal.resize(cols, rows);
  }

  /** A stopped shell reports neither further output nor its end. */
  stop(): void {
    if (!this.running) return;
    const { terminal, subscriptions, watched } = this.running;
    for (const subscription of subscriptions) subscription.dispose();
    this.running = undefined;
    terminal.kill();
    void watched.end();
  }

  getCwd(): string {
    return this.cwd;
  }
}
