// npm run bench: the measurements, one at a time. Arguments go to vitest, as in `npm run bench -- start`.
import { spawnSync } from "node:child_process";
import { packageCommand, ROOT } from "./project.mjs";
import { ensurePackages, ensurePrograms } from "./set-up.mjs";

await ensurePrograms();
await ensurePackages();
const args = [packageCommand("vitest", "vitest"), "run", "--config", "bench/vitest.config.ts"];
const options = { cwd: ROOT, stdio: "inherit" };
process.exitCode = spawnSync(process.execPath, [...args, ...process.argv.slice(2)], options).status ?? 1;
