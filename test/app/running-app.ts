// Start-up would load it inside the first test, whose time limit is not meant for compiling.
import "@main/app/app-ready";
import { startApp } from "@main/app/start-app";
import type { MenuItem } from "@main/shell/window-types";
import { i18n } from "@shared/i18n/translate";
import { createFakeShell, type FakeShell } from "@test/support/fake-shell";
import { onTestFinished } from "vitest";

/** The whole host from its first step on, on the fake shell. */
export async function runApp(shell: FakeShell = createFakeShell()) {
  onTestFinished(async () => {
    i18n.off("languageChanged");
    await i18n.changeLanguage("en");
  });
  await startApp(shell);
  const window = shell.createdWindows[0];
  if (!window) throw new Error("The application opened no window");
  const { bridge } = shell.openPage();

  const menuItems = (): MenuItem[] =>
    shell.windows.setMenu.mock.lastCall?.[0].flatMap(({ items }) => items) ?? [];

  return {
    shell,
    window,
    bridge,
    menuItems,
    clickMenu(label: string) {
      const item = menuItems().find((entry) => "label" in entry && entry.label === label);
      if (!item || !("click" in item)) throw new Error(`No menu item "${label}" to click`);
      item.click();
    },
    /** The report has no reply, but a later call can't overtake it. */
    async editFile(name: string | null) {
      bridge.ui.setEditorDirty(true, name);
      await bridge.system.getVersion();
    },
  };
}
