// The demo's earlier workflow runs, a workflow to run, and a turn that hands work to subagents.
import { Session } from "../stand-ins/engine/session.js";
import { newestSessionFile, projectDirectory } from "../stand-ins/engine/session-store.js";
import { runsDirectory, writeRun } from "../stand-ins/engine/workflow-store.js";

const MINUTE_MS = 60_000;

export const WORKFLOW_PROMPT = "/workflows run audit";
/**
 * Contains the word that `subagentTurn` matches on, so a new wording has to keep it.
 */
export const SUBAGENT_PROMPT = "Have subagents look through the project.";

const step = (phase, label, prompt, answer) => ({ phase, label, prompt, answer, delayMs: 4000 });

const audit = {
  script: `const places = await phase("Find", () => agent("List every place that divides or rounds an amount."));
const checks = await phase("Check", () => parallel(places.map((place) => agent(\`Check \${place}.\`))));
return phase("Report", () => agent("Rank the findings.", { input: checks }));`,
  agents: [
    step(
      "Find",
      "Find the arithmetic",
      "List every place that divides or rounds an amount.",
      "Two places:\n\n- `split` in `src/split.js`\n- the printed amounts in `src/cli.js`",
    ),
    step(
      "Check",
      "Check the split",
      "Check src/split.js.",
      "`Math.floor` drops the remainder: **up to one cent for each person** is lost.",
    ),
    step(
      "Check",
      "Check the printing",
      "Check src/cli.js.",
      "Amounts are divided only for display. Nothing is lost.",
    ),
    step("Report", "Write the report", "Rank the findings.", "One finding matters, in `split`."),
  ],
  result: {
    summary:
      "Amounts are whole cents everywhere. **One place loses money**: `split` rounds every share down.",
    findings: [
      { title: "The remainder is dropped", file: "src/split.js", line: 3, losesMoney: true },
      { title: "A misspelt payer gives NaN", file: "src/balances.js", line: 6, losesMoney: false },
    ],
    filesRead: ["src/split.js", "src/balances.js", "src/cli.js"],
  },
};

export const workflows = { audit };

const read = (path) => ({ name: "read", args: { path }, result: `Read ${path}` });
/**
 * Whatever follows `everyMs` is gathered into `work`, in order: a string is something the subagent
 * says, an object is a tool call with its result.
 */
const subagent = (agent, task, everyMs, ...work) => ({ agent, task, everyMs, work });

/**
 * The sleep of 13,000 is a little more than the longest list of work, the reviewer's three items
 * at 4000 each. Lengthen one and the other may need it too, or the closing words could come before
 * the reviewer's.
 */
export const subagentTurn = {
  match: "subagent",
  flags: "i",
  steps: [
    { say: "I'll split the reading between three subagents." },
    {
      subagents: [
        subagent(
          "scout",
          "Find every place that handles an amount",
          1200,
          "I'll search for the word first, then read what it finds.",
          { name: "grep", args: { pattern: "cents", path: "src" }, result: "7 matches in 3 files" },
          read("src/split.js"),
          "Three files handle amounts, always as whole cents.",
        ),
        subagent(
          "reviewer",
          "Review how the balances add up",
          4000,
          read("src/balances.js"),
          read("trips/lisbon.json"),
          "They add up to zero only when `split` loses no cent.",
        ),
        {
          ...subagent("tester", "Run the browser tests", 2500, {
            name: "bash",
            args: { command: "npm run e2e" },
            result: 'Missing script: "e2e"',
            isError: true,
          }),
          fails: true,
        },
      ],
    },
    { sleep: 13_000 },
    {
      say: "\n\nAmounts are whole cents everywhere, but `split` can lose one. The project has no browser tests.",
    },
  ],
};

/** An audit that got as far as `done` agents, `minutesAgo`. */
function pastAudit(runId, minutesAgo, done, fields) {
  // Counts back from now, so a larger number is an earlier time. With `minutesAgo` at 10, the run
  // starts 12 minutes ago, its messages are 11 minutes old and its last update is 10 minutes old.
  const at = (minutes) => new Date(Date.now() - minutes * MINUTE_MS).toISOString();
  const timestamp = at(minutesAgo + 1);
  const agents = audit.agents.map(({ phase, label, prompt, answer }, index) => {
    const agent = { id: index + 1, phase, label, prompt, status: "queued" };
    // `done` is also the index of the agent the run stopped at. With `done` at 1, agent 0 is
    // finished, agent 1 takes the `stoppedAgent` fields, and agents 2 and 3 stay queued.
    if (index > done) return agent;
    // Without `stoppedAgent` the spread adds nothing and the agent stays queued, as in the paused
    // run.
    if (index === done) return { ...agent, ...fields.stoppedAgent };
    const history = [
      {
        role: "assistant",
        kind: "toolCall",
        toolName: "grep",
        path: "src",
        text: '{ "pattern": "cents" }',
        timestamp,
      },
      { role: "toolResult", kind: "toolResult", toolName: "grep", text: "7 matches in 3 files", timestamp },
      { role: "assistant", kind: "text", text: answer, timestamp },
    ];
    return { ...agent, status: "done", model: "stub/stub-large", tokens: 2400, history, result: answer };
  });
  // A completed run has `done` at 4, one past the last index, so the phase lookup is capped at 3
  // and gives "Report". The token totals match the 2400 of each finished agent: two of them make
  // 3600 in and 1200 out, 4800 together. `fields.run` comes last and brings the status.
  return {
    runId,
    workflowName: "audit",
    script: audit.script,
    phases: ["Find", "Check", "Report"],
    currentPhase: agents[Math.min(done, agents.length - 1)].phase,
    agents,
    logs: agents.slice(0, done).map(({ label }) => `${label} finished`),
    tokenUsage: { input: done * 1800, output: done * 600, total: done * 2400, cost: done * 0.012 },
    startedAt: at(minutesAgo + 2),
    updatedAt: at(minutesAgo),
    ...fields.run,
  };
}

/** They belong to the conversation that the demo opens with, so the unfinished ones can be resumed. */
export function writePastRuns(cwd, env) {
  // Needs at least one stored session of this project, since the runs take over its id.
  const sessionId = Session.open("oru", newestSessionFile(projectDirectory("oru", cwd, env))).id;
  const runs = [
    pastAudit("run-paused", 10, 2, {
      run: { status: "paused", pauseReason: "Usage limit reached", resetHint: "resets in a minute" },
    }),
    pastAudit("run-completed", 150, 4, { run: { status: "completed", result: audit.result } }),
    pastAudit("run-failed", 170, 1, {
      run: { status: "failed" },
      stoppedAgent: { status: "error", error: "The model did not answer" },
    }),
  ];
  for (const run of runs) writeRun(runsDirectory("oru", cwd, env), { ...run, sessionId });
}
