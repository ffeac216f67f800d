import { mkdir, readdir, readFile, rename, writeFile } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { build as bundle } from "vite";
import { extensionBundles, hostBundle, pageBundle, preloadBundle } from "./bundles.mjs";
import { ROOT } from "./project.mjs";

const LOCALES = join(ROOT, "src/shared/i18n/locales");

/** A running engine may load a resource at any moment, so each is replaced in one step. */
async function writeResource(name, content) {
  const path = join(ROOT, "resources", name);
  await mkdir(dirname(path), { recursive: true });
  await writeFile(`${path}.${process.pid}`, content);
  await rename(`${path}.${process.pid}`, path);
}

/** The texts are kept in one file per namespace; the engine extensions read one per language. */
async function joinLocale(language) {
  const texts = {};
  for (const file of await readdir(join(LOCALES, language))) {
    texts[basename(file, ".json")] = JSON.parse(await readFile(join(LOCALES, language, file), "utf8"));
  }
  await writeResource(`locales/${language}/translation.json`, JSON.stringify(texts));
}

async function buildExtension(config) {
  const [{ fileName, code }] = (await bundle(config)).output;
  await writeResource(fileName, code);
}

export async function buildResources() {
  const entries = await readdir(LOCALES, { withFileTypes: true });
  await Promise.all([
    ...entries.filter((entry) => entry.isDirectory()).map(({ name }) => joinLocale(name)),
    ...extensionBundles().map(buildExtension),
  ]);
}

export async function build(outDir) {
  // Test runners set NODE_ENV, and React would be bundled in its slow development form.
  const { NODE_ENV } = process.env;
  process.env.NODE_ENV = "production";
  try {
    const programs = [hostBundle, preloadBundle, pageBundle];
    await Promise.all([buildResources(), ...programs.map((program) => bundle(program(outDir)))]);
  } finally {
    if (NODE_ENV === undefined) delete process.env.NODE_ENV;
    else process.env.NODE_ENV = NODE_ENV;
  }
}
