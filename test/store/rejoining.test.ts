/*
 * Checks that a page which opens or returns in the middle of a turn ends up with the same
 * conversation as one that watched all along. Named holds in the engine's script stop a turn at a
 * known point, so a test can close the page, open another on the same host, compare, then release
 * the hold and compare again. The later tests follow text typed into a running turn: it waits in
 * pendingSteering, and then is either answered in the chat or handed back as a draft of its
 * workspace.
 */
import type { Step } from "@test/support/engine-script";
import { startHost } from "@test/support/host";
import { tempDir } from "@test/support/sandbox";
import { describe, expect, test } from "vitest";
import { openPage, type Page, pageWithWorkspace } from "./page";

/**
 * The committed chat after the first exchange of pageInMidTurn. With "user: work" behind it, that
 * makes three lines, which is why tests look for the held turn's first message at index 3.
 */
const EARLIER = ["user: hello", "assistant: You said: hello"];

/**
 * Finishes one exchange before the turn under test, so that a rejoining page has both history and
 * live state to restore. The second prompt goes through sendPrompt, which returns while the turn
 * is still held.
 */
async function pageInMidTurn(kind: "oru" | "quon", steps: Step[]) {
  const world = await pageWithWorkspace({ kind, script: { turns: [{ match: "work", steps }] } });
  await world.page.say("hello");
  await world.page.state().sendPrompt("work");
  return world;
}

/** Everything on screen, live or committed, however it is split into lines. */
function shown({ state }: Page) {
  // Two pages may differ in how much of a turn is already committed, so prose is joined without
  // separators: "Round 0 of many. " committed plus "Rou" streaming equals the same text all
  // streaming. Call ids are listed from both places without removing duplicates, so a call held in
  // both shows up twice and fails the comparison.
  const { messages, streamingContent, streamingToolCalls } = state();
  const textOf = (role: string) =>
    messages.filter((line) => line.role === role).map(({ content }) => content);
  return {
    prompts: textOf("user"),
    prose: textOf("assistant").join("") + streamingContent,
    calls: [
      ...messages.flatMap(({ toolCalls = [] }) => toolCalls.map(({ id }) => id)),
      ...streamingToolCalls.keys(),
    ],
  };
}

