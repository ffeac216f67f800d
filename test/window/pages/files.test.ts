/*
 * Imports a text file into the private store, finds it by search and previews it, then changes the
 * stored copy from outside and has the window restore it. The import is called through the app's
 * own interface, with a prepared zenity naming the file to pick. The rest goes through the Files
 * view, and the stored copy is read from disk at the end.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { openPages } from "./open-pages";

const TIMES = "Horta to Madalena: 7:30, 9:00, 10:45\n";

test("a private file is found and previewed, and put back after another program changed it", async () => {
  const [bin, files] = [tempDir("bin"), tempDir("files")];
  const picked = join(files, "ferries.txt");
  writeFileSync(picked, TIMES);
  standInProgram(bin, "zenity", { stdout: picked });
  const { page, button, folder, storeCommand, pageErrors } = await openPages({
    env: { PATH: bin + delimiter + process.env.PATH },
  });
  const path = await page.evaluate(async () => {
    const workspace = await oruDesktop.workspace.getActive();
    const reply = await oruDesktop.content.import(workspace!.id, null);
    // Throwing inside the page makes evaluate reject, so a failed import is reported with its own
    // reason.
    if (!reply.ok) throw new Error(reply.error);
    return reply.value.items[0]!.path;
  });
  const stored = join(folder, "workspace-content", path);
  const preview = page.getByRole("dialog", { name: "ferries.txt" });

  await page.locator("[data-sidebar]").getByRole("button", { name: "Files", exact: true }).click();
  await button("ferries.txt").waitFor();
  await page.getByLabel("Storage").selectOption("shared");
  await page.getByText(/^Agency files are unavailable\./).waitFor();
  await page.getByLabel("Storage").selectOption("private");
  // Without a match the file must disappear; "FERR" then finds ferries.txt whatever the case of
  // the letters.
  await page.getByRole("searchbox").fill("harbour");
  await button("ferries.txt").waitFor({ state: "detached" });
  await page.getByRole("searchbox").fill("FERR");
  await button("ferries.txt").press("Enter");
  await preview.getByText(TIMES.trim()).waitFor();
  await preview.getByRole("button", { name: "Copy link" }).waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await page.keyboard.press("Escape");
  await preview.waitFor({ state: "detached" });

  // Writes past the app, straight to its stored copy, as another program would.
  writeFileSync(stored, "Horta to Madalena: cancelled\n");
  // Every change of a store also looks at its files.
  const note = { id: "note", parentId: null, title: "Note", body: "", document: null };
  await storeCommand({ type: "create-page", ...note });
  const replace = preview.getByRole("button", { name: "Replace file with saved version" });
  // The change may be noticed a little later, and an open preview need not show it. Each attempt
  // therefore closes the preview, opens it again and looks anew.
  await expect
    .poll(async () => {
      await page.keyboard.press("Escape");
      await preview.waitFor({ state: "detached" });
      await button("ferries.txt").press("Enter");
      // isVisible answers at once without waiting, so the preview must have its content before the
      // button is looked for.
      await preview.getByText("Linked from").waitFor();
      return replace.isVisible();
    })
    .toBe(true);
  // This press only brings up the question; the button of the same name inside it does the
  // replacing.
  await replace.press("Enter");
  const question = page.getByRole("alertdialog", { name: "Replace “ferries.txt”?" });
  await question.getByRole("button", { name: "Replace file with saved version" }).click();
  await preview.waitFor({ state: "detached" });
  // The whole text is back, with its final line break, and not merely the part that the preview
  // shows.
  expect(readFileSync(stored, "utf8")).toBe(TIMES);
  expect(pageErrors).toEqual([]);
});
