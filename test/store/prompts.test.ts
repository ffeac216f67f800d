import { renameSync, writeFileSync } from "node:fs";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import type { AppState } from "@renderer/store/app-state";
import { formatAttachedFile } from "@shared/chat/untrusted-data";
import { sessionIdFromPath } from "@shared/sessions/session-id";
import { startHost } from "@test/support/host";
import { tempDir } from "@test/support/sandbox";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { breakFile, openPage, type Page, pageWithWorkspace } from "./page";

const TOOL_TURN = [
  { think: "Hm." },
  { say: "Looking." },
  { tool: { name: "read", id: "c1", result: "text" } },
  { say: "Fine." },
];

// The same expectations hold for both engines. Where their protocols differ, as in the command
// that copies a session, a test looks at kind.
describe.each(["oru", "quon"] as const)("with the engine %s", (kind) => {
  test("a prompt starts the engine, and its turn lands in the chat once", async () => {
    const { page } = await pageWithWorkspace({ kind, script: { turns: [{ steps: TOOL_TURN }] } });
    await page.say("hello");

    // The exact list also rules out duplicates. Prose and tool call become messages of their own,
    // though they belong to one turn, and the thinking is a property of the prose instead of a
    // line.
    expect(page.chat()).toEqual([
      "user: hello",
      "assistant: Looking.",
      "assistant: [read]",
      "toolResult: text",
      "assistant: Fine.",
    ]);
    const [, prose, tools, result] = page.state().messages;
    expect(prose).toMatchObject({ thinking: "Hm.", initiallyShowThinking: true });
    expect(tools?.toolCalls).toMatchObject([{ id: "c1", result: "text", isExecuting: false }]);
    // The id of a result is derived from that of its call, here c1.
    expect(result?.id).toBe("c1-result");
    expect(page.state()).toMatchObject({
      oruEngine: kind,
      oruPid: expect.any(Number),
      reattachedMidTurn: false,
    });
    expect(page.state().timelineEvents.filter(({ status }) => status === "running")).toEqual([]);
    await page.until((now) => now.sessionList.map(({ preview }) => preview)).toEqual(["hello"]);
  });

  test("a refusal shows once and a local command ends its turn; neither hinders editing an earlier prompt", async () => {
    // The refusal is reported twice by the engine, with the result first, and may leave only one
    // error line. A local command gets no answer, so page.say would hang on it if its turn were
    // left open.
    const turns = [
      { match: "refuse", steps: [{ refuse: "No key", resultFirst: true }] },
      { match: "^/local", steps: [{ local: true as const }] },
    ];
    const { page } = await pageWithWorkspace({ kind, script: { turns } });
    await page.say("a first prompt that is rather long");
    await page.say("refuse");
    await page.say("/local");
    expect(page.chat().slice(2)).toEqual(["user: refuse", "system: Error: No key", "user: /local"]);

    expect(await page.state().editAndResend(page.state().messages[0]!.id, "second try")).toBe(true);
    await page.untilChat(["user: second try", "assistant: You said: second try"]);
    // The name is the first 24 characters of the first prompt, which end at the "r" of "rather",
    // then an ellipsis and the suffix.
    await page.until((now) => now.sessionState?.sessionName).toBe("a first prompt that is r… (edited)");
  });

  test.each([
    ["another conversation", "at once"],
    ["another conversation", "while the engine makes the copy"],
    ["another project", "while the engine makes the copy"],
  ])("an edited message reaches its conversation though the user turns to %s %s", async (place, moment) => {
    const { page, engine } = await pageWithWorkspace({ kind });
    for (const text of ["one", "two"]) await page.say(text);
    // The engines copy a conversation by different commands. Holding the right one leaves the edit
    // half done while the user moves away.
    const command = kind === "quon" ? "branch" : "fork";
    engine.script({ replies: { [command]: { hold: "copy" } } });
    const tab = page.state().activeSessionRuntimeId!;
    const isSent = page.state().editAndResend(page.state().messages[2]!.id, "three");
    // Without this wait the user leaves before the engine has necessarily been asked for a copy;
    // with it, the request is certain to be there and unanswered.
    if (moment !== "at once") await expect.poll(() => engine.received(command)).toHaveLength(1);
    if (place === "another project") await page.state().openFolderAsWorkspace(tempDir("beta"));
    else await page.state().createNewSession();
    engine.release("copy");
    expect(await isSent).toBe(true);
    // The conversation now on view must show nothing of the edited message. The copy is found
    // through the tab's id, which was taken before leaving, and its path is read only now because
    // the copy has been made in the meantime.
    expect(page.chat()).toEqual([]);
    const { workspaceId, sessionPath } = page.state().sessionRuntimes[tab]!;
    await page.state().activateWorkspace(workspaceId);
    await page.state().switchSession(sessionPath!);
    await page.untilChat([
      "user: one",
      "assistant: You said: one",
      "user: three",
      "assistant: You said: three",
    ]);
    await page.until((now) => now.sessionState?.sessionName).toBe("one (edited)");
  });

  test("branching goes on from before a prompt, and what is sent again keeps its pictures", async () => {
    const { page, engine } = await pageWithWorkspace({ kind });
    const picture = { mimeType: "image/png", data: "AAAA" };
    const image = { type: "image", ...picture } as const;
    await page.say("one");
    await page.state().sendPrompt("two", {
      images: [image],
      attachments: [{ kind: "image", name: "a.png", ...picture }],
    });
    await page.idle();
    const original = page.state().sessionState?.sessionFile;
    expect(await page.state().editAndResend(page.state().messages[2]!.id, "three")).toBe(true);
    await page.idle();
    // The edit passes text alone, yet the third prompt carries the image of the second, so the
    // picture is taken from the message being replaced.
    expect(engine.received("prompt").map(({ images }) => images)).toEqual([undefined, [image], [image]]);

    const edited = page.state().sessionState?.sessionFile;
    // Index 2 is the prompt "three" of the edited conversation. Branching keeps the two messages
    // before it and leaves a note of what was cut off. Original, edit and branch must be three
    // separate session files.
    await page.state().branchFromMessage(page.state().messages[2]!.id);
    await page.untilChat(["user: one", "assistant: You said: one", 'system: Branched from: "three"']);
    await page.say("four");
    expect(page.chat().at(-1)).toBe("assistant: You said: four");
    expect(new Set([original, edited, page.state().sessionState?.sessionFile]).size).toBe(3);
  });

  test("a tool that was stopped counts as failed, also after a reload", async () => {
    // A tool held under a name that is never released can only end by the abort, so its failure
    // can't come from the tool itself.
    const steps = [{ tool: { name: "write", args: { path: "a.md" }, hold: "never" } }];
    const { page } = await pageWithWorkspace({ kind, script: { turns: [{ steps }] } });
    await page.state().sendPrompt("go");
    await page.until((now) => now.streamingToolCalls.size).toBe(1);
    await page.state().abort();
    const calls = () => page.state().messages.flatMap(({ toolCalls = [] }) => toolCalls);
    const stopped = ["user: go", "assistant: [write]", "assistant:"];
    await page.untilChat(stopped);
    expect(calls()).toMatchObject([{ isError: true }]);
    await page.idle();
    // Emptying the chat first makes sure that the messages compared next come from the reload and
    // aren't left over from the live turn.
    page.state().clearMessages();
    await page.state().reloadActiveSession();
    await page.untilChat(stopped);
    expect(calls()).toMatchObject([{ isError: true }]);
  });

  test("a stopped answer keeps what had streamed and shows no error", async () => {
    const { page } = await pageWithWorkspace({
      kind,
      script: { turns: [{ steps: [{ say: "Half" }, { hold: "never" }] }] },
    });
    await page.state().sendPrompt("go");
    // The abort has to wait until text has streamed, or there would be nothing to keep.
    await page.until((now) => now.streamingContent).toBe("Half");
    await page.state().abort();
    await page.untilChat(["user: go", "assistant: Half"]);
    expect(page.state().messages[1]?.stopped).toBe(true);
  });

  test.each(["is stopped", "loses its engine"])(
    "what was typed into a turn that %s goes back to the composer, unless it was said",
    async (ending) => {
      const turns = [
        { match: "go", steps: [{ tool: { name: "read", hold: "first" } }] },
        { match: "said", steps: [{ tool: { name: "read", id: "second", hold: "never" } }] },
      ];
      const { page, engine, workspace } = await pageWithWorkspace({ kind, script: { turns } });
      const steer = (text: string) => page.state().sendPrompt(text, { draft: { text, attachments: [] } });
      await page.state().sendPrompt("go");
      await page.until((now) => now.streamingToolCalls.size).toBe(1);
      // This steer is typed while the first tool runs and is said once that tool ends. The tool
      // "second" starts only in answer to it, so seeing that tool proves the engine has read it.
      // The two typed afterwards can't be read, because "second" never ends.
      await steer("said");
      engine.release("first");
      await page.until((now) => now.streamingToolCalls.has("second")).toBe(true);
      await steer("unsaid");
      await steer("unsaid too");
      await page.until((now) => now.pendingSteering).toEqual(["unsaid", "unsaid too"]);
      if (ending === "is stopped") await page.state().abort();
      else await page.state().stopOru();

      // Several returned messages are joined in the order typed, with a blank line between them.
      await page.until((now) => now.returnedDrafts[workspace.id]?.text).toBe("unsaid\n\nunsaid too");
      expect(page.chat().filter((line) => line.startsWith("user"))).toEqual(["user: go", "user: said"]);
    },
  );

  test.each(["refuses it", "dies", "dies before the page is loaded anew"])(
    "a message goes back to the composer with its picture when the engine %s while the user looks elsewhere",
    async (ending) => {
      const turns = [{ match: "pay", steps: [{ refuse: "No key" }] }];
      const { page, engine, host, workspace } = await pageWithWorkspace({ kind, script: { turns } });
      await page.say("hello");
      const path = page.state().sessionState!.sessionFile!;
      // The reply to the prompt is held, so the engine has the message but has neither accepted
      // nor refused it when the user leaves.
      engine.script({ turns, replies: { prompt: { hold: "answer" } } });
      const image = { type: "image", mimeType: "image/png", data: "AAAA" } as const;
      const draft = {
        text: "pay 100",
        attachments: [{ kind: "image" as const, name: "a.png", path: "/a.png", image }],
      };
      void page.state().sendPrompt(draft.text, { draft, images: [image] });
      await expect.poll(() => engine.received("prompt")).toHaveLength(2);
      await page.state().createNewSession();
      // Closing the page before the kill means that no page is there to hear of the death. The
      // page opened next must learn of it from the host.
      if (ending.endsWith("anew")) page.close();
      if (ending === "refuses it") engine.release("answer");
      else process.kill(engine.processes()[0]!.pid, "SIGKILL");

      const { state, until, chat } = ending.endsWith("anew") ? await openPage(host) : page;
      const sent = (now: AppState) => Object.values(now.sessionRuntimes).flatMap((tab) => tab.messages ?? []);
      // The list has exactly one entry, so the message is still kept with its tab and marked as
      // returned. The draft is handed over only when that conversation is opened, which is why
      // returnedDrafts is still empty two lines on.
      await until((now) => sent(now).map(({ returned }) => returned !== undefined)).toEqual([true]);
      await state().refreshSessionList();
      expect(state().returnedDrafts).toEqual({});
      await state().switchSession(path);
      const reason = ending === "refuses it" ? "No key" : "Oru process exited";
      // The report of an exit has several lines, of which only the first is compared.
      await until(() => chat().at(-1)?.split("\n")[0]).toBe(`system: Error: ${reason}`);
      await until(() => chat().slice(0, 2)).toEqual(["user: hello", "assistant: You said: hello"]);
      expect(chat()).not.toContain("user: pay 100");
      await until((now) => now.returnedDrafts).toEqual({ [workspace.id]: draft });
      // Pictures may be large, and a tab's snapshot is sent on every change.
      expect(JSON.stringify(state().sessionRuntimes)).not.toContain(image.data);
    },
  );

  test("a late refusal is heard also of the engine after one that died in mid-turn", async () => {
    const turns = [{ match: "work", steps: [{ tool: { name: "read", hold: "tool" } }] }];
    const { page, engine, workspace } = await pageWithWorkspace({ kind, script: { turns } });
    await page.state().sendPrompt("work");
    await page.until((now) => now.streamingToolCalls.size).toBe(1);
    // The engine dies with a tool still running, so that turn never gets its regular end. If
    // anything of it counted as open, the next engine's refusal, which comes after the prompt was
    // accepted, could be put down to the wrong turn.
    process.kill(engine.processes()[0]!.pid, "SIGKILL");
    await page.until((now) => now.oruStatus).not.toBe("running");
    engine.script({ turns: [{ steps: [{ refuse: "No key", afterAccepting: true }] }] });
    void page.state().sendPrompt("pay 100", { draft: { text: "pay 100", attachments: [] } });
    await page.until((now) => now.returnedDrafts[workspace.id]?.text).toBe("pay 100");
  });

  test("a command isn't given back when the engine dies of the message behind it", async () => {
    const turns = [
      { match: "^/note", steps: [{ local: "Noted." }] },
      { match: "pay", steps: [{ say: "Let me" }, { exit: 1 }] },
    ];
    const { page, engine } = await pageWithWorkspace({ kind, script: { turns } });
    await page.say("hello");
    engine.script({ turns, replies: { get_state: { hold: "state" } } });
    // The three are sent without waiting for each other, so the commands and the message are all
    // under way when the engine exits.
    for (const text of ["/note this", "/note that", "pay 100"])
      void page.state().sendPrompt(text, { draft: { text, attachments: [] } });
    await page.until((now) => now.oruStatus).not.toBe("running");
    await page.until(() => page.chat()).toContain("user: pay 100");
    // An empty list means the tab no longer holds any message as undelivered. Both commands were
    // done, and "pay 100" had already begun to be answered, so none of the three may return.
    await page.until((now) => now.sessionRuntimes[now.activeSessionRuntimeId!]?.messages ?? []).toEqual([]);
    expect(page.state().returnedDrafts).toEqual({});
  });

  test("a command that its engine has yet to take isn't done when the one before it is", async () => {
    const turns = [{ match: "^/note", steps: [{ local: "{{message}}: noted." }] }];
    const { page, engine, workspace } = await pageWithWorkspace({ kind, script: { turns } });
    await page.say("hello");
    // The first command goes out as a prompt and the second as a steer, each with its reply held
    // under its own name. Releasing only "first" completes one while the engine still owes an
    // answer to the other.
    engine.script({ turns, replies: { prompt: { hold: "first" }, steer: { hold: "second" } } });
    for (const text of ["/note one", "/note two"])
      void page.state().sendPrompt(text, { draft: { text, attachments: [] } });
    // Both must have arrived before the release, or the second might be sent to an engine that is
    // no longer busy.
    await expect.poll(() => engine.received().at(-1)?.message).toBe("/note two");
    engine.release("first");
    await page.until(() => page.chat()).toContain("system: /note one: noted.");
    process.kill(engine.processes()[0]!.pid, "SIGKILL");
    await page.until((now) => now.returnedDrafts[workspace.id]?.text).toBe("/note two");
  });

  test("of two commands whose engines end at once only the one that was done isn't given back", async () => {
    const script = {
      turns: [{ match: "^/note", steps: [{ local: "Noted." }] }],
      start: { ignoreTerm: true },
    };
    const { page, engine, workspace } = await pageWithWorkspace({ kind, script });
    await page.say("hello");
    for (const text of ["/note one", "/note two"]) {
      // The hold takes its name from the last three letters, "one" or "two", so that each process
      // can be released separately.
      engine.script({ ...script, replies: { prompt: { hold: text.slice(-3) } } });
      void page.state().sendPrompt(text, { draft: { text, attachments: [] } });
      await expect.poll(() => engine.received("prompt").at(-1)?.message).toBe(text);
      await page.state().stopOru();
    }
    engine.release("two");
    await expect.poll(() => engine.sent("command_output")).toHaveLength(1);
    for (const { pid } of engine.processes()) process.kill(pid, "SIGKILL");
    const messages = () => page.state().sessionRuntimes[page.state().activeSessionRuntimeId!]?.messages;
    // The mapping yields the text only for a message marked as returned, so this checks both that
    // "/note one" alone is left and that it was given back.
    await page.until(() => messages()?.map(({ text, returned }) => returned && text)).toEqual(["/note one"]);
    expect(page.state().returnedDrafts[workspace.id]?.text).toBe("/note one");
  });

  test("a refusal that is reported again isn't taken for that of the next message", async () => {
    // The refusal comes at once, but the result that repeats it is held. It is let go when "pay
    // 100" is waiting for its own reply, the moment at which it could be mistaken for the answer
    // to that.
    const turns = [{ match: "^/no", steps: [{ refuse: "No key", resultHold: "result" }] }];
    const { page, engine, workspace } = await pageWithWorkspace({ kind, script: { turns } });
    const send = (text: string) => void page.state().sendPrompt(text, { draft: { text, attachments: [] } });
    await page.say("hello");
    send("/no");
    await page.until((now) => now.returnedDrafts[workspace.id]?.text).toBe("/no");
    engine.script({ turns, replies: { prompt: { hold: "answer" } } });
    send("pay 100");
    await expect.poll(() => engine.received().at(-1)?.message).toBe("pay 100");
    engine.release("result");
    // Only "quon" sends such results, one for each of the engine's two prompts so far; for "oru"
    // the count stays at 0.
    const results = kind === "quon" ? 2 : 0;
    await expect.poll(() => engine.sent("prompt_result")).toHaveLength(results);
    engine.release("answer");
    await page.until(() => page.chat()).toContain("assistant: You said: pay 100");
    // The draft is still the one from the first refusal: "pay 100" was answered and must not have
    // replaced it.
    expect(page.state().returnedDrafts[workspace.id]?.text).toBe("/no");
  });

  test("a template that was said isn't given back for a command that was done before it", async () => {
    const turns = [
      { match: "^/quiet", steps: [{ local: true as const }] },
      { match: "work", steps: [{ tool: { name: "read", hold: "tool" } }] },
      { match: "^Make", steps: [{ tool: { name: "read", hold: "never" } }] },
    ];
    // "/plan two" reaches the model as "Make a plan for two.", so what is said differs from what
    // was typed. It must be recognised as said all the same, and the finished "/quiet" must not be
    // counted in its place.
    const script = { turns, templates: { plan: "Make a plan for {{args}}." } };
    const { page, engine } = await pageWithWorkspace({ kind, script });
    await page.say("hello");
    engine.script({ ...script, replies: { get_state: { hold: "state" } } });
    for (const text of ["/quiet", "work", "/plan two"])
      void page.state().sendPrompt(text, { draft: { text, attachments: [] } });
    await page.until((now) => now.pendingSteering).toHaveLength(1);
    engine.release("tool");
    // Once the tool ends, the engine takes up the template and nothing is pending any more. The
    // kill after that hits a turn whose prompt was said, so the composer must stay empty.
    await page.until((now) => now.pendingSteering).toEqual([]);
    await page.until(() => page.chat()).toContain("user: /plan two");
    process.kill(engine.processes()[0]!.pid, "SIGKILL");
    await page.until((now) => now.oruStatus).not.toBe("running");
    await page.until((now) => now.sessionRuntimes[now.activeSessionRuntimeId!]?.messages ?? []).toEqual([]);
    expect(page.state().returnedDrafts).toEqual({});
  });

  test.each(["engine", "application"])(
    "a command that was done while the %s was ending isn't given back with what wasn't",
    async (ending) => {
      const script = {
        turns: [{ match: "^/note", steps: [{ local: "Noted." }] }],
        start: { ignoreTerm: true },
        replies: { prompt: { hold: "command" }, steer: { hold: "never" } },
      };
      const { page, engine, host, workspace } = await pageWithWorkspace({ kind, script });
      for (const text of ["/note this", "pay 100"])
        void page.state().sendPrompt(text, { draft: { text, attachments: [] } });
      await expect.poll(() => engine.received().at(-1)?.message).toBe("pay 100");
      // The ending isn't awaited yet, because it is the release and the kill below that let it
      // finish. The command's output has to be seen before the kill, or it would count as lost
      // too.
      const ended = ending === "engine" ? page.state().stopOru() : host.workspaceManager.stopAll();
      engine.release("command");
      await expect.poll(() => engine.sent("command_output")).toHaveLength(1);
      process.kill(engine.processes()[0]!.pid, "SIGKILL");
      await ended;
      if (ending === "application") page.close();
      // After the application has ended, a second host has only the stored data to go by. It must
      // know from there that the command was done.
      const { until } = ending === "engine" ? page : await openPage(await startHost());
      await until((now) => now.returnedDrafts[workspace.id]?.text).toBe("pay 100");
    },
  );

  test("whoever has looked elsewhere and come back is told why a message is refused, also after the turn", async () => {
    const turns = [{ match: "work", steps: [{ tool: { name: "read", hold: "tool" } }] }];
    const { page, engine, workspace } = await pageWithWorkspace({ kind, script: { turns } });
    await page.state().sendPrompt("work");
    await page.until((now) => now.streamingToolCalls.size).toBe(1);
    // The steer will be refused, but its reply is held until the user has gone to another project
    // and come back. The refusal thus meets a chat that was loaded anew and not the one in which
    // the message was typed.
    engine.script({ replies: { steer: { hold: "answer", error: "No key" } } });
    void page.state().sendPrompt("pay 100");
    await expect.poll(() => engine.received("steer")).toHaveLength(1);
    await page.state().openFolderAsWorkspace(tempDir("beta"));
    await page.state().activateWorkspace(workspace.id);
    await page.until(() => page.chat()).toContain("user: pay 100");
    engine.release("answer");
    await page.until(() => page.chat()).toContain("system: Error: No key");
    // The error came in the middle of the turn. It must keep its place when the tool's result and
    // the answer are added, and the refused message must be gone.
    engine.release("tool");
    await page.untilChat([
      "user: work",
      "assistant: [read]",
      "system: Error: No key",
      "toolResult: Done.",
      "assistant: Done.",
    ]);
  });

  test("a message that its engine takes only after the turn of another is said once", async () => {
    const { page, engine } = await pageWithWorkspace({ kind });
    await page.say("hello");
    for (const text of ["one", "two"]) {
      const reply = { hold: text };
      // Which command carries the second message depends on whether a turn is running, so both
      // kinds of reply are held under the same name.
      engine.script({ replies: { prompt: reply, steer: reply } });
      void page.state().sendPrompt(text, { draft: { text, attachments: [] } });
      await expect.poll(() => engine.received().at(-1)?.message).toBe(text);
    }
    engine.release("one");
    const first = ["user: hello", "assistant: You said: hello", "user: one", "assistant: You said: one"];
    await page.untilChat([...first, "user: two"]);
    // The tab counts as completed while "two" is still waiting for its reply. Only then is it
    // released, so it starts a turn of its own, and its line, shown since it was sent, must not
    // appear a second time.
    await page.until((now) => now.sessionRuntimes[now.activeSessionRuntimeId!]?.activity).toBe("completed");
    engine.release("two");
    await page.untilChat([...first, "user: two", "assistant: You said: two"]);
    await page.idle();
    expect(page.state().returnedDrafts).toEqual({});
  });

  test.each(["engine", "application"])(
    "a template that is lost with its %s isn't taken for what was said before it",
    async (lost) => {
      const { page, engine, workspace } = await pageWithWorkspace({ kind });
      await page.say("hello");
      for (const text of ["one", "/plan two"]) {
        // Dropping the first letter gives the holds "ne" and "plan two", of which only the first
        // is ever released.
        engine.script({ replies: { prompt: { hold: text.slice(1) }, steer: { hold: text.slice(1) } } });
        void page.state().sendPrompt(text, { draft: { text, attachments: [] } });
        await expect.poll(() => engine.received().at(-1)?.message).toBe(text);
      }
      engine.release("ne");
      // The answer stands second to last because the waiting template is shown below it. From here
      // on "one" is said and the template isn't, although an engine may report a template in other
      // words than those typed.
      await page.until(() => page.chat().at(-2)).toBe("assistant: You said: one");
      if (lost === "engine") process.kill(engine.processes()[0]!.pid, "SIGKILL");
      else page.close();
      const { until } = lost === "engine" ? page : await openPage(await startHost());
      await until((now) => now.returnedDrafts[workspace.id]?.text).toBe("/plan two");
    },
  );

  test("what was typed into a running turn outlives the page, and the application", async () => {
    const stored = new Map<string, string>();
    // The stub is a map outside any page, so it keeps its entries when a page is closed and
    // another is opened, as a browser's storage does.
    vi.stubGlobal("localStorage", {
      getItem: (key: string) => stored.get(key) ?? null,
      setItem: (key: string, value: string) => void stored.set(key, value),
      removeItem: (key: string) => void stored.delete(key),
    });
    onTestFinished(() => void vi.unstubAllGlobals());
    const { page, engine, host, workspace } = await pageWithWorkspace({
      kind,
      script: { turns: [{ match: "go", steps: [{ tool: { name: "read", hold: "never" } }] }] },
    });
    const returned = (now: AppState) => now.returnedDrafts[workspace.id]?.text;
    // Starts a turn that never ends by itself and types into it, then waits until the text is
    // listed as pending. Closing the page any earlier could lose it before it was recorded.
    async function typeIntoTurn({ state, until }: Page, text: string) {
      await state().sendPrompt("go");
      await until((now) => now.streamingToolCalls.size).toBe(1);
      await state().sendPrompt(text, { draft: { text, attachments: [] } });
      await until((now) => now.pendingSteering).toEqual([text]);
    }
    await typeIntoTurn(page, "first");
    page.close();
    const reloaded = await openPage(host);
    // The reopened page on the same host shows the waiting text in the chat. The abort then
    // returns it to the composer, as it would have on the first page.
    await reloaded.until((now) => now.messages.at(-1)?.content).toBe("first");
    await reloaded.state().abort();
    await reloaded.until(returned).toBe("first");
    await reloaded.idle();

    await typeIntoTurn(reloaded, "second");
    reloaded.close();
    await host.stop();
    const next = await openPage(await startHost());
    // openPage doesn't call this itself. Host and page are both new here, so the text can only
    // come from what was stored before they ended.
    next.state().recoverSteers();
    expect(returned(next.state())).toBe("second");
    // One steer for each typed text: recovering them must not send them again.
    expect(engine.received("steer")).toHaveLength(2);
  });

  test("what waits until a turn with wider permissions ends goes back to the composer when that is stopped", async () => {
    const { page, engine, workspace } = await pageWithWorkspace({
      kind,
      script: { turns: [{ steps: [{ say: "Half" }, { hold: "never" }] }] },
    });
    await page.state().sendPrompt("go");
    await page.until((now) => now.streamingContent).toBe("Half");
    await page.state().setPermissionMode("plan-readonly");
    // Answering no lets the running turn go on with its wider permissions. A message typed now
    // can't join that turn, so it waits in the chat, and the engine never receives a steer.
    await page.answer(false);
    void page.state().sendPrompt("go on", { draft: { text: "go on", attachments: [] } });
    await page.untilChat(["user: go", "user: go on"]);
    await page.state().abort();

    await page.untilChat(["user: go", "assistant: Half"]);
    expect(page.state().returnedDrafts[workspace.id]?.text).toBe("go on");
    expect(engine.received("steer")).toEqual([]);
  });

  test("a narrower mode or a revoked trust leaves a running answer whole, and holds from the next message", async () => {
    const { page, engine, host, folder } = await pageWithWorkspace({
      kind,
      script: { turns: [{ match: "go", steps: [{ say: "Half" }, { hold: "rest" }, { say: " and half" }] }] },
    });
    const { setWorkspaceTrust } = host.bridge.permissionRules;
    await setWorkspaceTrust(true);
    await page.state().sendPrompt("go");
    await page.until((now) => now.streamingContent).toBe("Half");

    // The mode is "trusted" already, so nothing gets narrower and there is no question. The next
    // call narrows it and does ask.
    await page.state().setPermissionMode("trusted");
    expect(page.state().confirmRequest).toBeNull();
    await page.state().setPermissionMode("plan-readonly");
    expect(await page.answer(false)).toMatchObject({ title: "Stop what is running?", detail: "alpha" });
    await setWorkspaceTrust(false);
    // The call waits for the user's answer, so it isn't awaited; page.answer supplies that answer.
    void page.state().offerToStopTrustedTurns(folder);
    await page.answer(false);
    // Awaiting this before the release would block the test: the message waits for the running
    // turn, which waits for "rest".
    const steered = page.state().sendPrompt("and list the files");
    engine.release("rest");
    await steered;
    await page.untilChat([
      "user: go",
      "assistant: Half and half",
      "user: and list the files",
      "assistant: You said: and list the files",
    ]);

    // Each row gives the mode and trust a process was started with, then the messages it received.
    // Processes without a message are left out. The steered text must stand in a second row, which
    // shows that it went to a process started with the narrower rights.
    const granted = engine
      .processes()
      .filter(({ received }) => received.some(({ message }) => message))
      .map(({ env, received }) => [
        env.ORU_DESKTOP_PERMISSION_MODE,
        env.ORU_DESKTOP_WORKSPACE_TRUSTED,
        ...received.flatMap(({ message }) => message ?? []),
      ]);
    expect(granted).toEqual([
      ["trusted", "1", "go"],
      ["plan-readonly", "0", "and list the files"],
    ]);
    await page.state().reloadActiveSession();
    await page.untilChat([
      "user: go",
      "assistant: Half and half",
      "user: and list the files",
      "assistant: You said: and list the files",
    ]);
  });

  test("a narrower mode stops the turns of every tab when the user agrees, and keeps what they had said", async () => {
    const { page, engine, host } = await pageWithWorkspace({
      kind,
      script: { turns: [{ steps: [{ say: "Half" }, { hold: "never" }] }] },
    });
    await page.state().sendPrompt("go");
    await page.until((now) => now.streamingContent).toBe("Half");
    const first = page.state().sessionState!.sessionFile!;
    // Called on the host, this opens a second tab and leaves the turn of the first running, so two
    // turns are under way when the mode is narrowed.
    await host.bridge.session.createNew();
    await page.untilChat([]);
    await page.idle();
    await page.state().sendPrompt("go on");
    await page.until((now) => now.streamingContent).toBe("Half");

    await page.state().setPermissionMode("ask-edits");
    await page.answer(true);
    await page.untilChat(["user: go on", "assistant: Half"]);
    expect(page.state().messages[1]?.stopped).toBe(true);
    await page.state().switchSession(first);
    await page.untilChat(["user: go", "assistant: Half"]);
    expect(page.state().messages[1]?.stopped).toBe(true);
    // Both answers could be stopped and shown again with the two engines there were; no further
    // process was started.
    expect(engine.processes()).toHaveLength(2);
  });
});

