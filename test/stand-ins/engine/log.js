import { appendFileSync } from "node:fs";
import { join } from "node:path";

const folder = process.env.STANDIN_LOG;

/** Synchronous, so that a test finds the entry as soon as it can see what the entry tells of. */
export function log(kind, details) {
  if (!folder) return;
  const line = `${JSON.stringify({ t: Date.now(), kind, ...details })}\n`;
  try {
    appendFileSync(join(folder, `${process.pid}.jsonl`), line);
  } catch {
    // The test is over and has removed its folder.
  }
}

export function visibleEnvironment() {
  const own = Object.entries(process.env).filter(([name]) => /^(ORU|TYPESAFE)_/.test(name));
  return Object.fromEntries(own.map(([name, value]) => [name, /KEY|CAPABILITY/.test(name) ? "set" : value]));
}
