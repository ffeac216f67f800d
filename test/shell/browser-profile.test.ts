/*
 * Opens browser profiles through symbolic links and compares the folders that come back.
 */
import { existsSync, mkdirSync, symlinkSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { openProfile } from "@main/shell/browser/profile";
import { tempDir } from "@test/support/sandbox";
import { setEnv } from "@test/support/stand-ins";
import { expect, it } from "vitest";

it("is found where its link leads, also when the folder with the link is itself one", async () => {
  const root = tempDir();
  for (const folder of ["home", "disk/data"]) mkdirSync(join(root, folder), { recursive: true });
  symlinkSync("../disk/data", join(root, "home/data"));
  // A relative link counts from the real folder that holds it: from disk/data this leads to
  // disk/profile, not to home/profile.
  symlinkSync("../profile", join(root, "disk/data/browser-profile"));
  expect(await openProfile(join(root, "home/data/browser-profile"), undefined)).toBe(
    join(root, "disk/profile"),
  );
});

it("stays in a snap's folder when the home folder goes by another name", async () => {
  const usualDir = join(tempDir("data"), "browser-profile");
  const profile = await openProfile(usualDir, "chromium");
  // The file marks the folder, so the last check shows that the profile was kept and not made
  // anew.
  writeFileSync(join(profile, "drafts"), "");
  const otherHome = join(tempDir(), "home");
  symlinkSync(homedir(), otherHome);
  // Same home, other path: the profile must not move.
  setEnv({ HOME: otherHome });
  expect(await openProfile(usualDir, "chromium")).toBe(profile);
  expect(existsSync(join(profile, "drafts"))).toBe(true);
});
