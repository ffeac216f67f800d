/*
 * Recolours a copy of the dark theme and checks which resolved variables follow the new colours.
 */
import { withPin, withSeed } from "@renderer/settings/appearance/theme-draft";
import { DARK } from "@renderer/themes/builtin/dark";
import { resolveThemeVars } from "@renderer/themes/theme-vars";
import { expect, test } from "vitest";

test("in a copy of a built-in theme, what is made of a chosen colour follows it, unless the user has pinned it", () => {
  // The border is pinned before the seeds change, so its colour has to outlast both changes. The
  // focus colour keeps the dark theme's own override.
  const copy = withPin({ ...DARK, name: "Harbour" }, "overrides", "border", "#00ff00");
  const vars = resolveThemeVars(withSeed(withSeed(copy, "app", "#1e3a8a"), "surface", "#223355"));
  expect(vars).toMatchObject({
    "--color-chat-column": "var(--color-app)",
    "--color-highlight-strong": "var(--color-card)",
    "--color-border": "#00ff00",
    "--color-focus": DARK.overrides!.focus,
  });
});
