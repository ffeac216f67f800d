import type { AppState } from "@renderer/store/app-state";
import type { AgentEvent } from "@shared/engine/events";
import type { AgentMessage } from "@shared/engine/messages";
import type { StreamingTextSnapshot } from "@shared/engine/oru-status";
import type { RpcResponse, SessionState } from "@shared/engine/rpc";
import type { MessagesResponse } from "@shared/sessions/types";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { afterEach, describe, expect, test, vi } from "vitest";
import { heldCall, scriptedStore } from "./scripted-store";

const delta = (text: string, offset?: number): AgentEvent => ({
  type: "message_update",
  assistantMessageEvent: { type: "text_delta", delta: text, offset },
});
const answer = (text: string, more?: AgentMessage) => ({
  role: "assistant",
  content: [{ type: "text" as const, text }],
  ...more,
});
const answerEnd = (text: string, more?: AgentMessage): AgentEvent => ({
  type: "message_end",
  message: answer(text, more),
});
const echo = (content: string): AgentEvent => ({ type: "message_start", message: { role: "user", content } });
const extension = (request: object) => ({ type: "extension_ui_request", id: "r1", ...request }) as AgentEvent;

afterEach(() => void vi.useRealTimers());

describe("streamed text", () => {
  test.each([
    ["at the end", delta("lo", 3), "Hello"],
    ["without an offset", delta("lo"), "Hello"],
    ["that is already held", delta("el", 1), "Hel"],
    ["that overlaps the end", delta("llo", 2), "Hello"],
    ["past the end", delta("!", 5), "Hel"],
  ])("a delta %s", (_name, event, text) => {
    const { emit, state } = scriptedStore();
    emit(delta("Hel", 0), event);
    expect(state().streamingContent).toBe(text);
  });

  test("a delta changes its own field and nothing else", () => {
    const { emit, state, store } = scriptedStore();
    emit({ type: "agent_start" }, delta("a", 0));
    const before = state();
    const listener = vi.fn();
    store.subscribe(listener);
    emit(delta("b", 1), delta("b", 1));
    const changed = Object.entries(state()).filter(([key, value]) => Reflect.get(before, key) !== value);
    expect(changed).toEqual([["streamingContent", "ab"]]);
    expect(listener).toHaveBeenCalledOnce();
  });

  test("a missed start is fetched once, and dropped when the message has ended meanwhile", async () => {
    const text = heldCall<StreamingTextSnapshot>();
    const { emit, state, chat } = scriptedStore({ session: { getStreamingText: text.call } });
    emit(delta("c", 2), delta("d", 3));
    expect(text.waiting).toHaveLength(1);
    await text.answer(0, { content: "abcd", thinking: "" });
    emit(delta("e", 4));
    expect(state()).toMatchObject({ streamingContent: "abcde", reattachedMidTurn: true });

    emit(delta("z", 9), answerEnd("whole"));
    await text.answer(1, { content: "late text", thinking: "" });
    expect(state().streamingContent).toBe("");
    expect(chat()).toEqual(["assistant: whole"]);
  });
});

test.each([
  [{ stopReason: "error" }, ["system: Error: Unknown error"]],
  [{ stopReason: "error", errorMessage: "Pay up" }, ["system: Error: Pay up"]],
  [{ stopReason: "aborted", errorMessage: "Interrupted by user" }, ["assistant:"]],
  [{ stopReason: "aborted", errorMessage: "Cut off" }, ["assistant:", "system: Error: Cut off"]],
  [{ stopReason: "stop" }, []],
])("an empty answer that ends with %j", (ending, lines) => {
  const { emit, chat } = scriptedStore();
  emit(answerEnd("", ending));
  expect(chat()).toEqual(lines);
});

test("a turn's end with nothing to add keeps the very same list", () => {
  const { emit, state } = scriptedStore();
  emit(answerEnd("Hi"));
  const { messages } = state();
  emit({ type: "turn_end", message: answer("Hi") }, { type: "agent_end" });
  expect(state().messages).toBe(messages);
});

