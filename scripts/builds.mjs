// Each build has a folder of its own, since an open application goes on loading from the one it started from.
import { createHash } from "node:crypto";
import {
  cpSync,
  existsSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  realpathSync,
  renameSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { basename, join } from "node:path";
import { isBuildInUse, useBuild } from "../src/main/util/build-in-use.mjs";
import { linkPackages } from "./link-packages.mjs";
import { INSTALL_STAMP, OUT_DIR, ROOT } from "./project.mjs";

const PREFIX = "out-build-";
/** In each build: of which sources it was made. */
const STAMP = ".sources";
const SOURCES = ["package.json", "src", "packages", "scripts", "resources"];
/** Written by the build itself. */
const BUILT_RESOURCE = /^resources.(locales|[^/\\]+\.js)/;

/** Rests on when each file came to this disk, which an unpacked archive can't date back. */
function stateOfSources() {
  const inside = (folder) =>
    readdirSync(join(ROOT, folder), { recursive: true }).map((name) => join(folder, name));
  const paths = SOURCES.flatMap((path) => (statSync(join(ROOT, path)).isFile() ? path : inside(path)));
  const hash = createHash("sha256").update(readFileSync(INSTALL_STAMP));
  for (const path of paths.filter((name) => !BUILT_RESOURCE.test(name)).sort()) {
    const stats = statSync(join(ROOT, path));
    if (stats.isFile()) hash.update(`${path} ${stats.ctimeMs}\n`);
  }
  return hash.digest("hex");
}

export function isBuilt() {
  const stamp = join(OUT_DIR, STAMP);
  return existsSync(stamp) && readFileSync(stamp, "utf8") === stateOfSources();
}

function removeUnusedBuilds() {
  const newest = existsSync(OUT_DIR) && basename(realpathSync(OUT_DIR));
  for (const name of readdirSync(ROOT)) {
    const folder = join(ROOT, name);
    if (!name.startsWith(PREFIX) || name === newest || isBuildInUse(folder)) continue;
    rmSync(folder, { recursive: true, force: true });
  }
}

function leadTo(folder) {
  const old = lstatSync(OUT_DIR, { throwIfNoEntry: false });
  if (old?.isDirectory()) {
    // An earlier version built into `out` itself. It may be open, and finds its files here from now on.
    cpSync(OUT_DIR, folder, { recursive: true, force: false });
    rmSync(OUT_DIR, { recursive: true });
  } else if (process.platform === "win32") rmSync(OUT_DIR, { force: true });
  const link = `${OUT_DIR}-link`;
  // One that a killed build left would be in the way.
  rmSync(link, { force: true });
  symlinkSync(basename(folder), link, "junction");
  renameSync(link, OUT_DIR);
}

/** Has `build` fill a folder, and `out` lead there once it is whole. */
export async function addBuild(build) {
  removeUnusedBuilds();
  const state = stateOfSources();
  const folder = join(ROOT, `${PREFIX}${Date.now()}`);
  mkdirSync(folder);
  useBuild(folder);
  await build(folder);
  linkPackages(folder);
  writeFileSync(join(folder, STAMP), state);
  leadTo(folder);
}