test("in planning mode the engine gets the wrapped text, and a steer goes as typed", async () => {
  const script = { turns: [{ match: "plan it", steps: [{ tool: { name: "read", hold: "tool" } }] }] };
  const { page, engine } = await pageWithWorkspace({ script, settings: { permissionMode: "plan-readonly" } });
  await page.state().sendPrompt("plan it");
  await page.until((now) => now.streamingToolCalls.size).toBe(1);
  await page.state().sendPrompt("but briefly");
  engine.release("tool");
  await page.idle();

  // The s flag lets the pattern run across line breaks. The typed text must be the very end of
  // what the engine gets, while the chat shows only that text, also after the reload, and under
  // the same id.
  expect(engine.received("prompt")[0]?.message).toMatch(
    /^You are in read-only planning mode\..*User request:\nplan it$/s,
  );
  expect(engine.received("steer")).toMatchObject([{ message: "but briefly" }]);
  expect(page.chat().filter((line) => line.startsWith("user"))).toEqual([
    "user: plan it",
    "user: but briefly",
  ]);
  const shown = page.state().messages.map(({ id }) => id);
  await page.state().reloadActiveSession();
  await page.idle();
  expect(page.chat()[0]).toBe("user: plan it");
  expect(page.state().messages[0]?.id).toBe(shown[0]);
});

