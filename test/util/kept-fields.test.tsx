// @vitest-environment happy-dom

import { CopilotComposer } from "@renderer/assistant/panel/copilot-composer";
import { useCopilot } from "@renderer/assistant/panel/use-copilot";
import { CommsReview } from "@renderer/changes/comms-review";
import { UserMessage } from "@renderer/chat/messages/user-message";
import { ReviewPacket } from "@renderer/comms/topics/review-packet";
import { topicChange } from "@renderer/comms/topics/topic-change";
import type { Proposal, TopicVersion } from "@renderer/comms/topics/topic-view";
import { useCopilotStore } from "@renderer/content/copilot-store";
import { ExtensionUiDialog } from "@renderer/engine/extension-ui-dialog";
import { RequestBox } from "@renderer/frame/home/request-box";
import { PullRequestDialog } from "@renderer/git/conveyor/pull-request-dialog";
import type { Conveyor } from "@renderer/git/conveyor/use-conveyor";
import { useAppStore } from "@renderer/store/app-store";
import type { ChatMessage } from "@renderer/transcript/chat-types";
import type { CopilotSurface } from "@shared/assistant/copilot";
import type { CommsDraft } from "@shared/changes/comms-drafts";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import type { ReactNode } from "react";
import { beforeEach, expect, test, vi } from "vitest";

const nothing = () => {};
const press = (name: string) => act(async () => fireEvent.click(screen.getByRole("button", { name })));

beforeEach(() => {
  localStorage.clear();
  vi.stubGlobal("oruDesktop", {
    system: { platform: "linux" },
    ui: { keepText: async () => true, respondInput: async () => {} },
  });
});

function question(method: "input" | "editor", id: string, title = "Which harbour?") {
  useAppStore.setState({ extensionUiRequest: { type: "extension_ui_request", method, id, title } });
  return <ExtensionUiDialog />;
}

// Read anew, a message has another id.
const goOn = (timestamp: number): ChatMessage => ({
  id: crypto.randomUUID(),
  role: "user",
  content: "Go on",
  timestamp,
});

function message(sessionPath: string) {
  const [first, said] = [1, 2].map(goOn);
  const runtime = { runtimeId: "tab", sessionPath };
  useAppStore.setState({
    messages: [first!, said!],
    activeSessionRuntimeId: "tab",
    sessionRuntimes: { tab: runtime } as never,
  });
  return <UserMessage message={said!} />;
}

function packet(id: string) {
  const changes = [topicChange.parse({ key: "a", value: { text: "It leaves at nine." } })];
  return (
    <ReviewPacket
      owner="ada"
      packet={{ id, digest: "", payload: { changes } } as Proposal}
      current={{ digest: "", payload: { claims: [] } } as unknown as TopicVersion}
      disabled={false}
      run={async (work) => void (await work())}
      onSaved={async () => {}}
    />
  );
}

const draft = (id: string) => (
  <CommsReview
    draft={
      {
        workspaceId: "ws",
        id,
        revision: 1,
        recipients: [],
        subject: "",
        body: "",
        sources: [],
      } as never as CommsDraft
    }
    close={nothing}
  />
);

const pullRequest = (branch: string) => (
  <PullRequestDialog
    conveyor={{ checkout: { root: "/harbour" }, status: { branch } } as Conveyor}
    onClose={nothing}
  />
);

interface Place {
  place: string;
  /** Of one thing or another. */
  open(id: string): ReactNode;
  field: string;
  /** What shows the field, unless it was open when the user left. */
  begin?: string;
  giveUp?: string;
}

test.each<Place>([
  {
    place: "a message that is edited",
    open: message,
    field: "Edit & resend",
    begin: "Edit & resend",
    giveUp: "Cancel",
  },
  {
    place: "an engine's long question",
    open: (id) => question("editor", id),
    field: "Which harbour?",
    giveUp: "Save",
  },
  {
    place: "an engine's question",
    open: (id) => question("input", id),
    field: "Which harbour?",
    giveUp: "Submit",
  },
  {
    place: "a topic's review packet",
    open: packet,
    field: "Correction",
    begin: "Edit proposed changes",
    giveUp: "Edit proposed changes",
  },
  { place: "a drafted message", open: draft, field: "Message", giveUp: "Close" },
  { place: "a pull request", open: pullRequest, field: "Description" },
])("what is typed into $place is there again, for that one alone", async ({ open, field, begin, giveUp }) => {
  const show = async (id: string) => {
    cleanup();
    await act(async () => renderWithTexts(open(id)));
  };
  const text = () => screen.queryByRole<HTMLTextAreaElement>("textbox", { name: field })?.value;

  await show("one");
  if (begin) await press(begin);
  fireEvent.input(screen.getByRole("textbox", { name: field }), { target: { value: "Horta, by nine" } });
  await show("another");
  expect(text()).not.toBe("Horta, by nine");
  await show("one");
  expect(text()).toBe("Horta, by nine");
  if (!giveUp) return;
  await press(giveUp);
  // Some ask first.
  if (screen.queryByRole("button", { name: "Discard changes" })) await press("Discard changes");
  await act(async () => useAppStore.getState().resolveConfirm(true));
  await show("one");
  expect(text()).not.toBe("Horta, by nine");
});

