/*
 * Checks how the council's command-line tools are found, stopped at their time limit and chosen as
 * members. The search runs on a made-up machine, the time limit on a real process with faked
 * timers, and the choice on plain data.
 */
import { findInstalledTool } from "@main/council/agent-detection";
import { runConsultant } from "@main/council/consultant-run";
import { RESOLUTION_DEPS, type ResolutionDeps } from "@main/engine/lookup/resolution-deps";
import { sendSignal } from "@main/util/reaper";
import { councilChannels } from "@shared/council/channels";
import { DEFAULT_COUNCIL_CONFIG } from "@shared/council/council-config";
import { resolveActiveMembers } from "@shared/council/council-rules";
import { installConsultants } from "@test/support/consultants";
import { tempDir } from "@test/support/sandbox";
import { expect, onTestFinished, test, vi } from "vitest";

/**
 * A machine on which just the listed files exist. rest is spread last, so a test can replace the
 * platform, the environment or the captured output.
 */
function machine(files: string[], rest: Partial<ResolutionDeps>): ResolutionDeps {
  const exists = async (path: string) => files.includes(path);
  return {
    ...RESOLUTION_DEPS,
    isWindows: false,
    exists,
    isDirectory: async () => false,
    capture: async () => null,
    ...rest,
  };
}

test("a tool is looked for on PATH, then under npm's prefix, then in the usual places", async () => {
  const places = [
    "/path/claude",
    "/npm/bin/claude",
    "/usr/local/bin/claude",
    "/home/u/.npm-global/bin/claude",
  ];
  // The prefix ends in a line break, as a command prints it, and has to be trimmed before
  // bin/claude is added.
  const rest = { env: { PATH: "bin:/path", HOME: "/home/u" }, capture: async () => "/npm\n" };
  for (const first of [0, 1, 2, 3, 4]) {
    // Each round drops the front place, so the next one must be found; in round 4 none is left and
    // the answer is null. bin/claude exists throughout, yet the relative PATH entry bin must not
    // lead to it.
    const deps = machine(["/npm", "bin/claude", ...places.slice(first)], rest);
    expect(await findInstalledTool("claude", deps)).toBe(places[first] ?? null);
  }
  const shim = "C:\\Roaming\\npm\\claude.cmd";
  expect(
    await findInstalledTool("claude", machine([shim], { isWindows: true, env: { APPDATA: "C:\\Roaming" } })),
  ).toBe(shim);
});

test("at its time limit a run answers at once, and a tool that won't end is killed", async () => {
  const { runs } = installConsultants({ claude: [{ hang: true, ignoreTerm: true }] });
  // Just these two are faked. setImmediate stays real, and onChunk needs it.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());

  // Output shows that the tool is running, and only then does time jump to the limit. The check
  // keeps a late call from moving timers that are real again.
  const onChunk = () => vi.isFakeTimers() && vi.advanceTimersByTime(10_000);
  const result = await runConsultant("claude", "Plan", {
    cwd: tempDir(),
    timeoutMs: 10_000,
    onChunk: () => setImmediate(onChunk),
  });
  expect(result).toEqual({ id: "claude", status: "timed-out" });
  // The tool ignores the request to end, so it takes these further three seconds until it is
  // killed.
  vi.advanceTimersByTime(3_000);
  vi.useRealTimers();
  // Signal 0 only asks whether the process still exists. The polling needs real timers, hence the
  // switch back before it.
  await expect.poll(() => sendSignal(runs("claude")[0]!.pid, 0)).toBe(false);
});

// The result is a whole number of seconds: 0 is raised to 10, 5000 cut to 600, 30.5 rounded up to
// 31, and soon falls back to 240.
test.each([
  [undefined, 240],
  ["soon", 240],
  [0, 10],
  ["30.5", 31],
  [5000, 600],
])("a time limit of %j becomes %i seconds", (timeoutSeconds, seconds) => {
  const payload = { request: "r", members: ["oru"], consensusMode: "debate", timeoutSeconds };
  expect(councilChannels.runConsultants.args[0].parse(payload).timeoutSeconds).toBe(seconds);
});

test("a council needs to be on, and two members that are wanted and installed", () => {
  const detected = [
    { id: "codex", found: true },
    { id: "claude", found: false },
    { id: "oru", found: true },
  ] as const;
  const config = { ...DEFAULT_COUNCIL_CONFIG, enabled: true };
  // codex comes first among the detected tools but oru first in the result, so the order is not
  // that of detection.
  expect(resolveActiveMembers(config, detected)).toEqual({ canRun: true, active: ["oru", "codex"] });
  expect(resolveActiveMembers(DEFAULT_COUNCIL_CONFIG, detected)).toMatchObject({
    reason: "Council planning is disabled in Settings.",
  });
  // claude is not installed and codex not wanted, which leaves oru alone, one short of two.
  expect(
    resolveActiveMembers({ ...config, members: { ...config.members, codex: false } }, detected),
  ).toMatchObject({
    canRun: false,
    reason: expect.stringContaining("at least 2 agents"),
  });
});
