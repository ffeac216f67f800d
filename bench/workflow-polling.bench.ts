/*
 * Measures how long polling the workflow list and one running workflow holds up the event loop
 * when the disk is full of other work. The test first writes 500 runs, 3,000 sessions and a large
 * live run with a session for each of its eight agents. A tick then asks for the list and the live
 * run and encodes both replies. The first tick is timed apart; before each later one the live
 * files are changed.
 */
import { appendFile, utimes } from "node:fs/promises";
import { monitorEventLoopDelay } from "node:perf_hooks";
import { setImmediate as nextTurn } from "node:timers/promises";
import { encodeValue } from "@shared/shell/wire-values";
import { hostWithWorkspace } from "@test/store/page";
import { expect, it } from "vitest";
import { runsDirectory, writeAgentSession, writeRun } from "../test/stand-ins/engine/workflow-store.js";
import { median, millisecondsOf } from "./timing";

const POLLS = 20;
const PROJECTS = 50;
const RUNS = 500;
const SESSIONS = 3_000;
const SESSIONS_OF_LIVE_PROJECT = 200;
const AGENTS = 8;

/**
 * Lengths should be multiples of 5: `words(500)` repeats five characters 100 times.
 */
const words = (chars: number) => "word ".repeat(chars / 5);

function agents(entries: number) {
  // The entries are one shared object, cheap in memory but written out in full in each file.
  const history = Array(entries).fill({ role: "assistant", text: words(1_000) });
  return Array.from({ length: AGENTS }, (_, id) => {
    return {
      id,
      label: `agent ${id}`,
      status: "done",
      prompt: words(500),
      resultPreview: words(200),
      history,
    };
  });
}

it("the navigator polls the list and a live run", async () => {
  const { engine, host, workspace, folder } = await hostWithWorkspace();
  const project = (index: number) => `/srv/app-${index % PROJECTS}`;
  for (let index = 0; index < RUNS; index++) {
    writeRun(runsDirectory(index % 3 ? "oru" : "quon", project(index)), {
      runId: `run-${index}`,
      agents: agents(10),
    });
  }
  for (let index = 0; index < SESSIONS; index++) {
    // 192 sessions go to the live project here, and the eight agent sessions written below bring
    // it to 200.
    const cwd = index < SESSIONS_OF_LIVE_PROJECT - AGENTS ? folder : project(index);
    engine.pastSession({ cwd, name: "Named", messages: Array(10).fill(words(500)) });
  }
  // A run file of 2 MB, and for each of its agents a session nearly as large as is still read.
  const live = writeRun(runsDirectory("oru", folder), {
    runId: "live",
    status: "running",
    agents: agents(250),
  });
  const sessions = agents(0).map(({ label }) =>
    writeAgentSession("live", label, { cwd: folder, messages: Array(1_000).fill(words(3_700)) }),
  );

  const { workflows } = host.bridge;
  async function tick() {
    // The real transport would have encoded each reply, in a turn of its own.
    const list = await workflows.list();
    await nextTurn(encodeValue(list));
    const run = await workflows.getRun(workspace.id, "live");
    await nextTurn(encodeValue(run));
    // Shows that a tick did the whole work: the live run is listed beside the 500, and each
    // agent's transcript was read completely.
    expect([list.length, run.agents.filter((agent) => agent.transcriptComplete).length]).toEqual([
      RUNS + 1,
      AGENTS,
    ]);
  }

  const delay = monitorEventLoopDelay({ resolution: 1 });
  delay.enable();
  const firstMs = await millisecondsOf(tick);
  const times: number[] = [];
  for (let poll = 0; poll < POLLS; poll++) {
    // Each poll gives the run file another modification time and lengthens one agent's session,
    // poll 9 that of agent 1, so that neither file looks as it did before.
    await utimes(live, poll, poll);
    await appendFile(sessions[poll % AGENTS]!, "\n");
    times.push(await millisecondsOf(tick));
  }
  // The monitor counts in nanoseconds. Its maximum includes the first poll but not the writing of
  // the files, which was over before it was enabled.
  const blockedMs = delay.max / 1e6;
  delay.disable();

  console.info(
    `${RUNS} workflow runs beside ${SESSIONS} sessions: first poll ${firstMs.toFixed(0)} ms,`,
    `then ${median(times).toFixed(0)} ms; longest block ${blockedMs.toFixed(1)} ms`,
  );
  expect(blockedMs).toBeLessThan(30);
});
