/*
 * Works the voice section of the settings: installing, cancelling, breaking off, choosing and
 * removing models, and switching the device. The speech hub lets a test hold the response for one
 * model file, so that a download stays under way until the test ends it, destroys it or cancels
 * it. That hold has to be set up before the install button is pressed, or the file could pass by.
 * Some tests return to the composer to see that it follows the settings.
 */
import { once } from "node:events";
import { ENCODER_FILE } from "@test/stand-ins/speech/hub";
import type { Locator, Page } from "playwright-core";
import { describe, expect, test } from "vitest";
import { clickAgain, expectFocus } from "../composer/open-chat";
import { expectSettingsAccessible } from "../settings/open-settings";
import { openDictation, SET_UP, START } from "./open-dictation";

/**
 * Gives locators, which search anew at each use and so stay valid after a reload. The action's
 * name must match exactly, since Playwright otherwise accepts a part of a name in any case.
 */
function voiceSection(page: Page) {
  const section = page.getByRole("region", { name: "Voice dictation" });
  const row = (name: string) => section.getByRole("listitem", { name });
  return {
    section,
    row,
    action: (model: string, name: string) => row(model).getByRole("button", { name, exact: true }),
  };
}

/** Dictation stands below every section of the application's own settings. */
const showApplicationSettings = (page: Page) =>
  page
    .getByRole("navigation", { name: "Settings categories" })
    .getByRole("button", { name: "Behavior", exact: true })
    .click();

/**
 * Checks what is really drawn two pixels inside the text's top left corner. A covered text yields
 * another element, and one scrolled out of the window yields null, which no element contains.
 */
const expectInSight = (text: Locator) =>
  expect
    .poll(() =>
      text.evaluate((element) => {
        const { x, y } = element.getBoundingClientRect();
        return element.contains(document.elementFromPoint(x + 2, y + 2));
      }),
    )
    .toBe(true);

