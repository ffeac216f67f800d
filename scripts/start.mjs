// npm start [-- FOLDER]. This process becomes the host, so a signal to it runs the application's own quit.
import { existsSync } from "node:fs";
import { resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { hostEntry, OUT_DIR } from "./project.mjs";
import { ensureBuild, ensurePackages, ensurePrograms } from "./set-up.mjs";

const [folder] = process.argv.slice(2);
if (folder) {
  // npm moves into the project; INIT_CWD is where the user typed the command.
  const path = resolve(process.env.INIT_CWD ?? ".", folder);
  if (!existsSync(path)) {
    console.error(`Error: Path does not exist: ${path}`);
    process.exit(1);
  }
  process.env.ORU_DESKTOP_WORKSPACE = path;
}

await ensurePrograms();
await ensurePackages();
await ensureBuild();

await import(pathToFileURL(hostEntry(OUT_DIR)).href);
