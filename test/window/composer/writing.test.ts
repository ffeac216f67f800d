/*
 * Follows a text from the first key to the engine and back: typing, completing, sending, steering,
 * recalling, undoing and restoring after a failure. Most tests type into the page rather than into
 * the box, so a lost focus makes them fail as well. The scripted engine holds, delays, refuses or
 * crashes on demand, which lets a test look at the box while a message is under way. Exact texts
 * matter throughout, including blank lines and spaces at the end.
 */
import type { App } from "@test/support/app";
import { expect, test } from "vitest";
import { expectAccessible, expectFocus, folderWith, openChat, whileComposing } from "./open-chat";

/**
 * Just a prompt that contains "slow" gets the turn that is held open. Others get the engine's
 * usual answer.
 */
const SLOW_TURN = { turns: [{ match: "slow", steps: [{ say: "Working" }, { hold: "end" }] }] };

test.each(["oru", "quon"] as const)("with %s: send, steer, recall and stop by keyboard", async (kind) => {
  const { page, pageErrors, engine, box, button, messages, expectText, press } = await openChat({
    kind,
    script: SLOW_TURN,
  });
  // Enter on nothing but spaces sends nothing and leaves the spaces where they are.
  await page.keyboard.type("  \n");
  await expectText("  ");
  // Follows the two spaces still in the box. The prompt arrives as "slow\n你好", so the space in
  // front is trimmed on sending.
  await page.keyboard.type("slow");
  await press("Shift+Enter");
  // This Enter confirms the input method's text and must not send. The one after it does.
  await whileComposing(page, "你好", ["Enter"]);
  await press("Enter");
  await expect.poll(() => messages("prompt")).toEqual(["slow\n你好"]);
  await button("Stop generating").waitFor();
  await expectFocus(box);
  await expectText("");

  // The turn is still running, so Enter sends "go left" as a steer message, and what follows
  // begins a new draft.
  await page.keyboard.type("go left\nmy draft");
  await expect.poll(() => messages("steer")).toEqual(["go left"]);
  // Recall goes from the newest message to the oldest. Two steps back down pass "go left" again
  // and end at the unsent draft.
  await press("ArrowUp");
  await expectText("go left");
  await press("ArrowUp");
  await expectText("slow\n你好");
  await press("ArrowDown", "ArrowDown");
  await expectText("my draft");
  await press("ArrowUp");
  await page.keyboard.type("!");
  await expectText("go left!");
  // One Undo takes back the recalled prompt together with the "!" typed behind it.
  await press("Control+z");
  await expectText("my draft");

  await box.fill("/cl");
  // The two engines differ here: for "/cl" there are commands to list with one and none with the
  // other.
  await page.getByRole("listbox").waitFor({ state: kind === "oru" ? "visible" : "hidden" });
  await box.fill("/");
  await whileComposing(page, "c", ["Escape", "Enter"]);
  await page.getByRole("listbox").waitFor();
  // With the list open, Escape closes it and does no more. The turn is stopped by the next Escape,
  // when there is nothing left to close.
  await press("Escape");
  await page.getByRole("listbox").waitFor({ state: "hidden" });
  await expectText("/c");
  expect(engine.received("abort")).toEqual([]);
  await press("Escape");
  await button("Send message").waitFor();
  expect(engine.received("abort")).toHaveLength(1);
  expect(pageErrors).toEqual([]);
});

