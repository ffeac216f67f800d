// @vitest-environment happy-dom
import { StatusBar } from "@renderer/frame/status-bar";
import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import type { WorkflowRunSummary } from "@shared/workflows/workflow-run";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { renderWithTexts } from "@test/support/render";
import { fireEvent, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";

const run = (workspaceId: string, status: string) => ({ workspaceId, status }) as WorkflowRunSummary;
const session = (state: object) => state as AppState["sessionState"];
const BACKGROUND = {
  workflowRuns: [run("a", "running"), run("a", "failed"), run("b", "paused")],
  pendingPromptCounts: { a: 2, b: 1 },
};

function show(state: Partial<AppState>) {
  const unanswered = () => new Promise(() => {});
  vi.stubGlobal("oruDesktop", {
    git: { status: unanswered, localBranches: unanswered },
    workflows: { list: unanswered },
    onFileChange: () => () => {},
  });
  useAppStore.setState({ ...useAppStore.getInitialState(), ...state });
  const { container } = renderWithTexts(<StatusBar />);
  return [...container.querySelectorAll(".status-item")].map((item) => item.textContent).filter(Boolean);
}

test.each<[Partial<AppState>, string[]]>([
  [{ sessionStats: { cost: 0 } }, ["Oru stopped", "workflows"]],
  [BACKGROUND, ["Oru stopped", "3 Oru prompts waiting", "2 workflows"]],
  [
    { ...BACKGROUND, activeWorkspace: { id: "a" } as WorkspaceRecord },
    ["Oru stopped", "1 Oru prompt waiting", "1 workflow"],
  ],
  [
    {
      oruEngine: "quon",
      oruStatus: "running",
      oruPid: 4821,
      isStreaming: true,
      pendingSteering: ["a", "b"],
      pendingFollowUp: ["c"],
    },
    ["Quon running (PID: 4821)", "streaming", "2 steer queued", "1 follow-up queued", "workflows"],
  ],
  [
    { sessionStats: { cost: 1.5, contextUsage: { percent: 41.6, tokens: 83_200, contextWindow: 200_000 } } },
    ["Oru stopped", "workflows", "42%", "compact", "$1.50"],
  ],
])("reports %j", (state, items) => {
  expect(show(state)).toEqual(items);
});

test("a context of unknown size, while it is being compacted", () => {
  show({
    sessionStats: { contextUsage: { percent: null, tokens: null, contextWindow: 200_000 } },
    sessionState: session({ isCompacting: true }),
  });
  expect(screen.getByText("0%").dataset.tooltip).toBe("Context: ? / 200,000 tokens");
  expect(screen.getByRole("button", { name: "compacting…" })).toHaveProperty("disabled", true);
});

test("the workflow button closes a panel of any scope, and opens the session's runs", () => {
  show({ sessionState: session({ sessionId: "s1" }), workflowPanelOpen: true, workflowPanelFilter: "other" });
  fireEvent.click(screen.getByLabelText(/^Open workflow runs/));
  expect(useAppStore.getState().workflowPanelOpen).toBe(false);
  fireEvent.click(screen.getByLabelText(/^Open workflow runs/));
  expect(useAppStore.getState()).toMatchObject({ workflowPanelOpen: true, workflowPanelFilter: "s1" });
});
