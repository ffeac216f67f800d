import { spawn } from "node:child_process";
import { once } from "node:events";
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { descendantPids } from "@main/util/process-tree";
import { tempDir } from "@test/support/sandbox";
import { build } from "vite";
import { beforeAll, expect, it } from "vitest";
import { isRunning } from "./is-running";

const folder = tempDir();

// A host in miniature. Its child ignores SIGTERM, and so does a grandchild in a process group of its own.
const HOST = `
import { spawn } from "node:child_process";
import { ownProcess } from ${JSON.stringify(join(import.meta.dirname, "../../src/main/engine/process/owned-process"))};
const stubborn = 'process.on("SIGTERM", () => {}); setInterval(() => {}, 1000);';
const grandchild = JSON.stringify(stubborn + "console.log(process.pid)");
const parent = stubborn + 'require("child_process").spawn(process.execPath, ["-e", ' + grandchild + '], { detached: true, stdio: "inherit" })';
const child = spawn(process.execPath, ["-e", parent], { detached: true });
const owned = ownProcess(child);
child.stdout.once("data", (pid) => console.log(JSON.stringify([child.pid, Number(pid)])));
process.stdin.once("data", (how) => {
  if (String(how) === "crash") process.kill(process.pid, "SIGKILL");
  if (String(how) === "stop and quit") owned.terminate();
  process.exit(0);
});`;

beforeAll(async () => {
  writeFileSync(join(folder, "host.js"), HOST);
  const output = { entryFileNames: "host.mjs" };
  await build({
    configFile: false,
    root: folder,
    logLevel: "silent",
    build: { ssr: "host.js", rollupOptions: { output } },
  });
});

it.concurrent.for(["stop and quit", "quit", "crash"])(
  "leaves no process behind after: %s",
  async (how, { expect }) => {
    const host = spawn(process.execPath, [join(folder, "dist/host.mjs")]);
    const [line] = await once(host.stdout, "data");
    const pids: number[] = JSON.parse(String(line));
    host.stdin.write(how);
    await once(host, "exit");
    await expect.poll(() => pids.filter(isRunning), { timeout: 15_000 }).toEqual([]);
  },
);

it("lists children before grandchildren", () => {
  expect(descendantPids(1, " 1 0\n10 1\n11 10\nPID x\n12 1\n20 0\n")).toEqual([10, 12, 11]);
});
