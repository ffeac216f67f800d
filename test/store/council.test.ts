import { rmSync } from "node:fs";
import type { CouncilRun } from "@renderer/store/council/council-run";
import { keptPlanChanges } from "@renderer/store/council/kept-plan";
import { DEFAULT_COUNCIL_CONFIG } from "@shared/council/council-config";
import { installConsultants, type ScriptedRun } from "@test/support/consultants";
import type { EngineScript } from "@test/support/engine-script";
import { tempDir } from "@test/support/sandbox";
import { expect, onTestFinished, test, vi } from "vitest";
import { isRunning } from "../engine/is-running";
import { openPage, pageWithWorkspace } from "./page";

const COUNCIL = {
  ...DEFAULT_COUNCIL_CONFIG,
  enabled: true,
  consensusMode: "arbiter",
  members: { oru: false, claude: true, codex: true },
} as const;

const waitingPlan = (workspaceId: string): CouncilRun => ({
  phase: "awaiting-approval",
  workspaceId,
  request: "Plan it",
  results: [],
  consensus: "Plan",
});

async function pageWithCouncil(
  oneShots: EngineScript["oneShots"],
  { trusted = true, ...consultant }: ScriptedRun & { trusted?: boolean } = {},
) {
  const { runs } = installConsultants({ claude: [consultant], codex: [consultant] });
  const world = await pageWithWorkspace({ script: { oneShots }, settings: { council: COUNCIL } });
  await world.host.bridge.permissionRules.setWorkspaceTrust(trusted);
  await world.page.state().startOru();
  return { ...world, runs };
}

