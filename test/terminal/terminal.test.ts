/*
 * Drives real shells through the terminal bridge and watches what they print and how they end. The
 * shared setup makes one workspace and collects its output and all exit events in one object,
 * which the tests poll because both arrive later than the calls that cause them. Process ids tell
 * whether a shell was reused, replaced or ended.
 */
import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { TerminalExitEvent } from "@shared/terminal/types";
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

async function setUp() {
  const { home } = freshHome();
  process.env.SHELL = "/bin/sh";
  const host = await startHost();
  const { terminal } = host.bridge;
  const { id, path } = await host.workspaceManager.createWorkspace("App", tempDir());
  const seen = { output: "", exits: [] as TerminalExitEvent[] };
  // Output is filtered by workspace but exits are not, so an unexpected exit of any shell would
  // show up.
  terminal.onData(({ workspaceId, data }) => {
    if (workspaceId === id) seen.output += data;
  });
  terminal.onExit((exit) => seen.exits.push(exit));
  return { ...host, terminal, home, id, path, seen };
}

/**
 * Signal 0 delivers nothing and only checks that the process exists. kill throws once it is gone,
 * and the async wrapper turns that into a rejection that the polling can catch.
 */
const signal = (pid: number) => async () => process.kill(pid, 0);
const ended = (pid: number) => expect.poll(() => signal(pid)().catch(() => "gone")).toBe("gone");

test("a workspace has one shell, in its folder, with the size and the environment asked for", async () => {
  const { terminal, home, id, path, seen } = await setUp();
  mkdirSync(join(home, ".oru"));
  // SHELL and TERM in the file must lose to the terminal's own values, while FROM_FILE has to get
  // through.
  writeFileSync(join(home, ".oru/.env"), "FROM_FILE=filed\nSHELL=ignored\nTERM=dumb\n");
  const started = await terminal.start(id, { cols: 100 });
  expect(started).toMatchObject({ shell: "/bin/sh", cwd: path });
  // A second start returns the running shell and ignores the new size: the output below still says
  // 100 columns. The 24 rows are the default, as none were asked for.
  expect(await terminal.start(id, { cols: 50 })).toEqual(started);

  await terminal.input(id, 'echo "$(pwd) $(stty size) $FROM_FILE $SHELL $TERM"\n');
  await expect.poll(() => seen.output).toContain(`${path} 24 100 filed /bin/sh xterm-256color`);
  await terminal.resize(id, 120, 40);
  // The three octal bytes are the UTF-8 form of one character. Sent as escapes, they keep that
  // character out of the echoed command, so only the printed result can match.
  await terminal.input(id, "stty size; printf '\\344\\275\\240'\n");
  await expect.poll(() => seen.output).toMatch(/40 120\s+你/);
});

test("only a shell that ends by itself is reported, and the next start begins a new one", async () => {
  const { terminal, id, seen } = await setUp();
  const stopped = await terminal.start(id);
  await terminal.stop(id);
  // Waiting for the real end matters: if this stop were reported as an exit, the list below would
  // hold two entries instead of one.
  await ended(stopped.pid);

  const exiting = await terminal.start(id);
  await terminal.input(id, "exit 3\n");
  await expect.poll(() => seen.exits).toMatchObject([{ workspaceId: id, exitCode: 3 }]);
  expect((await terminal.start(id)).pid).not.toBe(exiting.pid);
});

test("all that a shell wrote arrives in order, before the news of its end", async () => {
  const { terminal, id, seen } = await setUp();
  // This resolves with the output as it stands at the moment of the exit event, so anything
  // delivered later would be missing from it. It is registered before the shell starts.
  const atExit = new Promise((resolve) => terminal.onExit(() => resolve(seen.output)));
  await terminal.start(id);
  await terminal.input(id, "seq 300; echo last-$?; exit\n");
  const numbers = Array.from({ length: 300 }, (_, index) => index + 1);
  // The terminal turns each newline into \r\n. The echoed command holds "last-$?", so "last-0" can
  // come only from the shell's run.
  expect(await atExit).toContain(`${numbers.join("\r\n")}\r\nlast-0`);
});

test("a folder that is gone starts the shell at home, and removing the workspace ends it", async () => {
  const { terminal, workspaceManager, home, id, path } = await setUp();
  rmSync(path, { recursive: true });
  const { pid, cwd } = await terminal.start(id);
  expect(cwd).toBe(home);
  await workspaceManager.removeWorkspace(id);
  await ended(pid);
});

test("bad arguments are refused, and calls without a shell do nothing", async () => {
  const { terminal, invoke, id } = await setUp();
  // 10,001 is one too many; the resize below passes with 10,000 columns and 1 row.
  for (const cols of [0, 80.5, 10_001])
    await expect(terminal.start(id, { cols })).rejects.toThrow("Invalid terminal size");
  await expect(terminal.start("other")).rejects.toThrow("Unknown terminal workspace");
  await expect(invoke("terminal:input", [id, 1])).rejects.toThrow("terminal input must be a string");
  await expect(invoke("terminal:resize", [id, 80])).rejects.toThrow("terminal size must be an object");
  await Promise.all([terminal.input(id, "x"), terminal.resize(id, 10_000, 1), terminal.stop("other")]);
  // Options of the wrong type are no error here: the shell starts all the same.
  expect(await invoke("terminal:start", [id, "no options"])).toHaveProperty("pid");
});