describe.each(["oru", "quon"] as const)("reloading the page, with the engine %s", (kind) => {
  test("shows the half-written answer of an engine that has gone quiet", async () => {
    // The hold sits between the two halves, so the engine sends no more text while the page
    // reloads. What the new page shows must therefore come from what the host has kept.
    const steps = [
      { think: "Let me see." },
      { say: "First half" },
      { hold: "rest" },
      { say: ", second half" },
    ];
    const { page, host, engine } = await pageInMidTurn(kind, steps);
    await page.until((now) => now.streamingContent).toBe("First half");
    page.close();

    const reloaded = await openPage(host);
    await reloaded.until((now) => now.streamingContent).toBe("First half");
    // The thinking has to be restored along with the text, and rejoining a turn must not move the
    // user from the home view to the chat.
    expect(reloaded.state()).toMatchObject({
      streamingThinking: "Let me see.",
      reattachedMidTurn: true,
      currentView: "home",
    });
    // The half-written answer is not among the committed lines yet; it lives in streamingContent
    // until its message is complete.
    expect(reloaded.chat()).toEqual([...EARLIER, "user: work"]);

    // The rest must be appended to the text that the page took over on opening. A page that
    // started from an empty text would end with ", second half" alone.
    engine.release("rest");
    await reloaded.idle();
    await reloaded.untilChat([...EARLIER, "user: work", "assistant: First half, second half"]);
  });

  test("shows running tools once, and their results before the turn is over", async () => {
    // Just the first call is held, which keeps the turn inside its tools until "tools" is
    // released.
    const tools = [
      { name: "read", id: "c1", hold: "tools", updates: ["o"], result: "one" },
      { name: "grep", id: "c2", updates: ["t"], result: "two" },
    ];
    const { page, host, engine } = await pageInMidTurn(kind, [
      { tool: tools },
      { say: "Then" },
      { hold: "end" },
    ]);
    // Closing the page before any tool has started would test a different moment, so this waits
    // for the engine's own record of a start.
    await expect.poll(() => engine.sent("tool_execution_start")).not.toEqual([]);
    page.close();

    const reloaded = await openPage(host);
    // Index 3 is the assistant message that made the calls, after the two lines of "hello" and the
    // prompt "work". The running call is found in that committed message.
    await reloaded
      .until((now) => now.messages[3]?.toolCalls?.[0])
      .toMatchObject({ id: "c1", isExecuting: true });
    engine.release("tools");
    // Text after the tools proves that they are finished, while the "end" hold keeps the turn
    // open. The checks below therefore see the results before the turn is over.
    await reloaded.until((now) => now.streamingContent).toBe("Then");
    expect(reloaded.chat().slice(3)).toEqual([
      "assistant: [read] [grep]",
      "toolResult: one",
      "toolResult: two",
    ]);
    expect(reloaded.state().messages[3]?.toolCalls).toMatchObject([
      { isExecuting: false },
      { isExecuting: false },
    ]);
    // An entry left here would show a finished tool a second time, beside the one in its message.
    expect(reloaded.state().streamingToolCalls.size).toBe(0);
  });

  test("brings back the question that the engine waits on", async () => {
    // The reply to the dialog fills the placeholder, so the value "Ada" gives "Hi Ada" and proves
    // that the answer reached the engine.
    const steps = [{ dialog: { method: "input", title: "Name?" } }, { say: "Hi {{answer}}" }];
    const { page, host } = await pageInMidTurn(kind, steps);
    await page.until((now) => now.extensionUiRequest).not.toBeNull();
    page.close();

    const reloaded = await openPage(host);
    await reloaded.until((now) => now.extensionUiRequest?.title).toBe("Name?");
    // The id is read from the reloaded page's own state, so the restored question must carry
    // enough to be answered and not just to be displayed.
    reloaded.state().respondExtensionUi(reloaded.state().extensionUiRequest!.id, { value: "Ada" });
    await reloaded.untilChat([...EARLIER, "user: work", "assistant: Hi Ada"]);
  });

  test("keeps the reason why an answer failed", async () => {
    const { page, host } = await pageInMidTurn(kind, [{ say: "Trying" }, { fail: "Out of credit" }]);
    await page.idle();
    expect(page.chat().at(-1)).toBe("system: Error: Out of credit");
    // This page opens after the failure and saw none of its events, yet must build the same chat,
    // error line included.
    await (await openPage(host)).untilChat(page.chat());
  });

  test("at any moment of a busy turn loses and doubles nothing", async () => {
    // Each round has its own number in the text and its own call id, so a lost or repeated piece
    // can be told apart from its neighbours. The short intervals spread the events out, letting
    // pages open between them.
    const rounds = Array.from({ length: 12 }, (_, round): Step[] => [
      { say: `Round ${round} of many. `, everyMs: 3 },
      { tool: { name: "read", id: `c${round}`, updates: ["r"], everyMs: 3, result: `r${round}` } },
    ]);
    const { page, host, engine } = await pageInMidTurn(kind, [
      ...rounds.flat(),
      { say: "End" },
      { hold: "end" },
    ]);
    const pages: Page[] = [];
    // Pages are opened one after another while the turn runs, so each joins at a later moment. The
    // limit of 25 ends the loop even if the turn is slow.
    while (page.state().streamingContent !== "End" && pages.length < 25) pages.push(await openPage(host));

    await page.until((now) => now.streamingContent).toBe("End");
    // The first comparison is made while "end" holds the turn, so the expected value stands still.
    // The second, after the release, checks that committing the last message neither drops nor
    // repeats anything.
    for (const reloaded of pages) await reloaded.until(() => shown(reloaded)).toEqual(shown(page));
    engine.release("end");
    await page.idle();
    for (const reloaded of pages) {
      await reloaded.idle();
      await reloaded.until(() => shown(reloaded)).toEqual(shown(page));
    }
  });
});

