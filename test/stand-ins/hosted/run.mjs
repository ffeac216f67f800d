// node test/stand-ins/hosted/run.mjs --help
import { mkdirSync, readdirSync, renameSync, statSync, utimesSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { pathToFileURL } from "node:url";
import { OUT_DIR, ROOT } from "../../../scripts/project.mjs";

const PROGRAM = join(OUT_DIR, "stand-ins/hosted-service.js");
const SOURCES = ["src/main", "src/shared", "test/stand-ins/hosted"];

const changedAt = (path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;

/** Bundled once for all tests: it is written in TypeScript, and starts many times. */
async function bundleProgram() {
  const startedAt = new Date();
  const { build } = await import("vite");
  const { alias } = await import("../../../scripts/bundles.mjs");
  const { output } = await build({
    configFile: false,
    root: ROOT,
    logLevel: "warn",
    resolve: { alias },
    ssr: { noExternal: true, external: ["better-sqlite3"] },
    build: { ssr: join(import.meta.dirname, "main.ts"), target: "node20", write: false },
  });
  mkdirSync(dirname(PROGRAM), { recursive: true });
  // Several tests may be here at the same moment, and sources may have changed meanwhile.
  const own = `${PROGRAM}.${process.pid}`;
  writeFileSync(own, output[0].code);
  utimesSync(own, startedAt, startedAt);
  renameSync(own, PROGRAM);
}

const files = SOURCES.flatMap((folder) =>
  readdirSync(join(ROOT, folder), { recursive: true }).map((name) => join(ROOT, folder, name)),
);
if (changedAt(PROGRAM) < Math.max(...files.map(changedAt))) await bundleProgram();

const { main } = await import(pathToFileURL(PROGRAM).href);
await main(process.argv.slice(2));
