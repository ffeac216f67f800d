/*
 * Runs the council through a started host, with scripted command-line tools as its agents. The
 * consultants plan first, once in arbiter mode and up to twice in a debate; the arbiter then
 * merges their plans or revises one. Each tool's runs are recorded with arguments, prompt and
 * folder, so the tests check what an agent was told as well as what came back. councilOf prepares
 * the home, the tools, the host and the active workspace, in that order.
 */
import { rmSync } from "node:fs";
import { join } from "node:path";
import { setOruExecutableOverride } from "@main/engine/lookup/oru-cli";
import { workspaceTrustStore } from "@main/trust/workspace-trust";
import type { CouncilAgentId } from "@shared/council/council-config";
import type { CouncilProgress } from "@shared/council/types";
import { installConsultants } from "@test/support/consultants";
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

const request = "Add a search";
const timeoutSeconds = 240;

/**
 * Each list in script holds the runs of one member in order. An empty entry, or a run beyond the
 * end of the list, gives a default plan that counts the runs, such as Plan 2 of oru.
 */
async function councilOf(script: Parameters<typeof installConsultants>[0], engine: "oru" | "quon" = "oru") {
  const { home } = freshHome();
  const { bin, runs } = installConsultants({ oru: [], ...script });
  const { bridge, invoke } = await startHost();
  setOruExecutableOverride(join(bin, "oru"), engine);
  const folder = tempDir();
  await bridge.workspace.setActive((await bridge.workspace.create("Project", folder)).id);
  const progress: CouncilProgress[] = [];
  // Listening starts before any consultant runs, so no chunk is missed.
  bridge.council.onProgress((event) => progress.push(event));

  return {
    ...{ council: bridge.council, invoke, runs, folder, home },
    // The chunks of the members share one list; this picks those of one member and joins them in
    // the order they came.
    shown: (member: CouncilAgentId) =>
      progress.flatMap(({ id, chunk }) => (id === member ? [chunk] : [])).join(""),
    consult: async (
      consensusMode: "arbiter" | "debate",
      members: CouncilAgentId[] = ["oru", "claude", "codex"],
    ) => (await bridge.council.runConsultants({ request, members, consensusMode, timeoutSeconds })).results,
  };
}

test("every member plans read-only in the workspace; reasoning is shown but is no part of a plan", async () => {
  const { council, consult, runs, shown, folder } = await councilOf({
    oru: [{ plan: " Index it 索引\n", thinking: "Hmm." }],
    claude: [{ plan: "Draft", final: "Final", thinking: "Hidden" }],
    codex: [{ plan: "Grep it", thinking: "Reading" }],
  });
  expect((await council.detect()).agents).toEqual(
    ["oru", "claude", "codex"].map((id) => ({ id, found: true })),
  );
  // A plan is trimmed, and the final text of claude takes the place of its draft.
  expect(await consult("arbiter")).toEqual([
    { id: "oru", status: "contributed", plan: "Index it 索引" },
    { id: "claude", status: "contributed", plan: "Final" },
    { id: "codex", status: "contributed", plan: "Grep it" },
  ]);
  // What is shown is the stream as it came: untrimmed, with the reasoning of oru and codex, and
  // with the draft of claude instead of its final text.
  expect([shown("oru"), shown("claude"), shown("codex")]).toEqual([
    "Hmm. Index it 索引\n",
    "Draft",
    "Reading\nGrep it",
  ]);
  expect(runs("codex")).toMatchObject([
    {
      cwd: folder,
      args: ["exec", "--json", "--sandbox", "read-only"],
      prompt: expect.stringContaining(`\n\nREQUEST:\n${request}`),
    },
  ]);
  // Each tool is kept from writing in its own way: codex by a read-only sandbox, oru by leaving
  // out tools, and claude by its plan mode.
  expect(runs("oru")[0]?.args.join(" ")).toContain("--exclude-tools bash,edit,write");
  expect(runs("claude")[0]?.args.join(" ")).toContain("--permission-mode plan");
});

test("in a debate each contributor reads only the others' plans, and its second run is what counts", async () => {
  const { consult, runs } = await councilOf({
    claude: [{}, { raw: "", exit: 2 }],
    codex: [{ stderr: " no login\n", exit: 1 }],
  });
  // claude had a plan in the first round, but the failure in the second is what counts. With
  // nothing on stderr the exit code becomes the message; codex has a text there, which is trimmed.
  expect(await consult("debate")).toEqual([
    { id: "oru", status: "contributed", plan: "Plan 2 of oru" },
    { id: "claude", status: "errored", error: "exit code 2" },
    { id: "codex", status: "errored", error: "no login" },
  ]);
  // The pattern runs to the end of the prompt and has room for one plan, so oru reads neither its
  // own nor anything from codex. The marker lines set the plan apart as untrusted text.
  expect(runs("oru")[1]?.prompt).toMatch(
    /OTHER PLANS:\n=+ BEGIN UNTRUSTED PROPOSED PLAN FROM Claude =+\n.+\nPlan 1 of claude\n=+ END[^\n]+$/,
  );
  // A member that failed in the first round gets no second run.
  expect(runs("codex")).toHaveLength(1);
});

