// npm start [-- FOLDER]. This process becomes the host, so a signal to it runs the application's own quit.
import { resolve } from "node:path";
import { pathToFileURL } from "node:url";
import { hostEntry, OUT_DIR } from "./project.mjs";
import { ensureBuild, ensurePackages, ensurePrograms } from "./set-up.mjs";

await ensurePrograms();
await ensurePackages();
await ensureBuild();

const [folder] = process.argv.slice(2);
// npm moves into the project; INIT_CWD is where the user typed the command.
if (folder) process.env.ORU_DESKTOP_WORKSPACE = resolve(process.env.INIT_CWD ?? ".", folder);

await import(pathToFileURL(hostEntry(OUT_DIR)).href);
