/*
 * Checks that unsaved texts survive quick successive writes, damaged files and a folder that can't
 * be used. Each text has a key and a rising number, and for each key the newest one counts. A null
 * text records that the text was saved, so that no older one returns. Reading has to wait for the
 * writes under way, and problems with the disk show up in the results instead of as exceptions.
 */
import { readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { keepUnsavedText, readUnsavedTexts } from "@main/app/window/unsaved-texts";
import { tempDir } from "@test/support/sandbox";
import { expect, test, vi } from "vitest";

test("the newest of the texts that come quickly is kept, and a saved one stays gone", async () => {
  const dataDir = tempDir("data");
  vi.stubEnv("ORU_DESKTOP_USER_DATA_DIR", dataDir);
  // 200 texts of 1 to 200 characters with the numbers 0 to 199, so the one that must win is number
  // 199 with 200 characters. The calls are not awaited here, which leaves them to overlap.
  const typed = Array.from({ length: 200 }, (_, length) => "a".repeat(length + 1));
  const kept = typed.map((text, number) => keepUnsavedText("page", text, number));
  expect(await keepUnsavedText("note", "Faial", 200)).toBe(true);
  expect(await keepUnsavedText("note", null, 201)).toBe(true);
  // What is still being written when a window opens is waited for.
  const note = { key: "note", text: null, number: 201 };
  const page = { key: "page", text: typed.at(-1), number: 199 };
  // Compared as sets because the order of the texts is not fixed. The writes of the page are
  // awaited only on the next line, so the reading itself has to wait for them.
  expect(new Set(await readUnsavedTexts())).toEqual(new Set([page, note]));
  expect(new Set(await Promise.all(kept))).toEqual(new Set([true]));

  const folder = join(dataDir, "unsaved-texts");
  // Finds the page's file by its content, without relying on how files are named. The note can't
  // match since its text is null.
  const [damaged] = readdirSync(folder).filter((name) =>
    readFileSync(join(folder, name), "utf8").includes("aaa"),
  );
  // JSON that is cut off loses only its own text; the note beside it is still read.
  writeFileSync(join(folder, damaged!), '{"key": "pa');
  expect(await readUnsavedTexts()).toEqual([note]);

  rmSync(folder, { recursive: true });
  // A plain file stands where the folder belongs, so neither creating nor listing it can work.
  // Keeping then answers false and reading gives an empty list; neither throws.
  writeFileSync(folder, "no folder can be made here");
  expect(await keepUnsavedText("page", "b", 202)).toBe(false);
  expect(await readUnsavedTexts()).toEqual([]);
});
