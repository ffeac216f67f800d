/*
 * Edits the engine's file of model providers through the settings and compares the file, parsed,
 * with what should be left of it. The first test runs once for JSON and once for YAML, from an
 * unreadable file through refused saves to a removed provider. The second follows a draft that is
 * left unsaved while other parts of the window are used. In both, a refused save must leave the
 * file as it was, and data that the editor does not show must come through.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { parse, stringify } from "yaml";
import { clickAgain, expectAccessible, folderWith, openChat } from "../composer/open-chat";
import { openSettings } from "./open-settings";

/**
 * Mixes fields that the test edits with others, such as headers and cost, that have to be written
 * back unchanged.
 */
const OFFICE = {
  baseUrl: "https://models.example.com/v1",
  api: "a-newer-kind",
  apiKey: "sk-secret",
  headers: { team: "harbour" },
  models: [{ id: "large", name: "Large", contextWindow: 128_000, maxTokens: 8192, cost: { input: 1 } }],
};
/** Written by hand: its key is no text, and must survive although the editor can't show it. */
const ODD = { apiKey: 12345, models: [] };
/**
 * The key beside providers belongs to no provider and must be kept too.
 */
const CONFIG = { defaults: "kept", providers: { office: OFFICE, odd: ODD } };

test.each([
  {
    kind: "oru",
    label: "Oru",
    name: "models.json",
    // Results are compared as parsed data, so layout and quoting in the written file do not
    // matter.
    read: (text: string) => JSON.parse(text),
    text: JSON.stringify(CONFIG),
  },
  {
    kind: "quon",
    label: "Quon",
    name: "models.yml",
    read: (text: string) => parse(text),
    text: stringify(CONFIG),
  },
] as const)(
  "$name is edited once it can be read, and loses only what the user removes",
  async (engineFile) => {
    const { kind, label, name, read, text } = engineFile;
    const { page, home, engine, pageErrors } = await openChat({ kind });
    const broken = '{"providers": {"office": [';
    const file = join(folderWith({ [name]: broken }, join(home, `.${kind}`, "agent")), name);
    await page.setViewportSize({ width: 1280, height: 3000 });
    const { button, show } = await openSettings(page, "Custom Models");
    const group = (name: string) => page.getByRole("group", { name, exact: true });
    // Locators are looked up at each use, so these may be made before either button exists.
    const [save, restart] = [button(`Save ${name}`), button(`Saved — Restart ${label} to apply`)];
    const refusal = page.getByRole("region", { name: "Custom Models" }).getByRole("alert");

    await page.getByText(`Could not load ${name} safely`).waitFor();
    await page.getByText(`${name} is not valid`).waitFor();
    // An unreadable file offers no Save, which would otherwise overwrite content that nobody could
    // see.
    expect(await save.count()).toBe(0);
    expect(readFileSync(file, "utf8")).toBe(broken);
    writeFileSync(file, text);
    await button("Retry").click();

    await page.getByText(file).waitFor();
    await group("office").getByLabel("apiKey").clear();
    await group("large").getByLabel("ctx").clear();
    await group("large").getByLabel("name").clear();
    await group("large").getByLabel("vision").check();
    await button("Add provider").click();
    const key = page.getByLabel("provider-key").last();
    // A new provider takes the focus in its key field, so this is typed there. Its spaces do not
    // count, and it collides with the existing "office".
    await page.keyboard.type(" office ");
    await save.click();
    await expect.poll(() => refusal.innerText()).toBe("• Provider keys must be unique");
    await key.fill("laptop");
    await group("laptop").getByRole("button", { name: "Add model" }).click();
    await save.click();
    await expect.poll(() => refusal.innerText()).toBe('• Provider "laptop": a model is missing an id');
    await expectAccessible(page);
    // Neither refused save has written any part of the draft.
    expect(read(readFileSync(file, "utf8"))).toEqual(CONFIG);

    // The space at the end is dropped: the next line already finds the model as "small".
    await group("laptop").getByLabel("model id").pressSequentially("small ");
    await group("small").getByLabel("max").pressSequentially("4096");
    // The draft must survive a change of section before it is saved.
    await show("Behavior");
    await show("Custom Models");
    await save.click();
    await restart.waitFor();
    // Takes out the key that was cleared above. A cleared field disappears from the file instead
    // of being stored as empty text; the model's name and contextWindow go the same way.
    const { apiKey: _emptied, ...office } = OFFICE;
    expect(read(readFileSync(file, "utf8"))).toEqual({
      defaults: "kept",
      providers: {
        office: {
          ...office,
          models: [{ id: "large", maxTokens: 8192, cost: { input: 1 }, input: ["text", "image"] }],
        },
        odd: ODD,
        laptop: { api: "openai-completions", models: [{ id: "small", maxTokens: 4096 }] },
      },
    });

    // Counted before the click, so that a process started by the restart shows as an increase.
    const starts = engine.processes().length;
    await restart.click();
    await expect.poll(() => engine.processes().length).toBeGreaterThan(starts);
    await group("office").getByRole("button", { name: "Remove provider" }).click();
    await clickAgain(page);
    // A new change withdraws the offer to restart until it has been saved as well.
    await restart.waitFor({ state: "hidden" });
    await save.click();
    await restart.waitFor();
    expect(Object.keys(read(readFileSync(file, "utf8")).providers)).toEqual(["odd", "laptop"]);
    expect(pageErrors).toEqual([]);
  },
);

test("unsaved models outlast a look elsewhere, and are saved with the settings or keep them from being saved", async () => {
  const { page, home } = await openChat();
  const file = join(
    folderWith({ "models.json": JSON.stringify(CONFIG) }, join(home, ".oru", "agent")),
    "models.json",
  );
  await page.setViewportSize({ width: 1280, height: 3000 });
  const settings = await openSettings(page, "Custom Models");
  const group = (name: string) => page.getByRole("group", { name, exact: true });
  await settings.button("Add provider").click();
  await page.keyboard.type("laptop");
  // The model is left without an id, which makes the draft one that cannot be saved.
  await group("laptop").getByRole("button", { name: "Add model" }).click();

  await page.locator("[data-sidebar]").getByRole("button", { name: "Work", exact: true }).click();
  await settings.categories.waitFor({ state: "hidden" });
  const { button, show, save } = await openSettings(page, "Appearance");
  await page.getByText("Unsaved changes").waitFor();
  // Saving from another section includes the models, so their error stops it.
  await button("Save Settings").click();
  await page.getByText('Provider "laptop": a model is missing an id').waitFor();
  expect(JSON.parse(readFileSync(file, "utf8"))).toEqual(CONFIG);

  // No section is opened here: the refused save itself must have brought up Custom Models.
  await group("laptop").getByLabel("model id").fill("small");
  await show("Behavior");
  // This time the save goes through, again from another section, and writes the models along with
  // the settings.
  await save();
  expect(JSON.parse(readFileSync(file, "utf8")).providers.laptop.models).toEqual([{ id: "small" }]);
  await show("Custom Models");
  await button("Saved — Restart Oru to apply").waitFor();

  // What is taken back is no change any more.
  await group("office").getByLabel("apiKey").fill("sk-other");
  await button("Discard changes").click();
  expect(await group("office").getByLabel("apiKey").inputValue()).toBe("sk-secret");
  await group("office").getByLabel("baseUrl").fill("x");
  // Typing the old value back counts as no change: the draft is compared with what is stored, not
  // marked by the act of editing.
  await group("office").getByLabel("baseUrl").fill(OFFICE.baseUrl);
  await page.getByText("Unsaved changes").waitFor({ state: "hidden" });
});