test("hashtags come from the user's own words and are kept under the session file's name", async () => {
  const { page, host } = await pageWithWorkspace();
  await page.say(
    `See #Fix-12 and #ui_tweak\n#0 main () at a.c:7\n\n${formatAttachedFile("a.c", "#include <x>")}`,
  );
  const key = sessionIdFromPath(page.state().sessionState!.sessionFile!);
  expect(await host.bridge.tags.getAll()).toEqual({ [key]: ["fix-12", "ui_tweak"] });
  expect(page.state().getTagsForSession(key)).toEqual(["fix-12", "ui_tweak"]);
});

test("a hashtag that can't be stored is told once in the chat, and the prompt goes on", async () => {
  const { page, host } = await pageWithWorkspace();
  await page.say("hello");
  // The first prompt went through with the file intact. From here on tags can't be stored, and two
  // of them in one prompt must still give a single notice.
  breakFile("session-tags.json");
  await page.say("See #one and #two");
  expect(page.chat().slice(2)).toEqual([
    expect.stringContaining("system: The tags were not saved: "),
    "user: See #one and #two",
    "assistant: You said: See #one and #two",
  ]);
  expect(await host.bridge.tags.getAll()).toEqual({});
});

test("when the engine fails to start, text and attachments wait for the composer", async () => {
  const { page, workspace } = await pageWithWorkspace({ script: { start: { crash: 99 } } });
  const draft = {
    text: "hello",
    attachments: [{ kind: "text" as const, name: "a", path: "/a", content: "x" }],
  };
  // The promise resolves to false instead of rejecting, and the chat stays empty. Taking the draft
  // also removes it, so it can be put into the composer only once.
  expect(await page.state().sendPrompt("hello", { draft })).toBe(false);
  expect(page.state()).toMatchObject({ oruStatus: "error", messages: [], isStreaming: false });
  expect(page.state().takeReturnedDraft(workspace.id)).toEqual(draft);
  expect(page.state().returnedDrafts).toEqual({});
});