test("one contribution makes no debate; output that is no stream is the plan itself", async () => {
  const { consult } = await councilOf({
    oru: [{ raw: "null\nplain plan" }],
    claude: [{ raw: "Out of credit", exit: 1 }],
  });
  // claude fails, so oru has nobody to debate with and its first plan stands; a second run would
  // have given Plan 2 of oru. The line null is valid JSON but no event of a stream, and it must
  // stay in the plan.
  expect(await consult("debate", ["claude", "oru"])).toEqual([
    { id: "claude", status: "errored", error: "Out of credit" },
    { id: "oru", status: "contributed", plan: "null\nplain plan" },
  ]);
});

test("the arbiter merges the valid contributions only, and revises with its plan at hand", async () => {
  const { council, invoke, runs, folder, home } = await councilOf(
    { oru: [{}, {}, { stderr: "Overloaded", exit: 1 }] },
    "quon",
  );
  // Sent by invoke, since the typed bridge would not accept such a list. The null and the unknown
  // member are dropped without failing the merge.
  const results = [
    null,
    { id: "stranger", status: "contributed", plan: "Smuggled" },
    { id: "codex", status: "contributed", plan: "Grep it" },
  ];
  expect(await invoke("council:arbiter", [{ kind: "merge", request, results }])).toEqual({
    plan: "Plan 1 of oru",
  });

  // A process can't start in a folder that is gone, so the revision is expected to run in the home
  // folder.
  rmSync(folder, { recursive: true });
  const revise = () =>
    council.arbiter({ kind: "revise", request, plan: "Old", feedback: "Shorter", timeoutSeconds });
  expect(await revise()).toEqual({ plan: "Plan 2 of oru" });
  // The second revision is the third run of oru, the one scripted to fail. Its stderr becomes the
  // message of the rejection.
  await expect(revise()).rejects.toThrow("Overloaded");

  const [merge, revision] = runs("oru");
  expect(merge?.args.slice(-3)).toEqual(["--tools", "read,grep,glob", "--no-extensions"]);
  expect(merge?.prompt).toContain("\nGrep it\n===== END UNTRUSTED PROPOSED PLAN FROM Codex =====");
  expect(merge?.prompt).not.toContain("Smuggled");
  expect(revision).toMatchObject({
    cwd: home,
    prompt: expect.stringMatching(/PLAN:\nOld\n\nREQUESTED CHANGES:\nShorter$/),
  });
});

test("malformed requests are refused for the first thing that is wrong", async () => {
  freshHome();
  const { invoke } = await startHost();
  // Valid as it stands. It passes the checks of its fields and fails just because this host has no
  // active workspace.
  const run = { request, members: ["oru"], consensusMode: "debate" };
  // Several payloads are wrong in more than one way, and the message shows which check comes
  // first: kind x without a request is refused for the request, and with one for its kind.
  const refusals = [
    ["council:run-consultants", [], "Council run payload must be an object"],
    ["council:run-consultants", { request: " " }, "Council run request must be a non-empty string"],
    [
      "council:run-consultants",
      { ...run, members: ["oru", "x"] },
      "Council run members must be a non-empty list of known agents",
    ],
    [
      "council:run-consultants",
      { ...run, consensusMode: "vote" },
      'consensusMode must be "arbiter" or "debate"',
    ],
    ["council:run-consultants", run, "No active workspace"],
    ["council:arbiter", null, "Council arbiter payload must be an object"],
    ["council:arbiter", { kind: "x" }, "Council arbiter request must be a non-empty string"],
    ["council:arbiter", { request, kind: "x" }, 'Council arbiter kind must be "merge" or "revise"'],
    ["council:arbiter", { request, kind: "merge" }, "merge requires a results array"],
    ["council:arbiter", { request, kind: "revise" }, "revise requires a non-empty plan"],
    [
      "council:arbiter",
      { request, kind: "revise", plan: "p", feedback: "\n" },
      "revise requires non-empty feedback",
    ],
  ] as const;
  for (const [channel, payload, message] of refusals)
    await expect(invoke(channel, [payload])).rejects.toThrow(message);
});

test("Quon loads a project's extensions for the council only once the folder is trusted", async () => {
  const { consult, runs, folder } = await councilOf({}, "quon");
  await consult("arbiter", ["oru"]);
  await workspaceTrustStore.trust(folder);
  await consult("arbiter", ["oru"]);
  // Before the folder is trusted the arguments end in --no-extensions; afterwards that flag is
  // gone and the list of tools comes last. Both runs use the same host, so trust takes effect
  // without a restart.
  expect(runs("oru").map(({ args }) => args.at(-1))).toEqual(["--no-extensions", "read,grep,glob"]);
});
