#!/usr/bin/env node
// Stands in for the one-shot mode of a consultant's tool; the name it is started under says which.
// STANDIN_CONSULTANTS names a folder with script.json ({ member: [one entry for each of its runs] })
// and <member>.jsonl, which gets a line for every run.
import { appendFileSync, readFileSync } from "node:fs";
import { basename, join } from "node:path";
import { text } from "node:stream/consumers";
import { setTimeout as sleep } from "node:timers/promises";

/**
 * Cuts a text into words that keep the whitespace after them, so the pieces joined give the text
 * again: "Plan 1 of x" becomes "Plan ", "1 ", "of " and "x". An empty text has no match, hence the
 * `?? []` below.
 */
const WORDS = /\S+\s*|\s+/g;

const engineDelta = (type, delta) => ({ type: "message_update", assistantMessageEvent: { type, delta } });
const claudeDelta = (delta) => ({ type: "stream_event", event: { type: "content_block_delta", delta } });
const codexItem = (type, text) => ({ type: "item.completed", item: { type, text } });

/**
 * The frames of a run, by member. Without thinking an entry is undefined, and the loop that writes
 * them filters it out.
 */
const STREAMS = {
  oru: ({ plan, thinking }) => [
    thinking && engineDelta("thinking_delta", thinking),
    ...(plan.match(WORDS) ?? []).map((word) => engineDelta("text_delta", word)),
    { type: "agent_end" },
  ],
  // `final` lets the closing result differ from the text that was streamed.
  claude: ({ plan, thinking, final = plan }) => [
    { type: "system", subtype: "init" },
    thinking && claudeDelta({ type: "thinking_delta", thinking }),
    ...(plan.match(WORDS) ?? []).map((word) => claudeDelta({ type: "text_delta", text: word })),
    { type: "result", result: final },
  ],
  codex: ({ plan, thinking }) => [
    { type: "turn.started" },
    thinking && codexItem("reasoning", thinking),
    codexItem("agent_message", plan),
    { type: "turn.completed" },
  ],
};

const member = basename(process.argv[1]);
const file = (name) => join(process.env.STANDIN_CONSULTANTS, name);
const log = file(`${member}.jsonl`);

// Creates the log on the first run, so that reading it doesn't fail.
appendFileSync(log, "");
/**
 * Each logged run is one line ending in a newline, so two runs split into three parts, and 3 - 1 =
 * 2.
 */
const earlierRuns = readFileSync(log, "utf8").split("\n").length - 1;
const script = JSON.parse(readFileSync(file("script.json"), "utf8"));
/**
 * A run past the end of the script, or of a member without one, keeps the default plan.
 */
const run = { plan: `Plan ${earlierRuns + 1} of ${member}`, ...script[member]?.[earlierRuns] };

// Set before waiting for input, since a SIGTERM during that wait would otherwise end the process.
if (run.ignoreTerm) process.on("SIGTERM", () => {});
const prompt = await text(process.stdin);
appendFileSync(
  log,
  `${JSON.stringify({ pid: process.pid, args: process.argv.slice(2), cwd: process.cwd(), prompt })}\n`,
);

// `raw` replaces the whole stream, even when it is an empty string.
if (run.raw !== undefined) process.stdout.write(run.raw);
else {
  for (const line of STREAMS[member](run).filter(Boolean)) {
    console.log(JSON.stringify(line));
    await sleep(run.everyMs ?? 0);
  }
}
process.stderr.write(run.stderr ?? "");
// Setting the code instead of exiting lets pending output drain, and lets `hang` keep the process
// alive after it.
process.exitCode = run.exit ?? 0;
if (run.hang) await sleep(600_000);
