/*
 * Runs the copilot from question to answer against a scripted engine. Each test gets its host and
 * engine from openCopilot, asks through `ask`, and compares the returned snapshot with what was
 * published, which engine processes ran and how many grants are left. Success, failure and stop
 * are held to the same end: the conversation isn't busy, the engine is gone and no grant remains.
 * The order matters in the tests of stop, which first wait until the engine has come far enough to
 * be interrupted.
 */
import { appLog } from "@main/log/app-log";
import { WORKSPACE_DRAFT_TOOLS } from "@shared/assistant/workspace-drafts";
import { WORKSPACE_READ_TOOLS } from "@shared/assistant/workspace-reads";
import type { EngineScript, Step } from "@test/support/engine-script";
import { startHost } from "@test/support/host";
import { expect, it } from "vitest";
import { isRunning, MODEL_KEY, openCopilot } from "./open-copilot";

/**
 * The draft in the first test takes its expectedRevision from the result of this read, so the read
 * has to come before the proposal.
 */
const readPlan: Step = { tool: { name: "workspace_content", args: { id: "plan" } } };

it("answers from a page and leaves a change for review, with nothing else at hand", async () => {
  const change = {
    kind: "page",
    id: "later",
    action: "update",
    pageId: "plan",
    expectedRevision: "{{result.revision}}",
    body: "Leave at one.",
  };
  const group = { id: "time", title: "The time", dependsOn: [], changes: [change] };
  const { ask, bridge, engine, workspace, published, granted, grantsLeft } = await openCopilot({
    turns: [
      {
        match: "when do we leave",
        steps: [
          { say: "Let me look." },
          readPlan,
          { tool: { name: "workspace_propose_changes", args: { title: "Leave later", groups: [group] } } },
          { say: "Your plan says noon. I drafted one o'clock." },
        ],
      },
    ],
  });

  // The spaces around the question are there to be trimmed: the stored message below has none.
  const snapshot = await ask("  when do we leave?  ");
  expect(snapshot).toMatchObject({ busy: false, error: null });
  // Exactly two messages remain. "Let me look." is in neither, since only the text after the last
  // tool call becomes the answer. What was read and drafted hangs on the question, not on the
  // answer.
  expect(snapshot.messages).toEqual([
    expect.objectContaining({
      role: "user",
      text: "when do we leave?",
      state: "complete",
      reads: [expect.objectContaining({ operation: "content", title: "Plan", workspaceId: workspace.id })],
      artifacts: [expect.objectContaining({ kind: "proposal", title: "Leave later" })],
    }),
    expect.objectContaining({
      role: "assistant",
      text: "Your plan says noon. I drafted one o'clock.",
      state: "complete",
      truncated: false,
    }),
  ]);
  // The page followed along, from the pending question to the draft.
  expect(published[0]).toMatchObject({ busy: true, messages: [{ state: "pending" }] });
  // A page that only listens must end up with the same state as the caller of `ask`.
  expect(published.at(-1)).toEqual(snapshot);
  // A proposal alone changes nothing: the page still says noon although the draft says one.
  const page = await bridge.content.read(workspace.id, "plan", 1);
  expect(JSON.stringify(page)).toContain("Leave at noon.");

  // The cast only tells the type checker that there is a first process; it checks nothing at run
  // time.
  const [{ argv, pid }] = engine.processes() as [ReturnType<typeof engine.processes>[0]];
  expect(argv).toEqual(
    expect.arrayContaining([
      "--no-session",
      "--no-tools",
      "--provider",
      "deepseek",
      "--model",
      "deepseek-flash",
    ]),
  );
  // Asked once, without polling, so the process must have ended by the time the reply is
  // delivered.
  expect(isRunning(pid)).toBe(false);
  expect(await grantsLeft()).toBe(0);
  // Three ways out are searched together: the published snapshots, the log and the prompts sent to
  // the engine. Neither the model key nor a granted capability may turn up in them.
  const told = JSON.stringify([published, appLog.getRecent(), engine.received("prompt")]);
  for (const secret of [MODEL_KEY, ...(await granted()).map(({ capability }) => capability)]) {
    expect(told).not.toContain(secret);
  }
});

