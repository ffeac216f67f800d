/*
 * Does a single job, either a prompt from standard input or a package action from the arguments.
 * Both paths take the first matching `oneShots` entry of the script, wait as it asks, write their
 * output and pass the entry to `finish`, which writes its error text and ends the process.
 */
import { text } from "node:stream/consumers";
import { log } from "./log.js";
import { isQuon } from "./options.js";
import { runOruAction } from "./packages/oru.js";
import { runQuonAction } from "./packages/quon.js";
import { firstMatch, script, waitAsScripted } from "./script.js";
import { exit, send, writeLine } from "./wire.js";

async function finish({ stderr = "", exitCode = 0, linger = false }) {
  process.stderr.write(stderr);
  // The idle interval keeps the event loop alive, so a lingering run stays up after its output and
  // its exit code goes unused.
  if (linger) setInterval(() => {}, 60_000);
  else await exit(exitCode);
}

/** `-p`: one prompt on standard input, one answer. */
export async function runOneShot() {
  const prompt = await text(process.stdin);
  log("in", { frame: { type: "prompt", message: prompt } });
  const run = firstMatch(script().oneShots, prompt) ?? {};
  await waitAsScripted(run);
  // A run scripted to fail sends no answer frames, only its error text and exit code.
  if (!run.exitCode) {
    const { text: answer = "Update project files", stopReason = "stop" } = run;
    const message = { role: "assistant", content: [{ type: "text", text: answer }], stopReason };
    send({
      type: "message_update",
      assistantMessageEvent: { type: "text_delta", contentIndex: 0, delta: answer },
    });
    send({ type: "message_end", message });
    send({ type: "agent_end", messages: [message] });
  }
  await finish(run);
}

/** A scripted `text` or `exitCode` stands in for the action; otherwise it really happens. */
export async function runPackageAction(argv) {
  // An entry that matches everything is meant for prompts.
  const entries = script().oneShots?.filter(({ match }) => match);
  const run = firstMatch(entries, argv.join(" ")) ?? {};
  await waitAsScripted(run);
  // Comparing with undefined lets an empty scripted text replace the action too.
  if (run.text !== undefined) writeLine(run.text);
  else if (!run.exitCode) {
    try {
      writeLine(await (isQuon ? runQuonAction : runOruAction)(argv));
    } catch (error) {
      return finish({ stderr: `Error: ${error.message}\n`, exitCode: 1 });
    }
  }
  await finish(run);
}
