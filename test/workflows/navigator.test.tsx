// @vitest-environment happy-dom
import { WorkflowButton } from "@renderer/frame/status/workflow-button";
import { useAppStore } from "@renderer/store/app-store";
import { isLongResultText, resultLabel } from "@renderer/workflows/result/result-rules";
import { WorkflowResult } from "@renderer/workflows/result/workflow-result";
import { formatCost, formatDuration, formatTokens } from "@renderer/workflows/run-figures";
import { WorkflowNavigator } from "@renderer/workflows/workflow-navigator";
import { resolveRunSessionId } from "@shared/workflows/run-scope";
import type { WorkflowRunDetail, WorkflowRunSummary } from "@shared/workflows/workflow-run";
import { show, workspace } from "@test/frame/fixtures";
import { act, fireEvent, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));
const text = () => document.body.textContent;

async function press(name: string) {
  fireEvent.click(screen.getByRole("button", { name }));
  await pass();
}

const step = { id: 1, label: "Reader", status: "running", hasHistory: true, transcriptSource: "run-history" };

/** The navigator on one run, which the test may change. */
async function navigate(fields: object = {}, state = {}) {
  const history = [{ role: "user", kind: "toolResult", text: "**raw**", timestamp: "no time" }];
  const run = {
    ...{ workspaceId: "w", workspaceName: "Shop", cwd: "/shop", runId: "r", workflowName: "audit" },
    ...{
      status: "running",
      phases: [],
      logs: [],
      startedAt: "1",
      updatedAt: "1",
      agents: [{ ...step, history }],
    },
    ...fields,
  } as unknown as WorkflowRunDetail;
  const workflows = {
    list: vi.fn(async () => [{ ...run }]),
    getRun: vi.fn(async () => ({ ...run })),
    control: vi.fn(async (): Promise<object> => ({ ok: true })),
  };
  show(<WorkflowNavigator onClose={() => {}} />, state, { workflows });
  await pass();
  return { run, ...workflows };
}

test("figures and labels", () => {
  expect([0, 999, 1150, 9999, 10_000].map((n) => formatTokens(n)).join()).toBe(
    ",999 tok,1.2k tok,10.0k tok,10k tok",
  );
  expect([-1, 0.005, 0.01].map((n) => formatCost(n)).join()).toBe(",$0.0050,$0.01");
  expect([500, 59_999, 3_725_000].map((n) => formatDuration(n)).join()).toBe("1s,60s,62m 5s");
  expect(["step2Notes", "created_at", "__"].map(resultLabel)).toEqual(["Step2 Notes", "Created at", "__"]);
  expect(["snake_case", "x".repeat(140), "__init__", "# a"].map(isLongResultText)).toEqual([
    false,
    false,
    true,
    true,
  ]);
  expect(["t_a_b", "_a", "t_", "t"].map((stem) => resolveRunSessionId(null, stem))).toEqual([
    "a_b",
    null,
    null,
    null,
  ]);
});

test.each([
  ["Done.", "Markdown reportDone."],
  ["{}", "0 sectionsThe workflow returned an empty object."],
  ["null", "emptyOutputemptyNone"],
  ['{"a": [1, "", true, {}]}', "1 sectionA4 items1EmptyYesItem 4"],
  ['[{"name": " ", "id": "x7", "Title": 1}]', "1 itemOutput1 item01x7No detailsNo additional details."],
  [JSON.stringify(Array(45).fill({})), "40Item 40No details+ 5 more items"],
])("the result %#", (result, ending) => {
  show(<WorkflowResult text={result} />, {}, {});
  expect(text().slice(-ending.length)).toBe(ending);
});

test("a scope hides other runs, unless it names no workspace, and leads to them when it has none", async () => {
  await navigate({ status: "failed" }, { workflowPanelWorkspaceId: "discovered" });
  expect(text()).toContain("1 recorded");
  expect(text()).not.toContain("active");
  await press("audit");
  act(() => useAppStore.getState().openWorkflowRunsForSession("another"));
  expect(text()).toContain("No runs for this session");
  await press("All workflow runs");
  expect(text()).toContain("1 recorded");
});

test("a transcript survives a bad time and a failed refresh, and closes when its step is gone", async () => {
  const { run, getRun } = await navigate();
  await press("audit");
  await press("Reader");
  getRun.mockRejectedValueOnce(new Error("No"));
  await pass(900);
  expect(text()).toContain("user · toolResult**raw**");
  run.agents = [];
  await pass(900);
  screen.getByRole("heading", { name: "Workflow detail" });
});

test("a late refresh doesn't reopen a run, and one that can't be opened says so", async () => {
  const { run, getRun } = await navigate();
  await press("audit");
  getRun.mockImplementationOnce(() => new Promise((resolve) => setTimeout(resolve, 100, run)));
  await pass(900);
  await press("All workflow runs");
  await pass(100);
  getRun.mockRejectedValueOnce(new Error("Workflow run not found"));
  await press("audit");
  expect(screen.getByRole("alert").textContent).toBe("Workflow run not found");
});

test("a finished run is not polled, yet follows a resume; a refusal shows for six seconds", async () => {
  const { run, getRun, control } = await navigate({ status: "failed" });
  await press("audit");
  control.mockResolvedValueOnce({ ok: false, reason: "no-oru" });
  await press("Resume run");
  await pass(5900);
  expect(text()).toContain("Oru is not running for this workspace");
  await pass(100);
  expect(screen.queryByRole("alert")).toBeNull();
  expect(getRun).toHaveBeenCalledTimes(1);

  await press("Resume run");
  expect(text()).toContain("Resume requested");
  await pass(2000);
  Object.assign(run, { status: "running", updatedAt: "2" });
  await pass(900);
  screen.getByRole("button", { name: "Abort run" });
});

test("a double click on a card doesn't abort its run, and a button that goes hands the focus on", async () => {
  const { run, control } = await navigate();
  await press("audit");
  const abort = screen.getByRole("button", { name: "Abort run" });
  abort.focus();
  fireEvent.click(abort, { detail: 2 });
  expect(control).not.toHaveBeenCalled();
  run.status = "failed";
  await pass(900);
  expect(document.activeElement).toBe(screen.getByRole("button", { name: "All workflow runs" }));
});

test("a path is a link only in a run of the active workspace", async () => {
  await navigate({ resultText: "See `src/split.js`." }, { activeWorkspace: workspace("w") });
  await press("audit");
  fireEvent.click(screen.getByRole("tab", { name: "Results" }));
  screen.getByRole("link", { name: "src/split.js" });
  act(() => useAppStore.setState({ activeWorkspace: workspace("another") }));
  expect(screen.queryByRole("link")).toBeNull();
});

test("the status bar's count follows a run to its end, and then asks no more", async () => {
  const run = { status: "running" } as WorkflowRunSummary;
  const list = vi.fn(async () => [{ ...run }]);
  show(<WorkflowButton />, { workflowRuns: [{ ...run }] }, { workflows: { list } });
  await pass();
  expect(text()).toBe("1 workflow");
  run.status = "completed";
  await pass(5000);
  expect(text()).toBe("workflows");
  list.mockClear();
  await pass(20_000);
  expect(list).not.toHaveBeenCalled();
});

test("a run that both engines hold leaves no row behind when the list changes", async () => {
  const { run, list } = await navigate();
  for (const runs of [
    [run, run],
    [{ ...run, runId: "new" }, run, run],
  ]) {
    list.mockResolvedValue(runs);
    await pass(900);
  }
  expect(screen.getAllByRole("listitem")).toHaveLength(3);
});
