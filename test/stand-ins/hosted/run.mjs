// node test/stand-ins/hosted/run.mjs --help
import { join } from "node:path";
import { loadProgram } from "../bundled-program.mjs";

const { main } = await loadProgram(join(import.meta.dirname, "main.ts"), "hosted-service");
// Drops the paths of node and this script, leaving the real arguments.
await main(process.argv.slice(2));