test("commands and paths complete in place, and Undo takes an insertion back", async () => {
  const { page, engine, box, highlighted, messages, expectText, press } = await openChat({
    project: folderWith({ "src/deposit.ts": "", "src/deposit.test.ts": "" }),
    script: { commands: [{ name: "skill:lint", description: "Tidy up", source: "skill" }] },
  });
  await page.keyboard.type("/lin");
  await expect.poll(highlighted).toContain("/linked-task");
  await expectAccessible(page);
  // The focus stays in the text box while rows are marked, so this attribute is how a screen
  // reader learns which row is meant.
  expect(await page.getByRole("combobox", { expanded: true }).getAttribute("aria-activedescendant")).toBe(
    await page.getByRole("option", { selected: true }).getAttribute("id"),
  );
  await page.getByRole("option", { name: /Tidy up/ }).click();
  await expectText("/skill:lint ");

  await page.keyboard.type(" please");
  // " please" has seven characters, so the caret ends up between the space that the completion
  // added and the one typed after it.
  await press(...Array(7).fill("ArrowLeft"));
  await page.keyboard.type("@depo");
  await expect.poll(highlighted).toContain("src/deposit.ts");
  await press("ArrowDown", "ArrowDown", "Tab");
  // The completed path brings its own space, which meets the one before "please". That is why
  // there are two.
  await expectText("/skill:lint @src/deposit.test.ts  please");
  await press("Control+z");
  await expectText("/skill:lint @depo please");

  await box.fill("see @depo");
  await page.getByRole("listbox").waitFor();
  // At the start of the text the caret is no longer in the "@" word, so the list has to close.
  await press("Home");
  await page.getByRole("listbox").waitFor({ state: "hidden" });

  // Enter right behind a name waits for its file. Where there is none, it sends.
  await box.fill("");
  await page.keyboard.type("see @deposit.te\n");
  await expectText("see @src/deposit.test.ts ");
  await page.keyboard.type("for @nobody\n");
  await expect.poll(() => messages("prompt")).toEqual(["see @src/deposit.test.ts for @nobody"]);
  await expectText("");
  // Nor does it wait for files that aren't wanted.
  await page.keyboard.type("as @deposit.te");
  // Escape dismisses the list, so Enter sends the text as it was typed instead of completing the
  // path.
  await press("Escape", "Enter");
  await expectText("");

  await box.fill("/compact");
  await press("Enter");
  await expect.poll(() => engine.received("compact")).toHaveLength(1);
  await expectText("");

  // Markup signs, indentation and sixty lines have to come back unchanged. The full stop keeps the
  // last line break away from the end, where trimming could take it.
  const log = `Why?\n\n${"  <error> &amp;\n".repeat(60)}.`;
  await box.fill(log);
  await press("Enter");
  await expectText("");
  await page.keyboard.type("my draft");
  await press("ArrowUp");
  await expectText(log);
  await press("Control+z");
  await expectText("my draft");
});

test("a text goes along to the project chosen for it; each workspace keeps its draft, also behind a recalled prompt", async () => {
  const { page, box, button, project, expectText, press } = await openChat();
  const name = project.split("/").at(-1)!;
  await page.keyboard.type("hello");
  await page.locator(`button[data-tooltip="${project}"][aria-haspopup]`).last().click();
  await page.getByRole("menuitemradio", { name: /No project/ }).click();
  await button("No project").waitFor();
  // The text moves along with the choice of project and remains unsent until the line break below.
  await expectFocus(box);
  await expectText("hello");
  await page.keyboard.type("\n");
  await page.getByText("You said: hello").first().waitFor();
  await expectFocus(box);
  await page.keyboard.type("at home");
  // Leaves the recalled "hello" in front of the draft "at home", so the switch below happens while
  // the draft is hidden.
  await press("ArrowUp");
  await expectText("hello");

  async function switchTo(workspace: string) {
    await press("Control+Shift+K");
    await page.getByRole("group", { name: "Workspaces" }).getByText(workspace, { exact: true }).click();
  }
  await switchTo(name);
  // Empty, because "hello" was taken along and left no copy behind in the project.
  await expectText("");
  await page.keyboard.type("for the project");
  await switchTo("Home");
  // The draft returns, not the recalled prompt that was showing when the workspace was left.
  await expectText("at home");
  await switchTo(name);
  await expectText("for the project");
  await switchTo("Home");
  await expectText("at home");
});

test("a prompt comes back when the engine does not start", async () => {
  const { page, engine, box, expectText } = await openChat();
  await page.evaluate(() => oruDesktop.oru.stop());
  // Set after the stop, so it applies to the start that sending the prompt will cause.
  engine.script({ start: { crash: 99 } });
  await page.getByText("Run the test suite").waitFor({ state: "hidden" });
  await page.keyboard.type("do not lose me\n");
  await page.getByText("Failed to start Sefa").waitFor();
  await expectText("do not lose me");
  // The text can still be read from the box although the box no longer accepts input.
  expect(await box.isDisabled()).toBe(true);
});

test("messages refused one after another come back in their order, in front of what is being typed", async () => {
  const { page, engine, press, expectText } = await openChat();
  for (const text of ["one", "two"]) {
    // Each reply waits under its own name and then fails. Both kinds of message are covered, since
    // the second may go out as a steer while the first is unanswered.
    const reply = { hold: text, error: "No key" };
    engine.script({ replies: { prompt: reply, steer: reply } });
    await page.keyboard.type(text);
    await press("Enter");
    // The engine must have received this message before the next round replaces the script.
    await expect.poll(() => engine.received().at(-1)?.message).toBe(text);
  }
  await page.keyboard.type("thre");
  engine.release("one");
  await expectText("one\n\nthre");
  engine.release("two");
  // "two" goes behind the earlier refused message and still in front of the draft, with a blank
  // line between the parts.
  await expectText("one\n\ntwo\n\nthre");
  // The caret has to stay at the end while text is put in front of it, or this letter would not
  // complete "three".
  await page.keyboard.type("e");
  await expectText("one\n\ntwo\n\nthree");
});

