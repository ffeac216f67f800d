import { setTimeout as sleep } from "node:timers/promises";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { faults } from "./account";
import type { Action } from "./actions";
import { openProjects } from "./player";

/** How long an account that isn't right may stand still before that counts. */
const PATIENCE_MS = 8000;

interface Outcome {
  faults: string[];
  /** What was done, and when. */
  log: string[];
}

/** Has everything done in a new window, lets the engines finish in peace, and counts the messages, also after a reload. */
export async function play(kind: AgentEngineKind, actions: Action[]): Promise<Outcome> {
  const { sent, perform, look, screen, quit } = await openProjects(kind);
  const begun = Date.now();
  const log: string[] = [];

  async function step(action: Action) {
    const seconds = ((Date.now() - begun) / 1000).toFixed(2);
    const place = log.push(`${seconds} ${JSON.stringify(action)}`) - 1;
    const note = await perform(action);
    if (note !== undefined) log[place] += ` ${note}`;
  }

  async function count() {
    let found = faults(sent, await look());
    for (let since = Date.now(); found.length > 0 && Date.now() - since < PATIENCE_MS; ) {
      await sleep(250);
      const next = faults(sent, await look());
      if (next.join() !== found.join()) since = Date.now();
      found = next;
    }
    return found;
  }

  try {
    for (const action of actions) await step(action);
    await step({ do: "engines are", mood: "willing" });
    await step({ do: "wake engines" });
    let found = await count();
    if (found.length === 0) {
      await step({ do: "reload" });
      found = await count();
    }
    return { faults: found, log };
  } catch (error) {
    return { faults: [`${error}\nThe window shows:\n${await screen().catch(String)}`], log };
  } finally {
    await quit();
  }
}