test("a turn goes on in a workspace left behind and is complete on return", async () => {
  // "away" is released while another workspace is on view and "back" after the return, so the
  // answer grows once unseen and once seen.
  const steps = [{ say: "One" }, { hold: "away" }, { say: " two" }, { hold: "back" }, { say: " three" }];
  const { page, engine, workspace } = await pageInMidTurn("oru", steps);
  await page.until((now) => now.streamingContent).toBe("One");
  // Kept to show on return that the same engine process went on with the turn, and that none was
  // started in its place.
  const pid = page.state().oruPid;

  await page.state().openFolderAsWorkspace(tempDir("beta"));
  engine.release("away");
  // The text goes out in pieces, and the quotes in the needle ask for a whole JSON string equal to
  // " tw". Finding it proves that output was sent while this workspace was out of view.
  await expect.poll(() => JSON.stringify(engine.sent("message_update"))).toContain('" tw"');
  // None of that output may leak into the workspace now shown, which has no conversation and no
  // running engine.
  expect(page.state()).toMatchObject({
    messages: [],
    isStreaming: false,
    streamingContent: "",
    oruStatus: "stopped",
  });

  await page.state().activateWorkspace(workspace.id);
  expect(page.state()).toMatchObject({ isStreaming: true, reattachedMidTurn: true, oruPid: pid });
  await page.until((now) => now.streamingContent).toBe("One two");
  engine.release("back");
  await page.untilChat([...EARLIER, "user: work", "assistant: One two three"]);
});

test.each(["oru", "quon"] as const)(
  "a template that the engine %s writes out is followed by its place in the queue",
  async (kind) => {
    // The anchors keep this turn for the exact prompt "work", so a queued template prompt does not
    // match it.
    const turns = [{ match: "^work$", steps: [{ tool: { name: "read", hold: "tool" } }] }];
    const templates = { plan: "Make a plan: {{args}}" };
    const { page, engine, host, workspace } = await pageWithWorkspace({ kind, script: { turns, templates } });
    // The draft carries the text as typed. That is what has to come back to the composer, rather
    // than what the template makes of it.
    const type = (text: string) => page.state().sendPrompt(text, { draft: { text, attachments: [] } });
    await type("work");
    await page.until((now) => now.streamingToolCalls.size).toBe(1);
    // The same text is queued twice on purpose: entries have to be counted, since matching by text
    // alone cannot tell them apart.
    await type("/plan «1»");
    await type("/plan «1»");
    await page.until((now) => now.pendingSteering).toHaveLength(2);
    page.close();

    const { state, until, chat } = await openPage(host);
    const typed = "user: /plan «1»";
    await until(() => chat().slice(-2)).toEqual([typed, typed]);
    // Set before the tool is released, so that the first queued prompt, written out as "Make a
    // plan: «1»", meets a turn that does not end. The second then stays in the queue, and the
    // count goes from 2 to 1.
    engine.script({ turns: [{ match: "Make a plan", steps: [{ hold: "never" }] }], templates });
    engine.release("tool");
    await until((now) => now.pendingSteering).toHaveLength(1);
    await state().abort();
    // Stopping returns the prompt that was still waiting; the one already taken up by the engine
    // stays in the chat.
    await until((now) => now.returnedDrafts).toEqual({
      [workspace.id]: { text: "/plan «1»", attachments: [] },
    });
    // The written-out form ends in "«1»" too, so this also fails if the expanded text is shown
    // beside the typed one.
    expect(chat().filter((line) => line.endsWith("«1»"))).toHaveLength(1);
  },
);