test('what is typed right after "New session" stays, and is sent when the engine has started, also from a page that is gone', async () => {
  const { page, engine, press, expectText, messages } = await openChat();
  engine.script({ start: { hold: "start" } });
  await press("Control+n");
  // The second process belongs to the new session and is held at its start, so the typing falls
  // into the time before it is ready.
  await expect.poll(() => engine.processes().length).toBe(2);
  await page.keyboard.type("early bird");
  await expectText("early bird");
  await press("Enter");
  const waiting = page.getByRole("log").getByText("early bird");
  await waiting.waitFor();
  await expectText("");
  // The page that took the message is gone after this, so the message must be kept outside it to
  // be sent later.
  await page.reload();
  await waiting.waitFor();
  await expectText("");
  engine.release("start");
  await page.getByText("You said: early bird").first().waitFor();
  // Exactly one prompt: the reload has neither lost the message nor sent it twice.
  expect(messages("prompt")).toEqual(["early bird"]);
});

test("the focus outlasts the start of a stopped engine", async () => {
  // The delay stretches the start, so a focus lost on the way has time to show.
  const { page, box } = await openChat({ script: { start: { delayMs: 200 } } });
  await page.evaluate(() => oruDesktop.oru.stop());
  await page.getByText("Run the test suite").waitFor({ state: "hidden" });
  await page.keyboard.type("wake up\n");
  await page.getByText("You said: wake up").first().waitFor();
  await expectFocus(box);
});

test("the box grows with its text up to a limit, and typing leaves the conversation untouched", async () => {
  const { page, box, button } = await openChat();
  await page.keyboard.type("hello\n");
  await page.getByRole("log").getByText("You said: hello").waitFor();
  await button("Send message").waitFor();
  const height = async () => (await box.boundingBox())?.height;
  expect(await height()).toBe(40);

  // A handle leaves the array in the page, where the observer goes on filling it. A plain evaluate
  // would return a copy taken before the typing.
  const changes = await page.getByRole("log").evaluateHandle((log) => {
    const records: MutationRecord[] = [];
    new MutationObserver((seen) => records.push(...seen)).observe(log, {
      subtree: true,
      childList: true,
      characterData: true,
    });
    return records;
  });
  await page.keyboard.type("/mod and more");
  // Inserted as text, because typed line breaks would press Enter and send. The twenty breaks make
  // 21 lines, enough to reach the height limit of 160.
  await page.keyboard.insertText("\nline".repeat(20));
  expect(await height()).toBe(160);
  // Not a single change in the log means that typing does not render the conversation again.
  expect(await changes.evaluate((records) => records.length)).toBe(0);
});

test("between a stacked side pane and the terminal, the smallest window keeps the text box of an empty chat", async () => {
  const { page, box, button, showTechnicalDetails } = await openChat({ project: folderWith({ "a.md": "" }) });
  await page.setViewportSize({ width: 800, height: 600 });
  await showTechnicalDetails();
  await button("File tree").click();
  await button("Show terminal").click();
  await page.getByRole("region", { name: "Terminal" }).waitFor();
  // Five lines make the box taller and so put more strain on the little space there is.
  await box.fill("one\ntwo\nthree\nfour\nfive");
  await box.click();
  const chat = (await page.locator("[data-composer]").boundingBox())!;
  const tree = (await page.getByRole("tree").boundingBox())!;
  expect(chat.y + chat.height).toBeLessThan(tree.y);
  // A trial run makes Playwright check that the button can be clicked and is not covered, without
  // sending the text.
  await button("Send message").click({ trial: true });
});

test("an unsent prompt outlives a killed host, and its last words a quit right after them", async () => {
  const app = await openChat();
  await app.page.keyboard.type("half a thought");
  const keptTexts = () => app.page.evaluate(() => JSON.stringify(localStorage));
  // A killed process has no chance to save, so the text has to be in storage before the signal is
  // sent.
  await expect.poll(keptTexts).toContain("half a thought");
  app.process.kill("SIGKILL");
  await app.exited;

  // The box from openChat belongs to the first window, so each restarted app needs its own
  // locator.
  const boxOf = ({ page }: App) => page.locator("[data-composer] textarea");
  const next = await app.restart();
  await expect.poll(() => boxOf(next).inputValue()).toBe("half a thought");
  await boxOf(next).pressSequentially(" or two");
  // Here nothing waits for the storage: the quit itself must not lose the words typed just before
  // it.
  const last = await next.restart();
  await expect.poll(() => boxOf(last).inputValue()).toBe("half a thought or two");
});
