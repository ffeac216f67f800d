/*
 * Checks that unsent work survives a reload or a moving composer, and that the user is told when
 * it cannot be kept. Texts are compared in the page, while pasted pictures are also followed on
 * disk in the "unsent-attachments" folder of the data directory. A test has to see the picture
 * there before it reloads, or the reload could come first.
 */
import { readdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { installConsultants } from "@test/support/consultants";
import { expect, test } from "vitest";
import { expectFocus, openChat, pastePicture } from "./open-chat";

test("a window that is loaded anew still has what was being written in it", async () => {
  installConsultants({ claude: [{ hang: true }], codex: [{ hang: true }] });
  const chat = await openChat({ settings: { council: { enabled: true } } });
  const { page, pageErrors, dataDir, engine, box, button, showTechnicalDetails, expectText } = chat;
  await showTechnicalDetails();
  await box.fill("hello");
  await box.press("Enter");
  await page.getByRole("log").getByText("You said: hello").waitFor();
  const edited = page.getByRole("textbox", { name: "Edit & resend" });
  await button("Edit & resend").click();
  await edited.fill("hello again");
  // Escape does not throw away a changed text at once but asks first. "Keep editing" must lead
  // back into the same field.
  await edited.press("Escape");
  await button("Keep editing").click();
  await expectFocus(edited);

  await box.fill("Fix the rounding");
  await button("Plan with Council").click();
  await button("Trust workspace").click();
  await page.getByRole("region", { name: "Codex" }).waitFor();
  await box.click();
  const picture = await pastePicture(chat.page);
  const keptPictures = () => readdirSync(join(dataDir, "unsent-attachments"));
  await expect.poll(keptPictures).toHaveLength(1);

  await page.reload();
  await expectText("Fix the rounding");
  await picture.waitFor();
  await edited.waitFor();
  expect(await edited.inputValue()).toBe("hello again");

  await box.press("Enter");
  // The earlier "hello" went out without pictures, so the filter leaves just the prompt that
  // carries one.
  await expect
    .poll(() => engine.received("prompt").filter(({ images }) => images))
    .toMatchObject([{ message: "Fix the rounding", images: [{ mimeType: "image/png" }] }]);
  // Once sent, the picture is no longer unsent and its stored copy has to go. The second reload
  // then shows that neither text nor picture returns.
  await expect.poll(keptPictures).toEqual([]);
  await page.reload();
  await page.getByRole("log").getByText("You said: Fix the rounding").waitFor();
  await expectText("");
  expect(await picture.count()).toBe(0);
  expect(pageErrors).toEqual([]);
});

test("the caret stays where the user types when the first message moves the composer", async () => {
  const { page, press, expectText } = await openChat();
  await page.keyboard.type("calm ferry");
  // With the caret at the start, its position can be told from the result: had it jumped to the
  // end, the text would read "calm ferryThe ".
  await press("Home");
  await page.evaluate(() => oruDesktop.commands.prompt("hello"));
  await page.getByRole("log").getByText("You said: hello").waitFor();
  await page.keyboard.type("The ");
  await expectText("The calm ferry");
});

test("a picture that the disk refuses is said to last no longer than the window", async () => {
  const chat = await openChat();
  // A plain file takes the folder's name, so no picture can be stored below it.
  writeFileSync(join(chat.dataDir, "unsent-attachments"), "no folder");
  await pastePicture(chat.page);
  const warning = chat.page.getByText("this is lost: pasted-image.png");
  await warning.waitFor();
  await chat.button("Remove: pasted-image.png").click();
  await warning.waitFor({ state: "hidden" });
});
