import { writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { setEnv } from "@test/support/stand-ins";
import { expect, test } from "vitest";
import { openComms } from "./open-comms";

test.runIf(canHaveKeyring)("a day, a call and a contact detail are used by keyboard", async () => {
  const { page, main, comms, service, pageErrors, openSection, results } = await openComms();
  const profile = main.getByRole("region", { name: "Private person profile" });
  const button = (name: string | RegExp) => profile.getByRole("button", { name });
  // The callback runs in the page, where the test's variables don't exist, so the attribute's name
  // is handed over as an argument.
  const focused = (attribute: string) =>
    page.evaluate((name) => document.activeElement?.getAttribute(name), attribute);
  const focusedText = () => page.evaluate(() => document.activeElement?.textContent);
  await openSection("People");
  const places = results.getByRole("button", { name: "Ben Carter" });
  // The person is listed twice. Waiting for the second entry keeps first() from picking whichever
  // list happened to load earlier.
  await places.nth(1).waitFor();
  await places.first().click();

  const days = profile.getByRole("group", { name: "Daily communication activity" }).getByRole("button");
  await days.last().click();
  // A label such as "2027-01-05: 12" gives the part before its first colon, which the heading of
  // the day repeats.
  const dates = (await days.evaluateAll((all) => all.map((day) => day.getAttribute("aria-label")))).map(
    (label) => label!.split(":")[0],
  );
  expect(dates).toHaveLength(90);
  // From the last of 90 days, index 89, the two keys have to end on at(-7), index 83. That fits
  // left going back a week to 82 and down going on a day to 83.
  await page.keyboard.press("ArrowLeft");
  await page.keyboard.press("ArrowDown");
  await profile.getByRole("heading", { name: `Events on ${dates.at(-7)}` }).waitFor();
  // The day in focus is both the pressed one and the stop for Tab, so selection and focus moved
  // together.
  expect([await focused("aria-pressed"), await focused("tabindex")]).toEqual(["true", "0"]);
  await button("Clear selected day").press("Enter");

  await button("Open activity").first().press("Enter");
  const reader = profile.getByRole("article", { name: "Activity reader" });
  await reader.getByText("incoming · 312 seconds").waitFor();
  await reader.getByRole("textbox", { name: "What needs to be done?" }).fill("Call Ben back");
  // fill() leaves the focus in the textbox, so this Enter submits the task.
  await page.keyboard.press("Enter");
  await reader.getByText("Added to To do").waitFor();
  expect(comms.runs().map(({ args }) => args.join(" "))).toContainEqual(
    expect.stringMatching(/^action-create .*Call Ben back/),
  );

  await button("Back to list").click();
  await results.getByRole("button", { name: "Ada Moreau" }).last().click();
  await button("Add detail").press("Enter");
  const dialog = page.getByRole("dialog", { name: "Add detail" });
  // The keys that follow go to whatever has the focus. Typed before the dialog has moved it to the
  // select, "website" would choose nothing.
  await expect.poll(() => page.evaluate(() => document.activeElement?.tagName)).toBe("SELECT");
  await page.keyboard.type("website");
  await page.keyboard.press("Tab");
  await page.keyboard.type("ada.example");
  await page.keyboard.press("Enter");
  await dialog.waitFor({ state: "detached" });
  await profile.getByText("ada.example").waitFor();
  await expect.poll(focusedText).toBe("Add detail");

  // Whatever is locked, hidden or removed by a change, the keyboard stays where it was.
  await button("Edit").first().press("Enter");
  // Enter in the label field ends the editing without a change, and the focus has to return to the
  // button that began it.
  await profile.getByLabel("Label").first().press("Enter");
  await expect.poll(focusedText).toBe("Edit");
  await button("Remove").first().press("Enter");
  await profile.getByText("ada@example.test").waitFor({ state: "detached" });
  // The pressed button went away with its entry, so the focus is expected on an element whose text
  // ends in "Details" instead of being lost.
  await expect.poll(focusedText).toMatch(/Details$/);
  const { people } = await service.state();
  expect(JSON.stringify(people)).toContain("ada.example");
  expect(pageErrors).toEqual([]);
});

test.runIf(canHaveKeyring)("a photo, the hours of a day and what is missing are shown", async () => {
  const folder = tempDir("photo");
  const photo = join(folder, "ada.png");
  standInProgram(folder, "zenity", { stdout: photo });
  setEnv({ PATH: folder + delimiter + process.env.PATH });
  const { page, main, comms, pageErrors, openSection, results } = await openComms();
  // A canvas without a size is 300 by 150 pixels, which is where the width of 300 expected below
  // comes from. The file has to be written before the upload is clicked.
  const picture = await page.evaluate(() => document.createElement("canvas").toDataURL("image/png"));
  writeFileSync(photo, Buffer.from(picture.split(",")[1]!, "base64"));
  const profile = main.getByRole("region", { name: "Private person profile" });
  const button = (name: string) => profile.getByRole("button", { name });
  const date = new Date().toISOString().slice(0, 10);
  comms.answer("person-activity", {
    stdout: {
      schema_version: 1,
      operation: "person_activity",
      days: [{ date, confirmed_count: 12, confirmed_channel_hours: { email: { "09": 12, "14": 3 } } }],
      coverage: [{ source: "gmail:work", error: { code: "locked" } }],
    },
  });
  await openSection("People");
  const places = results.getByRole("button", { name: "Ada Moreau" });
  await places.nth(1).waitFor();
  await places.first().click();
  await button("Review details").click();
  await button("Review and link").click();
  await button("Upload photo").click();
  const shown = profile.getByAltText("Photo of Ada Moreau");
  // naturalWidth is 0 until the picture is loaded, so this also tells a shown photo from a broken
  // one.
  await expect.poll(() => shown.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(300);

  await profile.getByText(/^Some of this person's communication history may be missing/).waitFor();
  await profile.getByRole("button", { name: `${date}: 12` }).click();
  await button("Channel lanes").click();
  const hour = (name: string) => profile.getByRole("img", { name }).evaluate(({ style }) => style.opacity);
  // The busiest hour is fully opaque. 3 of 12 would be 0.25 as a plain share, yet 0.3 is expected,
  // so faint hours are drawn stronger than their share.
  expect([await hour("9:00 · 12 activities"), await hour("14:00 · 3 activities")]).toEqual(["1", "0.3"]);
  expect(await seriousAccessibilityFaults(page)).toEqual([]);

  // What goes wrong is told in sight, however far down the user is.
  comms.answer("person-events", { exit: 1 });
  await button("Clear selected day").click();
  const isInSight = await profile.getByRole("alert").evaluate((alert) => {
    const { left, top } = alert.getBoundingClientRect();
    // elementFromPoint takes window coordinates and gives the topmost element, or null outside the
    // window. An alert that is scrolled away or covered therefore yields false, which a check of
    // mere visibility would miss.
    return alert.contains(document.elementFromPoint(left + 20, top + 20));
  });
  expect(isInSight).toBe(true);
  await button("Remove photo").click();
  await shown.waitFor({ state: "detached" });
  await button("Open Connections").click();
  await profile.waitFor({ state: "detached" });
  expect(pageErrors).toEqual([]);
});
