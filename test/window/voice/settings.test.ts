import { ENCODER_FILE } from "@test/stand-ins/speech/hub";
import type { Locator, Page } from "playwright-core";
import { describe, expect, test } from "vitest";
import { expectAccessible } from "../composer/open-chat";
import { openDictation, SET_UP, SLOW_TEST, START } from "./open-dictation";

function voiceSection(page: Page) {
  const section = page.getByRole("region", { name: "Voice dictation" });
  const row = (name: string) => section.getByRole("listitem", { name });
  return {
    section,
    row,
    action: (model: string, name: string) => row(model).getByRole("button", { name, exact: true }),
  };
}

const expectInSight = (text: Locator) =>
  expect
    .poll(() =>
      text.evaluate((element) => {
        const { x, y } = element.getBoundingClientRect();
        return element.contains(document.elementFromPoint(x + 2, y + 2));
      }),
    )
    .toBe(true);

describe("the voice settings", SLOW_TEST, () => {
  test("a download shows its progress, is cancelled, breaks off, and at last dictates", async () => {
    const { page, pageErrors, hub, box, button, backToChat, dictate } = await openDictation();
    const { section, row, action } = voiceSection(page);
    const progress = row("Moonshine Tiny").getByRole("progressbar", { name: "Downloading 3 of 7 files" });
    async function installUntilStalled() {
      const stalled = hub.stall(ENCODER_FILE);
      await action("Moonshine Tiny", "Install").press("Enter");
      await progress.waitFor();
      return stalled;
    }

    await button(SET_UP).click();
    await expectInSight(section.getByText("No usable graphics card found"));
    await installUntilStalled();
    expect(await progress.getAttribute("aria-valuenow")).toBe("43");
    expect(await section.getByRole("button", { name: "Install", disabled: true }).count()).toBe(6);
    await section.scrollIntoViewIfNeeded();
    await expectAccessible(page);
    await page.evaluate(() => oruDesktop.voice.cancel());
    await section.getByRole("alert").getByText("aborted").waitFor();

    const download = await installUntilStalled();
    await row("Parakeet V2").evaluate((row) => row.scrollIntoView());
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
    (await waiting).end(hub.repositories["moonshine-tiny"][ENCODER_FILE]);
    await button(START).waitFor();
    await dictate();
    expect(await box.inputValue()).toContain("hello world");
    expect(pageErrors).toEqual([]);
  });

  test("the device decides the version; models are used and removed", async () => {
    const { page, button, backToChat, useModel, press } = await openDictation();
    const { section, row, action } = voiceSection(page);
    await useModel("whisper-base");
    await page.evaluate(() => {
      const adapter = { info: { vendor: "acme", architecture: "nine" } };
      Object.defineProperty(navigator, "gpu", { value: { requestAdapter: async () => adapter } });
    });
    await press("Control+Comma");
    await section.getByText("Runs on your graphics card (acme nine)").waitFor();
    await action("Whisper Base", "Get GPU version (fp16)").waitFor();
    await action("Parakeet V2", "Install").click();
    await row("Parakeet V2").getByText("In use").waitFor();
    await row("Parakeet V2").getByText("English only · ~1257 MB · CC-BY-4.0 · GPU version (fp16)").waitFor();

    await section.getByRole("tab", { name: "Auto", selected: true }).focus();
    await press("ArrowRight", "Enter");
    await section.getByRole("tab", { name: "CPU", selected: true }).waitFor();
    await section.getByText("Restart Oru Desktop to apply this change.").waitFor();
    await action("Parakeet V2", "Get CPU version (int8)").waitFor();
    await expectAccessible(page);

    await action("Whisper Base", "Use").click();
    await row("Whisper Base").getByText("In use").waitFor();
    await action("Whisper Base", "Remove").click();
    await action("Whisper Base", "Install").waitFor();
    expect(await page.evaluate(() => oruDesktop.settings.getAll())).toMatchObject({
      voiceDevice: "cpu",
      voiceModel: null,
    });
    await backToChat();
    await button(SET_UP).waitFor();
  });
});
