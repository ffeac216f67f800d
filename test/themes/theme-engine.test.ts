// @vitest-environment happy-dom
import { readFileSync } from "node:fs";
import {
  applyTheme,
  applyThemeSettings,
  endThemePreview,
  getAppliedThemeId,
  previewTheme,
  watchSystemTheme,
} from "@renderer/themes/apply-theme";
import { rememberBootTheme } from "@renderer/themes/boot-theme";
import { BUILTIN_THEMES } from "@renderer/themes/builtin-themes";
import { getRegisteredThemes, setUserThemes } from "@renderer/themes/theme-registry";
import { resolveThemeVars } from "@renderer/themes/theme-vars";
import { uiFontStack } from "@renderer/themes/ui-font";
import { type ThemeFile, validateThemeFile } from "@shared/themes/theme-file";
import { beforeEach, expect, test, vi } from "vitest";

/**
 * The app colour differs between seed (#fff) and override (#fed), so a result shows which of the
 * two was used.
 */
const PAPER: ThemeFile = {
  $schema: "oru-theme/v1",
  name: "Paper",
  kind: "light",
  seeds: {
    app: "#fff",
    surface: "#eee",
    text: "#111",
    accent: "#06f",
    success: "#0a0",
    warning: "#aa0",
    error: "#a00",
  },
  overrides: { app: "#fed" },
};

const root = document.documentElement;
/**
 * Stands in for the media query on the system's appearance, where a match means dark. Every
 * matchMedia call returns this one object, so listeners added earlier hear later switches.
 */
const darkScheme = Object.assign(new EventTarget(), { matches: true });
vi.stubGlobal("matchMedia", () => darkScheme);

/**
 * The new state is set before the event, so a listener that reads matches sees it.
 */
function switchSystemTo(kind: "light" | "dark") {
  darkScheme.matches = kind === "dark";
  darkScheme.dispatchEvent(new Event("change"));
}

/**
 * Runs the boot script as a function body on a page reset to the plain dark class. The path is
 * relative, so the tests have to run from the project's root folder.
 */
function boot() {
  root.removeAttribute("style");
  root.className = "dark";
  new Function(readFileSync("src/renderer/theme-boot.js", "utf8"))();
  return [root.style.getPropertyValue("--color-app"), root.style.colorScheme, root.className];
}

// The scheme, the storage and the theme registry are shared by the tests in this file, so each
// test starts by resetting them.
beforeEach(() => {
  darkScheme.matches = true;
  localStorage.clear();
  setUserThemes([{ id: "paper", file: PAPER }]);
});

test("every built-in theme is a valid theme file", () => {
  for (const { file } of BUILTIN_THEMES) expect(validateThemeFile(file)).toEqual(file);
});

test("an override beats its seed, and the rest is derived by the style engine", () => {
  const vars = resolveThemeVars(PAPER);
  // The count covers the full set of variables, so it changes whenever one is added or removed.
  expect(Object.keys(vars)).toHaveLength(60);
  expect(vars).toMatchObject({
    "--color-app": "#fed",
    "--color-primary": "#111",
    "--color-surface-hover": "color-mix(in oklab, var(--color-surface), var(--color-primary) 8%)",
    "--color-accent-bg": "color-mix(in oklab, var(--color-accent), transparent 82%)",
    "--cm-keyword": "#a626a4",
  });
});

test("a deleted theme is shown as the dark one", () => {
  applyTheme("paper");
  expect(root.classList.contains("light")).toBe(true);
  // Without user themes the id "paper" is unknown, so applying it again falls back to "dark". The
  // 7 themes left are the built-in ones.
  setUserThemes([]);
  applyTheme("paper");
  expect([getAppliedThemeId(), root.classList.contains("light"), getRegisteredThemes().length]).toEqual([
    "dark",
    false,
    7,
  ]);
});

test("the system's appearance is followed only under the system choice and outside a preview", () => {
  let theme = "system";
  // The watcher gets a function rather than a value, so the later assignment to theme reaches it
  // without watching again.
  watchSystemTheme(() => theme);
  // The id in the dark slot isn't applied; "dark" is shown in its place.
  applyThemeSettings({ theme, systemLightTheme: "paper", systemDarkTheme: "breeze-light" });
  expect(getAppliedThemeId()).toBe("dark");
  switchSystemTo("light");
  expect(getAppliedThemeId()).toBe("paper");

  // Neither the switch nor the applied "nord" inside the preview may outlast it. The last switch
  // happens under a fixed choice and must not be followed either, so "paper" stays.
  previewTheme(BUILTIN_THEMES[0]!.file);
  switchSystemTo("dark");
  applyTheme("nord");
  endThemePreview();
  theme = "paper";
  switchSystemTo("dark");
  expect(getAppliedThemeId()).toBe("paper");
});

test("the boot script paints what was remembered for the system's appearance", () => {
  expect(boot()).toEqual(["transparent", "dark", "dark"]);
  // Both appearances are remembered at once, so the script can paint the light theme after a
  // switch without another call.
  rememberBootTheme({ theme: "system", systemLightTheme: "paper", systemDarkTheme: "nord" });
  expect(boot()).toEqual(["#2E3440", "dark", "dark"]);
  darkScheme.matches = false;
  expect(boot()).toEqual(["#fed", "light", "dark light"]);
  // A colour that is no string is ignored: the background stays transparent and the light class
  // isn't added, though the colour scheme still follows the system.
  localStorage.setItem("oru-desktop.boot-theme", '{"light":{"app":1}}');
  expect(boot()).toEqual(["transparent", "light", "dark"]);
});

test("a font name cannot add families", () => {
  expect(uiFontStack("  ")).toBe("");
  // The quote and the backslash become the CSS escapes \22 and \5c, each closed by a space. The
  // comma therefore stays inside the quoted name and can't begin another family.
  expect(uiFontStack(' A", B\\ ')).toBe(`"A\\22 , B\\5c ", 'OpenMoji Color', system-ui, sans-serif`);
});
