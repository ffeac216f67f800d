/*
 * Measures in the app's window how long the assistant's panel takes to open and to show a reply. A
 * round closes the panel, opens it, sends a question, and then replays the engine's latest process
 * outside the app with the commands it had received. The medians over the rounds are what counts,
 * and the engine's own time is taken off the reply, so that the limit covers what the app adds.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { createInterface } from "node:readline";
import type { installEngine } from "@test/support/engine";
import { tempDir } from "@test/support/sandbox";
import { openAssistant } from "@test/window/assistant/open-assistant";
import { expect, it } from "vitest";
import { entryPoint } from "../test/stand-ins/engine/install.js";
import { median, millisecondsOf } from "./timing";

const ROUNDS = 7;

/** The last run once more, by nothing but the engine: started alike, and sent the same commands. */
async function runEngineAgain(engine: ReturnType<typeof installEngine>) {
  // The latest recorded process is the model for the replay, so at least one must have been
  // started before.
  const { argv, cwd, env, received } = engine.processes().at(-1)!;
  const child = spawn(entryPoint("quon"), argv, { cwd, env: { ...process.env, ...env, STANDIN_LOG: "" } });
  const lines = createInterface({ input: child.stdout })[Symbol.asyncIterator]();
  const heard = async (type: string) => {
    for (;;) {
      const { value, done } = await lines.next();
      if (done) throw new Error(`The engine ended before its ${type}.`);
      if (JSON.parse(value).type === type) return;
    }
  };
  for (const command of received) {
    child.stdin.write(`${JSON.stringify(command)}\n`);
    // One command at a time: lines of other types are read and dropped until the response comes.
    // An agent_end that came before the last response would be dropped too, and the wait below
    // would end in the error.
    await heard("response");
  }
  await heard("agent_end");
  child.kill();
  // The exit event comes in a later turn of the event loop, so listening after the kill is still
  // in time.
  await once(child, "exit");
}

it("Sefa's panel opens at once when its code is loaded, and shows a reply soon after the engine has it", async () => {
  const { page, engine, field, button, open, ask } = await openAssistant(
    { turns: [{ steps: [{ say: "At noon.", everyMs: 0 }] }] },
    { workspace: tempDir("harbour") },
  );
  await open();
  await ask("When does the ferry leave?");

  /** From the click until `selector` has another count on the screen. */
  const paintedAfter = (control: typeof field, selector: string) =>
    control.evaluate(async (element: HTMLElement, selector) => {
      const count = () => document.querySelectorAll(selector).length;
      const before = count();
      const start = performance.now();
      element.click();
      do await new Promise(requestAnimationFrame);
      while (count() === before);
      // Frame callbacks run before the browser paints, so the timeout moves the end of the measure
      // past them.
      await new Promise((resolve) => setTimeout(resolve));
      return performance.now() - start;
    }, selector);

  const times = { open: [] as number[], reply: [] as number[], engine: [] as number[] };
  for (let round = 0; round < ROUNDS; round++) {
    await button("Close companion").click();
    const launcher = page.getByRole("button", { name: "Open Sefa copilot" }).last();
    times.open.push(await paintedAfter(launcher, "[aria-label='Message companion']"));
    await field.fill("And the next one?");
    // A scripted click on a disabled button does nothing. With this filter, evaluate waits for the
    // enabled button before the clock starts.
    const send = button("Send to companion").and(page.locator(":enabled"));
    times.reply.push(await paintedAfter(send, "[data-role=assistant]"));
    await button("Send to companion").waitFor();
    times.engine.push(await millisecondsOf(() => runEngineAgain(engine)));
  }
  const [openMs, replyMs, engineMs] = [median(times.open), median(times.reply), median(times.engine)];
  console.info(
    `assistant: opens in ${openMs.toFixed(0)} ms; reply after ${replyMs.toFixed(0)} ms, of which the engine needs ${engineMs.toFixed(0)} ms`,
  );
  expect.soft(openMs).toBeLessThan(50);
  // A reply after 150 ms with an engine that needs 60 ms counts as 90 ms and passes.
  expect.soft(replyMs - engineMs).toBeLessThan(120);
});
