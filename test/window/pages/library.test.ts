import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { expectAccessible, openChat } from "../composer/open-chat";

test("an answer becomes a page, takes in an outside edit and a file, and comes back from the trash", async () => {
  const [bin, files] = [tempDir("bin"), tempDir("files")];
  writeFileSync(join(files, "timetable.txt"), "Horta to Madalena: 7:30\n");
  standInProgram(bin, "zenity", { stdout: join(files, "timetable.txt") });
  const { page, pageErrors, project, box, button, press } = await openChat({
    script: { turns: [{ steps: [{ say: "Take the **early** ferry." }] }] },
    env: { PATH: bin + delimiter + process.env.PATH },
  });
  const item = (name: string) => page.getByRole("menuitem", { name, exact: true });
  // A row is recognised by a button inside it that has the given name, which lets the same helper
  // serve pages and files.
  const row = (name: string) => page.getByRole("listitem").filter({ has: button(name) });

  await box.fill("Which ferry?");
  await box.press("Enter");
  await page.getByRole("article").getByText("early").click({ button: "right" });
  await item("Save message as page…").click();
  // Being in the document is enough here; the option need not be visible.
  await page.getByRole("option", { name: "project" }).waitFor({ state: "attached" });
  await expectAccessible(page);
  await page.keyboard.type("Ferries");
  // Closing with a typed title must ask first, and "Keep editing" must leave the dialog usable,
  // since Enter in the title field then saves the page.
  await button("Close").last().click();
  await button("Keep editing").click();
  await page.getByLabel("Title").focus();
  await press("Enter");
  const text = page.getByRole("textbox", { name: "Page editor" });
  await expect.poll(() => text.innerText()).toContain("Take the early ferry.");

  const pages = join(project, "workspace-content", "pages");
  // Besides "home", the new page's folder is the one expected here, so the first that is left is
  // taken.
  const [name] = readdirSync(pages).filter((folder) => folder !== "home");
  const file = join(pages, name!, "page.json");
  const saved = readFileSync(file, "utf8");
  // The file holds the answer as Markdown, so the search text needs the asterisks. The editor
  // shows none, which is why the checks on its text leave them out.
  writeFileSync(file, saved.replace("the **early** ferry", "the late ferry"));
  await button("Inspect file change").click();
  await expectAccessible(page);
  await button("Accept file as a new revision").click();
  await expect.poll(() => text.innerText()).toContain("Take the late ferry.");

  await press("Control+Shift+P");
  await button("Open Library").click();
  await page.getByLabel("Workspace", { exact: true }).selectOption({ label: "project" });
  await button("Import file").click();
  const wizard = page.getByRole("dialog", { name: "Review import" });
  // This option is chosen by its value, while the later ones are chosen by their visible label.
  await wizard.getByLabel("File under").selectOption("private:home");
  await wizard.getByRole("button", { name: "Save files" }).click();
  await wizard.getByText("1 saved").waitFor();
  await press("Escape");
  await row("timetable.txt").click({ button: "right" });
  await item("Organize file").click();
  await page.getByLabel("File under…").selectOption({ label: "Ferries" });
  await button("Save").click();
  // The row names the page that the file is now under, so this waits until the new place is shown.
  await row("timetable.txt").getByText("· Ferries").waitFor();
  await expectAccessible(page);

  await row("Ferries").getByRole("button", { name: "Page actions" }).click();
  await item("Move to trash").click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Move to trash" }).click();
  await row("Ferries").waitFor({ state: "detached" });
  await page.getByLabel("Content type").selectOption({ label: "Trash" });
  await row("Ferries").getByRole("button", { name: "Page actions" }).click();
  await item("Restore page").click();
  // The page was the only thing in the trash, so an empty view is the sign that it has left.
  await page.getByText("No content matches this view.").waitFor();
  expect(pageErrors).toEqual([]);
});
