// The workflow extension: `/workflows run NAME`, `stop ID` and `resume ID`.
import { randomBytes } from "node:crypto";
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { extensions } from "./extensions.js";
import { options } from "./options.js";
import { script, waitAsScripted } from "./script.js";
import { state } from "./state.js";
import { send } from "./wire.js";
import { runsDirectory, workflowHome, writeAgentSession, writeRun } from "./workflow-store.js";

const TOKENS_PER_AGENT = 2_400;
/**
 * The statuses from which each action may start. An unknown action or a missing run matches none,
 * so the command is ignored without output.
 */
const ALLOWED_FROM = { stop: ["running", "paused"], resume: ["paused", "failed", "pending"] };

const { kind } = options;
const directory = () => runsDirectory(kind, process.cwd());
const readJson = (file) => (existsSync(file) ? JSON.parse(readFileSync(file, "utf8")) : undefined);
const now = () => new Date().toISOString();
/**
 * Changes the run in place and writes it whole, so the file also picks up whatever was altered on
 * its agents since the last save.
 */
const save = (run, change) => writeRun(directory(), Object.assign(run, change, { updatedAt: now() }));

/** What aborts each run that this process works on. */
const live = new Map();
let keepsSessions = false;

/**
 * Updates the run in memory only; the file gets it with the save for the next agent or for the
 * whole run. After two agents the total is 4800 tokens: 3600 input, 1200 output and a cost of
 * 0.024.
 */
function finishAgent(run, agent, { answer = "Done.", result = answer }) {
  agent.history.push({ role: "assistant", kind: "text", text: answer, timestamp: now() });
  Object.assign(agent, { status: "done", result, tokens: TOKENS_PER_AGENT, endedAt: now() });
  const total = (run.tokenUsage?.total ?? 0) + TOKENS_PER_AGENT;
  run.tokenUsage = { input: total * 0.75, output: total * 0.25, total, cost: total / 200_000 };
  run.logs = [...(run.logs ?? []), `${agent.label} finished`];
  const session = { kind, cwd: process.cwd(), messages: [agent.prompt, answer] };
  if (keepsSessions) writeAgentSession(run.runId, agent.label, session);
}

/**
 * Serves both a new run and a resumed one. Agents work one at a time, and those already done are
 * skipped, so a resumed run goes on where it stopped.
 */
async function work(run) {
  const workflow = script().workflows[run.workflowName];
  const controller = new AbortController();
  live.set(run.runId, controller);
  save(run, { status: "running", pauseReason: undefined, resetHint: undefined });
  for (const agent of run.agents.filter(({ status }) => status !== "done")) {
    // A workflow or agent missing from the script leaves an empty object, and the agent then
    // answers "Done.".
    const scripted = workflow?.agents.find(({ label }) => label === agent.label) ?? {};
    agent.prompt ??= agent.label;
    const history = [{ role: "user", kind: "text", text: agent.prompt, timestamp: now() }];
    Object.assign(agent, { status: "running", error: undefined, history, startedAt: now() });
    save(run, { currentPhase: agent.phase });
    await waitAsScripted(scripted, controller.signal).catch(() => {});
    // The rejection of the wait is swallowed above, so the signal tells whether to go on.
    // Returning without a save matters: this copy still says "running" and would overwrite the
    // "aborted" that the stop command wrote.
    if (controller.signal.aborted) return;
    finishAgent(run, agent, scripted);
  }
  const durationMs = Date.now() - Date.parse(run.startedAt);
  save(run, { status: "completed", result: workflow?.result, durationMs });
}

function start(workflowName) {
  const workflow = script().workflows[workflowName];
  if (!workflow) {
    const known = Object.keys(script().workflows).join(", ");
    return send({ type: "command_output", text: `No workflow "${workflowName}". There are: ${known}` });
  }
  // Ids count from 1 in script order. The label is what later ties an agent to its script again.
  const agents = workflow.agents.map(({ label, phase, prompt }, index) => {
    return { id: index + 1, label, phase, prompt, status: "queued", model: `stub/${state.model.id}` };
  });
  // Not awaited, so the command returns while the run goes on in the background.
  void work({
    runId: `run-${randomBytes(4).toString("hex")}`,
    workflowName,
    sessionId: state.session.id,
    script: workflow.script,
    phases: [...new Set(agents.flatMap(({ phase }) => phase ?? []))],
    agents,
    startedAt: now(),
  });
}

function workflowsCommand(args) {
  const [action, name] = args.trim().split(/\s+/);
  if (action === "run") return start(name);
  const run = readJson(join(directory(), `${name}.json`));
  if (!ALLOWED_FROM[action]?.includes(run?.status)) return;
  if (action === "resume") return void work(run);
  // A run that this process never worked on, such as a paused one read from disk, has no
  // controller, and then only its file changes.
  live.get(name)?.abort();
  save(run, { status: "aborted", pauseReason: undefined, resetHint: undefined });
}

export function loadWorkflowsExtension() {
  if (!script().workflows) return;
  // Sessions of agents are written only if the settings file says exactly true; a missing file
  // means no.
  keepsSessions = readJson(join(workflowHome(kind), "settings.json"))?.persistAgentSessions === true;
  extensions.commands.set("workflows", workflowsCommand);
}
