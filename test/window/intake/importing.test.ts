/*
 * Puts dropped files through the import dialog in a private workspace: many kinds in one batch, an
 * import cut short by a killed host, drops above and at the limit, and a drag that starts in the
 * window itself. Files are made on the spot, and the scans carry words that exist only as pixels,
 * so finding them again depends on text recognition. Reading is the slow part, which is why the
 * waits that depend on it get a far longer limit. Apart from the killed import, which restarts on
 * its own data, the tests share only the small helpers.
 */
import { docx, email, pdf, scan } from "@test/intake/documents";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canShowWindows } from "@test/support/display";
import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import { openPages, pagesOf } from "../pages/open-pages";
import { drag, dropFiles } from "./drop-files";

/** For documents that are read letter by letter: seconds each, and half a minute on a busy machine. */
const READING_TIMEOUT_MS = 200_000;

const wizardOf = (page: Page) => page.getByRole("dialog", { name: "Review import" });

async function openFiles(page: Page) {
  await page.locator("[data-sidebar]").getByRole("button", { name: "Files", exact: true }).click();
  await page.getByLabel("Storage").selectOption("private");
}

test("documents of every kind are dropped, reviewed, filed on a page, and found by a word of a scan", async () => {
  const { page, pageErrors, addPage, button, status } = await openPages();
  await addPage("Azores");
  await page.keyboard.press("Control+s");
  await status("Saved in this workspace");
  const wizard = wizardOf(page);
  // A row is found through the button in it that bears the file name, since the row's own text
  // holds more than the name.
  const row = (name: string) => wizard.getByRole("row").filter({ has: page.getByRole("button", { name }) });
  const save = wizard.getByRole("button", { name: "Save files" });

  // Nine files are dropped, and the voucher attached to the mail makes a tenth entry. Seven are
  // saved in the end; the voucher, the broken PDF and the empty text are the three skipped.
  await dropFiles(page, {
    "ferries.pdf": pdf(["Ferry from Horta to Madalena"]),
    "scan.png": scan("Caldeira guide Marigold"),
    "photo.jpg": scan("Lighthouse", "jpeg"),
    "map.webp": scan("Harbour", "webp"),
    "letter.docx": docx("Dear traveller"),
    "notes.txt": "Call the skipper",
    "booking.eml": email({ text: "Your rooms" }, [{ name: "voucher.txt", bytes: Buffer.from("Voucher 12") }]),
    "broken.pdf": "no PDF at all",
    "empty.txt": "",
  });
  // Many documents are read before it.
  await row("voucher.txt").getByText("Skipped").waitFor({ timeout: READING_TIMEOUT_MS });
  await row("scan.png").getByText("Ready").waitFor();
  expect(await row("scan.png").innerText()).toContain("Azores");
  expect(await save.isDisabled()).toBe(true);
  const obstacles = wizard.getByText("Skip unsupported files to save the rest:");
  // The voucher is not listed, because it is skipped from the start and so holds nothing up.
  expect(await obstacles.innerText()).toMatch(/: broken.pdf, empty.txt$/);

  await row("broken.pdf").getByRole("button").press("Enter");
  await wizard.getByText("Unsupported file. Skip it to save the rest of this batch.").waitFor();
  await wizard.getByLabel("Skip this file").check();
  await row("empty.txt").getByRole("button").press("Enter");
  // The list shrinks with each file skipped, so only the empty one is left after the broken PDF.
  expect(await obstacles.innerText()).toMatch(/: empty.txt$/);
  await wizard.getByLabel("Skip this file").check();
  await obstacles.waitFor({ state: "detached" });
  await row("scan.png").getByRole("button").click();
  await wizard.getByText("Caldeira guide Marigold").waitFor();
  // An empty name holds up the save just as an unsupported file does, but under a different
  // message.
  await wizard.getByLabel("Display name").fill("");
  await wizard.getByText("To save, complete or skip: scan.png").waitFor();
  // The slash is there on purpose: the file is later listed as "Guide 1-2".
  await wizard.getByLabel("Display name").fill("Guide 1/2");
  await wizard.getByLabel("Type").selectOption("Research");
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  await expect.poll(() => save.isEnabled()).toBe(true);
  await save.press("Enter");
  await wizard.getByText("7 saved · 3 skipped · 0 failed").waitFor();
  await wizard.getByRole("button", { name: "Open destination" }).press("Enter");
  await wizard.waitFor({ state: "detached" });
  await page.getByText("Files for this page").click();
  await button("ferries.pdf").waitFor();

  await openFiles(page);
  // The word stands only in the picture, and with a capital there, so a hit needs both the
  // recognised text and a search that ignores case.
  await page.getByRole("searchbox").fill("marigold");
  // Waits until the filter has taken effect, so that the next click doesn't land in the unfiltered
  // list.
  await button("notes.txt").waitFor({ state: "detached" });
  await button("Guide 1-2").click();
  await page.getByRole("dialog", { name: "Guide 1-2" }).getByRole("img").waitFor();
  expect(pageErrors).toEqual([]);
});

