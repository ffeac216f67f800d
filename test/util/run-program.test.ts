import { execFileSync } from "node:child_process";
import { runOneShot } from "@main/engine/process/run-one-shot";
import { endWatchedProcesses } from "@main/util/reaper";
import { runProgram } from "@main/util/run-program";
import { expect, test } from "vitest";

const node = (code: string, options?: Parameters<typeof runProgram>[2]) =>
  runProgram(process.execPath, ["-e", code], options);

test("exit code and both streams come back, and arguments meet no shell", async () => {
  const run = await runProgram("sh", ["-c", 'cat; echo "$1" >&2; exit 3', "sh", "$(echo no) *"], {
    input: "héllo",
  });
  expect(run).toEqual({ exitCode: 3, stdout: "héllo", stderr: "$(echo no) *\n", stopped: null });
});

test("a program that can't start rejects; one that ignores its input does not", async () => {
  await expect(runProgram("/no/such/program", [])).rejects.toMatchObject({ code: "ENOENT" });
  expect((await runProgram("true", [], { input: "x".repeat(5_000_000) })).exitCode).toBe(0);
});

test("endless output is cut, and the program stopped", async () => {
  expect(await runProgram("yes", [], { maxBuffer: 4 })).toMatchObject({
    stdout: "y\ny\n",
    exitCode: null,
    stopped: "overflow",
  });
});

test("a program that ignores the request to end is killed", async () => {
  const abort = new AbortController();
  const stubborn = "process.on('SIGTERM', () => {}); console.log('up'); setInterval(() => {}, 1000)";
  expect((await node(stubborn, { signal: abort.signal, onStdout: () => abort.abort() })).stopped).toBe(
    "abort",
  );
});

test("a time limit settles the call even while a grandchild holds the pipes", async () => {
  expect(
    (await runProgram("sh", ["-c", "sleep 600 & wait"], { timeoutMs: 50, ownSession: true })).stopped,
  ).toBe("timeout");
});

test("a program's end settles the call even while something it left running holds the pipes", async () => {
  const run = await runProgram("sh", ["-c", "sleep 600 & echo $!"], { ownSession: true });
  process.kill(Number.parseInt(run.stdout, 10));
  expect(run).toMatchObject({ exitCode: 0, stopped: null });
});

test("one helper serves all runs, also those that leave a job behind", async () => {
  const runs = [1, 2, 3].map(() => runOneShot({ file: "sh", args: ["-c", "sleep 600 >&- 2>&- & echo $!"] }));
  const jobs = (await Promise.all(runs)).map(({ stdout }) => Number(stdout));
  const children = execFileSync("ps", ["-ww", "-o", "args=", "--ppid", String(process.pid)]).toString();
  for (const job of jobs) process.kill(job);
  expect(children.match(/oru-reaper/g)).toHaveLength(1);
});

test("the last pass of a quit ends every run, also one that ignores the request", async () => {
  const args = ["-c", "trap '' TERM; echo up; sleep 600"];
  const run = await runOneShot({ file: "sh", args }, { onStdout: endWatchedProcesses });
  expect(run.exitSignal).toBe("SIGKILL");
});