/**
 * The full set of tools an engine has to offer, in the shape of its get_state answer. The reads
 * are a list of names, the drafts an object keyed by name.
 */
const TOOLS = [...WORKSPACE_READ_TOOLS, ...Object.keys(WORKSPACE_DRAFT_TOOLS)].map((name) => ({ name }));
const offering = (dumpTools: unknown): EngineScript => ({ replies: { get_state: { data: { dumpTools } } } });

// The offered tools must match the expected set exactly. The second case drops the first tool and
// repeats another, so the count is right and each name is known, and only a check for duplicates
// or gaps notices. The model case offers the right tools, so that its error can only come from the
// model.
it.each<[string, EngineScript, string]>([
  ["one tool too many", offering([...TOOLS, { name: "bash" }]), "policy"],
  ["a tool twice in another's place", offering([...TOOLS.slice(1), TOOLS[1]]), "policy"],
  ["a missing tool", offering(TOOLS.slice(1)), "policy"],
  [
    "no policy",
    { replies: { get_available_commands: { data: { commands: [{ name: "help" }] } } } },
    "policy",
  ],
  [
    "a model that can't chat",
    { replies: { get_state: { data: { dumpTools: TOOLS, model: { id: "big-embedding-2" } } } } },
    "modelConfiguration",
  ],
])("an engine with %s is told nothing", async (_, script, error) => {
  const { ask, engine, grantsLeft } = await openCopilot(script);
  expect(await ask("Hello")).toMatchObject({ busy: false, error, messages: [{ state: "failed" }] });
  // The checks come before the question is sent, so a refused engine never sees it.
  expect(engine.received("prompt")).toEqual([]);
  expect(isRunning(engine.processes()[0]!.pid)).toBe(false);
  expect(await grantsLeft()).toBe(0);
});

// `hold` keeps the engine alive after the event before it, so the host has to end the turn itself.
// In the fourth case the run ends right after a tool call, with no closing text to use as an
// answer, which counts as a fault of the model.
it.each<[string, Step[], string]>([
  ["a forbidden tool", [{ tool: { name: "bash", args: { command: "ls" } } }, { say: "There." }], "policy"],
  ["a fault of an extension", [{ emit: { type: "extension_error" } }, { hold: "ever" }], "policy"],
  ["a provider's refusal", [{ fail: `401: key ${MODEL_KEY} is unknown` }], "authentication"],
  [
    "a last message that calls a tool",
    [readPlan, { emit: { type: "agent_end" } }, { hold: "ever" }],
    "model",
  ],
  ["an engine that dies", [{ exit: 1 }], "model"],
  ["a refused prompt", [{ refuse: "429 too many" }], "rateLimit"],
])("a reply ends with %s", async (_, steps, error) => {
  const { ask, engine, grantsLeft, published } = await openCopilot({ turns: [{ steps }] });
  const snapshot = await ask("Hello");
  expect(snapshot).toMatchObject({ busy: false, error, messages: [{ role: "user", state: "failed" }] });
  expect(isRunning(engine.processes()[0]!.pid)).toBe(false);
  expect(await grantsLeft()).toBe(0);
  // The provider's refusal above quotes the key in its message, so the raw text must reach neither
  // the page nor the log.
  expect(JSON.stringify([published, appLog.getRecent()])).not.toContain(MODEL_KEY);
});

