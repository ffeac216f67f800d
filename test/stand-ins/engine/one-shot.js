import { text } from "node:stream/consumers";
import { log } from "./log.js";
import { firstMatch, script, waitAsScripted } from "./script.js";
import { exit, send, writeLine } from "./wire.js";

const PACKAGE_ACTIONS = new Set(["install", "remove", "update", "plugin"]);

async function finish({ stderr = "", exitCode = 0, linger = false }) {
  process.stderr.write(stderr);
  if (linger) setInterval(() => {}, 60_000);
  else await exit(exitCode);
}

/** `-p`: one prompt on standard input, one answer. */
export async function runOneShot() {
  const prompt = await text(process.stdin);
  log("in", { frame: { type: "prompt", message: prompt } });
  const run = firstMatch(script().oneShots, prompt) ?? {};
  await waitAsScripted(run);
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

export async function runPackageAction(argv) {
  const line = argv.join(" ");
  if (!PACKAGE_ACTIONS.has(argv[0])) return finish({ stderr: `Unknown arguments: ${line}\n`, exitCode: 2 });
  const run = firstMatch(script().oneShots, line) ?? {};
  await waitAsScripted(run);
  writeLine(run.text ?? (line === "plugin list --json" ? '{"npm":[],"marketplace":[]}' : `Done: ${line}`));
  await finish(run);
}
