/*
 * Opens a workspace that brings its own permission rules and a past session, and answers the
 * question about them with a bare Enter.
 */
import { launchApp } from "@test/support/app";
import { installEngine } from "@test/support/engine";
import { writeFiles } from "@test/support/git";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

test("a resumed session asks about its workspace's rules, and a stray Enter trusts nothing", async () => {
  const { home } = freshHome();
  const workspace = tempDir("project");
  const rules = { version: 1, rules: [{ action: "allow", tool: "bash" }] };
  writeFiles(workspace, { ".oru-desktop/permission-rules.json": JSON.stringify(rules) });
  installEngine().pastSession({ cwd: workspace, messages: ["hello"] });
  const { page, pageErrors } = await launchApp({ home, workspace });

  const question = page.getByRole("alertdialog");
  await question.getByText(workspace).waitFor();
  // Enter may be pressed only once the refusal has the focus, or it could miss the question.
  await question.locator(":focus", { hasText: "Keep untrusted" }).waitFor();
  await page.keyboard.press("Enter");

  // The question counts as answered, while trust is still withheld.
  await expect
    .poll(() => page.evaluate(() => window.oruDesktop.permissionRules.workspaceStatus()))
    .toMatchObject({ acknowledged: true, trusted: false });
  expect(pageErrors).toEqual([]);
});
