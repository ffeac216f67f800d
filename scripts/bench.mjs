// npm run bench: the measurements, one at a time. Arguments go to vitest, as in `npm run bench -- start`.
import { packageCommand } from "./project.mjs";
import { ensureBrowser, ensurePackages, runStep } from "./set-up.mjs";

ensurePackages();
ensureBrowser();
const vitest = packageCommand("vitest", "vitest");
runStep(process.execPath, [vitest, "run", "--config", "bench/vitest.config.ts", ...process.argv.slice(2)]);
