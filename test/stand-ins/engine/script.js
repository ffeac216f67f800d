import { appendFileSync, existsSync, readFileSync, statSync } from "node:fs";
import { setTimeout as sleep } from "node:timers/promises";

const RELEASE_POLL_MS = 10;

const file = process.env.STANDIN_SCRIPT;
let known = { stamp: "", script: {} };

/** The script as it is now: a test may replace it while the engine runs. */
export function script() {
  const status = file && statSync(file, { throwIfNoEntry: false });
  if (!status) return {};
  const stamp = `${status.ino} ${status.mtimeMs} ${status.size}`;
  if (stamp !== known.stamp) known = { stamp, script: JSON.parse(readFileSync(file, "utf8")) };
  return known.script;
}

export function firstMatch(entries, text) {
  return entries?.find(({ match = "", flags }) => new RegExp(match, flags).test(text));
}

export function stepsFor(message) {
  return firstMatch(script().turns, message)?.steps ?? [{ say: "You said: {{message}}" }];
}

/** How many engines have started with a script that asks for crashes, this one included. */
export function countCrashingStart() {
  appendFileSync(`${file}.crashes`, ".");
  return statSync(`${file}.crashes`).size;
}

export async function released(name, signal) {
  while (!existsSync(`${file}.${name}.released`)) await sleep(RELEASE_POLL_MS, undefined, { signal });
}

/** The waiting that a step, a reply, a start or a one-shot run may ask for. */
export async function waitAsScripted({ delayMs, hold }, signal) {
  if (delayMs) await sleep(delayMs, undefined, { signal });
  if (hold) await released(hold, signal);
}