test("a message that the data folder can't take reaches its engine all the same", async () => {
  const { page } = await pageWithWorkspace();
  await page.say("hello");
  const folder = getGuiDataPath("sent-messages");
  // At once, for the host may still be writing there that "hello" was said.
  renameSync(folder, `${folder}-before`);
  // A plain file now stands where the folder was, so nothing can be written beneath that path.
  writeFileSync(folder, "");
  await page.say("make room");
  expect(page.chat().slice(2)).toEqual(["user: make room", "assistant: You said: make room"]);
  expect(page.state().returnedDrafts).toEqual({});
});

test("what waits for the engine of a first conversation is still in sight after a look elsewhere", async () => {
  const { page, engine, workspace } = await pageWithWorkspace({ script: { start: { hold: "start" } } });
  // Neither call can finish before "start" is released, so they are not awaited.
  for (const text of ["one", "two"]) void page.state().sendPrompt(text, { draft: { text, attachments: [] } });
  const waiting = ["user: one", "user: two"];
  await page.untilChat(waiting);
  // The host must know of both messages before the user leaves, since the chat is filled again
  // from there on return.
  await page.until((now) => now.sessionRuntimes[now.activeSessionRuntimeId!]?.messages).toHaveLength(2);
  await page.state().openFolderAsWorkspace(tempDir("beta"));
  await page.untilChat([]);
  const shownElsewhere: unknown[] = [];
  // The subscriber sees every change of state, including short ones between the two projects. The
  // filter below drops the false values of isStreaming, so whatever is left would be a message or
  // a running turn shown in the wrong project.
  page.store.subscribe(({ activeWorkspace, messages, isStreaming }) => {
    if (activeWorkspace?.id !== workspace.id) shownElsewhere.push(...messages, isStreaming);
  });
  await page.state().activateWorkspace(workspace.id);
  await page.untilChat(waiting);
  expect(shownElsewhere.filter(Boolean)).toEqual([]);
  // What is sent now stands below the answer to what was sent before, and all of it can be stopped.
  expect(page.state().isStreaming).toBe(true);
  void page.state().sendPrompt("three", { draft: { text: "three", attachments: [] } });
  engine.release("start");
  await page.untilChat(
    ["one", "two", "three"].flatMap((text) => [`user: ${text}`, `assistant: You said: ${text}`]),
  );
});

