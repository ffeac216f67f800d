/*
 * Checks links between pages, to single blocks and to records: how they are inserted, shown,
 * followed, copied and stored. Most pages are made by commands sent straight to the store, with
 * fixed ids that references can name, and the window is then used to read, click and type. A
 * reference keeps a stored label apart from the name on show, and several tests rest on that
 * difference.
 */
import type { PageDocument } from "@shared/content/page-document";
import {
  type ContentReference,
  referenceURL,
  shownInline,
  zolContentReference,
} from "@shared/content/workspace-references";
import { seriousAccessibilityFaults } from "@test/support/accessibility";
import { canHaveKeyring } from "@test/support/keyring";
import { launchSignedIn } from "@test/support/signed-in-app";
import { expect, test } from "vitest";
import { openPages, pagesOf } from "./open-pages";

/**
 * One run of unstyled text, in the shape that a block's content has in a stored document.
 */
const words = (text: string) => [{ type: "text" as const, text, styles: {} }];
/**
 * The id is given by the caller so that a test can link to this very block or find it in the
 * editor.
 */
const paragraph = (id: string, text: string): PageDocument[number] => ({
  id,
  type: "paragraph",
  props: {},
  content: words(text),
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
  // Two pages share one title, so both must be offered when "@" is typed and both must go once the
  // search is narrower.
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
  // Waiting for the last match means that the list is filled. A locator that matches two options
  // would be refused without first() or last().
  await page
    .getByRole("option", { name: /^Harbour/ })
    .last()
    .waitFor();
  await page.keyboard.type("whale");
  // When even the first match is gone, none is left. Enter pressed sooner could pick from the
  // older list.
  await page
    .getByRole("option", { name: /^Harbour/ })
    .first()
    .waitFor({ state: "detached" });
  await page.getByRole("option", { name: /^Whale season/ }).waitFor();
  await page.keyboard.press("Enter");
  // No space is typed before this word, yet the stored text is " first": the insertion itself puts
  // a space after the reference.
  await page.keyboard.type("first");

  const chip = editor.locator("[data-reference=whales]");
  await chip.getByRole("button", { name: "Reference options" }).click();
  await page.getByRole("menuitem", { name: "Show as preview card" }).click();
  await chip.getByText("Boats take children from six.").waitFor();
  expect(await seriousAccessibilityFaults(page)).toEqual([]);
  await button("Save page").click();
  await status("Saved in this workspace");
  // Arrays have to match in length, so the document must be exactly one paragraph of three pieces.
  // The plain body instead spells the reference out as its name with the address in parentheses.
  expect(await stored("Azores")).toMatchObject({
    body: expect.stringMatching(/^See Whale season \(.*oru-content:\/\/reference\/.*first/),
    document: [
      { content: [{ text: "See " }, { props: { view: "card", label: "Whale season" } }, { text: " first" }] },
    ],
  });

  await chip.getByRole("button", { name: "Whale season" }).click();
  // From the linked page, the list of pages that link to it leads back to Azores.
  await page.getByText("Linked from").click();
  await button("Azores").last().click();
  await expect.poll(() => page.getByRole("textbox", { name: "Page title" }).inputValue()).toBe("Azores");
  expect(pageErrors).toEqual([]);
});

// Runs once for a page typed in the window and once for one stored as a Markdown body without a
// document. In both cases the block can't be linked to until the page has been saved from the
// editor.
test.each(["typed", "imported"])("a link to a block leads to it, once its %s page is saved", async (way) => {
  const { page, editor, button, status, storeCommand, titleField, addPage, pageErrors } = await openPages();
  if (way === "typed") {
    await addPage("Guide");
    await page.keyboard.type("The calm ferry");
  } else {
    const guide = { id: "guide", parentId: null, title: "Guide", body: "The calm ferry", document: null };
    await storeCommand({ type: "create-page", ...guide });
    await button("Guide").first().click();
  }
  await button("Editing tools").click();
  await editor.getByText("The calm ferry").click();
  await button("Copy section or block link").click();
  // The refusal comes first, and the same command is then repeated from the context menu after the
  // save.
  await status("Save the page before linking to this section or block.");
  await editor.press("Control+s");
  await status("Saved in this workspace");

  await editor.getByText("The calm ferry").click({ button: "right" });
  await page.getByRole("menuitem", { name: "Copy section or block link" }).click();
  await addPage("Azores");
  await page.keyboard.press("Control+v");
  const chip = editor.locator("[data-reference]");
  // The chip may show the block's text or the title of its page at this moment, so either is
  // accepted.
  await chip.getByText("The calm ferry").or(chip.getByText("Guide")).first().click();
  const block = editor.locator("[data-node-type=blockOuter]", { hasText: "The calm ferry" });
  // The block that the link leads to is marked by an outline, which tells arrival at the block
  // from mere arrival at the page.
  await expect.poll(() => block.evaluate((element) => getComputedStyle(element).outlineStyle)).toBe("solid");

  await button("Back to previous view").click();
  // Azores was not saved by the test, so its typed title must also survive the way there and back.
  await expect.poll(() => titleField.inputValue()).toBe("Azores");
  expect(pageErrors).toEqual([]);
});

test("whoever reads on after a link stays there while others save, and comes back to where they were", async () => {
  const { page, editor, button, storeCommand } = await openPages();
  // Ninety lines, "Day 0" to "Day 89" with ids line0 to line89, make the page long enough to
  // scroll.
  const lines = Array.from({ length: 90 }, (_, at) => paragraph(`line${at}`, `Day ${at}`));
  const guide = { type: "create-page", id: "guide", parentId: null, title: "Guide", body: "" } as const;
  const store = await storeCommand({ ...guide, document: lines });
  const target: ContentReference = {
    authority: "workspace-content",
    workspaceId: (store.ok && store.value.contentWorkspaceId) || "",
    itemId: "guide",
    targetKind: "block",
    blockId: "line80",
    revision: 0,
  };
  const link = { type: "reference" as const, props: shownInline(target, "Day 80") };
  // The plan has the same lines, but line60 holds the link to line80 of the guide. Both ends of
  // the jump thus lie well down their pages.
  const plan = lines.map((line, at) => (at === 60 ? { ...line, content: [link] } : line)) as PageDocument;
  await storeCommand({ ...guide, id: "plan", title: "Plan", document: plan });

  await button("Plan").first().click();
  const scrollTop = () => editor.evaluate((text) => text.closest(".scroll")?.scrollTop);
  const chip = editor.getByRole("button", { name: "Day 80" });
  await chip.scrollIntoViewIfNeeded();
  const left = await scrollTop();
  // Coming back to the top would prove nothing, so the starting place has to be somewhere below
  // it.
  expect(left).toBeGreaterThan(0);
  await chip.click();

  const marked = editor.locator("[data-id=line80]").first();
  const outline = () => marked.evaluate((element) => getComputedStyle(element).outlineStyle);
  await expect.poll(outline).toBe("solid");
  // The mark has to fade before the reader moves on; the longer timeout leaves room for that.
  await expect.poll(outline, { timeout: 10_000 }).toBe("none");
  // An exact match is needed, as "Day 3" is also the beginning of "Day 30" to "Day 39".
  await editor.getByText("Day 3", { exact: true }).scrollIntoViewIfNeeded();
  const place = await scrollTop();
  // Line9 changes from "Day 9" to "Rest" in a copy of the array. One short line replaces another,
  // so the edit itself gives no reason for the text to shift.
  const changed = lines.with(9, paragraph("line9", "Rest"));
  // The guide has been created and not saved since, so revision 1 is the one that this save must
  // name.
  const saved = { id: "guide", expectedRevision: 1, title: "Guide", body: "", blocks: [] };
  await storeCommand({ type: "save-page", ...saved, document: changed });
  await editor.getByText("Rest").waitFor();
  // So long a jump would take to begin.
  await page.waitForTimeout(300);
  // Arriving text must not repeat the jump to line80, which would take the reader away from this
  // place.
  expect(await scrollTop()).toBe(place);

  await button("Back to previous view").click();
  await chip.waitFor();
  // Going back restores the scroll position that the plan had when its link was clicked, not just
  // the page.
  await expect.poll(scrollTop).toBe(left);
});

test("a page in Markdown opens and is copied as it reads, and its links still lead there after a save", async () => {
  const { page, editor, button, status, stored, storeCommand, titleField, pageErrors } = await openPages();
  const whales = { type: "create-page", id: "whales", parentId: null, title: "Whale season" } as const;
  const store = await storeCommand({ ...whales, body: "", document: null });
  // Builds the address of a whole page, whether or not such a page exists. The id "lost" is never
  // created.
  const linkTo = (itemId: string) =>
    referenceURL({
      authority: "workspace-content",
      workspaceId: (store.ok && store.value.contentWorkspaceId) || "",
      itemId,
      targetKind: "page",
      blockId: "",
      revision: 0,
    });
  const guides = `[Ana](${linkTo("lost")}) or [Rui](${linkTo("lost")})`;
  // The single line break inside the paragraph reads as a space, so the editor shows "Boats leave
  // at nine."
  const body = `Boats leave\nat nine. See [the season](${linkTo("whales")}) or ask ${guides}.`;
  await storeCommand({ ...whales, id: "guide", title: "Guide", body, document: null });
  await button("Guide").first().click();
  await editor.getByText("Boats leave at nine. See").click();
  await page.keyboard.press("Control+End");
  await page.keyboard.type(" Bring a coat.");
  await button("Save page").click();
  await status("Saved in this workspace");
  // Saving turns the Markdown body into a document. Each link becomes a reference that keeps its
  // link text as label, and the two links to the same lost page keep their different ones.
  expect(await stored("Guide")).toMatchObject({
    document: [
      {
        content: [
          { text: "Boats leave at nine. See " },
          { type: "reference", props: { itemId: "whales", label: "the season" } },
          { text: " or ask " },
          { type: "reference", props: { itemId: "lost", label: "Ana" } },
          { text: " or " },
          { type: "reference", props: { itemId: "lost", label: "Rui" } },
          { text: ". Bring a coat." },
        ],
      },
    ],
  });
  // The existing page is shown by its own title although the stored label is "the season".
  await editor.getByText("Whale season").waitFor();
  for (const key of ["Control+Home", "Shift+Control+End", "Control+c"]) await page.keyboard.press(key);
  // The title field takes plain text only, so pasting into it shows what the clipboard offers to
  // other programs.
  await titleField.fill("");
  await titleField.press("Control+v");
  // The copy reads as the page does: the title for the page that exists, and the stored labels for
  // the two links that lead nowhere.
  expect(await titleField.inputValue()).toBe(
    "Boats leave at nine. See Whale season or ask Ana or Rui. Bring a coat.",
  );
  await editor.locator("[data-reference=whales]").getByRole("button").first().click();
  await expect.poll(() => titleField.inputValue()).toBe("Whale season");
  expect(pageErrors).toEqual([]);
});

test.runIf(canHaveKeyring)(
  "a client and a section that a page mentions are copied by their names, and cut and pasted as they are",
  async () => {
    const app = await launchSignedIn("travel", { display: true });
    const { page, button, editor, storeCommand, openSection, stored, titleField, pageErrors } = pagesOf(app);
    await page.locator("[data-sidebar]").getByText("Example Travel").waitFor();
    const japan = { type: "create-page", id: "japan", parentId: null, title: "Japan", body: "" } as const;
    const store = await storeCommand({ ...japan, document: [paragraph("visa", "Visa rules")] });
    const rules: ContentReference = {
      authority: "workspace-content",
      workspaceId: (store.ok && store.value.contentWorkspaceId) || "",
      itemId: "japan",
      targetKind: "block",
      blockId: "visa",
      revision: 0,
    };
    // The client is a record of the service, not a page, so its reference is converted to the form
    // that page content uses.
    const client = zolContentReference(app.service.reference("client", "client-rivera"));
    const mention = (reference: ContentReference, label: string) =>
      ({ type: "reference", props: shownInline(reference, label) }) as const;
    const content = [
      // As links leave them that were copied and pasted.
      mention(client, "Reference"),
      ...words(" asked for "),
      mention(rules, "Reference"),
      ...words("."),
    ];
    const document = [{ ...paragraph("line", ""), content }, paragraph("next", "Answer")] as PageDocument;
    await storeCommand({ ...japan, id: "notes", title: "Notes", document });

    await openSection();
    await button("Notes").first().click();
    // Both labels say "Reference", so these names can only have been looked up from what the
    // references point to.
    for (const name of ["Rivera family", "Visa rules"]) await editor.getByText(name).waitFor();
    await editor.getByText("Answer").click();
    // Presses the keys, then pastes into the emptied title field and returns its value. The title
    // is changed by this, which the save below makes use of.
    const copied = async (...keys: string[]) => {
      for (const key of keys) await page.keyboard.press(key);
      await titleField.fill("");
      await titleField.press("Control+v");
      return titleField.inputValue();
    };
    const line = "Rivera family asked for Visa rules.";
    // Several lines are read from the text that word processors take, where a page has its address.
    const lines = `${line.replace(".", ` (${referenceURL(rules)}).`)}  Answer`;
    // With both paragraphs selected, the section's address follows its name, while the client has
    // none. Two spaces stand where the paragraphs part, as the field holds a single line.
    expect(await copied("Control+a", "Control+c")).toBe(lines);
    await editor.focus();
    // Within one line the names come without an address. This also takes the content out of the
    // first paragraph and leaves it on the clipboard.
    expect(await copied("Control+Home", "Shift+End", "Control+x")).toBe(line);
    await editor.getByText("Answer").click();
    for (const key of ["End", "Control+v", "Control+s"]) await page.keyboard.press(key);
    // The last call to copied left this line as the page's title, so the saved page is found under
    // it. The pasted pieces must equal those cut, down to the label "Reference".
    await expect
      .poll(async () => (await stored(line)).document?.at(-1)?.content)
      .toMatchObject([...words("Answer"), ...content]);

    // A colleague has deleted the record, or it is one of another workspace.
    for (const [id, told, workspace] of [
      ["client-gone", "This item no longer exists."],
      ["client-rivera", /^Workspace unavailable/, "other"],
    ] as const) {
      // The label given here must not be shown: the button looked for below is called "Reference",
      // so a stored name doesn't leak from a record that can't be read.
      const lost = mention(zolContentReference(app.service.reference("client", id, workspace)), "Okafor");
      const mentioning = [{ ...paragraph("line", ""), content: [lost] }] as PageDocument;
      await storeCommand({ ...japan, id, title: `Notes on ${id}`, document: mentioning });
      await openSection();
      await button(`Notes on ${id}`).first().click();
      await editor.getByText(told).waitFor();
      await editor.getByRole("button", { name: "Reference", exact: true }).click();
      await page.getByText("This record or file is unavailable.").waitFor();
    }
    expect(pageErrors).toEqual([]);
  },
);
