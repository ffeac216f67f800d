/*
 * Tests how user themes are stored, one JSON file per theme with the id as the file name. Saving,
 * listing and deleting go through the host, while the tests write to the themes folder or read it
 * directly to set up bad files and to confirm that refusals leave nothing behind.
 */
import { readdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { ThemeFile } from "@shared/themes/theme-file";
import { startHost } from "@test/support/host";
import { freshHome } from "@test/support/sandbox";
import { beforeEach, expect, test } from "vitest";
import { theme } from "./sample-theme";

let dir: string;

beforeEach(() => {
  dir = join(freshHome().dataDir, "themes");
});

test("a theme gets the first id that nothing else holds", async () => {
  const { bridge } = await startHost();
  // The rows build on each other, so their order matters. Saving an equal theme again returns its
  // id, while a different one under the same name gets the next number. Saving over "ocean" keeps
  // that id; saving over "theme" with the new name moves on to "ocean-3", because "ocean" and
  // "ocean-2" are taken.
  const saves: [ThemeFile, string | undefined, string][] = [
    [theme("Nord"), undefined, "nord-2"],
    [theme("Con"), undefined, "con-2"],
    [theme("System"), undefined, "system-2"],
    [theme("海"), undefined, "theme"],
    [theme("Ocean"), undefined, "ocean"],
    [theme("Ocean"), undefined, "ocean"],
    [theme("Ocean", "light"), undefined, "ocean-2"],
    [theme("OCEAN"), "ocean", "ocean"],
    [theme("OCEAN"), "theme", "ocean-3"],
  ];
  for (const [file, existingId, id] of saves)
    expect(await bridge.themes.save(file, existingId)).toEqual({ id });
  await bridge.themes.delete("theme");
  const { themes } = await bridge.themes.list();
  // "ocean" follows "ocean-3" as it does among file names, where the hyphen sorts before the dot
  // of ".json".
  expect(themes.map(({ id }) => id)).toEqual(["con-2", "nord-2", "ocean-2", "ocean-3", "ocean", "system-2"]);
});

test("two themes of one name that are saved at once both stay", async () => {
  const { bridge } = await startHost();
  // Both saves start before either has finished. If each looked for a free id on its own, both
  // could settle on "ocean" and one theme would be lost.
  const saves = [theme("Ocean"), theme("Ocean", "light")].map((file) => bridge.themes.save(file));
  expect(await Promise.all(saves)).toEqual([{ id: "ocean" }, { id: "ocean-2" }]);
});

test("files that can't be used are skipped with a warning", async () => {
  const { bridge } = await startHost();
  // This comes before the writes below, which need the themes folder to exist.
  expect(await bridge.themes.list()).toEqual({ themes: [], warnings: [] });
  writeFileSync(join(dir, "broken.json"), "{");
  writeFileSync(join(dir, "notes.txt"), "");
  // An id from a file name keeps its capitals, so "Mine" is listed, while "dark" belongs to a
  // built-in theme. The text file above is passed over without a warning.
  for (const id of ["dark", "Mine"]) writeFileSync(join(dir, `${id}.json`), JSON.stringify(theme(id)));
  expect(await bridge.themes.list()).toEqual({
    themes: [{ id: "Mine", file: theme("Mine") }],
    warnings: [
      expect.stringMatching(/^broken\.json: /),
      "dark.json: id 'dark' collides with a built-in theme and was ignored",
    ],
  });
});

// An id becomes part of a path, so one that would climb out of the themes folder is refused, for
// deleting as well as for saving.
test.each([
  ["themes:save", [theme("A"), "dark"], "cannot overwrite built-in theme id: dark"],
  ["themes:save", [theme("A"), "../a"], "invalid theme id: ../a"],
  ["themes:save", [theme("A"), 1], "existingId must be a string"],
  ["themes:delete", ["../settings"], "invalid theme id: ../settings"],
])("%s refusal %# touches no file", async (channel, args, message) => {
  const { bridge, invoke } = await startHost();
  await bridge.themes.list();
  await expect(invoke(channel, args)).rejects.toEqual(new Error(message));
  expect(readdirSync(dir)).toEqual([]);
});
