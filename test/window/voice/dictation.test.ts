/*
 * Drives voice dictation in a real window, from the start button to the text in the composer and
 * the messages the engine gets. Each test opens its own window with openDictation, has useModel
 * install and select a model, and then either runs a whole dictate or starts and stops by hand to
 * act in between. Words arrive some time after the sound, so the tests poll for them. A test that
 * reloads or restarts must call watchMicrophones again, because its hooks live in the page and are
 * lost with it.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { ENCODER_FILE } from "@test/stand-ins/speech/hub";
import { canShowWindows } from "@test/support/display";
import { tempDir } from "@test/support/sandbox";
import { describe, expect, test } from "vitest";
import { expectAccessible } from "../composer/open-chat";
import { openDictation, PATIENTLY, START, STOP, watchMicrophones } from "./open-dictation";

/** A machine that stutters may hear a pause in steady speech. */
const HELLO_WORLD = /^hello world( hello world)*$/;

describe("dictation", () => {
  test("every family of models turns sound into the composer's text, and none of it loads before", async () => {
    const { page, pageErrors, box, useModel, dictate, microphones, messages } = await openDictation();
    // Joins the names of the resources the page has fetched so far, so that a script can be found
    // by a part of its name.
    const loaded = () =>
      page.evaluate(() =>
        performance
          .getEntriesByType("resource")
          .map(({ name }) => name)
          .join(),
      );

    for (const modelId of ["moonshine-tiny", "whisper-base", "parakeet-v3"]) {
      await useModel(modelId);
      // Only the first round can check this, as a script stays in the list once a dictation has
      // fetched it. Installing and selecting a model must not fetch it either.
      if (modelId === "moonshine-tiny") expect(await loaded()).not.toMatch(/dictation-session|speech-worker/);
      await box.fill("");
      await dictate();
      expect(await box.inputValue(), modelId).toMatch(HELLO_WORLD);
      // The model before it is out of memory.
      await expect.poll(() => page.workers().length).toBe(1);
    }
    expect(await loaded()).toContain("dictation-session");
    // The list keeps closed microphones too: three dictations leave three tracks, and none may
    // still be live.
    expect(await microphones()).toEqual(["ended", "ended", "ended"]);
    expect(messages("prompt")).toEqual([]);
    expect(pageErrors).toEqual([]);
  });

  test("Enter sends all that was said, to the conversation that it was said in", async () => {
    const { page, engine, pageErrors, box, button, press, useModel, expectText } = await openDictation();
    await useModel("moonshine-tiny");
    // The workspace is made through the bridge, not the interface, and the page is then reloaded.
    // The reload drops the first hooks, hence the second watch.
    await page.evaluate((path) => oruDesktop.workspace.create("Other", path), tempDir("other"));
    await page.reload();
    const { recordPhrase } = await watchMicrophones(page);
    // Groups the messages by engine process and drops processes that got none, so the result shows
    // which conversation received what.
    const prompts = () =>
      engine
        .processes()
        .map(({ received }) => received.flatMap(({ type, message }) => (type === "prompt" ? [message] : [])))
        .filter(({ length }) => length > 0);

    const roads = [
      ["first", () => press("Control+Shift+BracketRight")],
      ["second", () => press("Control+n")],
    ] as const;
    for (const [name, leave] of roads) {
      await button(START).click();
      await recordPhrase();
      // The first round presses Enter with the microphone still open, the second after it was
      // stopped but without waiting for the words. Both must send them.
      if (name === "second") await button(STOP).click();
      await press("Enter");
      await leave();
      await page.waitForTimeout(300);
      await box.fill(`${name}, elsewhere`);
      // The first round waits for 1 message, the spoken one. Its typed text makes 2, and the
      // second round's spoken message makes 3. Only then is the box checked, so late words had
      // their chance to disturb it.
      await expect.poll(() => prompts().flat().length, PATIENTLY).toBe(name === "first" ? 1 : 3);
      await expectText(`${name}, elsewhere`);
      await press("Enter");
      await expectText("");
    }
    const spoken = expect.stringMatching(HELLO_WORLD);
    // The second round starts where the first one ended, so its spoken message follows "first,
    // elsewhere" in the same process.
    await expect.poll(prompts).toEqual([[spoken], ["first, elsewhere", spoken], ["second, elsewhere"]]);
    expect(pageErrors).toEqual([]);
  });

  test("whoever types on before the words have come goes on there, in the message or elsewhere", async () => {
    const { page, box, button, press, useModel, recordPhrase } = await openDictation();
    await useModel("moonshine-tiny");
    // Unlike dictate, this returns without waiting for the transcription, which leaves a gap to
    // type in.
    async function say() {
      await button(START).click();
      await recordPhrase();
      await button(STOP).click();
    }
    const text = () => box.inputValue();

    await say();
    await box.click();
    await page.keyboard.type(" and more");
    // The words go in where dictation was started, ahead of what was typed after it.
    await expect.poll(text, PATIENTLY).toMatch(/^hello world( hello world)* and more$/);

    await box.fill("");
    await say();
    await press("Control+Shift+f");
    await page.keyboard.type("notes");
    await expect.poll(text, PATIENTLY).toMatch(HELLO_WORLD);
    // Typed after the words have arrived: the focus must still be in the search field, and the
    // composer must hold the words alone.
    await page.keyboard.type(" of the day");
    expect(await page.getByPlaceholder("Search files by name").inputValue()).toBe("notes of the day");
    expect(await text()).toMatch(HELLO_WORLD);

    await press("Escape");
    await box.fill("");
    await say();
    await press("Control+Shift+k");
    await expect.poll(text, PATIENTLY).toMatch(HELLO_WORLD);
    await press("Escape");
    await page.keyboard.type(" there", { delay: 50 });
    // Once Escape has closed what the shortcut opened, typing goes on behind the inserted words,
    // not in front of them.
    await expect.poll(text).toMatch(/world there$/);
    await button(START).waitFor();
  });

  test("each pause adds its words, and what is typed in front of them meanwhile stays whole", async () => {
    // Thirty stretches of two seconds, speech and silence in turn, fill a minute with pauses.
    const { page, box, button, press, useModel } = await openDictation(Array(30).fill(2));
    await useModel("moonshine-tiny");
    // The caret goes between the two marks, which then show whether words land outside their
    // place.
    await box.fill("<>");
    await press("ArrowLeft");
    await button(START).click();
    await expect.poll(() => box.inputValue(), PATIENTLY).toMatch(/^<hello world/);
    // Puts six characters in front of the dictation while it runs, so the next words belong six
    // places further on than before.
    await box.evaluate((box: HTMLTextAreaElement) => {
      box.setSelectionRange(0, 0);
      document.execCommand("insertText", false, "typed ");
    });
    // Measured after the insertion, so that only new words can make the text longer.
    const { length } = await box.inputValue();
    await expect.poll(async () => (await box.inputValue()).length, PATIENTLY).toBeGreaterThan(length);
    expect(await box.inputValue()).toMatch(/^typed <hello world( hello world)+>$/);
    await expectAccessible(page);

    await button(STOP).click();
    // The last words must be in before the box is filled anew, or they could end up in the new
    // text.
    await button(START).waitFor(PATIENTLY);
    await box.fill("Dear all,");
    await button(START).click();
    // The text has no space at its end, so dictation has to add the one before "hello".
    await expect.poll(() => box.inputValue(), PATIENTLY).toBe("Dear all, hello world");
    // Selects "world", which the first typed letter replaces. The 16 characters take 350 ms each,
    // 5.6 seconds together, longer than the 4 seconds of one phrase and its pause.
    await press("Control+Shift+ArrowLeft");
    // Until the next words have come in the middle of it.
    await page.keyboard.type("Wanda, our guide", { delay: 350 });
    await expect
      .poll(() => box.inputValue(), PATIENTLY)
      .toMatch(/^Dear all, hello Wanda, our guide hello world/);
  });

  test("the model gets the sound itself: silence is not speech, and Enter sends no word of it", async () => {
    const { box, button, press, expectText, useModel, dictate, recordPhrase, messages } = await openDictation(
      [0],
    );
    await useModel("moonshine-base");
    await dictate();
    expect(await box.inputValue()).toBe("quiet");
    // A single undo must take out all that the dictation put in.
    await press("Control+z");
    await expectText("");

    await button(START).click();
    await recordPhrase();
    // Replaces the text while the microphone is open. The message must be "typed" alone, without
    // the "quiet" that this sound gave above.
    await box.fill("typed");
    await press("Enter");
    await expect.poll(() => messages("prompt"), PATIENTLY).toEqual(["typed"]);
  });

  test("Whisper expects the interface's language, and the model is still there after a restart", async () => {
    const english = await openDictation();
    await english.useModel("whisper-small");
    await english.page.evaluate(() => oruDesktop.settings.save({ language: "zh-CN" }));
    // The language takes effect with the restart, and no model is selected after it, so the stored
    // choice has to serve. The buttons now bear Chinese names, which START and STOP would not
    // find.
    const { page } = await english.restart();
    const { recordPhrase } = await watchMicrophones(page);
    await page.getByRole("button", { name: "开始语音听写" }).click();
    await recordPhrase();
    await page.getByRole("button", { name: "停止并插入文字" }).click();
    await expect.poll(() => page.getByRole("textbox").inputValue(), PATIENTLY).toMatch(/^你好/);
  });

  test("the microphone is released on every way out", async () => {
    const { page, box, button, press, useModel, microphones, messages, expectText } = await openDictation();
    await useModel("moonshine-tiny");
    // Waits for the start button first, since the round before may still be transcribing. Exactly
    // one live track proves that this round opened its own and that earlier ones are closed.
    async function expectReleased(wayIn: () => Promise<unknown>, wayOut: () => Promise<unknown>) {
      await button(START).waitFor(PATIENTLY);
      await wayIn();
      await button(STOP).waitFor();
      expect((await microphones()).filter((state) => state === "live")).toHaveLength(1);
      await wayOut();
      await expect.poll(microphones).not.toContain("live");
    }
    const click = () => button(START).click();
    // Holds or lets go of the keys in separate steps, because a press would do both at once.
    async function talkKey(move: "down" | "up") {
      for (const key of ["Control", "Shift", "T"]) await page.keyboard[move](key);
    }

    await expectReleased(
      () => talkKey("down"),
      () => talkKey("up"),
    );
    await expectReleased(
      () => talkKey("down"),
      () => page.evaluate(() => window.dispatchEvent(new Event("blur"))),
    );
    // The blur ended the dictation with the keys still down. Without letting go, the next "down"
    // would count as a repeat and not as a new press.
    await talkKey("up");
    await expectReleased(
      async () => {
        // The navigator covers the chat, and must give way to the open microphone.
        await box.fill("/workflows ");
        await press("Enter");
        await box.waitFor({ state: "hidden" });
        await talkKey("down");
      },
      () => talkKey("up"),
    );
    await expectReleased(click, async () => {
      await box.fill("sent");
      await press("Enter");
    });
    // Words may have joined the message before Enter, so only its beginning is certain.
    await expect.poll(() => messages("prompt"), PATIENTLY).toEqual([expect.stringMatching(/^sent/)]);
    await expectText("");
    // Comes last, because it removes the model that the other rounds need.
    await expectReleased(click, async () => {
      await page.evaluate(() => oruDesktop.voice.remove("moonshine-tiny"));
      await button("Home").click();
    });
  });

  test("whoever leaves the chat closes the microphone, and finds the words so far where they were said", async () => {
    const { page, box, button, press, useModel } = await openDictation();
    await useModel("moonshine-tiny");
    await page.evaluate((path) => oruDesktop.workspace.create("Other", path), tempDir("other"));
    await page.reload();
    const { microphones, recordPhrase } = await watchMicrophones(page);
    const text = () => box.inputValue();

    const [next, previous] = ["Control+Shift+BracketRight", "Control+Shift+BracketLeft"];
    const roads = [
      [() => button("Home").click(), () => press("Control+n")],
      [() => press(next), () => press(previous)],
    ] as const;
    for (const [leave, comeBack] of roads) {
      await box.fill("Say:");
      await button(START).click();
      await recordPhrase();
      await leave();
      // Nobody has pressed stop here: leaving alone must close the microphone.
      await expect.poll(microphones).not.toContain("live");
      await comeBack();
      await expect.poll(text, PATIENTLY).toMatch(/^Say:( hello world)+$/);
      const said = await text();
      // A round trip through the other conversation, whose box is empty, shows that the words are
      // kept with the one they were said in.
      await press(next);
      await expect.poll(text).toBe("");
      await press(previous);
      await expect.poll(text).toBe(said);
      await box.fill("");
    }
  });

  test("a missing graphics card, a damaged model and a refused microphone each say so", async () => {
    const { page, box, button, dataDir, useModel, dictate, microphones } = await openDictation();
    // The start button's tooltip carries the last failure. Without one it equals the button's own
    // name, which is what the third dictation expects.
    const failure = () => button(START).getAttribute("data-tooltip");

    await useModel("moonshine-tiny", "fp16");
    await dictate();
    expect(await failure()).toContain("This model version needs a graphics card (GPU), and none was found.");

    await useModel("moonshine-tiny");
    // Spoils the file after the model was installed and selected, so the failure comes only when
    // it is loaded. Installing the model again below makes it work again.
    writeFileSync(join(dataDir, "speech-models", "moonshine-tiny", ENCODER_FILE), "damaged");
    await dictate();
    expect(await failure()).toMatch(/^Voice dictation failed: .*protobuf/);
    await useModel("moonshine-tiny");
    await dictate();
    expect(await failure()).toBe(START);

    // The permission is set on the browser, not on the page, hence a session of the browser's own,
    // limited to the page's origin.
    const browser = await page.context().browser()!.newBrowserCDPSession();
    const { origin } = new URL(page.url());
    await browser.send("Browser.setPermission", {
      origin,
      permission: { name: "microphone" },
      setting: "denied",
    });
    // A plain click, because dictate would wait for sound that a refused microphone never gives.
    await button(START).click();
    const refused = "Voice dictation failed: The microphone could not be opened (Permission denied).";
    await page.getByRole("alert").getByText(refused).waitFor();
    await expectAccessible(page);
    // The text of the last successful dictation must outlast the refusal.
    expect(await box.inputValue()).toMatch(HELLO_WORLD);
    expect(await microphones()).not.toContain("live");
  });

  test.runIf(canShowWindows)(
    "the system-wide key brings the chat back, starts dictation and ends it",
    async () => {
      // The model is set up without a display, and the restart then opens the same installation on
      // one.
      const headless = await openDictation();
      await headless.useModel("moonshine-tiny");
      const { page, display } = await headless.restart({ display: true });
      const { recordPhrase } = await watchMicrophones(page);
      await page.evaluate(async () => {
        const { shortcuts } = await oruDesktop.settings.getAll();
        // The other shortcuts are spread in so that the saved object still holds them.
        await oruDesktop.settings.save({ shortcuts: { ...shortcuts, globalDictation: "Mod+Alt+D" } });
      });
      // While the engine starts, the composer takes no dictation.
      await expect
        .poll(() => page.evaluate(() => oruDesktop.oru.getStatus()), PATIENTLY)
        .toMatchObject({ status: "running" });
      await page.getByRole("button", { name: START, disabled: false }).waitFor();
      await page.getByRole("button", { name: "Home", exact: true }).click();
      // The key goes through the display, since the page's own keyboard would not show that it
      // works system-wide. Home is open, so the composer has to be brought back first.
      await display!.run("xdotool", "key", "ctrl+alt+d");
      await page.getByRole("button", { name: STOP }).waitFor();
      await recordPhrase();
      await display!.run("xdotool", "key", "ctrl+alt+d");
      await expect.poll(() => page.getByRole("textbox").inputValue(), PATIENTLY).toMatch(HELLO_WORLD);
    },
  );
});
