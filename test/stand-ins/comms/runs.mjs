// What both tools do at their start: enter the run in STANDIN_COMMS_LOG, and give the answer that a test has laid down
// for it in STANDIN_COMMS_ANSWERS, as <first words of the command>.json with { stdout, exit, delayMs }.
import { appendFileSync, existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

const { STANDIN_COMMS_LOG: log, STANDIN_COMMS_ANSWERS: answers, MORLEX_COMMS_INDEX: index } = process.env;

export function logRun(program, args, input = "") {
  if (log) appendFileSync(log, `${JSON.stringify({ program, args, input, index: index ?? null })}\n`);
}

/** Of several answers the one for the most words holds. No answer is laid down for text with a "/". */
function findAnswer(words) {
  for (let count = words.length; answers && count > 0; count--) {
    const path = join(answers, `${words.slice(0, count).join(" ")}.json`);
    if (path.length < 1_000 && existsSync(path)) return JSON.parse(readFileSync(path, "utf8"));
  }
  return null;
}

/** Whether the run has had such an answer. */
export async function giveLaidDownAnswer(words) {
  const answer = findAnswer(words);
  if (!answer) return false;
  process.stdout.write(answer.stdout ?? "");
  await sleep(answer.delayMs ?? 0);
  process.exitCode = answer.exit ?? 0;
  return true;
}
