// Messages typed in the midst of all that may go wrong. Each is to reach its conversation once and in order, or to
// be back in a composer once. By hand it goes on for as long as you like, and tells of each fault as it finds it:
//   MINUTES=60 npx vitest run --project window messages/delivery --silent=false -t oru
// A fault names its seed and the few actions that also lead to it. SEED=7 begins with that seed, and
// ACTIONS='[{"do":"reload"}]' plays those actions.
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { expect, test } from "vitest";
import { type Action, randomActions } from "./actions";
import { play } from "./play";

const { MINUTES = "0", SEED, ACTIONS } = process.env;
/** How much is done from one start to its count. The less, the more a fault tells; but some need much. */
const LENGTHS = [20, 15, 15, 60, 20, 15, 15, 300];
const TRIES_TO_SHORTEN = 12;

/** Leaves out what the fault doesn't need, as far as a few tries tell. */
async function shorten(kind: AgentEngineKind, actions: Action[]): Promise<Action[]> {
  let shortest = actions;
  let tries = TRIES_TO_SHORTEN;
  for (let size = actions.length; size > 1 && tries > 0; ) {
    size = Math.ceil(size / 2);
    for (let start = 0; start < shortest.length && tries > 0; tries--) {
      const fewer = shortest.toSpliced(start, size);
      if ((await play(kind, fewer)).faults.length > 0) shortest = fewer;
      else start += size;
    }
  }
  return shortest;
}

test.each([
  ["oru", 948],
  ["quon", 224],
] as const)(
  "no message is lost, doubled or overtaken with the engine %s",
  { timeout: 300_000 + Number(MINUTES) * 120_000, retry: MINUTES === "0" ? 1 : 0 },
  async (kind, firstSeed) => {
    const end = Date.now() + Number(MINUTES) * 60_000;
    const reports: string[] = [];
    const played: Action[] = [];
    let seed = Number(SEED ?? firstSeed);
    do {
      const actions: Action[] = ACTIONS
        ? JSON.parse(ACTIONS)
        : randomActions(seed, LENGTHS[seed % LENGTHS.length]!);
      const { faults, log } = await play(kind, actions);
      played.push(...actions);
      if (faults.length > 0) {
        const report = [`SEED=${seed} with ${kind}:`, ...faults, ...log].join("\n");
        reports.push(report);
        console.log(report);
        if (Date.now() < end) console.log("In short:", JSON.stringify(await shorten(kind, actions)));
      }
      seed++;
    } while (Date.now() < end);
    const messages = played.filter((action) => action.do === "send").length;
    console.log(
      `${messages} messages amid ${played.length - messages} other actions, up to SEED=${seed - 1}`,
    );
    expect(reports.join("\n\n")).toBe("");
  },
);
