/*
 * Breaks parts of the window on purpose and checks that the rest goes on working and that Retry
 * repairs them. Faults are made by answering asset requests with an error or other code, or by
 * changing a DOM prototype inside the page. The tests then take the cause away before pressing
 * Retry, since a retry with the cause still there fails again. Two further tests cover keys typed
 * while a dialog's code is loading, and a model whose name is an object.
 */
import { launchApp } from "@test/support/app";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { expectAccessible, openChat } from "../composer/open-chat";

const FAULT = "Failed to render content";

test.each([".js", ".css"])("Retry brings a dialog whose %s file could not be loaded", async (ending) => {
  const { page } = await launchApp({ workspace: tempDir("harbour") });
  await page.locator("[data-view=chat] textarea").waitFor({ state: "attached" });
  // Counts links whose sheet has rules, so a link element left behind by a failed load adds
  // nothing.
  const countSheets = () =>
    page.evaluate(
      () => [...document.querySelectorAll("link")].filter(({ sheet }) => sheet?.cssRules.length).length,
    );
  const sheetsBefore = await countSheets();
  await page.route(`**/assets/*${ending}`, (route) => route.fulfill({ status: 404 }));

  await page.keyboard.press("Control+K");
  const fault = page.getByRole("alertdialog", { name: FAULT });
  await fault.getByRole("button", { name: "Retry" }).click();
  // The first Retry runs while the 404 still stands, so the fault stays and offers Reload as well.
  await fault.getByRole("button", { name: "Reload" }).waitFor();

  await page.unrouteAll();
  await fault.getByRole("button", { name: "Retry" }).click();
  await page.getByRole("dialog").getByRole("combobox").waitFor();
  // The dialog could come back working but unstyled; a higher count shows that a style sheet came
  // with it.
  expect(await countSheets()).toBeGreaterThan(sheetsBefore);
});

test("what is typed while a dialog loads arrives in its field, and nowhere else", async () => {
  const { page } = await launchApp({ workspace: tempDir("harbour") });
  await page.locator("[data-view=project]").waitFor();
  await page.getByRole("button", { name: "New conversation" }).click();
  const request = page.locator("[data-view=home] textarea");
  await request.click();
  // The promise's executor runs at once and replaces this empty function, so release() below lets
  // the held script through.
  let release = () => {};
  const typed = new Promise<void>((resolve) => {
    release = resolve;
  });
  await page.route("**/workspace-search-*.js", (route) => typed.then(() => route.continue()));

  await page.keyboard.press("Control+K");
  await page.keyboard.type("tidx");
  // The Backspace must be kept in its place among the held keys: "tidx" becomes "tid", and "e
  // tables" makes it "tide tables".
  await page.keyboard.press("Backspace");
  release();
  await page.keyboard.type("e tables");
  await expect.poll(() => page.getByRole("dialog").getByRole("combobox").inputValue()).toBe("tide tables");
  // This field had the focus when the shortcut was pressed, so stray keys would have landed here.
  expect(await request.inputValue()).toBe("");
});

test("a panel that throws leaves the rest of the window working, and Retry brings it back", async () => {
  const { page, box, button, messages, showTechnicalDetails } = await openChat();
  await page.route("**/file-tree-*.js", (route) =>
    route.fulfill({
      contentType: "text/javascript",
      body: `export function FileTree() { if (!window.mended) throw new Error("broken"); return "All files"; }`,
    }),
  );
  await showTechnicalDetails();
  await button("File tree").click();
  const fault = page.getByRole("alert").filter({ hasText: FAULT });
  await fault.waitFor();
  await expectAccessible(page);

  await box.fill("still there?");
  await box.press("Enter");
  await expect.poll(() => messages("prompt")).toEqual(["still there?"]);

  // The served FileTree looks at this flag each time it is called, so a retry can succeed without
  // another version of the script.
  await page.evaluate(() => Object.assign(window, { mended: true }));
  await fault.getByRole("button", { name: "Retry" }).click();
  await page.getByText("All files").waitFor();
});

test("Escape stops the turn although the composer has failed", async () => {
  // The "end" hold is not released in this test, so the turn is still going when Escape is
  // pressed.
  const { page, engine, box, press } = await openChat({
    script: { turns: [{ steps: [{ say: "Working" }, { hold: "end" }] }] },
  });
  await box.fill("go");
  // The first prompt moves the composer, which then can't make its text box.
  await page.evaluate(() => {
    // The method is inherited from Element; defining it here shadows it for text areas alone, and
    // deleting it later uncovers the inherited one.
    HTMLTextAreaElement.prototype.setAttribute = () => {
      throw new Error("broken");
    };
  });
  await press("Enter");
  await page.getByText(FAULT).waitFor();
  // Without this wait, Escape could come before the turn has begun to answer.
  await page.getByRole("log").getByText("Working").first().waitFor();
  await press("Escape");
  await expect.poll(() => engine.received("abort")).toHaveLength(1);

  await page.evaluate(() => Reflect.deleteProperty(HTMLTextAreaElement.prototype, "setAttribute"));
  await page.getByRole("alert").getByRole("button", { name: "Retry" }).click();
  await box.waitFor();
});

test("the model button is named for what it does, and shows the id of a model whose name is no text", async () => {
  // The name is an object, which can't be shown as text, so both the button and the list have to
  // fall back on the id.
  const model = { provider: "local", id: "odd-1", name: { en: "Odd" } };
  const { page, button, showTechnicalDetails } = await openChat({
    script: {
      replies: { get_state: { data: { model } }, get_available_models: { data: { models: [model] } } },
    },
  });
  await showTechnicalDetails();
  await expect.poll(() => button("Select model").innerText()).toBe("odd-1");
  await button("Select model").click();
  await page.getByRole("option", { name: /odd-1/ }).waitFor();
});
