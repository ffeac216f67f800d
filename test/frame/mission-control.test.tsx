// @vitest-environment happy-dom
import { MissionControl } from "@renderer/frame/work/mission-control";
import type { WorkflowRunStatus } from "@shared/workflows/workflow-control";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { act, fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { show, workspace } from "./fixtures";

function run(name: string, status: WorkflowRunStatus, updatedAt = "2026-01-01") {
  return { workspaceId: "w", workspaceName: "Shop", runId: name, workflowName: name, status, updatedAt };
}

function runtimes(...all: Partial<SessionRuntimeInfo>[]): Record<string, SessionRuntimeInfo> {
  const idle = {
    workspaceId: "w",
    sessionPath: "/s",
    sessionId: null,
    status: "running",
    activity: null,
    active: false,
    pid: 1,
    error: null,
  } as const;
  return Object.fromEntries(
    all.map((fields, index) => [`r${index}`, { ...idle, runtimeId: `r${index}`, ...fields }]),
  );
}

const rows = () => screen.getAllByRole("listitem").map((row) => row.textContent);

test("live sessions: the active one first, and only the buttons that can work", () => {
  const sessionRuntimes = runtimes(
    { sessionId: "gone", status: "stopped" },
    { sessionId: "crashed", status: "stopped", activity: "failed", engine: "quon" },
    { sessionId: "done", activity: "completed" },
    { sessionId: "isolated", activity: "working", workspaceId: "tab" },
    { sessionId: "orphan", workspaceId: "removed" },
    { sessionPath: null, status: "starting", active: true },
  );
  const workspaces = [workspace("w", { name: "Shop" }), workspace("tab", { name: "Tab", kind: "worktree" })];
  show(<MissionControl />, { sessionRuntimes, workspaces }, { workflows: { list: async () => [] } });
  expect(rows()).toEqual([
    "Starting sessionShop · working",
    "crashedShop · failedOpen",
    "doneShop · completedOpenReview",
    "isolatedTab · workingOpenReview",
    "orphanUnknown project · idle",
  ]);
  screen.getByRole("img", { name: "Quon stopped with an error" });
  screen.getByText("1 needs attention");
});

test("the newest eight runs are listed, and all of them count", async () => {
  const finished = [..."abcdefg"].map((name) => run(name, "completed"));
  const runs = [run("undated", "paused", "soon"), ...finished, run("newest", "running", "2026-02-01")];
  show(<MissionControl />, {}, { workflows: { list: async () => runs } });
  await screen.findByRole("heading", { name: "Workflow activity 9" });
  expect(rows().map((text) => text.split("Shop")[0])).toEqual(["newest", ..."abcdefg"]);
  screen.getByText("1 needs attention");
});

test("one run is resumed at a time, and a refusal stays until the next try", async () => {
  const list = vi.fn(async () => [run("Audit", "paused"), run("Deploy", "failed")]);
  let answerFirst = (_reply: object) => {};
  const first = new Promise((resolve) => {
    answerFirst = resolve;
  });
  const control = vi
    .fn()
    .mockReturnValueOnce(first)
    .mockRejectedValueOnce(new Error("lost"))
    .mockResolvedValue({ ok: true });
  show(<MissionControl />, {}, { workflows: { list, control } });
  await screen.findByText("Audit");
  const press = (name: string) => act(async () => fireEvent.click(screen.getByRole("button", { name })));

  await press("Proceed");
  await press("Retry");
  expect(control.mock.calls).toEqual([["w", "Audit", "resume"]]);
  await act(async () => answerFirst({ ok: false }));
  screen.getByText("Could not proceed with Audit: control unavailable");

  await press("Retry");
  screen.getByText("Could not proceed with Deploy. Open the run for details.");
  list.mockResolvedValue([run("Deploy", "running")]);
  await press("Retry");
  expect([rows(), screen.queryByText(/Could not/)]).toEqual([["DeployShop · runningrunning"], null]);
});
