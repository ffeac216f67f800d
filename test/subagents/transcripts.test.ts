import { copyFileSync } from "node:fs";
import { join } from "node:path";
import { fetchInspectTranscript } from "@main/subagents/inspect-transcript";
import type { TranscriptRef } from "@shared/subagents/transcript-ref";
import { pageWithWorkspace } from "@test/store/page";
import type { EngineScript } from "@test/support/engine-script";
import { describe, expect, test } from "vitest";

const UNAVAILABLE = { kind: "error", code: "unavailable" };
const RUN = { kind: "oru-async", asyncId: "run", childId: "a" } as const;

async function runningEngine(kind: "oru" | "quon", script?: EngineScript) {
  const world = await pageWithWorkspace({ kind, script });
  await world.page.state().startOru();
  // Set once the session has started, so the start has to be awaited first.
  const runtimeId = world.page.state().activeSessionRuntimeId!;
  const { subagents } = world.host.bridge;
  return {
    ...world,
    runtimeId,
    subagents,
    read: (ref: TranscriptRef, cursor = 0) => subagents.getTranscript(runtimeId, ref, cursor),
  };
}

test("Quon's subagents reach the store, and their messages come page by page", async () => {
  const messages = Array.from({ length: 700 }, (_, id) => ({ role: "assistant", id }));
  const replies = {
    get_subagents: { data: { subagents: [{ id: "s1" }] } },
    get_subagent_messages: { data: { messages } },
  };
  const { page, subagents, read, engine } = await runningEngine("quon", { replies });
  await page.until((now) => [now.subagentEventsSupported, now.subagentTasks.length]).toEqual([true, 1]);
  expect(await subagents.list("another")).toEqual({ supported: false, tasks: [] });

  const ref = page.state().subagentTasks[0]!.transcriptRef;
  // Of the 700 messages the last 500 come back, ids 200 to 699. The scripted reply names no
  // cursor, so the 7 that was passed in is returned.
  expect(await read(ref, 7)).toEqual({
    kind: "messages",
    messages: messages.slice(200),
    nextCursor: 7,
    reset: false,
  });
  // A valid ref is still refused under a runtime id that it doesn't belong to.
  expect(await subagents.getTranscript("another", ref, 0)).toEqual(UNAVAILABLE);
  engine.script({ replies: { get_subagent_messages: { error: "No" } } });
  expect(await read(ref)).toEqual({ kind: "error", code: "failed" });
});

test("malformed arguments fail the call", async () => {
  const { host, runtimeId } = await runningEngine("oru");
  // Each row breaks one rule only, so a check that goes missing shows up as one row that no longer
  // rejects.
  for (const args of [
    [RUN, -1],
    [RUN, 1.5],
    [RUN, "0"],
    [{ ...RUN, childId: " " }, 0],
    [{ kind: "other" }, 0],
    [undefined, 0],
  ]) {
    await expect(host.invoke("subagent:get-transcript", [runtimeId, ...args])).rejects.toThrow(
      "A runtime id, a transcript ref and a non-negative integer cursor are required",
    );
  }
});

test("a finished subagent's session file is read only inside the session stores", async () => {
  const { engine, folder, read } = await runningEngine("oru");
  const sessionFile = engine.pastSession({ cwd: folder, messages: ["task", "report"] });
  // Cursor 99 lies past the two messages, so the whole file is read again and `reset` tells the
  // caller to drop what it had.
  expect(await read({ kind: "oru-foreground", sessionFile }, 99)).toMatchObject({
    messages: [{ role: "user" }, { role: "assistant" }],
    nextCursor: 0,
    reset: true,
  });
  // The copy has the same content, so only its place outside the stores can be why it is refused.
  copyFileSync(sessionFile, join(folder, "copy.jsonl"));
  expect(await read({ kind: "oru-foreground", sessionFile: join(folder, "copy.jsonl") })).toEqual(
    UNAVAILABLE,
  );
  expect(await read({ kind: "none" })).toEqual(UNAVAILABLE);
});

describe("inspecting a background run", () => {
  const commands = [{ name: "subagents-inspect-rpc", source: "extension" }];
  const widget = (reply: object) => ({
    emit: {
      type: "extension_ui_request",
      id: "w",
      method: "setWidget",
      widgetKey: "subagent-inspect",
      widgetLines: [
        `ORU_SUBAGENT_INSPECT_JSON:${JSON.stringify({ kind: "oru-subagents.inspect-reply", ...reply })}`,
      ],
    },
  });

  test("never prompts an engine that lacks the command, nor with an id that would split", async () => {
    const { engine, read } = await runningEngine("oru");
    expect(await read(RUN)).toEqual(UNAVAILABLE);
    engine.script({ commands });
    // The command is now on offer, so the id alone stops this read: the prompt is separated by
    // spaces, and "two words" would shift the arguments after it.
    expect(await read({ ...RUN, asyncId: "two words" })).toEqual(UNAVAILABLE);
    expect(engine.received("prompt")).toEqual([]);
  });

  // "complete" becomes "done", and the entry of another kind with empty text is dropped. Of the
  // error codes, one that isn't known ends as "failed".
  test.each([
    [
      {
        status: "complete",
        finalOutput: "Fine",
        messages: [
          { kind: "text", text: "Hi" },
          { kind: "other", text: "" },
        ],
      },
      {
        kind: "lines",
        status: "done",
        finalOutput: "Fine",
        lines: [{ role: "assistant", kind: "text", text: "Hi" }],
      },
    ],
    [{ error: { code: "stale" } }, { kind: "error", code: "not-found" }],
    [{ error: { code: "foreign_session" } }, UNAVAILABLE],
    [{ error: { code: "odd" } }, { kind: "error", code: "failed" }],
  ])("the reply %j", async (reply, result) => {
    // The request id is made during the read, so the prompt's reply is held until the test has
    // seen the id and scripted a widget that carries it.
    const { engine, read } = await runningEngine("oru", {
      commands,
      replies: { prompt: { hold: "id known" } },
    });
    // Not awaited yet: it can't settle before the release below.
    const reading = read(RUN);
    await expect.poll(() => engine.received("prompt")).toHaveLength(1);
    const [, requestId, ...rest] = String(engine.received("prompt")[0]?.message).split(" ");
    expect(rest).toEqual(["run", "a", "--lines", "200"]);
    // The first widget answers another request and must be passed over; were it taken, the result
    // would lack the reply's content.
    engine.script({
      turns: [{ steps: [widget({ requestId: "another" }), widget({ requestId, ...reply })] }],
    });
    engine.release("id known");
    expect(await reading).toEqual(result);
  });

  test("gives up when no reply comes", async () => {
    const { host } = await runningEngine("oru", { commands, turns: [{ steps: [{ local: true }] }] });
    // Called directly because `read` has no parameter for the limit of 20.
    const result = await fetchInspectTranscript(host.workspaceManager.getActiveOruManager()!, RUN, 20);
    expect(result).toEqual({ kind: "error", code: "timeout" });
  });
});
