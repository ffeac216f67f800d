/*
 * Drives the settings of a signed-in travel workspace through two rounds of blueprint changes. The
 * first round reorders a draft in a dialog, reviews it and applies it against a service that
 * refuses twice. The second edits the package so that it collides with the order just applied, and
 * settles that by choosing the blueprint's side. The sidebar's text is the evidence in both
 * rounds: it must keep the old order during the review and take the new one after the service has
 * accepted it.
 */
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { launchSignedIn } from "@test/support/signed-in-app";
import { describe, expect, test } from "vitest";

describe.runIf(canHaveKeyring)("with a keyring", () => {
  test("the owner rearranges the sidebar by keyboard, reviews it and applies it, and settles a conflict", async () => {
    const { page, pageErrors, service } = await launchSignedIn("travel");
    const button = (name: string) => page.getByRole("button", { name, exact: true });
    const editor = page.getByRole("dialog");
    const inEditor = (name: string) => editor.getByRole("button", { name, exact: true });
    const review = page.getByRole("region", { name: "Review configuration" });
    // Reduces the sidebar to the four collection names in the order they appear, such as "Clients
    // Trips Places". With no match the result is undefined, which fails the patterns below.
    const collections = async () =>
      (await page.locator("[data-sidebar]").innerText()).match(/Clients|Trips|Places|Files/g)?.join(" ");

    await page.locator("[data-view=project]").waitFor();
    await page.keyboard.press("Control+Comma");
    await button("Blueprint & presentation").click();

    await button("Customize for this workspace").click();
    await inEditor("Move Places earlier").focus();
    // The button is focused once, so it must keep the focus while its row moves up. When Places is
    // first, the focus is expected on the opposite button rather than lost.
    for (let step = 0; step < 3; step++) await page.keyboard.press("Enter");
    expect(await editor.getByRole("listitem").first().innerText()).toContain("Places");
    await expect.poll(() => page.evaluate(() => document.activeElement?.ariaLabel)).toBe("Move Places later");
    await inEditor("Add sidebar item").press("Enter");
    // Typed at whatever has the focus, so adding an item must have moved the focus to the search
    // first.
    await page.keyboard.type("trip item");
    await page.keyboard.press("Enter");
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    await editor.getByRole("button", { name: "Trip items" }).press("Enter");
    await inEditor("Review configuration").click();

    await review.getByText("Workspace navigation").waitFor();
    // Reviewing changes nothing yet: Places still stands third.
    expect(await collections()).toMatch(/^Clients Trips Places/);
    expect(await seriousAccessibilityFaults(page)).toEqual([]);
    // Pressed again without an answer, it is one request, and leaves none behind.
    await service.fault({ path: "/workspace-command", mode: "refuse", status: 503, times: 2 });
    // Counts over the whole log, so it reads 1 after the first press and 2 after the second. That
    // uses up the fault, and the third press gets through.
    const refused = async () => (await service.log()).filter(({ status }) => status === 503).length;
    for (const times of [1, 2]) {
      await button("Apply to this workspace").click();
      await expect.poll(refused).toBe(times);
      await button("Resume request").waitFor();
    }
    await button("Apply to this workspace").click();
    await expect.poll(collections).toMatch(/^Places Clients Trips/);
    await button("Resume request").waitFor({ state: "detached" });

    await page.getByText("Updates & reuse").click();
    await button("Update blueprint").click();
    const text = editor.getByLabel("Blueprint package JSON");
    // The rest of the package is kept as it was; the new navigation alone contradicts the order
    // applied above.
    const release = JSON.parse(await text.inputValue());
    await text.fill(JSON.stringify({ ...release, experience: { kind: "travel", navigation: ["trip"] } }));
    await inEditor("Review configuration").click();
    // The conflict blocks applying until one side is chosen.
    await expect.poll(() => button("Apply to this workspace").isDisabled()).toBe(true);
    await button("Use blueprint change").click();
    await expect.poll(() => button("Apply to this workspace").isEnabled()).toBe(true);
    expect(await button("Use blueprint change").getAttribute("aria-pressed")).toBe("true");
    await button("Apply to this workspace").click();
    await expect.poll(collections).toMatch(/^Trips Files/);
    expect(pageErrors).toEqual([]);
  });
});