test("prompts that wait for their engine reach it in order, and not the session opened meanwhile", async () => {
  const { page, engine } = await pageWithWorkspace({ script: { start: { hold: "start" } } });
  // The same text occurs twice on purpose: the messages have to be told apart by more than their
  // wording, or one of them would be lost.
  const prompts = ["first", "/second", "first"];
  const sent = prompts.map((text) => page.state().sendPrompt(text, { draft: { text, attachments: [] } }));
  const waiting = prompts.map((text) => `user: ${text}`);
  await page.untilChat(waiting);
  await page.until((now) => now.oruStatus).toBe("starting");
  const first = page.state().activeSessionRuntimeId!;
  await page.state().createNewSession();
  expect(page.chat()).toEqual([]);
  engine.release("start");

  expect(await Promise.all(sent)).toEqual([true, true, true]);
  await page.idle();
  const addressed = engine
    .processes()
    .map(({ received }) => received.flatMap(({ message }) => message ?? []));
  // Sorted by number of messages, since the order of the processes doesn't matter: one engine got
  // all three prompts in order, the one of the new session got none.
  expect(addressed.sort((a, b) => b.length - a.length)).toEqual([prompts, []]);
  expect([page.chat(), page.state().returnedDrafts]).toEqual([[], {}]);
  await page.until((now) => now.sessionRuntimes[first]?.activity).toBe("completed");
  await page.state().switchSession(page.state().sessionRuntimes[first]!.sessionPath!);
  await page.untilChat(waiting.flatMap((line, index) => [line, `assistant: You said: ${prompts[index]}`]));
});

