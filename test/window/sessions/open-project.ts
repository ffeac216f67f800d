import { launchApp } from "@test/support/app";
import type { installEngine } from "@test/support/engine";
import type { Page } from "playwright-core";

/** Runs one of the composer's commands, such as "resume" or "task". */
export async function runCommand(page: Page, name: string): Promise<void> {
  const box = page.locator("[data-composer] textarea:visible");
  await box.fill(`/${name}`);
  await page.getByRole("option", { name: `/${name} ` }).click();
}

/** The window on the chat of a project. */
export async function openProject(
  engine: ReturnType<typeof installEngine>,
  options: { home: string; workspace: string; env?: NodeJS.ProcessEnv },
) {
  const settings = { openToHomeOnLaunch: false, permissionMode: "trusted", ...engine.settings() };
  const app = await launchApp({ ...options, ignoreNetwork: true, settings });
  const button = (name: string | RegExp) => app.page.getByRole("button", { name, exact: true });
  return { ...app, button, thread: app.page.getByRole("log") };
}
