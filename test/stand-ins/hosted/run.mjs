// node test/stand-ins/hosted/run.mjs --help
import {
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  statSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { dirname, isAbsolute, join } from "node:path";
import { pathToFileURL } from "node:url";
import { OUT_DIR, ROOT } from "../../../scripts/project.mjs";

const PROGRAM = join(OUT_DIR, "stand-ins/hosted-service.js");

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
  const [{ code, moduleIds }] = output;
  const sources = [import.meta.filename, ...moduleIds].filter((path) => isAbsolute(path) && existsSync(path));
  mkdirSync(dirname(PROGRAM), { recursive: true });
  // Several tests may be here at the same moment, and a source may have changed meanwhile.
  const own = `${PROGRAM}.${process.pid}`;
  writeFileSync(own, `// ${JSON.stringify(sources)}\n${code}`);
  utimesSync(own, startedAt, startedAt);
  renameSync(own, PROGRAM);
}

/** The first line of the bundle names what it was made of. */
function isCurrent() {
  if (!existsSync(PROGRAM)) return false;
  const builtAt = statSync(PROGRAM).mtimeMs;
  const [firstLine] = readFileSync(PROGRAM, "utf8").split("\n", 1);
  const changedAt = (path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? Number.POSITIVE_INFINITY;
  return JSON.parse(firstLine.slice(3)).every((path) => changedAt(path) < builtAt);
}

if (!isCurrent()) await bundleProgram();

const { main } = await import(pathToFileURL(PROGRAM).href);
await main(process.argv.slice(2));