test("a run goes through its phases alone, and only the approved plan reaches the session", async () => {
  const { page, engine, host } = await pageWithCouncil([
    { match: "impossible", exitCode: 1, stderr: "Cannot" },
    { match: "shorter", text: "Fix #42" },
    { text: "Merged" },
  ]);
  const phases = new Set<string | undefined>();
  let partials = {};
  page.store.subscribe(({ councilRun }) => {
    phases.add(councilRun?.phase);
    if (councilRun?.phase === "consulting") partials = councilRun.partials;
  });

  expect(page.state().runCouncil(" ")).toBe(false);
  expect(page.state().runCouncil("Plan it")).toBe(true);
  expect(page.state().runCouncil("And this")).toBe(false);
  await page
    .until((now) => now.councilRun)
    .toMatchObject({ phase: "awaiting-approval", request: "Plan it", consensus: "Merged" });
  expect([...phases]).toEqual(["detecting", "consulting", "merging", "awaiting-approval"]);
  expect(partials).toEqual({
    claude: expect.stringContaining("Plan 1"),
    codex: expect.stringContaining("Plan 1"),
  });

  await page.state().reviseCouncilPlan("impossible");
  expect(page.state().councilRun).toMatchObject({
    consensus: "Merged",
    reason: expect.stringMatching(/^Arbiter failed: /),
  });
  await page.state().reviseCouncilPlan("shorter");
  await Promise.all([page.state().approveCouncilPlan(), page.state().approveCouncilPlan()]);
  expect(page.state().councilRun).toBeNull();
  const prompts = engine.processes()[0]?.received.filter(({ type }) => type === "prompt");
  expect(prompts).toMatchObject([{ message: expect.stringMatching(/APPROVED PLAN:\nFix #42$/) }]);
  expect(await host.bridge.tags.getAll()).toEqual({});
});

test("a plan stays with its workspace while the user works in another", async () => {
  const { page, engine, host, workspace, folder } = await pageWithCouncil([{ text: "Merged" }]);
  const other = await host.bridge.workspace.create("beta", tempDir("beta"));
  page.state().runCouncil("Plan it");
  await page.state().activateWorkspace(other.id);
  await page.state().startOru();
  await page.until((now) => now.councilRun?.phase).toBe("awaiting-approval");
  expect(engine.oneShots().map(({ cwd }) => cwd)).toEqual([folder]);

  await page.state().approveCouncilPlan();
  expect(page.state().activeWorkspace?.id).toBe(workspace.id);
  const prompted = engine
    .processes()
    .filter(({ received }) => received.some(({ type }) => type === "prompt"));
  expect(prompted.map(({ cwd }) => cwd)).toEqual([folder]);
});

test("each workspace's plan waits for its user, whatever the council does for another", async () => {
  const stored = new Map<string, string>();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
    removeItem: (key: string) => void stored.delete(key),
  });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { page, host, workspace } = await pageWithCouncil([
    { match: "first", text: "For alpha" },
    { match: "second", text: "For beta" },
    { exitCode: 1 },
  ]);
  const beta = await host.bridge.workspace.create("beta", tempDir("beta"));
  const shows = (expected: object | null) =>
    page.until((now) => now.councilRun).toEqual(expected && expect.objectContaining(expected));
  async function ask(request: string) {
    await page.until(() => page.state().runCouncil(request)).toBe(true);
  }
  await ask("first");
  await shows({ consensus: "For alpha" });
  await page.state().activateWorkspace(beta.id);
  await host.bridge.permissionRules.setWorkspaceTrust(true);
  await page.state().startOru();
  await ask("hopeless");
  await shows({ phase: "refused" });
  await page.state().activateWorkspace(workspace.id);
  await shows({ consensus: "For alpha" });

  await page.state().activateWorkspace(beta.id);
  await page.idle();
  await ask("second");
  await shows({ consensus: "For beta" });
  await page.state().activateWorkspace(workspace.id);
  await shows({ consensus: "For alpha" });
  page.state().cancelCouncil();
  await shows(null);
  await page.state().activateWorkspace(beta.id);
  await shows({ consensus: "For beta" });
  await page.idle();
  await page.state().approveCouncilPlan();
  await page.state().activateWorkspace(workspace.id);
  const keptKeys = () => [...stored.keys()].filter((key) => key.includes("council"));
  expect([page.state().councilRun, keptKeys()]).toEqual([null, []]);

  // As the version before kept it.
  page.close();
  stored.set("oru-desktop.council-plan", JSON.stringify(waitingPlan(workspace.id)));
  stored.set("oru-desktop.council-changes", "Shorter");
  const updated = await openPage(host);
  expect(updated.state().councilRun).toEqual(waitingPlan(workspace.id));
  expect(keptPlanChanges(workspace.id)).toBe("Shorter");
  updated.state().cancelCouncil();
  expect(keptKeys()).toEqual([]);
});

test("a plan goes to the conversation that asked for it, and to a new one when that is gone", async () => {
  const { page } = await pageWithCouncil([{ text: "Merged" }]);
  const tabs = () => Object.keys(page.state().sessionRuntimes);
  async function planElsewhere(approveAfter: (asker: string) => unknown) {
    await page.say("hello");
    const asker = page.state().activeSessionRuntimeId!;
    page.state().runCouncil("Plan it");
    await page.state().createNewSession();
    await page.idle();
    await page.say("something else");
    await page.until((now) => now.councilRun?.phase).toBe("awaiting-approval");
    await approveAfter(asker);
    await page.state().approveCouncilPlan();
    await page.idle();
    return asker;
  }
  expect(await planElsewhere(() => {})).toBe(page.state().activeSessionRuntimeId);
  expect(page.chat().at(0)).toBe("user: hello");
  expect(page.chat().at(-2)).toMatch(/APPROVED PLAN:\nMerged$/);

  let known: string[] = [];
  await planElsewhere(async (asker) => {
    const { sessionPath } = page.state().sessionRuntimes[asker]!;
    await page.state().closeSessionTab(asker);
    rmSync(sessionPath!);
    known = tabs();
  });
  expect(known).not.toContain(page.state().activeSessionRuntimeId);
  expect(page.chat()).toEqual([expect.stringMatching(/APPROVED PLAN/), expect.anything()]);
});

test("a cancelled run ends its tools, and a refused one leaves the screen", async () => {
  const { page, runs } = await pageWithCouncil([], { hang: true });
  page.state().runCouncil("Plan it");
  await expect.poll(() => [...runs("claude"), ...runs("codex")]).toHaveLength(2);
  const pids = [...runs("claude"), ...runs("codex")].map(({ pid }) => pid);
  page.state().cancelCouncil();
  expect(page.state().councilRun).toBeNull();
  await expect.poll(() => pids.some(isRunning)).toBe(false);
  expect(page.state().councilRun).toBeNull();

  page.store.setState({ settings: { ...page.state().settings!, council: { ...COUNCIL, enabled: false } } });
  page.state().runCouncil("Plan it");
  await page.until((now) => now.councilRun?.phase).toBe("refused");
  page.state().cancelCouncil();
  expect(page.state().councilRun).toBeNull();
});

test("no outside tool starts in a folder before the user trusts it", async () => {
  const { page, host, folder, runs } = await pageWithCouncil([{ text: "Merged" }], { trusted: false });
  page.state().runCouncil("Plan it");
  expect(await page.answer(false)).toMatchObject({ detail: folder, focusCancel: true });
  await page.until((now) => now.councilRun?.phase).toBe("refused");
  expect(runs("claude")).toEqual([]);

  page.state().runCouncil("Plan it");
  await page.answer(true);
  await page.until((now) => now.councilRun?.phase).toBe("awaiting-approval");
  expect(await host.bridge.permissionRules.workspaceStatus()).toMatchObject({ trusted: true });
});

test("without a plan from anyone the run is refused, with the results on view", async () => {
  const { page } = await pageWithCouncil([], { exit: 1, raw: "" });
  page.state().runCouncil("Plan it");
  await page
    .until((now) => now.councilRun)
    .toMatchObject({
      phase: "refused",
      reason: expect.stringContaining("No consultant produced a plan"),
      results: [{ status: "errored" }, { status: "errored" }],
    });
  expect(Object.values(page.state().returnedDrafts)).toEqual([{ text: "Plan it", attachments: [] }]);
});

test("without a running engine no run begins, and an approved plan waits for one", async () => {
  const { page, engine, workspace } = await pageWithWorkspace({
    script: { start: { crash: 99 } },
    settings: { council: COUNCIL },
  });
  expect(page.state().runCouncil("Plan it")).toBe(false);

  page.store.setState({ councilRun: waitingPlan(workspace.id) });
  await page.state().approveCouncilPlan();
  expect(page.state()).toMatchObject({ oruStatus: "error", councilRun: { consensus: "Plan" } });
  engine.script({});
  await page.state().approveCouncilPlan();
  expect(page.state().councilRun).toBeNull();
  expect(engine.received("prompt")).toHaveLength(1);
});

test("a cancelled revision doesn't come back", async () => {
  const { page, workspace } = await pageWithCouncil([{ text: "Revised" }]);
  page.store.setState({ councilRun: waitingPlan(workspace.id) });
  const revising = page.state().reviseCouncilPlan("shorter");
  page.state().cancelCouncil();
  await revising;
  expect(page.state().councilRun).toBeNull();
});
