// npm run demo: the application on a sample project, talking to the stand-in engine. Nothing of the user's is touched.
import { homedir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { hostEntry, OUT_DIR } from "../../scripts/project.mjs";
import { ensureBrowser, ensureBuild, ensurePackages } from "../../scripts/set-up.mjs";
import { startPackageSite } from "../stand-ins/package-site.js";
import { SUGGESTED_PROMPT } from "./demo-script.mjs";
import { PUBLISHED_PACKAGES } from "./packages-and-skills.mjs";
import { prepareDemo } from "./prepare-demo.mjs";

ensurePackages();
ensureBrowser();
ensureBuild();

// The key to the user's display stays in the real home folder.
if (process.platform === "linux") process.env.XAUTHORITY ??= join(homedir(), ".Xauthority");

const { root, env } = prepareDemo();
Object.assign(process.env, env, (await startPackageSite(PUBLISHED_PACKAGES)).env);
console.log(`The demo keeps its files in ${root}\nTry asking: ${SUGGESTED_PROMPT}`);

await import(pathToFileURL(hostEntry(OUT_DIR)).href);