test("an import outlives a killed host, and files each document once", async () => {
  const app = await openPages();
  const names = Array.from({ length: 5 }, (_, index) => `scan ${index + 1}.png`);
  const scans = names.map((name, index) => [name, scan(`Number ${index + 1} of the fleet`)]);
  await dropFiles(app.page, Object.fromEntries(scans));
  // The kill has to come while at least one scan is still being read, or there would be nothing to
  // resume.
  await wizardOf(app.page).getByText("Reading document…").first().waitFor();
  app.process.kill("SIGKILL");
  // The old host must be gone before another is started on the same data.
  await app.exited;

  const { page, button } = pagesOf(await app.restart());
  const wizard = wizardOf(page);
  await page.locator("[data-sidebar]").getByRole("button", { name: "Files", exact: true }).click();
  // The unfinished import is offered among the files under its number of documents, and that entry
  // has to vanish once it is saved.
  await button(/· 5 files/).click();
  await wizard.getByRole("button", { name: "Resume processing" }).click();
  // It can be pressed once all are read.
  await wizard.getByRole("button", { name: "Save files" }).click({ timeout: READING_TIMEOUT_MS });
  await wizard.getByText("5 saved · 0 skipped · 0 failed").waitFor();
  await page.keyboard.press("Escape");
  await wizard.waitFor({ state: "detached" });
  await button(/· 5 files/).waitFor({ state: "detached" });
  await page.getByLabel("Storage").selectOption("private");
  // A document filed both before and after the kill would count 2. Names are matched by part,
  // which is fine up to five: "scan 1.png" is contained in no other.
  for (const name of names) await expect.poll(() => button(name).count()).toBe(1);
});

test("a drop beyond the limits is refused, one within them opens, also in a narrow window", async () => {
  const { page } = await openPages();
  const overlay = page.getByText("Drop files to import");
  // Any file that exists will do, so the test offers its own. It is never dropped.
  await drag(page, ["dragEnter", "dragOver"], [import.meta.filename]);
  await overlay.waitFor();
  // The drag ended elsewhere, and nothing told the page.
  await drag(page, ["dragCancel"], []);
  // An ordinary mouse movement shows the page that no drag is going on any more, and the overlay
  // goes.
  await page.mouse.move(300, 200);
  await overlay.waitFor({ state: "detached" });

  // One more than the 20 allowed. Leaving out the first, "0.txt", later gives exactly 20, so both
  // sides of the limit are tried.
  const files = Array.from({ length: 21 }, (_, index) => [`${index}.txt`, "a"]);
  await dropFiles(page, Object.fromEntries(files));
  const banner = page.getByRole("alert").filter({ hasText: "Up to 20 files" });
  await banner.getByRole("button", { name: "Close" }).click();
  await banner.waitFor({ state: "detached" });
  await dropFiles(page, Object.fromEntries(files.slice(1)));
  const last = wizardOf(page).getByRole("button", { name: "19.txt" });
  await last.waitFor();

  // Where only one of both fits, the keyboard goes from the list to the document and back.
  const isFocused = (control: Locator) => control.evaluate((element) => element === document.activeElement);
  const back = wizardOf(page).getByRole("button", { name: "All files" });
  await page.setViewportSize({ width: 740, height: 700 });
  await last.press("Enter");
  // Opening a document hides the list with the focused button in it, so the focus must move to the
  // way back. The Enter that follows relies on this, as it goes to whatever has the focus.
  await expect.poll(() => isFocused(back)).toBe(true);
  await page.keyboard.press("Enter");
  await expect.poll(() => isFocused(last)).toBe(true);
});

test.runIf(canShowWindows)(
  "a picture of the window itself is no document that could be dropped on it",
  async () => {
    const { page, display, button } = await openPages();
    await button("Open Sefa copilot").last().click();
    const portrait = await page.getByLabel("Sefa copilot").getByRole("presentation").first().boundingBox();
    // Turns page coordinates into screen coordinates. The height of the frame is added on top: a
    // window at 50 that is 800 high outside and 770 inside has its page start at 80.
    const [left, top] = await page.evaluate(() => [screenX, screenY + outerHeight - innerHeight]);
    // Moves the pointer of the display itself, since only real input lets the browser start a drag
    // of its own.
    const pointer = (...args: (string | number)[]) => display?.run("xdotool", ...args.map(String));
    // A drag would take the pointer away, and nothing would tell the page that it was released.
    const released = page.evaluate(
      () =>
        new Promise((resolve) => window.addEventListener("pointerup", () => resolve(true), { once: true })),
    );

    await pointer("mousemove", left + portrait!.x + 12, top + portrait!.y + 12, "mousedown", 1);
    // Ten small steps add up to 200 pixels left and 200 down, as a hand would move. The "--" keeps
    // -20 from being read as an option.
    for (let step = 0; step < 10; step++) await pointer("mousemove_relative", "--", -20, 20);
    await pointer("mouseup", 1);
    // Had a drag begun, the release would not reach the page, and this would wait until the test
    // times out.
    expect(await released).toBe(true);
  },
);
