/*
 * Checks the rules for theme files without a host: validation and its messages, which colour
 * values are accepted, and how a name becomes an id. Validation returns a cleaned copy or throws
 * an error that names the first problem it meets.
 */
import { isColorValue, themeIdFromName, validateThemeFile } from "@shared/themes/theme-file";
import { expect, test } from "vitest";

const seeds = {
  app: "#000",
  surface: "#111",
  text: "#eee",
  accent: "#06f",
  success: "#0f0",
  warning: "#ff0",
  error: "#f00",
};
const theme = { $schema: "oru-theme/v1", name: "Solar", kind: "dark", seeds };

test("a valid theme is trimmed, put in order and stripped of strangers", () => {
  // The keys come in the wrong order on purpose. The results are compared as JSON text because
  // toEqual would ignore key order.
  const file = validateThemeFile({ overrides: {}, extra: 1, ...theme, author: " Ada ", name: " Solar " });
  expect(JSON.stringify(file)).toBe(
    JSON.stringify({
      $schema: "oru-theme/v1",
      name: "Solar",
      kind: "dark",
      author: "Ada",
      seeds,
      overrides: {},
    }),
  );
});

// The length is checked before trimming: 64 letters and a space are too long. Where two things are
// wrong, the order of the checks shows: kind comes before author, and an unknown seed before the
// missing ones.
test.each([
  [[], "theme must be a JSON object"],
  [{ ...theme, $schema: "oru-theme/v2" }, "unsupported $schema (expected oru-theme/v1)"],
  [{ ...theme, name: `${"n".repeat(64)} ` }, "name must be a non-empty string of at most 64 characters"],
  [{ ...theme, kind: "dim", author: "" }, 'kind must be "dark" or "light"'],
  [{ ...theme, author: null }, "author must be a non-empty string of at most 64 characters"],
  [{ ...theme, seeds: { ...seeds, warning: undefined } }, "seeds.warning is not a valid color"],
  [{ ...theme, seeds: { app: "#000" } }, 'seeds is missing "surface"'],
  [{ ...theme, seeds: { glow: "#000" } }, 'seeds has unknown key "glow"'],
  [{ ...theme, overrides: [] }, "overrides must be an object"],
  [{ ...theme, syntax: null }, "syntax must be an object"],
])("refusal %#", (data, message) => {
  expect(() => validateThemeFile(data)).toThrow(
    expect.objectContaining({ name: "ThemeValidationError", message }),
  );
});

test("only plain colours pass", () => {
  // Only the form is checked, not the range of the channels, so 999 passes. Alpha is optional for
  // both functions but may not exceed 1.
  const good = [
    "transparent",
    "#AbCd",
    "#11223344",
    "rgb( 999 , 0,0 )",
    "rgb(0,0,0,.5)",
    "rgba(0,0,0)",
    "rgba(0,0,0,1.00)",
  ];
  const bad = [
    "Transparent",
    "red",
    "#12345",
    "RGB(0,0,0)",
    "rgb (0,0,0)",
    "rgba(0,0,0,1.5)",
    "rgb(0 0 0)",
    "#fff;x:url(a)",
  ];
  // Getting exactly the good list back shows both that each good value passes and that no bad one
  // does.
  expect([...good, ...bad].filter(isColorValue)).toEqual(good);
});

test("ids are made of a name's Latin letters and digits", () => {
  // Other characters shrink to single hyphens, with none at the ends. A name without Latin letters
  // or digits gives an empty id, so callers need a fallback.
  expect([" Solar -- Flare 2! ", "夜"].map(themeIdFromName)).toEqual(["solar-flare-2", ""]);
});
