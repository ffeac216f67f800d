import { spawn } from "node:child_process";
import { once } from "node:events";
import { readFileSync, watch } from "node:fs";
import { join } from "node:path";
import { createRepo } from "@test/support/git";
import { freshHome, tempDir } from "@test/support/sandbox";
import { build } from "vite";
import { expect, onTestFinished, test } from "vitest";
import { alias } from "../../scripts/bundles.mjs";

const KILLS = 6;
const STORES = [
  "workspaces.json",
  "session-tags.json",
  "session-auto-tags.json",
  "archived-sessions.json",
  "activity-stats.json",
  "repo-sets.json",
  "settings.json",
];
const WORD = /\w{8}(-\w{4}){3}-\w{12}/g;

async function bundleHost(): Promise<string> {
  const outDir = tempDir();
  await build({
    configFile: false,
    logLevel: "error",
    resolve: { alias },
    ssr: { noExternal: true },
    build: {
      ssr: join(import.meta.dirname, "busy-host.ts"),
      outDir,
      rollupOptions: { output: { entryFileNames: "host.mjs" } },
    },
  });
  return join(outDir, "host.mjs");
}

/** Kills the host at the n-th change of its data folder after every store has saved; returns what it confirmed. */
async function killWhileWriting(args: string[], dataDir: string, changes: number): Promise<string[]> {
  const host = spawn(process.execPath, args, { stdio: ["ignore", "pipe", "inherit"] });
  onTestFinished(() => void host.kill("SIGKILL"));
  let output = "";
  let remaining = changes;
  host.stdout.on("data", (data) => {
    output += data;
  });
  const watcher = watch(dataDir, () => {
    if (STORES.every((file) => output.includes(file)) && --remaining === 0) host.kill("SIGKILL");
  });
  const [, signal] = await once(host, "close").finally(() => watcher.close());
  expect(signal).toBe("SIGKILL");
  return output.split("\n").slice(0, -1);
}

test("killing the host in the middle of writes loses nothing that was saved", async () => {
  const { dataDir } = freshHome();
  const args = [await bundleHost(), createRepo("app"), createRepo("api")];
  const read = (file: string) => readFileSync(join(dataDir, file), "utf8");
  const confirmed: string[] = [];
  for (let kill = 0; kill < KILLS; kill++) {
    confirmed.push(...(await killWhileWriting(args, dataDir, 20 + kill)));
    for (const file of [...STORES, "workspaces.json.bak"]) expect(() => JSON.parse(read(file))).not.toThrow();
    const stored = new Set(
      STORES.flatMap((file) =>
        read(file)
          .match(WORD)
          ?.map((word) => `${file} ${word}`),
      ),
    );
    expect(confirmed.filter((line) => !stored.has(line))).toEqual([]);
  }
});
