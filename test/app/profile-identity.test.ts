/*
 * Checks how a profile folder and the environment together decide the name that secure storage is
 * keyed by, and which saved identities are refused. Each case writes its files to a temporary
 * folder and resolves the identity from there. The environment is passed in as a plain object, so
 * `process.env` is not changed. Saving is checked by resolving again from the same folder.
 */
import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { resolveProfileIdentity, saveProfileIdentity } from "@main/app/profile-identity";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

/**
 * Writes each entry as JSON, so a case can have wrong content but not broken syntax; the test of a
 * damaged file writes its text directly.
 */
function profile(files: Record<string, unknown>): string {
  const dir = tempDir();
  for (const [name, content] of Object.entries(files))
    writeFileSync(join(dir, name), JSON.stringify(content));
  return dir;
}

const saved = (secureStorageName: string, product = "morlex-oru") => ({
  "product-identity.json": { version: 1, product, secureStorageName },
});
const preview = (name: string) => ({ "preview-identity.json": { version: 1, name } });
const PREVIEW = { ORU_DESKTOP_PREVIEW: "1" };
const NAMED = { ORU_DESKTOP_PREVIEW_NAME: "Nightly" };

// The rows show what goes first: a saved product identity beats a saved preview identity, and that
// beats the default. The preview name from the environment counts on a fresh profile only together
// with the preview flag, so `NAMED` alone gives the ordinary name. An existing settings file
// changes the preview's default name.
test.each([
  ["Morlex Oru Preview", {}, PREVIEW],
  ["Oru Desktop Preview", { "settings.json": {} }, PREVIEW],
  ["Nightly", {}, { ...PREVIEW, ...NAMED }],
  ["Morlex Oru", {}, NAMED],
  ["Beta", preview("Beta"), {}],
  ["Kept", { ...saved("Kept"), ...preview("Beta") }, PREVIEW],
])("the name is %s", (name, files, env) => {
  expect(resolveProfileIdentity(profile(files), env).secureStorageName).toBe(name);
});

// Refused are another product, a space at the end, 101 characters and a control character. A
// preview name that differs from the saved one is refused even without the preview flag, although
// the same variable has no effect on an empty profile.
test.each([
  ["Invalid saved product identity", saved("Name", "other"), {}],
  ["Invalid saved product identity", saved("Name "), {}],
  ["Invalid saved product identity", saved("x".repeat(101)), {}],
  ["Invalid saved preview identity", preview("a\x7fb"), {}],
  ["Preview name differs", saved("Kept"), NAMED],
  ["Preview name differs", preview("Beta"), NAMED],
  ["Invalid secure-storage identity", {}, { ...PREVIEW, ORU_DESKTOP_PREVIEW_NAME: "a\nb" }],
])("refusal %#: %s", (message, files, env) => {
  expect(() => resolveProfileIdentity(profile(files), env)).toThrow(message);
});

test("a damaged identity is named, and stays", () => {
  const path = join(profile({}), "product-identity.json");
  writeFileSync(path, "{");
  expect(() => resolveProfileIdentity(dirname(path), {})).toThrow(
    `restore its identity file. ${path} is damaged.`,
  );
  // The file must keep its exact text, so that whoever restores the profile still finds what was
  // there.
  expect(readFileSync(path, "utf8")).toBe("{");
});

test("an identity is written once and never replaced", () => {
  const dir = tempDir();
  const first = resolveProfileIdentity(dir, {});
  saveProfileIdentity(dir, first);
  // The second save has a different name but must change nothing, so resolving still gives the
  // first identity. The folder listing also shows that saving leaves no temporary file behind.
  saveProfileIdentity(dir, { ...first, secureStorageName: "Other" });
  expect(resolveProfileIdentity(dir, {})).toEqual(first);
  expect(readdirSync(dir)).toEqual(["product-identity.json"]);
});
