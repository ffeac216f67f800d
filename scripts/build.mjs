import { cp, mkdir, rename, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { build as bundle } from "vite";
import { extensionBundles, hostBundle, pageBundle, preloadBundle, threadBundles } from "./bundles.mjs";
import { joinLocale, LANGUAGES } from "./locales.mjs";
import { ROOT } from "./project.mjs";

const RESOURCES = join(ROOT, "resources");
const isHalfWritten = (path) => /\.\d+$/.test(path);

/** Tests load them from here, perhaps at this moment, so each is replaced in one step. */
async function writeResource(name, content) {
  const path = join(RESOURCES, name);
  await mkdir(dirname(path), { recursive: true });
  await writeFile(`${path}.${process.pid}`, content);
  await rename(`${path}.${process.pid}`, path);
}

async function buildProgram(config) {
  const [{ fileName, code }] = (await bundle(config)).output;
  await writeResource(fileName, code);
}

export async function buildResources() {
  await Promise.all([
    // For the engine extensions.
    ...LANGUAGES.map((language) =>
      writeResource(`locales/${language}/translation.json`, joinLocale(language)),
    ),
    ...[...extensionBundles(), ...threadBundles()].map(buildProgram),
  ]);
}

export async function build(outDir) {
  // Test runners set NODE_ENV, and React would be bundled in its slow development form.
  const { NODE_ENV } = process.env;
  process.env.NODE_ENV = "production";
  try {
    const programs = [hostBundle, preloadBundle, pageBundle];
    await Promise.all([buildResources(), ...programs.map((program) => bundle(program(outDir)))]);
    const filter = (path) => !isHalfWritten(path);
    await cp(RESOURCES, join(outDir, "resources"), { recursive: true, filter });
  } finally {
    if (NODE_ENV === undefined) delete process.env.NODE_ENV;
    else process.env.NODE_ENV = NODE_ENV;
  }
}
