import type { PageDocument } from "@shared/content/page-document";
import { referenceURL } from "@shared/content/workspace-references";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { expect, test } from "vitest";
import { openPages } from "./open-pages";

const paragraph = (id: string, words: string): PageDocument[number] => ({
  id,
  type: "paragraph",
  props: {},
  content: [{ type: "text", text: words, styles: {} }],
  children: [],
});

test("a page is linked by @, shown as a card, and found again from the other side", async () => {
  const { page, editor, button, status, stored, storeCommand, addPage, pageErrors } = await openPages();
  await storeCommand({
    type: "create-page",
    id: "whales",
    parentId: null,
    title: "Whale season",
    body: "",
    document: [paragraph("calm", "Boats take children from six.")],
  });
  for (const id of ["old", "new"])
    await storeCommand({
      type: "create-page",
      id,
      parentId: null,
      title: "Harbour",
      body: "",
      document: null,
    });
  await addPage("Azores");
  await page.keyboard.type("See @");
  await page
    .getByRole("option", { name: /^Harbour/ })
    .last()
    .waitFor();
  await page.keyboard.type("whale");
  await page
    .getByRole("option", { name: /^Harbour/ })
    .first()
    .waitFor({ state: "detached" });
  await page.getByRole("option", { name: /^Whale season/ }).waitFor();
  await page.keyboard.press("Enter");
  await page.keyboard.type("first");

  const chip = editor.locator("[data-reference=whales]");
  await chip.getByRole("button", { name: "Reference options" }).click();
  await page.getByRole("menuitem", { name: "Show as preview card" }).click();
  await chip.getByText("Boats take children from six.").waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await button("Save page").click();
  await status("Saved in this workspace");
  expect(await stored("Azores")).toMatchObject({
    body: expect.stringMatching(/^See Whale season \(.*oru-content:\/\/reference\/.*first/),
    document: [
      { content: [{ text: "See " }, { props: { view: "card", label: "Whale season" } }, { text: " first" }] },
    ],
  });

  await chip.getByRole("button", { name: "Whale season" }).click();
  await page.getByText("Linked from").click();
  await button("Azores").last().click();
  await expect.poll(() => page.getByRole("textbox", { name: "Page title" }).inputValue()).toBe("Azores");
  expect(pageErrors).toEqual([]);
});

test("a link to a block leads to it, once the block is saved", async () => {
  const { page, editor, button, status, titleField, addPage, pageErrors } = await openPages();
  await addPage("Guide");
  await page.keyboard.type("The calm ferry");
  await button("Editing tools").click();
  await editor.getByText("The calm ferry").click();
  await button("Copy section or block link").click();
  await status("Save the page before linking to this section or block.");
  await editor.press("Control+s");
  await status("Saved in this workspace");

  await editor.getByText("The calm ferry").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Copy section or block link" }).click();
  await addPage("Azores");
  await page.keyboard.press("Control+v");
  const chip = editor.locator("[data-reference]");
  await chip.getByText("The calm ferry").or(chip.getByText("Guide")).first().click();
  const block = editor.locator("[data-node-type=blockOuter]", { hasText: "The calm ferry" });
  await expect.poll(() => block.evaluate((element) => getComputedStyle(element).outlineStyle)).toBe("solid");

  await button("Back to previous view").click();
  await expect.poll(() => titleField.inputValue()).toBe("Azores");
  expect(pageErrors).toEqual([]);
});

test("a page in Markdown opens as it reads, and its links still lead there after a save", async () => {
  const { page, editor, button, status, stored, storeCommand, titleField, pageErrors } = await openPages();
  const whales = { type: "create-page", id: "whales", parentId: null, title: "Whale season" } as const;
  const store = await storeCommand({ ...whales, body: "", document: null });
  const link = referenceURL({
    authority: "workspace-content",
    workspaceId: (store.ok && store.value.contentWorkspaceId) || "",
    itemId: "whales",
    targetKind: "page",
    blockId: "",
    revision: 0,
  });
  const body = `Boats leave\nat nine. See [the season](${link}).`;
  await storeCommand({ ...whales, id: "guide", title: "Guide", body, document: null });
  await button("Guide").first().click();
  await editor.getByText("Boats leave at nine. See").click();
  await page.keyboard.press("Control+End");
  await page.keyboard.type(" Bring a coat.");
  await button("Save page").click();
  await status("Saved in this workspace");
  expect(await stored("Guide")).toMatchObject({
    document: [
      {
        content: [
          { text: "Boats leave at nine. See " },
          { type: "reference", props: { itemId: "whales", label: "the season" } },
          { text: ". Bring a coat." },
        ],
      },
    ],
  });
  await editor.locator("[data-reference=whales]").getByRole("button").first().click();
  await expect.poll(() => titleField.inputValue()).toBe("Whale season");
  expect(pageErrors).toEqual([]);
});