describe.each(["oru", "quon"] as const)("what was typed into a turn before looking away, with %s", (kind) => {
  const TYPED = "user: but briefly";
  // Leaves a turn held in its tool with "but briefly" queued behind it, and the page on a new,
  // empty session. The callers decide whether that turn is resumed, stopped, finished or killed.
  async function lookAwayAfterTyping() {
    const turns = [
      { match: "work", steps: [{ tool: { name: "read", hold: "tool" } }] },
      { match: "briefly", steps: [{ say: "Fine" }] },
    ];
    const { page, engine, host, workspace } = await pageWithWorkspace({ kind, script: { turns } });
    await page.say("hello");
    // Read before the new session is created, because sessionState describes the conversation on
    // view and would then no longer name this file.
    const { sessionFile } = page.state().sessionState!;
    await page.state().sendPrompt("work");
    await page.until((now) => now.streamingToolCalls.size).toBe(1);
    await page.state().sendPrompt("but briefly");
    // Looking away is safe to test once the text is known to be queued; sooner, the test could
    // leave before it had arrived.
    await page.until((now) => now.pendingSteering).toEqual(["but briefly"]);
    await page.state().createNewSession();
    await page.idle();
    expect(page.chat()).toEqual([]);
    const comeBack = () => page.state().switchSession(sessionFile!);
    return {
      page,
      engine,
      host,
      workspace,
      sessionFile: sessionFile!,
      comeBack,
      returned: () => page.state().returnedDrafts[workspace.id]?.text,
    };
  }

  test("still waits on return, and comes back when the turn is stopped", async () => {
    const { page, comeBack, returned } = await lookAwayAfterTyping();
    await comeBack();
    await page.until(() => page.chat().at(-1)).toBe(TYPED);
    // While the text waits it belongs to the chat and the queue, not to the composer. The stop
    // below moves it, so it must leave the chat as it arrives there.
    expect([page.state().pendingSteering, returned()]).toEqual([["but briefly"], undefined]);
    await page.state().abort();
    await page.until(returned).toBe("but briefly");
    expect(page.chat()).not.toContain(TYPED);
  });

  test.each(["opened", "closed", "opened after a new start", "deleted after a new start"])(
    "comes back when its engine has died and its conversation is %s, not into another one",
    async (end) => {
      const { page: first, engine, host, workspace, sessionFile } = await lookAwayAfterTyping();
      await first.say("something else");
      // The first process is the one with the held turn, as the new session has an engine of its
      // own. SIGKILL cannot be caught, so the engine gets no chance to hand back its queue.
      process.kill(engine.processes()[0]!.pid, "SIGKILL");
      const tab = Object.values(first.state().sessionRuntimes).find(
        (each) => each.sessionPath === sessionFile,
      );
      const sent = () => first.state().sessionRuntimes[tab!.runtimeId]?.messages;
      // Waits for exactly one kept message that is marked as returned. Going on earlier could stop
      // the host before it has noticed the death.
      await expect.poll(() => sent()?.map(({ returned }) => returned !== undefined)).toEqual([true]);
      if (end.endsWith("start")) {
        first.close();
        await host.stop();
      }
      const page = end.endsWith("start") ? await openPage(await startHost()) : first;
      await page.state().refreshSessionList();
      await page.idle();
      // The page now shows some other conversation, and the text must not be offered there. It is
      // tied to the conversation in which it was typed.
      expect([page.state().sessionState?.sessionFile === sessionFile, page.state().returnedDrafts]).toEqual([
        false,
        {},
      ]);

      // Opening, closing and deleting the dead conversation each have to give the text back, since
      // after the last two it could no longer be found there.
      if (end.startsWith("opened")) await page.state().switchSession(sessionFile);
      else if (end === "closed") await page.state().closeSessionTab(tab!.runtimeId);
      else await page.state().deleteSession({ path: sessionFile, sessionId: "" });
      await page.until((now) => now.returnedDrafts[workspace.id]?.text).toBe("but briefly");
    },
  );

  test.each(["another conversation", "a project without an engine"])(
    "shows once when it was said during a look at %s",
    async (view) => {
      const { page, engine, comeBack, returned, workspace } = await lookAwayAfterTyping();
      // Here the page looks at another project whose engine is stopped, so the queued text is
      // taken up with no live engine on view.
      if (view.startsWith("a project")) {
        await page.state().openFolderAsWorkspace(tempDir("beta"));
        await page.state().stopOru();
      }
      engine.release("tool");
      // The first agent_end belongs to "hello", the second to "work" together with the text typed
      // into it. Two of them mean that "Fine" has been said.
      await expect.poll(() => engine.sent("agent_end")).toHaveLength(2);
      await page.state().activateWorkspace(workspace.id);
      await comeBack();
      await page.until(() => page.chat().slice(-2)).toEqual([TYPED, "assistant: Fine"]);
      // The text was known as queued and is also in the engine's history by now, so merging the
      // two carelessly would show it twice.
      expect(page.chat().filter((line) => line === TYPED)).toHaveLength(1);
      expect(returned()).toBeUndefined();
    },
  );
});