test("an engine that dies in mid-turn leaves what it had said, how it ended once, and no open turn", async () => {
  // The error output contains colour codes, and the report expected below has the words without
  // them.
  const exit = { exit: 3, stderr: "\u001b[31mOut of memory\u001b[0m\n" };
  const { page, host, engine } = await pageWithWorkspace({
    script: {
      turns: [{ steps: [{ say: "Half" }, { hold: "end" }, exit] }],
      replies: { steer: { hold: "never" } },
    },
  });
  await page.state().sendPrompt("go");
  await page.until((now) => now.streamingContent).toBe("Half");
  const steered = page.state().sendPrompt("but briefly");
  await expect.poll(() => engine.received("steer")).toHaveLength(1);
  engine.release("end");
  // The steer's reply never comes, so this resolves only if the death of the engine ends the wait.
  await steered;
  const report =
    /^Oru process exited\nExit code: 3\nLast words:\nOut of memory\nStarted with:\n\S+ .*--mode rpc/;
  // The same pattern serves for the chat line, with the prefix put in after its anchor.
  const line = expect.stringMatching(report.source.replace("^", "^system: Error: "));
  await page.untilChat(["user: go", "assistant: Half", line]);
  expect(page.state()).toMatchObject({ isStreaming: false, streamingContent: "" });

  engine.script({ replies: { prompt: { exit: 3 } } });
  await page.state().sendPrompt("go on");
  await page.until(() => page.chat().length).toBe(4);
  // Two engines died with the same report. Four different ids show that the second error is a
  // message of its own and not a repeat of the first.
  expect(new Set(page.state().messages.map(({ id }) => id)).size).toBe(4);
  const { recentErrors } = await host.bridge.diagnostics.get();
  expect(recentErrors).toContainEqual(
    expect.objectContaining({ scope: "oru", detail: expect.stringMatching(report) }),
  );
});

