/*
 * Logs the start and then picks one way to run: `--version` wins over `-p`, that over `--mode
 * rpc`, and anything else is a package action.
 */
import { log, visibleEnvironment } from "./log.js";
import { runOneShot, runPackageAction } from "./one-shot.js";
import { options } from "./options.js";
import { serve } from "./serve.js";

const argv = process.argv.slice(2);
log("start", { engine: options.kind, argv, cwd: process.cwd(), env: visibleEnvironment() });

if (argv.includes("--version")) console.log("1.2.3");
else if (options.print) await runOneShot();
else if (options.mode === "rpc") await serve();
else await runPackageAction(argv);
