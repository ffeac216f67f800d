/*
 * Bundles a host program, runs it and kills it with SIGKILL while it writes, ten times over one
 * data folder. Each name the host printed as a complete line counts as confirmed and is added to a
 * list that spans all rounds, so a later round also catches the loss of an earlier workspace.
 * After each kill both the main file and its backup must parse.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { readFileSync, watch } from "node:fs";
import { join } from "node:path";
import { freshHome, tempDir } from "@test/support/sandbox";
import { build } from "vite";
import { expect, onTestFinished, test } from "vitest";
import { alias } from "../../scripts/bundles.mjs";

const KILLS = 10;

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

/** Kills the host as its data folder changes for the n-th time; returns the workspaces it had confirmed. */
async function killWhileWriting(program: string, dataDir: string, changes: number): Promise<string[]> {
  const host = spawn(process.execPath, [program], { stdio: ["ignore", "pipe", "inherit"] });
  onTestFinished(() => void host.kill("SIGKILL"));
  let output = "";
  let remaining = changes;
  host.stdout.on("data", (data) => {
    output += data;
  });
  const watcher = watch(dataDir, () => {
    // Changes count only once something has been printed, so early writes can't use up the
    // countdown.
    if (output && --remaining === 0) host.kill("SIGKILL");
  });
  const [, signal] = await once(host, "close").finally(() => watcher.close());
  expect(signal).toBe("SIGKILL");
  // The last piece is dropped because it is empty or cut off: "a\nb\nc" gives a and b.
  return output.split("\n").slice(0, -1);
}

test("killing the host in the middle of writes loses no saved workspace", async () => {
  const { dataDir } = freshHome();
  const program = await bundleHost();
  const read = (name: string) => JSON.parse(readFileSync(join(dataDir, name), "utf8")).workspaces;
  const confirmed: string[] = [];
  for (let kill = 0; kill < KILLS; kill++) {
    // The kill point moves from the 20th to the 29th change, so rounds stop at different moments
    // of a write.
    confirmed.push(...(await killWhileWriting(program, dataDir, 20 + kill)));
    const stored = read("workspaces.json").map(({ name }: { name: string }) => name);
    expect(stored).toEqual(expect.arrayContaining(confirmed));
    expect(read("workspaces.json.bak").length).toBeGreaterThan(0);
  }
});
