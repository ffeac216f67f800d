import { type LaunchOptions, launchApp } from "@test/support/app";
import { createPage } from "@test/support/content-store";
import { installEngine } from "@test/support/engine";
import type { EngineScript } from "@test/support/engine-script";
import { tempDir } from "@test/support/sandbox";
import type { Page } from "playwright-core";

/** Sefa's panel, and how one uses it by keyboard. */
export function panelOf(page: Page) {
  const panel = page.locator("[aria-label='Sefa copilot']");
  const button = (name: string | RegExp) => panel.getByRole("button", { name });
  const field = panel.getByRole("textbox", { name: "Message companion" });

  /** Leaves the reply on its way. */
  async function send(question: string) {
    await field.fill(question);
    // Enter waits until the button is enabled, as a filled field alone doesn't mean that the
    // question can be sent.
    await button("Send to companion").and(page.locator(":enabled")).waitFor();
    await field.press("Enter");
  }

  return {
    panel,
    button,
    field,
    send,
    open: () => page.getByRole("button", { name: "Open Sefa copilot" }).last().press("Enter"),
    /** Resolves with the answer. */
    async ask(question: string) {
      await send(question);
      // The send button has to be back before the last answer is read, or its text could still be
      // growing.
      await button("Send to companion").waitFor();
      return panel.locator("[data-role=assistant]").last().innerText();
    },
  };
}

/** A window whose assistant has the model's key. */
export async function openAssistant(script: EngineScript = {}, { env, ...options }: LaunchOptions = {}) {
  const home = tempDir("home");
  const engine = installEngine(script, { home });
  // The caller's env is spread after the key and can replace it.
  const app = await launchApp({ home, env: { DEEPSEEK_API_KEY: "sk-of-the-user", ...env }, ...options });
  return { ...app, engine, ...panelOf(app.page) };
}

/**
 * The id is the title in lower case: “Crossing” becomes crossing, which is what scripted tool
 * calls ask for.
 */
export async function addPage(page: Page, title: string, body: string) {
  await page.evaluate(
    async (command) => {
      const { id } = (await oruDesktop.workspace.getActive())!;
      // A rejected initialize is swallowed, and the page is still requested.
      await oruDesktop.content.command(id, { type: "initialize", starter: "blank" }).catch(() => {});
      await oruDesktop.content.command(id, command);
    },
    createPage(title.toLowerCase(), { title, body }),
  );
}