test("a tool call's arguments stream in, also when only the partial message names the call", () => {
  const { emit, state } = scriptedStore();
  const partial = { content: [{ type: "toolCall" as const, id: "c1", name: "edit" }] };
  const update = (more: object) =>
    ({ type: "message_update", assistantMessageEvent: { partial, contentIndex: 0, ...more } }) as AgentEvent;
  emit(
    update({ type: "toolcall_start" }),
    update({ type: "toolcall_delta", delta: '{"a"' }),
    update({ type: "toolcall_end" }),
  );
  expect(state().streamingToolCalls.get("c1")).toMatchObject({
    name: "edit",
    args: '{"a"',
    isExecuting: true,
  });
});

test("a tool's output is shown without its colours, and its run time by no clock that may be set", () => {
  vi.useFakeTimers();
  const { emit, state } = scriptedStore();
  const text = "\u001b[01;31m\u001b[Kred\u001b[m\u001b[K";
  const tool = { toolCallId: "c1", toolName: "bash" };
  emit({ type: "tool_execution_start", ...tool });
  vi.advanceTimersByTime(1500);
  vi.setSystemTime(0);
  emit({ type: "tool_execution_end", ...tool, result: { content: [{ type: "text", text }] } });
  expect(state().streamingToolCalls.get("c1")).toMatchObject({ result: "red", durationMs: 1500 });
  expect(state().timelineEvents[0]).toMatchObject({ status: "success", duration: undefined });
});

test("only prompts from inside the engine show as echoes, and an echo that never came expires", async () => {
  vi.useFakeTimers();
  const { emit, state, chat } = scriptedStore({ commands: { steer: async () => ({ success: true }) } });
  for (const text of ["twice", "twice", "stale"]) await state().sendSteer(text);
  vi.advanceTimersByTime(300_000);
  emit(echo("twice"), echo("twice"), echo("  "));
  expect(chat()).toEqual([]);
  vi.advanceTimersByTime(1);
  emit(echo("stale"));
  expect(chat()).toEqual(["user: stale"]);
  expect(state().isStreaming).toBe(true);
});

test("notices of the engine become lines of the chat", () => {
  const { emit, chat, state } = scriptedStore();
  emit(
    { type: "agent_start" },
    { type: "compaction_start", reason: "overflow" },
    { type: "compaction_end", result: {} },
    { type: "compaction_end" },
    { type: "auto_retry_start", attempt: 1, maxAttempts: 3, errorMessage: "busy" },
    { type: "auto_retry_end", success: false },
    {
      type: "command_output",
      text: "\u001b[1;31mred\u001b[0m \u001b]8;;http://a\u001b\\link\u001b]8;;\u001b\\",
    },
    { type: "command_output", text: "\u001b[0m " },
    { type: "constructor" } as unknown as AgentEvent,
  );
  expect(chat()).toEqual([
    "system: Compacting context (overflow)...",
    "system: Context compacted.",
    "system: Retrying (attempt 1/3): busy",
    "system: red link",
  ]);
  expect(state().isStreaming).toBe(false);
});

test("the figures of the context follow its compaction", async () => {
  const data = { contextUsage: { tokens: 12, contextWindow: 100, percent: 12 } };
  const { emit, state } = scriptedStore({ session: { getStats: async () => ({ success: true, data }) } });
  emit({ type: "compaction_end", result: {} });
  await vi.waitFor(() => expect(state().sessionStats).toEqual(data));
});

test("extensions set and remove status lines and withdraw only their own dialog", () => {
  const { emit, state } = scriptedStore();
  emit(
    extension({ method: "setStatus", statusText: "a" }),
    extension({ method: "setStatus", statusKey: "k", statusText: "b" }),
  );
  emit(extension({ method: "setStatus", statusKey: "k" }));
  expect(state().extensionStatuses).toEqual({ default: "a" });

  emit(extension({ method: "select" }), extension({ method: "cancel", targetId: "other" }));
  expect(state().extensionUiRequest).not.toBeNull();
  emit(extension({ method: "cancel", targetId: "r1" }));
  expect(state().extensionUiRequest).toBeNull();
});

test("a question raised during the engine's start stays until the engine stops", () => {
  const { emit, state } = scriptedStore();
  const status = { type: "status_change", pid: null, error: null } as const;
  emit(extension({ method: "confirm" }), {
    ...status,
    status: "starting",
    startupPhase: "waiting-on-engine",
  });
  expect(state().extensionUiRequest).not.toBeNull();
  emit({ ...status, status: "stopped" });
  expect(state().extensionUiRequest).toBeNull();
});