it("stop ends the engine with all it started, and the conversation outlives a restart", async () => {
  // "Hello" doesn't contain "wait" and so gets the second turn; "Please wait" gets the one that
  // never finishes.
  const { ask, bridge, engine, grantsLeft, published, stop } = await openCopilot({
    start: { helper: true },
    turns: [{ match: "wait", steps: [readPlan, { hold: "ever" }] }, { steps: [{ say: "Hi." }] }],
  });
  await ask("Hello");
  const reply = ask("Please wait");
  // Once the read is published the engine is in the middle of its turn, and the stop below
  // interrupts real work.
  await expect.poll(() => published.at(-1)?.messages.at(-1)?.reads).toHaveLength(1);
  await expect(ask("And this?")).rejects.toThrow("busy");
  await expect(bridge.copilot.remember("Be brief.")).rejects.toThrow("busy");
  const elsewhere = { text: "open home", workspaceId: null, sharing: false, back: null, current: null };
  await expect(bridge.copilotNavigation.resolve({ requestId: "r", ...elsewhere })).rejects.toThrow(
    "Copilot busy",
  );

  const stopped = await bridge.copilot.stop();
  expect(stopped).toMatchObject({ busy: false, error: null });
  // Question, answer and the interrupted question: the refused "And this?" has left no message.
  expect(stopped.messages.map(({ state }) => state)).toEqual(["complete", "complete", "interrupted"]);
  // The waiting `ask` resolves with the stopped state instead of rejecting.
  expect(await reply).toEqual(stopped);
  // The last process belongs to the interrupted turn, as "Hello" had an engine of its own. The
  // helper it started is among the children and must go too.
  const { pid, children } = engine.processes().at(-1)!;
  for (const process of [pid, ...children]) await expect.poll(() => isRunning(process)).toBe(false);
  expect(await grantsLeft()).toBe(0);

  // Accepted now that no reply is running, and it puts a preference into the state that is
  // compared after the restart.
  await bridge.copilot.remember("Be brief.");
  const before = await bridge.copilot.get();
  await stop();
  const restarted = await startHost();
  expect(await restarted.bridge.copilot.get()).toEqual(before);
});

// The number is how many processes to wait for before stopping, and also how many there may be
// afterwards. With 0 the poll passes at once, so the stop comes before an engine exists, and none
// may start later.
it.each<[string, EngineScript["start"], number]>([
  ["before the engine is looked for", {}, 0],
  ["while the engine starts", { never: true }, 1],
  ["while an engine starts that won't end", { never: true, ignoreTerm: true }, 1],
])("stop %s leaves nothing behind", async (_, start, processes) => {
  const { ask, bridge, engine, grantsLeft } = await openCopilot({ start });
  const reply = ask("Hello");
  await expect.poll(() => engine.processes().length).toBeGreaterThanOrEqual(processes);
  const stopped = await bridge.copilot.stop();
  expect(stopped).toMatchObject({ busy: false, error: null, messages: [{ state: "interrupted" }] });
  expect(await reply).toEqual(stopped);
  for (const { pid } of engine.processes()) await expect.poll(() => isRunning(pid)).toBe(false);
  expect(engine.processes()).toHaveLength(processes);
  if (processes > 0) expect(await grantsLeft()).toBe(0);
});

it("without a shared workspace the engine has no tools, and without a key it isn't started", async () => {
  const { ask, bridge, engine, surface } = await openCopilot();
  // Without a surface there is no workspace to share, yet the question is still answered.
  expect(await ask("Hello", null)).toMatchObject({ error: null, messages: [{}, { role: "assistant" }] });
  expect(engine.processes()[0]!.env).toMatchObject({
    ORU_DESKTOP_READ_URL: "",
    ORU_DESKTOP_DRAFT_URL: "",
    ORU_DESKTOP_SEFA_POLICY: expect.stringContaining("Workspace read access is disabled"),
  });
  expect(await ask("Hello", { ...surface, workspaceId: "gone" })).toMatchObject({ error: "access" });

  expect(await bridge.copilot.setup()).toMatchObject({ error: null, credentials: { sefa: "available" } });
  // The key is looked for anew by each setup, so taking it out of the environment shows without a
  // restart.
  delete process.env.DEEPSEEK_API_KEY;
  expect(await bridge.copilot.setup()).toEqual({
    error: "authentication",
    credentials: { provider: "deepseek", model: "deepseek-flash", sefa: "missing", ziv: "missing" },
  });
  expect(await ask("Hello")).toMatchObject({ error: "authentication" });
  // The one process is from the first question. Neither the unknown workspace nor the missing key
  // got as far as starting another.
  expect(engine.processes()).toHaveLength(1);
});