test("a conversation says that its engine died while another was on view", async () => {
  const steps = [{ hold: "away" }, { exit: 1 }];
  const { page, engine } = await pageWithWorkspace({ script: { turns: [{ match: "go", steps }] } });
  await page.say("hello");
  const path = page.state().sessionState!.sessionFile!;
  await page.state().sendPrompt("go");
  await page.state().createNewSession();
  await page.idle();
  engine.release("away");
  // The engine's death is noticed through its tab while another conversation is on view. Switching
  // earlier could show the old conversation before anything had failed.
  await page
    .until((now) => Object.values(now.sessionRuntimes).map(({ activity }) => activity))
    .toContain("failed");

  await page.state().switchSession(path);
  await page.until((now) => now.messages.at(-1)?.content).toMatch(/^Error: Oru process exited\nExit code: 1/);
  await page.say("again");
  expect(page.chat().slice(-2)).toEqual(["user: again", "assistant: You said: again"]);
});

test("the workflow commands open the navigator; only a run is sent", async () => {
  const { page, engine } = await pageWithWorkspace();
  await page.state().sendPrompt("  /Workflows ");
  // Spaces and capitals don't matter to the command, and the engine stays stopped because nothing
  // is sent. With "run" behind it, the text goes to the engine as typed.
  expect(page.state()).toMatchObject({ workflowPanelOpen: true, oruStatus: "stopped", messages: [] });
  await page.say("/workflows run nightly");
  expect(engine.received("prompt")).toMatchObject([{ message: "/workflows run nightly" }]);
});

test("a tab that missed a narrowed mode restarts before its next prompt, whose refusal still shows", async () => {
  const script = { turns: [{ match: "refuse", steps: [{ refuse: "No key" }] }] };
  const { page, engine, host } = await pageWithWorkspace({ script });
  await page.say("hello");
  // Saving on the host goes past the store's own action, so the running engine keeps its wider
  // mode. The next prompt has to notice that and start a second process first, without losing the
  // refusal that follows.
  await host.bridge.settings.save({ permissionMode: "ask-edits" });
  await page.say("refuse");
  expect(engine.processes().map(({ env }) => env.ORU_DESKTOP_PERMISSION_MODE)).toEqual([
    "trusted",
    "ask-edits",
  ]);
  expect(page.chat()).toEqual([
    "user: hello",
    "assistant: You said: hello",
    "user: refuse",
    "system: Error: No key",
  ]);
});
