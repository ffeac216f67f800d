/*
 * Gives `copilotSurface` the state of the app and checks the description of the screen that goes
 * to the assistant with a question. A helper starts from a home view, lets a test override single
 * fields and passes each result through `isCopilotSend`, so a description that the shared check
 * refuses fails the test that built it. The cases turn on which part of the state counts: a target
 * or record still held must not be reported on a view that does not show it.
 */
import { copilotSurface } from "@renderer/assistant/copilot-surface";
import { isCopilotSend } from "@shared/assistant/copilot";
import { t } from "@shared/i18n/translate";
import { recordReference } from "@test/support/records/records";
import { expect, test } from "vitest";

type Seen = Parameters<typeof copilotSurface>[0];

const workspace = (id: string, name: string) => ({ id, name }) as Seen["workspaces"][number];
const trip = recordReference("trip", "1");
/**
 * This name differs from the list's `Travel` for the same id; the expected `project` shows that
 * the list wins.
 */
const visit = {
  workspaceId: "w2",
  workspaceName: "Old name",
  section: "record",
  record: trip,
  nonce: 1,
} as const;
const record = { workspaceId: "w2", reference: trip, title: "Peru", entity: "Trip" };

function surface(fields: Partial<Seen>) {
  const seen: Seen = {
    currentView: "home",
    activeWorkspace: workspace("w1", "Harbour"),
    workspaces: [workspace("w1", "Harbour"), workspace("w2", "Travel")],
    workflowPanelOpen: false,
    sessionList: [],
    sessionRuntimes: {},
    sessionFile: undefined,
    target: null,
    pageId: undefined,
    record: null,
    ...fields,
  };
  const told = copilotSurface(seen, t);
  expect(isCopilotSend({ text: "Where am I?", surface: told })).toBe(true);
  return told;
}

test("a record is described while it is the one on screen", () => {
  const shown = surface({ currentView: "project", target: visit, record: { ...record, viewedVersion: 2 } });
  expect(shown).toMatchObject({ label: "Peru", project: "Travel", workspaceId: "w2", pageId: null });
  expect(shown.summary).toContain(
    "Viewing Trip: Peru. overview. Plan version 2. Current plan. Record identity: {",
  );
  // The record held is trip 2 while the target points at trip 1, so the label falls back to the
  // workspace's name.
  const other = { ...record, reference: recordReference("trip", "2") };
  expect(surface({ currentView: "project", target: visit, record: other }).label).toBe("Travel");
  expect(surface({ currentView: "home", target: visit, record })).toMatchObject({
    label: "Home",
    project: null,
    workspaceId: null,
  });
});

test("the workflow browser hides the workspace, but not which page is open", () => {
  const target = { ...visit, section: "pages", record: undefined, pageId: "plan" } as const;
  // `toEqual` compares the whole object, so an added field that told of the workspace would fail
  // here.
  expect(surface({ currentView: "project", target, pageId: "plan", workflowPanelOpen: true })).toEqual({
    version: 1,
    view: "workflows",
    label: "Workflows",
    project: null,
    task: null,
    workspaceId: null,
    pageId: "plan",
    summary: "The workflow run browser is open; run details are not shared.",
  });
});

test("the page is the one that the user turned to, not the one they came by", () => {
  const target = { ...visit, section: "pages", record: undefined, pageId: "plan" } as const;
  // `plan` is where the target led and `packing` is what is open; on the home view neither is
  // told.
  expect(surface({ currentView: "project", target, pageId: "packing" }).pageId).toBe("packing");
  expect(surface({ currentView: "home", target, pageId: "packing" }).pageId).toBeNull();
});

test("names are cut, a conversation is named, and the running tasks are counted", () => {
  const long = surface({ currentView: "project", activeWorkspace: workspace("w1", "n".repeat(300)) });
  expect([long.label.length, long.project?.length]).toEqual([180, 180]);

  const session = { path: "/s/1.jsonl", sessionId: "1", name: "Fix the boat" } as Seen["sessionList"][number];
  const chat = { sessionList: [session], sessionFile: "/s/1.jsonl" };
  expect(surface({ ...chat, currentView: "chat" })).toMatchObject({
    task: "Fix the boat",
    workspaceId: "w1",
  });
  // The same session is still selected, yet the diff view does not name it.
  expect(surface({ ...chat, currentView: "diff" }).task).toBeNull();

  const runtimes = ["working", "working", "needs-approval", "completed"].map((activity) => ({ activity }));
  // Spreading the array gives an object with the keys 0 to 3, one for each session: two work, one
  // waits for approval, and the completed one adds to neither count.
  const sessionRuntimes = { ...runtimes } as unknown as Seen["sessionRuntimes"];
  expect(surface({ currentView: "mission-control", sessionRuntimes }).summary).toMatch(
    /^2 tasks working; 1 tasks need approval\./,
  );
});
