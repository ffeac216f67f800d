// node test/stand-ins/hosted/run.mjs --help
import { join } from "node:path";
import { runnerImport } from "vite";
import { alias } from "../../../scripts/bundles.mjs";

const config = { configFile: false, logLevel: "error", resolve: { alias } };
const { module } = await runnerImport(join(import.meta.dirname, "main.ts"), config);
await module.main(process.argv.slice(2));
