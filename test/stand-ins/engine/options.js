/*
 * Parses the command line once, on first import, into the `options` object. A switch may be
 * repeated: `last` takes its final value, while `-e` keeps them all in order.
 */
import { basename } from "node:path";

const TAKES_A_VALUE = new Set([
  "--mode",
  "--provider",
  "--model",
  "--thinking",
  "--session",
  "--fork",
  "--tools",
  "--exclude-tools",
  "-e",
  "--system-prompt",
  "--config",
]);

/** Every switch with the values it was given, in order. */
function readSwitches(argv) {
  const switches = new Map();
  const words = argv.values();
  for (const word of words) {
    // Taking the value from the iterator the loop uses also moves the loop past it, so in `--mode
    // rpc` the word `rpc` isn't read as a switch.
    const value = TAKES_A_VALUE.has(word) ? words.next().value : true;
    switches.set(word, [...(switches.get(word) ?? []), value]);
  }
  return switches;
}

const switches = readSwitches(process.argv.slice(2));
const last = (name) => switches.get(name)?.at(-1);

/**
 * `--no-tools` outranks `--tools` and gives an empty list; with neither, `tools` is undefined.
 */
export const options = {
  kind: process.env.STANDIN_KIND || (basename(process.argv[1]).startsWith("quon") ? "quon" : "oru"),
  mode: last("--mode"),
  print: switches.has("-p"),
  provider: last("--provider"),
  model: last("--model"),
  thinking: last("--thinking"),
  noSession: switches.has("--no-session"),
  session: last("--session"),
  fork: last("--fork"),
  continue: switches.has("--continue"),
  tools: switches.has("--no-tools") ? [] : last("--tools")?.split(","),
  excludedTools: last("--exclude-tools")?.split(",") ?? [],
  extensions: switches.get("-e") ?? [],
};

export const isQuon = options.kind === "quon";