describe("the voice settings", () => {
  test("a download shows its progress, is cancelled, breaks off, and at last dictates", async () => {
    const { page, pageErrors, hub, box, button, press, backToChat, dictate } = await openDictation();
    const { section, row, action } = voiceSection(page);
    const progress = row("Moonshine Tiny").getByRole("progressbar", { name: "Downloading 3 of 7 files" });
    // Returns the held response once the progress bar shows, so the download is then surely stuck
    // at the encoder file.
    async function installUntilStalled() {
      const stalled = hub.stall(ENCODER_FILE);
      await action("Moonshine Tiny", "Install").press("Enter");
      await progress.waitFor();
      return stalled;
    }

    await button(SET_UP).click();
    await expectInSight(section.getByText("No usable graphics card found"));
    // Listens for the close before the download is cancelled, so that the event cannot be missed.
    const ended = once(await installUntilStalled(), "close");
    // 3 of 7 files are 42.9 percent, rounded to 43.
    expect(await progress.getAttribute("aria-valuenow")).toBe("43");
    expect(await section.getByRole("button", { name: "Install", disabled: true }).count()).toBe(6);
    await expectSettingsAccessible(page);
    await press("Shift+Tab", "Enter");
    await ended;
    await expect
      .poll(() => section.getByRole("button", { name: "Install", disabled: false }).count())
      .toBe(6);
    // Cancelling by keyboard must bring the focus back to where the download began, and it is no
    // failure, so no alert may appear.
    await expectFocus(action("Moonshine Tiny", "Install"));
    expect(await section.getByRole("alert").count()).toBe(0);

    await installUntilStalled();
    await action("Moonshine Tiny", "Cancel").click();
    // The cancelled download must be wound up before the next one starts.
    await section.locator("[aria-busy]").waitFor({ state: "detached" });

    const download = await installUntilStalled();
    // Scrolls to another model's row, so that the alert has to be in sight there too.
    await row("Parakeet V2").evaluate((row) => row.scrollIntoView());
    // Cuts the connection in the middle of the file, which unlike a cancel must be reported.
    download.destroy();
    await expectInSight(section.getByRole("alert").getByText(`Could not download ${ENCODER_FILE}`));
    expect(await progress.count()).toBe(0);

    // This one ends while the user is elsewhere.
    const waiting = hub.takeOver(ENCODER_FILE);
    await action("Moonshine Tiny", "Install").click();
    await backToChat();
    await button(SET_UP).click();
    await progress.waitFor();
    await backToChat();
    // Sends the whole file at last. The model is then ready for dictation without anyone pressing
    // "Use".
    (await waiting).end(hub.repositories["moonshine-tiny"][ENCODER_FILE]);
    await button(START).waitFor();
    await dictate();
    expect(await box.inputValue()).toContain("hello world");
    expect(pageErrors).toEqual([]);
  });

  test("a download that outlives a reload gives way to a new one without a word, or waits to be used", async () => {
    const { page, hub, press, useModel } = await openDictation();
    const { section, row, action } = voiceSection(page);
    // Reloads only when the hub holds the request, so the download is surely running, and hands
    // the response over to be finished later.
    async function reloadWhile(download: () => Promise<unknown>) {
      const waiting = hub.takeOver(ENCODER_FILE);
      await download();
      const response = await waiting;
      await page.reload();
      await showApplicationSettings(page);
      await section.getByRole("tablist").waitFor();
      return response;
    }
    await useModel("moonshine-tiny", "fp16");
    await press("Control+Comma");
    await showApplicationSettings(page);
    // This response is never finished, so the next install meets a download that is still open.
    await reloadWhile(() => action("Moonshine Tiny", "Get CPU version (int8)").click());
    const response = await reloadWhile(async () => {
      await action("Moonshine Tiny", "Install").click();
      await section.getByText("Downloading 3 of 7 files").waitFor();
      expect(await section.getByRole("alert").count()).toBe(0);
    });
    // The page that asked for this download is gone, so the finished model is not selected by
    // itself but offers "Use".
    response.end(hub.repositories["moonshine-tiny"][ENCODER_FILE]);
    await action("Moonshine Tiny", "Use").click();
    await row("Moonshine Tiny").getByText("In use").waitFor();
  });

  test("the device decides the version; models are used and removed", async () => {
    const { page, button, backToChat, useModel, press } = await openDictation();
    const { section, row, action } = voiceSection(page);
    await useModel("whisper-base");
    // Puts a made-up graphics adapter in place before the settings open, so that they offer the
    // fp16 versions.
    await page.evaluate(() => {
      const adapter = { info: { vendor: "acme", architecture: "nine" } };
      Object.defineProperty(navigator, "gpu", { value: { requestAdapter: async () => adapter } });
    });
    await press("Control+Comma");
    await showApplicationSettings(page);
    await section.getByText("Runs on your graphics card (acme nine)").waitFor();
    await action("Whisper Base", "Get GPU version (fp16)").waitFor();
    await action("Parakeet V2", "Install").click();
    await row("Parakeet V2").getByText("In use").waitFor();
    await row("Parakeet V2").getByText("English only · ~1257 MB · CC-BY-4.0 · GPU version (fp16)").waitFor();

    await section.getByRole("tab", { name: "Auto", selected: true }).focus();
    // One step to the right leads from "Auto" to "CPU".
    await press("ArrowRight", "Enter");
    await section.getByRole("tab", { name: "CPU", selected: true }).waitFor();
    await section.getByText("Restart Oru Desktop to apply this change.").waitFor();
    // The preferred version turns with the device: Parakeet V2 was installed as fp16, so int8 is
    // now on offer.
    await action("Parakeet V2", "Get CPU version (int8)").waitFor();
    await expectSettingsAccessible(page);

    await action("Whisper Base", "Use").click();
    await row("Whisper Base").getByText("In use").waitFor();
    await action("Whisper Base", "Remove").click();
    await action("Whisper Base", "Install").waitFor();
    // The second half of a double click.
    await clickAgain(page);
    // "Install" has taken the place of "Remove", and the second click must not start a download.
    expect(await section.locator("[aria-busy]").count()).toBe(0);
    // Parakeet V2 is still installed, yet removing the model in use selects no other, so the
    // composer asks for a setup again.
    expect(await page.evaluate(() => oruDesktop.settings.getAll())).toMatchObject({
      voiceDevice: "cpu",
      voiceModel: null,
    });
    await backToChat();
    await button(SET_UP).waitFor();
  });
});
