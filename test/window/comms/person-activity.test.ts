import { canHaveKeyring } from "@test/support/keyring";
import { expect, test } from "vitest";
import { openComms } from "./open-comms";

test.runIf(canHaveKeyring)("a day, a call and a contact detail are used by keyboard", async () => {
  const { page, main, comms, service, pageErrors, openSection, results } = await openComms();
  const profile = main.getByRole("region", { name: "Private person profile" });
  const button = (name: string | RegExp) => profile.getByRole("button", { name });
  const focused = (attribute: string) =>
    page.evaluate((name) => document.activeElement?.getAttribute(name), attribute);
  await openSection("People");
  const places = results.getByRole("button", { name: "Ben Carter" });
  await places.nth(1).waitFor();
  await places.first().click();

  const days = profile.getByRole("group", { name: "Daily communication activity" }).getByRole("button");
  await days.last().click();
  const dates = (await days.evaluateAll((all) => all.map((day) => day.getAttribute("aria-label")))).map(
    (label) => label!.split(":")[0],
  );
  expect(dates).toHaveLength(90);
  await page.keyboard.press("ArrowLeft");
  await page.keyboard.press("ArrowDown");
  await profile.getByRole("heading", { name: `Events on ${dates.at(-7)}` }).waitFor();
  expect([await focused("aria-pressed"), await focused("tabindex")]).toEqual(["true", "0"]);
  await button("Clear selected day").press("Enter");

  await button("Open activity").first().press("Enter");
  const reader = profile.getByRole("article", { name: "Activity reader" });
  await reader.getByText("incoming · 312 seconds").waitFor();
  await reader.getByRole("textbox", { name: "What needs to be done?" }).fill("Call Ben back");
  await page.keyboard.press("Enter");
  await reader.getByText("Added to To do").waitFor();
  expect(comms.runs().map(({ args }) => args.join(" "))).toContainEqual(
    expect.stringMatching(/^action-create .*Call Ben back/),
  );

  await button("Back to list").click();
  await results.getByRole("button", { name: "Ada Moreau" }).last().click();
  await button("Add detail").press("Enter");
  const dialog = page.getByRole("dialog", { name: "Add detail" });
  await expect.poll(() => page.evaluate(() => document.activeElement?.tagName)).toBe("SELECT");
  await page.keyboard.type("website");
  await page.keyboard.press("Tab");
  await page.keyboard.type("ada.example");
  await page.keyboard.press("Enter");
  await dialog.waitFor({ state: "detached" });
  await profile.getByText("ada.example").waitFor();
  const { people } = await service.state();
  expect(JSON.stringify(people)).toContain("ada.example");
  expect(pageErrors).toEqual([]);
});
