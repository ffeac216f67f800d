/*
 * Runs a bundled program that keeps changing a store, ends it with SIGKILL at a random moment or
 * with a limit on file sizes, and then opens the same folder in this process. The lines that the
 * program printed are the measure: what they confirm must still be readable. Confirmations add up
 * over the lives of one folder, so a later kill must not cost what an earlier life had confirmed.
 * The bundle has to be built before the first test.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { readdirSync, readFileSync, symlinkSync } from "node:fs";
import { basename, join } from "node:path";
import { isTemporaryFile } from "@main/content/store/store-files";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import { sha256 } from "@main/util/digest";
import { tempDir } from "@test/support/sandbox";
import { build } from "vite";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { alias } from "../../../scripts/bundles.mjs";
import { ROOT } from "../../../scripts/project.mjs";

/** More by hand: `KILLS=200 npx vitest run --project unit killed-store`. */
const KILLS = Number(process.env.KILLS ?? 5);
/** A new store now and then, so that some kills fall into its first start. */
const KILLS_PER_STORE = 5;
const LONGEST_LIFE_MS = 800;

const outDir = tempDir();
const program = join(outDir, "store.mjs");

beforeAll(async () => {
  // The database's native code is loaded from there.
  symlinkSync(join(ROOT, "node_modules"), join(outDir, "node_modules"));
  // The output folder must not be emptied, as the link made above lies in it. The database package
  // stays outside the bundle because native code can't be bundled.
  await build({
    configFile: false,
    logLevel: "error",
    resolve: { alias },
    ssr: { noExternal: true, external: ["better-sqlite3"] },
    build: {
      ssr: join(import.meta.dirname, "busy-store.ts"),
      outDir,
      emptyOutDir: false,
      rollupOptions: { output: { entryFileNames: basename(program) } },
    },
  });
});

/** Lets the program work until it ends or is killed; returns what it confirmed. */
async function work(command: string[], onStart: (kill: () => void) => void) {
  const [file = "", ...args] = command;
  const child = spawn(file, args, { stdio: ["ignore", "pipe", "pipe"] });
  onTestFinished(() => void child.kill("SIGKILL"));
  let [output, errors] = ["", ""];
  child.stderr.on("data", (data) => (errors += data));
  child.stdout.on("data", (data) => {
    // The output is empty just for the first chunk, so the time to live starts once, with the
    // program's first words and not with its launch.
    if (!output) onStart(() => child.kill("SIGKILL"));
    output += data;
  });
  const [, signal] = await once(child, "close");
  // Drops the line "started" and whatever follows the last line break, which is empty or a line
  // cut off by the kill. From "started\npage-0 1 w\npage-1" one confirmation is left, "page-0 1
  // w".
  const confirmed = output.split("\n").slice(1, -1);
  return { signal, errors, confirmed: confirmed.map((line) => line.split(" ")) };
}

const workUntilKilled = (folder: string) =>
  work([process.execPath, program, folder], (kill) => setTimeout(kill, Math.random() * LONGEST_LIFE_MS));

function checkStore(folder: string, confirmed: string[][]): void {
  const store = new WorkspaceContentService("busy", folder);
  // A kill may come before there is a database, and then there is nothing to check.
  expect(store.db?.pragma("integrity_check", { simple: true }) ?? "ok").toBe("ok");
  for (const [id = "", revision, word] of confirmed) {
    expect(store.read(id, Number(revision)).body).toContain(word);
  }
  for (const collection of ["pages", "inbox"]) {
    const files = readdirSync(join(folder, "workspace-content"), { recursive: true, withFileTypes: true });
    for (const { name, parentPath } of files.filter((entry) => entry.isFile())) {
      if (!parentPath.includes(`/${collection}/`) || isTemporaryFile(name)) continue;
      // The folder of a file is named after its id. Any kept revision will do, since a kill
      // between the commit and the file leaves an older one in place.
      const digests = store.history(basename(parentPath)).map(({ digest }) => digest);
      expect(digests).toContain(sha256(readFileSync(join(parentPath, name))));
    }
  }
  store.close();
}

test("killing the host in the middle of changes loses nothing that was confirmed", async () => {
  let [folder, confirmed]: [string, string[][]] = [tempDir(), []];
  for (let kill = 0; kill < KILLS; kill++) {
    if (kill % KILLS_PER_STORE === 0) [folder, confirmed] = [tempDir(), []];
    const life = await workUntilKilled(folder);
    expect(life).toMatchObject({ signal: "SIGKILL", errors: "" });
    confirmed.push(...life.confirmed);
    checkStore(folder, confirmed);
  }
}, 1_200_000);

test("a disk without room ends the work, not the store", async () => {
  const folder = tempDir();
  // Bash counts this limit in units of 1,024 bytes, so no file may grow past 2,048,000. The word
  // after the script becomes $0, and exec puts the program in the place of the shell, so that a
  // kill hits the program itself.
  const limited = ["bash", "-c", 'ulimit -f 2000; exec "$0" "$@"', process.execPath, program, folder];
  const { errors, confirmed } = await work(limited, () => {});
  expect(errors).toMatch(/SqliteError|EFBIG/);
  expect(confirmed.length).toBeGreaterThan(5);
  checkStore(folder, confirmed);
  const after = await workUntilKilled(folder);
  expect(after).toMatchObject({ signal: "SIGKILL", errors: "" });
  checkStore(folder, [...confirmed, ...after.confirmed]);
});