test("a spawn tool feeds the subagent rows unless the engine reports them by event", () => {
  const { emit, state, store } = scriptedStore();
  const spawn = (toolCallId: string): AgentEvent => ({
    type: "tool_execution_start",
    toolCallId,
    toolName: "task",
  });
  emit(spawn("c1"));
  store.setState({ oruEngine: "quon", subagentEventsSupported: true });
  emit(spawn("c2"), { type: "subagent_lifecycle", payload: { id: "s1", status: "started" } });
  expect(state().subagentTasks.map(({ id }) => id)).toEqual(["c1", "s1"]);
});

describe("late answers", () => {
  async function storeWithOpenPrompt() {
    const prompt = heldCall<RpcResponse>();
    const scripted = scriptedStore({ commands: { prompt: prompt.call } });
    scripted.store.setState({ oruStatus: "running", oruEngine: "quon" });
    const sent = scripted.state().sendPrompt("go");
    await expect.poll(() => prompt.waiting).toHaveLength(1);
    return { ...scripted, prompt, sent };
  }

  test("a failed prompt ends its own turn", async () => {
    const { prompt, sent, chat, state } = await storeWithOpenPrompt();
    prompt.waiting[0]!.reject(new Error("Timed out"));
    await sent;
    expect(chat()).toEqual(["user: go", "system: Error: Timed out"]);
    expect(state().isStreaming).toBe(false);
  });

  test("but not the turn of the session opened since", async () => {
    const { prompt, sent, chat, state, emit } = await storeWithOpenPrompt();
    await state().switchSession("/other.jsonl");
    state().clearMessages();
    emit({ type: "agent_start" });
    prompt.waiting[0]!.reject(new Error("Timed out"));
    await sent;
    expect(chat()).toEqual([]);
    expect(state().isStreaming).toBe(true);
  });

  test("a prompt's result leaves a run that has started alone", async () => {
    const { emit, chat, state } = await storeWithOpenPrompt();
    emit({ type: "agent_start" }, { type: "prompt_result", status: "error", error: { message: "No" } });
    expect(chat()).toEqual(["user: go"]);
    expect(state().isStreaming).toBe(true);
  });

  test("the late result of the run before doesn't settle the next prompt", async () => {
    const { emit, prompt, chat, state } = await storeWithOpenPrompt();
    emit({ type: "agent_start" }, { type: "agent_end", messages: [] });
    void state().sendPrompt("next");
    await vi.waitFor(() => expect(prompt.waiting).toHaveLength(2));
    emit({ type: "prompt_result", status: "ok" });
    expect(state().isStreaming).toBe(true);

    await prompt.answer(1, { type: "response", command: "prompt", success: false, error: "No key" });
    expect(chat()).toEqual(["user: go", "user: next", "system: Error: No key"]);
  });

  function storeLoadingHistory(...before: AgentEvent[]) {
    const history = heldCall<MessagesResponse>();
    const steer = heldCall<RpcResponse>();
    const scripted = scriptedStore({
      session: { getMessages: history.call },
      commands: { steer: steer.call },
    });
    scripted.store.setState({ oruStatus: "running" });
    scripted.emit(...before);
    void scripted.state().reloadActiveSession({ refreshList: false });
    const deliver = (index: number, ...messages: AgentMessage[]) =>
      history.answer(index, { success: true, data: { messages } });
    return { ...scripted, history, steer, deliver };
  }

  test("a history that an answer of the joined turn overtook is loaded again at once", async () => {
    const { emit, deliver, chat } = storeLoadingHistory();
    emit(delta("One", 0), answerEnd("One"));
    await deliver(0, { role: "user", content: "go" });
    await deliver(1, { role: "user", content: "go" }, answer("One"));
    expect(chat()).toEqual(["user: go", "assistant: One"]);
  });

  async function storeOutrunByItsTurn() {
    const loading = storeLoadingHistory();
    for (const [index, text] of ["One", "Two"].entries()) {
      loading.emit(delta(text, 0), answerEnd(text));
      await loading.deliver(index, { role: "user", content: "go" });
    }
    return loading;
  }

  test("a turn that outruns its history ends the load, and gets the history in its next lull", async () => {
    const { deliver, chat, history, state } = await storeOutrunByItsTurn();
    expect(history.waiting).toHaveLength(2);
    expect(state()).toMatchObject({ sessionLoading: false, reattachedMidTurn: true });
    expect(chat()).toEqual(["assistant: One", "assistant: Two"]);

    await expect.poll(() => history.waiting).toHaveLength(3);
    await deliver(2, { role: "user", content: "go" }, answer("One"), answer("Two"));
    expect(chat()).toEqual(["user: go", "assistant: One", "assistant: Two"]);
  });

  test("a steer typed into such a turn goes out at once, and no late history takes its line", async () => {
    const { deliver, chat, history, state, steer } = await storeOutrunByItsTurn();
    await expect.poll(() => history.waiting).toHaveLength(3);
    void state().sendPrompt("left");
    await expect.poll(() => steer.waiting).toHaveLength(1);
    await deliver(2, { role: "user", content: "go" });
    expect(chat().at(-1)).toBe("user: left");
  });

  test("a prompt that reaches a loading chat doesn't keep the history away, nor share its id", async () => {
    const { emit, deliver, chat, state } = storeLoadingHistory();
    const prompt = (id: string) => ({ id, role: "user", content: "go on" });
    emit({ type: "message_start", message: prompt("second") });
    await deliver(0, prompt("first"));
    await deliver(1, prompt("first"), prompt("second"));
    expect(chat()).toEqual(["user: go on", "user: go on"]);
    expect(state().messages.map(({ id }) => id)).toEqual(["first", "second"]);
  });

  test("a history never overwrites a live conversation; it is loaded again after the turn", async () => {
    const { emit, deliver, chat, history, state } = storeLoadingHistory(echo("new"));
    await deliver(0, { role: "user", content: "old" });
    expect(chat()).toEqual(["user: new"]);
    expect(history.waiting).toHaveLength(1);
    const id = state().messages[0]?.id;

    emit({ type: "agent_end" });
    await expect.poll(() => history.waiting).toHaveLength(2);
    await deliver(1, { role: "user", content: "old" }, { role: "user", content: "new" });
    expect(chat()).toEqual(["user: old", "user: new"]);
    expect(state().messages[1]?.id).toBe(id);
  });

  test("a tool whose end the view missed ends with its saved result", async () => {
    const { emit, deliver, chat, state, store } = storeLoadingHistory();
    store.setState({ isStreaming: true, reattachedMidTurn: true });
    await deliver(0, { role: "assistant", content: [{ type: "toolCall", id: "c1", name: "read" }] });
    emit({
      type: "message_end",
      message: answer("text", { role: "toolResult", toolCallId: "c1", isError: true }),
    });
    expect(chat()).toEqual(["assistant: [read]", "toolResult: text"]);
    expect(state().messages[0]?.toolCalls).toMatchObject([{ isExecuting: false, isError: true }]);
  });

  test.each([
    ["Close session error", (state: AppState) => state.closeSessionTab("rt")],
    ["Delete error", (state: AppState) => state.deleteSession({ path: "/a.jsonl", sessionId: "a" })],
  ])("a load that a failed removal cut short is made up for: %s", async (failure, remove) => {
    const { deliver, chat, state, store, history } = storeLoadingHistory();
    store.setState({
      sessionRuntimes: { rt: { runtimeId: "rt", active: true } as SessionRuntimeInfo },
      sessionState: { sessionFile: "/a.jsonl" } as SessionState,
    });
    await remove(state());
    for (const index of history.waiting.keys())
      await deliver(index, { role: "user", content: "go", timestamp: 1 });
    expect(state().sessionLoading).toBe(false);
    expect(chat()).toEqual(["user: go", expect.stringContaining(failure)]);
  });

  test("a history writes nothing into a chat that was cleared", async () => {
    const { deliver, chat, state } = storeLoadingHistory();
    state().clearMessages();
    await deliver(0, { role: "user", content: "old" });
    expect(chat()).toEqual([]);
  });
});
