import { launchApp } from "@test/support/app";
import type { installEngine } from "@test/support/engine";
import type { Page } from "playwright-core";
import { vi } from "vitest";

const ONE_TRY_MS = 8_000;

/** Runs one of the composer's commands, such as "resume" or "task". */
export async function runCommand(page: Page, name: string): Promise<void> {
  const box = page.locator("[data-composer] textarea:visible");
  const option = page.getByRole("option", { name: `/${name} ` });
  // The popup closes when the chat changes around the box, as it does while a session opens.
  await vi.waitFor(async () => {
    await box.fill("");
    await box.fill(`/${name}`);
    await option.click({ timeout: ONE_TRY_MS });
  }, 6 * ONE_TRY_MS);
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
