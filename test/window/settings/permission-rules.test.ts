/*
 * These tests follow permission rules from the form to the file on disk and on to the agent whose
 * call is refused. Rules live in two files, one in the app's data folder and one in the workspace,
 * and a Save may touch only what was edited. The files are therefore read directly, and also
 * changed behind the page's back, to see that form and disk are joined without losing either side.
 */
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { expectAccessible, expectFocus, openChat } from "../composer/open-chat";
import { openSettings } from "./open-settings";

const OWN_FILE = ".oru-desktop/permission-rules.json";
const fileOf = (...rules: object[]) => JSON.stringify({ version: 1, rules });
/**
 * Reads the disk anew at each call, so it can be polled.
 */
const rulesIn = (path: string) => JSON.parse(readFileSync(path, "utf8")).rules;
const alert = (page: Page, text: string) => page.getByRole("alert").filter({ hasText: text }).waitFor();

test("a rule made here stops the agent's call, also after a restart", async () => {
  const tool = { name: "bash", args: { command: "git push --force" }, result: "pushed" };
  // In this mode the agent's call would go through, so a refusal can come only from the rule. The
  // script says "Refused." on that path alone.
  const app = await openChat({
    settings: { permissionMode: "trusted" },
    script: { turns: [{ steps: [{ tool, ifDenied: [{ say: "Refused." }] }, { say: "Done." }] }] },
  });
  const { button, select, field, show, save } = await openSettings(app.page, "Behavior");
  const notSaved = app.page.getByText("Not saved yet, so not in force.");
  await button("Add rule").click();
  await button("Add rule").click();
  await notSaved.waitFor();
  // A double click may remove one rule, not two: had both gone, the next click would find no
  // button.
  await button("Remove rule 1").dblclick();
  await button("Remove rule 1").click();
  await expect.poll(() => notSaved.count()).toBe(0);

  await button("Add rule").click();
  await expectFocus(select("Rule 1 tool"));
  await show("Agent Configuration");
  await button("Save Settings").click();
  // Saved from another category, yet the lines below use the rule's fields at once: the refused
  // Save has to lead back to them.
  await alert(app.page, "Rule 1: tool is required (use * for any tool)");

  await select("Rule 1 action").selectOption("Deny");
  // The spaces must be trimmed; the file below holds "bash".
  await select("Rule 1 tool").fill(" bash ");
  await field("Rule 1 pattern").fill("git push*");
  await notSaved.waitFor();
  const home = app.page.locator("[data-sidebar]").getByRole("button", { name: "Home", exact: true });
  // Returns a function, so the key is pressed when the loop calls it and not while the list is
  // built.
  const press = (key: string) => () => app.page.keyboard.press(key);
  const conversations = app.engine.processes().length;
  for (const leave of [() => home.click(), press("Control+Shift+H"), press("Control+N")]) {
    await leave();
    await button("Keep editing").click();
    expect(await field("Rule 1 pattern").inputValue()).toBe("git push*");
  }
  // Control+N was among the ways out, so keeping the edit must also mean that no engine was
  // started.
  expect(app.engine.processes()).toHaveLength(conversations);
  await save();
  await expect.poll(() => notSaved.count()).toBe(0);
  expect(rulesIn(join(app.dataDir, "permission-rules.json"))).toEqual([
    { action: "deny", tool: "bash", match: "git push*" },
  ]);
  expect(existsSync(join(app.project, OWN_FILE))).toBe(false);

  // This edit is thrown away. If it took effect all the same, the push would run and "Refused."
  // would not appear.
  await select("Rule 1 action").selectOption("Allow");
  await home.click();
  await button("Discard changes").click();
  await app.page.locator("[data-view=project]").waitFor();

  async function expectRefusal(page: Page) {
    await page.keyboard.press("Control+N");
    // Waits for the empty chat, or the "Refused." of the conversation before could be taken for
    // the new one.
    await page.getByRole("button", { name: "Run the test suite" }).waitFor();
    await page.locator("[data-composer] textarea").fill("Push it");
    await page.keyboard.press("Enter");
    await page.getByRole("log").getByText("Refused.").waitFor();
  }
  await expectRefusal(app.page);
  const { page } = await app.restart();
  await page.getByRole("log").getByText("Refused.").waitFor();
  await expectRefusal(page);
});

test("a workspace's rules are imported, saved, trusted, exported and removed", async () => {
  const [bin, folder] = [tempDir("bin"), tempDir("files")];
  const [imported, exported] = [join(folder, "in.json"), join(folder, "out.json")];
  const dialog = standInProgram(bin, "zenity", { stdout: `${imported}\n` });
  const { page, pageErrors, project, dataDir } = await openChat({
    env: { PATH: `${bin}:${process.env.PATH}` },
  });
  const [globalFile, ownFile] = [join(dataDir, "permission-rules.json"), join(project, OWN_FILE)];
  // An unreadable file is reported and ignored. It must also stay as it is when only the
  // workspace's rules are saved.
  writeFileSync(globalFile, "{ broken");
  const { button, select, save } = await openSettings(page, "Behavior");
  await alert(page, "Saved rules file is invalid and is being ignored");

  await page.getByRole("tab", { name: "This workspace" }).click();
  writeFileSync(imported, fileOf({ action: "ask", tool: "bash" }));
  await button("Import").click();
  await alert(page, 'rule 1: action must be "allow" or "deny"');
  // Same path, new content: the second Import has to read the file again.
  writeFileSync(imported, fileOf({ action: "allow", tool: "bash" }));
  await button("Import").click();
  await select("Rule 1 tool").waitFor();
  await save();
  expect(rulesIn(ownFile)).toEqual([{ action: "allow", tool: "bash" }]);
  expect(readFileSync(globalFile, "utf8")).toBe("{ broken");

  await page.getByText("This workspace's allow rules are inactive").waitFor();
  await expectAccessible(page);
  await button("Trust workspace").click();
  // The pressed button is replaced by its opposite, and focus must move there rather than get
  // lost.
  await expectFocus(button("Revoke trust"));
  expect(await page.evaluate(() => oruDesktop.permissionRules.workspaceStatus())).toMatchObject({
    trusted: true,
  });

  // Edited by hand while the page is open: a Save for something else must not undo it.
  const byHand = { action: "deny", tool: "write" };
  writeFileSync(ownFile, fileOf(byHand));
  await save();
  dialog.answerWith({ stdout: `${exported}\n` });
  await button("Export").click();
  // The export holds the rule written by hand, so the page has taken it over from the file during
  // Save.
  await expect.poll(() => rulesIn(exported)).toEqual([byHand]);
  expect(rulesIn(ownFile)).toEqual([byHand]);

  // Nor may it undo what came in with a pull since the editing began.
  await button("Add rule").click();
  await select("Rule 2 tool").fill("read");
  const pulled = { action: "deny", tool: "bash", match: "rm *" };
  writeFileSync(ownFile, fileOf(pulled, byHand));
  await save();
  // The file had [pulled, byHand] and the page [byHand, read]. The pulled rule is kept in its
  // place, byHand is not doubled, and the new rule comes last with "allow", the action it has when
  // none is chosen.
  const joined = [pulled, byHand, { action: "allow", tool: "read" }];
  expect(rulesIn(ownFile)).toEqual(joined);
  await select("Rule 3 tool").waitFor();

  await button("Remove workspace rules").click();
  await button("Remove").click();
  await page.getByText("No rules yet").waitFor();
  await save();
  // With the last rule gone the file itself is deleted, not left behind with an empty list.
  expect(existsSync(ownFile)).toBe(false);
  expect(pageErrors).toEqual([]);
});
