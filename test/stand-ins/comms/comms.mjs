#!/usr/bin/env node
// Stands in for the comms tool. README.md tells what it answers.
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { loadProgram } from "../bundled-program.mjs";
import { giveLaidDownAnswer, logRun } from "./runs.mjs";

const args = process.argv.slice(2);
/**
 * Other commands don't wait for standard input to end.
 */
const input = args[0] === "topics" ? await text(process.stdin) : "";
// Logged before any answer, so a run that fails is recorded too.
logRun("comms", args, input);
if (!(await giveLaidDownAnswer(args))) {
  const { run } = await loadProgram(join(import.meta.dirname, "tool/run.ts"), "comms-tool");
  try {
    process.stdout.write(JSON.stringify(await run(args, input)));
  } catch (error) {
    console.error(error);
    // Setting the code lets Node finish writing the error, which process.exit could cut off.
    process.exitCode = 1;
  }
}
