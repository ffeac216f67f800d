// Programs of the tests that are written in TypeScript and run as processes of their own.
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
import { ROOT } from "../../scripts/project.mjs";

/** Bundled once for all: it starts many times. */
async function bundle(entry, program) {
  const startedAt = new Date();
  const { build } = await import("vite");
  const { alias, UNBUNDLED_PACKAGES } = await import("../../scripts/bundles.mjs");
  const { output } = await build({
    configFile: false,
    root: ROOT,
    logLevel: "warn",
    resolve: { alias: { ...alias, "@test": join(ROOT, "test") } },
    ssr: { noExternal: true, external: UNBUNDLED_PACKAGES },
    build: {
      ssr: entry,
      target: "node20",
      write: false,
      rolldownOptions: { output: { codeSplitting: false } },
    },
  });
  const [{ code, moduleIds }] = output;
  const sources = [import.meta.filename, ...moduleIds].filter((path) => isAbsolute(path) && existsSync(path));
  mkdirSync(dirname(program), { recursive: true });
  // Several tests may be here at the same moment, and a source may have changed meanwhile.
  const own = `${program}.${process.pid}`;
  writeFileSync(own, `// ${JSON.stringify(sources)}\n${code}`);
  utimesSync(own, startedAt, startedAt);
  renameSync(own, program);
}

/** The first line of the bundle names what it was made of. */
function isCurrent(program) {
  if (!existsSync(program)) return false;
  const builtAt = statSync(program).mtimeMs;
  const [firstLine] = readFileSync(program, "utf8").split("\n", 1);
  const changedAt = (path) => statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? Number.POSITIVE_INFINITY;
  return JSON.parse(firstLine.slice(3)).every((path) => changedAt(path) < builtAt);
}

/** The exports of the program whose entry is `entry`. */
export async function loadProgram(entry, name) {
  const program = join(ROOT, "out-stand-ins", `${name}.js`);
  if (!isCurrent(program)) await bundle(entry, program);
  return import(pathToFileURL(program).href);
}