test("a message that says the same as the edited one is shown as it was sent", async () => {
  await act(async () => renderWithTexts(message("twins")));
  await press("Edit & resend");
  fireEvent.input(screen.getByRole("textbox"), { target: { value: "Go on, slowly" } });
  cleanup();
  const next = goOn(3);
  useAppStore.setState(({ messages }) => ({ messages: [...messages, next] }));
  await act(async () => renderWithTexts(<UserMessage message={next} />));
  expect(screen.queryByRole("textbox")).toBeNull();
});

test("an answer that may be a secret is written down nowhere", async () => {
  await act(async () => renderWithTexts(question("input", "one", "Your API key")));
  fireEvent.input(screen.getByRole("textbox"), { target: { value: "sk-123" } });
  expect(JSON.stringify(localStorage)).not.toContain("sk-123");
});

test("a question for Sefa outlasts her panel, also while nobody has got it yet", async () => {
  const never = () => new Promise(nothing);
  useCopilotStore.setState({
    snapshot: { version: 1, messages: [], memories: [], busy: false, error: null },
  });
  vi.stubGlobal("speechSynthesis", { cancel: nothing, getVoices: () => [] });
  Object.assign(oruDesktop, {
    copilot: { get: never, setup: async () => ({ error: null }) },
    copilotNavigation: { status: never, onAssessment: () => nothing, resolve: never, cancel: never },
  });
  function Panel() {
    const copilot = useCopilot(true, {} as CopilotSurface, nothing);
    return <CopilotComposer copilot={copilot} field={null} />;
  }
  const field = () => screen.getByRole<HTMLTextAreaElement>("textbox");
  renderWithTexts(<Panel />);
  fireEvent.input(field(), { target: { value: "When does the ferry leave?" } });
  cleanup();
  renderWithTexts(<Panel />);
  expect(field().value).toBe("When does the ferry leave?");

  await act(async () => {});
  await press("Send to companion");
  expect(field().value).toBe("");
  const left = { ...localStorage };
  cleanup();
  localStorage.clear();
  for (const [key, text] of Object.entries(left)) localStorage.setItem(key, text);
  renderWithTexts(<Panel />);
  expect(field().value).toBe("When does the ferry leave?");
});

test("a request on the home screen stays with the project that it is meant for", async () => {
  const [alpha, beta] = ["alpha", "beta"].map((name) => ({ id: name, name }) as WorkspaceRecord);
  useAppStore.setState({ workspaces: [alpha!, beta!], activeWorkspace: alpha });
  const onStart = vi.fn(async (_workspaceId: string, _prompt: string) => true);
  const show = () => renderWithTexts(<RequestBox busy={false} onStart={onStart} onAddProject={nothing} />);
  show();
  fireEvent.input(screen.getByRole("textbox"), { target: { value: "Moor her" } });
  // The switcher is used while the request is still on view.
  act(() => useAppStore.setState({ activeWorkspace: beta }));
  cleanup();
  show();
  await press("Start conversation");
  expect(onStart.mock.calls).toEqual([["alpha", "Moor her"]]);
  cleanup();
  show();
  const project = () => screen.getByRole<HTMLSelectElement>("combobox");
  expect(project().value).toBe("beta");

  // With its project gone, it waits for another to be chosen.
  fireEvent.input(screen.getByRole("textbox"), { target: { value: "Paint her" } });
  act(() => useAppStore.setState({ workspaces: [alpha!], activeWorkspace: alpha }));
  expect(project().selectedOptions[0]?.text).toBe("Choose a workspace");
  await press("Start conversation");
  expect(onStart).toHaveBeenCalledOnce();
  fireEvent.change(project(), { target: { value: "alpha" } });
  await press("Start conversation");
  expect(onStart).toHaveBeenLastCalledWith("alpha", "Paint her");
});

test("words typed into a question that has just opened keep their spaces, and Enter doesn't send them yet", () => {
  fireEvent.keyDown(document.body, { key: "a" });
  renderWithTexts(question("input", "new"));
  const passes = (key: string) => fireEvent.keyDown(screen.getByRole("textbox"), { key });
  expect([" ", "Enter"].map(passes)).toEqual([true, false]);
});
