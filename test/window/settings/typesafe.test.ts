/*
 * The test takes an API key and an installed skill through their whole life in one section of the
 * settings: refused, saved, replaced and removed. What the page says is checked against the files
 * in the app's data folder and the home folder. The steps build on each other, as each leaves the
 * buttons that the next one needs.
 */
import { existsSync, readFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { clickAgain, expectAccessible, folderWith, openChat } from "../composer/open-chat";
import { openSettings } from "./open-settings";

test("the key is saved and removed, and a build without digests installs no skill", async () => {
  const bin = tempDir("bin");
  // Records the addresses it is given instead of opening a browser.
  const opener = standInProgram(bin, "xdg-open");
  const { page, home, dataDir } = await openChat({
    env: {
      PATH: `${bin}${delimiter}${process.env.PATH}`,
      ORU_DESKTOP_TYPESAFE_DOCS_URL: "https://docs.example.com",
      // Too late: only the build reads these.
      ORU_BUILD_TYPESAFE_SKILL_SHA256: "a".repeat(64),
      ORU_BUILD_TYPESAFE_LICENSE_SHA256: "a".repeat(64),
    },
  });
  // The marker file makes the folder count as installed by the app at v0.1.0, which brings up the
  // buttons for update and removal.
  const skill = folderWith(
    { ".oru-desktop-install.json": '{"installedBy":"oru-desktop","version":"v0.1.0"}' },
    join(home, ".agents/skills/typesafe-ai"),
  );
  await page.setViewportSize({ width: 1280, height: 3000 });
  await openSettings(page, "Custom Models");
  const section = page.getByRole("region", { name: "TypeSafe Ziv" });
  const button = (name: string) => section.getByRole("button", { name, exact: true });
  const alert = (hasText: string) => section.getByRole("alert").filter({ hasText }).waitFor();
  const key = section.getByLabel("API key", { exact: true });

  expect(await button("Save").isDisabled()).toBe(true);
  await key.fill("two words");
  await key.press("Enter");
  await alert("That is not a valid API key.");
  // A refused key stays in the field to be corrected.
  expect(await key.inputValue()).toBe("two words");
  await expectAccessible(page);
  await key.fill(" ts-secret ");
  await button("Save").click();
  await section.getByText("Saved. Only your user account can read it.").waitFor();
  // "Remove key" has taken the place of "Save".
  await clickAgain(page);
  // A round trip to the host, so that a removal set off by the second click would show in the
  // file.
  await page.evaluate(() => oruDesktop.typesafe.status());
  // " ts-secret " is stored without its spaces and with a line break at the end.
  expect(readFileSync(join(dataDir, "typesafe-api-key"), "utf8")).toBe("ts-secret\n");
  await button("Remove key").click();
  expect(await key.inputValue()).toBe("");
  await key.fill("ts-next");
  // The button of the whole page has to save a key still waiting in this section.
  await page.getByRole("button", { name: "Save Settings" }).click();
  await button("Remove key").waitFor();

  await button("Update to v0.5.7").click();
  await alert("has no checksums for the TypeSafe skill");
  // The failed update leaves the old version in place.
  await section.getByText("Installed (v0.1.0)").waitFor();
  await button("Remove skill").click();
  await button("Install").waitFor();
  expect(existsSync(skill)).toBe(false);

  await button("Ziv skill guide").click();
  await expect.poll(opener.calls).toEqual([["https://docs.example.com/agent-skill"]]);
});
