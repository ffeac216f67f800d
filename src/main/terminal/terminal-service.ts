import { existsSync, readFileSync } from "node:fs";
import { constants, homedir } from "node:os";
import { basename } from "node:path";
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

/**
 * Whether it is a shell at its prompt, such as one that the user's own starts. Only those ignore Ctrl+Z: `sudo` is deaf to the
 * other signals of a terminal, too.
 */
function isShell(pid: number): boolean {
  try {
    const ignored = /^SigIgn:\s*(\w+)/m.exec(readFileSync(`/proc/${pid}/status`, "utf8"))?.[1];
    return ((BigInt(`0x${ignored}`) >> BigInt(constants.signals.SIGTSTP - 1)) & 1n) === 1n;
  } catch {
    // The first program of a pipe has ended, and the others go on.
    return false;
  }
}

/** The program that has the terminal is in a process group of its own. */
function hasForegroundProgram({ pid, process: name }: IPty): boolean {
  // A script goes by the name of its shell, but only Linux tells the group.
  if (process.platform !== "linux") return basename(name) !== basename(getShell());
  try {
    const stat = readFileSync(`/proc/${pid}/stat`, "utf8");
    // After the name: state, parent, group, session, terminal, and the group in the foreground.
    const group = Number(/.*\) \S+(?: \S+){4} (\S+)/.exec(stat)?.[1]);
    return group !== pid && !isShell(group);
  } catch {
    // It has just ended.
    return false;
  }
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

  /** The shell isn't at its prompt. */
  get runsProgram(): boolean {
    return this.running !== undefined && hasForegroundProgram(this.running.terminal);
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
