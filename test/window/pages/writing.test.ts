/*
 * Drives the page editor as a user would, by keys, mouse, clipboard and input method, and compares
 * what the window shows with what the store holds. Each test calls openPages for itself and uses
 * only the helpers it returns: text goes in through the page, Control+s or a button saves it, and
 * stored reads the result back as Markdown body, blocks and revision. Saving takes time, so a test
 * waits for a status text, or polls the stored body, before it compares. Where a test restarts,
 * pagesOf wraps the new window, and the helpers of the old one no longer serve for it.
 */
import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { createPage } from "@test/support/content-store";
import { commandLineOf, descendantsOf } from "@test/support/processes";
import { expect, test } from "vitest";
import { openPages, pagesOf } from "./open-pages";

/** As if what the page kept while it went had not reached the host any more. */
function loseLastTexts(dataDir: string): void {
  // Reading the folder throws if it isn't there, so this can run only after the application has
  // written its unsaved texts.
  const folder = join(dataDir, "unsaved-texts");
  for (const name of readdirSync(folder)) {
    // Each file is parsed and written back under its own name, so fields that aren't named in the
    // next line survive the change.
    const kept = JSON.parse(readFileSync(join(folder, name), "utf8"));
    // The spread stands first so that the two fields behind it win. A file with number 7 comes out
    // with number 6 and no text, which makes it look one report older. The restart then has to
    // find the words somewhere other than in this folder.
    writeFileSync(join(folder, name), JSON.stringify({ ...kept, text: null, number: kept.number - 1 }));
  }
}

test("what is written is saved on request, and an unsaved draft is there again after a restart", async () => {
  const pages = await openPages();
  const { page, status, stored, pageErrors } = pages;
  await pages.addPage("Azores");
  await page.keyboard.type("# Before they travel\nStay on Faial.");
  await page.keyboard.press("Control+s");
  // The store is read only after this status, because the key press returns before the save is
  // done.
  await status("Saved in this workspace");
  // Creating the page counts as revision 1, so the first save makes 2. The single line break that
  // was typed starts a new block, which the Markdown shows as a blank line. Objects are compared
  // by the named fields only, but the list has to hold exactly these two blocks.
  expect(await stored("Azores")).toMatchObject({
    revision: 2,
    body: "# Before they travel\n\nStay on Faial.\n",
    document: [{ type: "heading" }, { type: "paragraph", content: [{ text: "Stay on Faial." }] }],
  });

  // The cursor is where it was. The quit follows so soon that nothing has been reported yet.
  await page.keyboard.type(" The early ferry is calm.");
  await pages.quit();
  // This has to stand between quit and restart: earlier, the running application could still write
  // the files, and later they would have been read already.
  loseLastTexts(pages.dataDir);
  const again = pagesOf(await pages.restart());
  await again.openSection();
  // The status is that of a draft, not of a saved page: the restart brings the words back without
  // saving them, which the stored body below confirms.
  await again.status("Unsaved changes · draft retained on this device");
  await again.editor.getByText("Stay on Faial. The early ferry is calm.").waitFor();
  expect((await again.stored("Azores")).body).not.toContain("ferry");

  await again.button("Save page").click();
  await again.status("Saved in this workspace");
  expect((await again.stored("Azores")).body).toContain("ferry");
  // Both windows collect errors of their own, so the list from before the restart is joined with
  // the one from after it.
  expect([...pageErrors, ...again.pageErrors]).toEqual([]);
});

test("a new page is named and written at the keyboard alone", async () => {
  const { page, button, titleField, editor, status, stored } = await openPages();
  // Nothing is clicked first: the name lands in the title because the keyboard is there when a new
  // page opens.
  await page.keyboard.type("Harbour");
  await expect.poll(() => titleField.inputValue()).toBe("Harbour");
  // Whoever looks at the files and comes back has named it.
  for (const section of ["Files", "Pages"])
    await page.locator("[data-sidebar]").getByRole("button", { name: section, exact: true }).click();
  await editor.waitFor();
  // The keys come slowly, one in 100 ms, so that they would show up in the title if it took the
  // keyboard a little late. The page has a name by now, so coming back to it must not lead into
  // the title.
  await page.keyboard.type("Ask", { delay: 100 });
  expect(await titleField.inputValue()).toBe("Harbour");
  await button("New page").first().press("Enter");
  await editor.waitFor();
  // The new page takes the keyboard a moment after the press, so this polls until the title is the
  // active element. Typing earlier could send the first letters of "Whales" elsewhere.
  await expect
    .poll(() => titleField.evaluate((field) => field === field.ownerDocument.activeElement))
    .toBe(true);
  await page.keyboard.type("Whales");
  // Enter in the title leads into the text. The stored body below holds only the sentence, so
  // neither the title nor an empty first line has slipped into it.
  await page.keyboard.press("Enter");
  await page.keyboard.type("Ask at the harbour.");
  await page.keyboard.press("Control+s");
  await status("Saved in this workspace");
  expect((await stored("Whales")).body).toBe("Ask at the harbour.\n");

  // Whoever leaves the title by Tab and types on presses the button there with the first space.
  await page.keyboard.type("Twice.");
  await titleField.focus();
  await page.keyboard.press("Tab");
  // The letters of "Ask" do nothing on a button, but the space behind them presses it, which opens
  // a question instead of throwing the draft away. "Keep editing" answers it, and "Twice." has to
  // be there still.
  await page.keyboard.type("Ask now");
  await page.getByRole("alertdialog").getByRole("button", { name: "Keep editing" }).press("Enter");
  await editor.getByText("Twice.").waitFor();
  await button("Discard draft").click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Discard changes" }).click();
  await status("Saved in this workspace");
  // Discarding goes back to the last saved text, not to an empty page.
  expect((await editor.innerText()).trim()).toBe("Ask at the harbour.");
});

test("a version saved by someone else is shown beside the draft, which the user may save over it", async () => {
  const pages = await openPages();
  const { page, button, status, stored, storeCommand } = pages;
  await pages.addPage("Azores");
  await page.keyboard.type("Mine");
  await status("Unsaved changes");
  // The page is still stored as "Untitled page", since "Azores" is so far only part of the draft.
  // The revision read here is the base for the numbers below.
  const { id, revision, blocks } = await stored("Untitled page");
  // The command names the revision it builds on and carries the stored blocks, so it passes for a
  // save from elsewhere that knew the page as it was. Both conflicts below reuse it; the second
  // one replaces only the expected revision.
  const theirs = { type: "save-page", id, expectedRevision: revision, title: "Azores", blocks } as const;
  await storeCommand({ ...theirs, body: "Theirs", document: null });

  await page.getByText("A newer version has been saved.").waitFor();
  // The two texts stand side by side in a fixed order, the draft first and the saved version
  // second.
  await expect
    .poll(() => page.locator("pre").allInnerTexts())
    .toEqual([expect.stringContaining("Mine"), "Theirs"]);
  // The button is shut while the versions differ, but the key can still be pressed, so that way
  // gets a check of its own and has to answer with a message.
  expect(await button("Save page").isDisabled()).toBe(true);
  await pages.editor.press("Control+s");
  await page.getByText("The saved version changed. Your draft is retained.").waitFor();

  // Saving over the other version takes a decision first. Only this button makes the newer
  // revision the base of the draft, after which saving works again.
  await button("Use my draft as the next revision").click();
  await button("Save page").click();
  await status("Saved in this workspace");
  // If the page stood at revision 1, the other save made 2 and this one makes 3, hence the base
  // plus two. A save that had gone through during the conflict would raise the number further.
  expect(await stored("Azores")).toMatchObject({ revision: revision + 2, body: "Mine\n" });

  // Once the draft is gone, nothing tells any more that it is kept.
  await pages.editor.press("Control+End");
  await page.keyboard.type(" too");
  // The other side now has to build on the revision that was just saved, base plus two. With the
  // old number, its command would be out of date itself and there would be no second conflict.
  await storeCommand({ ...theirs, expectedRevision: revision + 2, body: "Theirs", document: null });
  await page.getByText("A newer version has been saved.").waitFor();
  await pages.editor.press("Control+s");
  const refusal = page.getByText("The saved version changed. Your draft is retained.");
  await refusal.waitFor();
  await button("Discard draft").click();
  await page.getByRole("alertdialog").getByRole("button", { name: "Discard changes" }).click();
  // The message speaks of a retained draft, so it has to leave together with the draft. Waiting
  // for it to be detached allows for the time this takes.
  await refusal.waitFor({ state: "detached" });
  await status("Saved in this workspace");
});

test("a second save at once does no harm, and neither does a press while nothing has changed", async () => {
  const { page, status, stored, addPage, pageErrors } = await openPages();
  await addPage("Twice");
  await page.keyboard.type("Once");
  // Both presses are sent without waiting for the first save to end, so the second one meets a
  // save that may still be under way.
  await Promise.all([page.keyboard.press("Control+s"), page.keyboard.press("Control+s")]);
  await status("Saved in this workspace");
  await page.keyboard.press("Control+s");
  await page.keyboard.type(" more");
  await page.keyboard.press("Control+s");
  // The status may still say "Saved" from the save before, so the stored body is polled instead.
  await expect.poll(async () => (await stored("Twice")).body).toBe("Once more\n");
  // Creation is revision 1, "Once" makes 2 and "Once more" makes 3. The doubled press and the one
  // without a change have therefore added no revision.
  expect((await stored("Twice")).revision).toBe(3);
  expect(await page.getByRole("alert").count()).toBe(0);
  expect(pageErrors).toEqual([]);
});

test("whoever types on through a save loses no letter, and can undo what came before it", async () => {
  const { page, editor, status, stored, addPage } = await openPages();
  await addPage("Fast");
  const words = Array.from({ length: 30 }, (_, index) => `word${index}`);
  for (const [index, word] of words.entries()) {
    await page.keyboard.type(`${word} `, { delay: 10 });
    // Indexes 2, 7, 12, 17, 22 and 27 match, which gives six saves spread over thirty words. None
    // of them is waited for, so the typing runs on while they are under way.
    if (index % 5 === 2) await page.keyboard.press("Control+s");
  }
  expect((await editor.innerText()).trim()).toBe(words.join(" "));
  await page.keyboard.press("Control+s");
  await status("Saved in this workspace");
  // Each word was typed with a space behind it and the body ends with a line break, so the ends
  // are trimmed before comparing.
  expect((await stored("Fast")).body.trim()).toBe(words.join(" "));
  await page.keyboard.press("Control+z");
  await status("Unsaved changes");
  // How much one undo takes back is left open. What remains has to be an unbroken piece of the
  // typed text, so no save may have changed or reordered the words.
  expect(words.join(" ")).toContain((await editor.innerText()).trim());
});

test("whatever is pasted can be saved", async () => {
  const { page, editor, status, stored, addPage, pageErrors } = await openPages();
  await addPage("Pasted");
  // The event carries a clipboard of its own, so the clipboard of the system isn't touched. A
  // browser inserts nothing by itself for an event made by a script: whatever appears has been put
  // there by the editor's own handling.
  await editor.evaluate((element) => {
    const clipboardData = new DataTransfer();
    // The markup mixes things that are kept with things that are not: a colour, a telephone link,
    // a web link, a picture, a code language with a sign in its name, and a cell of two
    // paragraphs.
    clipboardData.setData(
      "text/html",
      `<p><span style="color: rgb(1, 2, 3)">Call</span> <a href="tel:123">us</a> or
       <a href="https://harbour.example">write</a> <img src="http://a.example/b.png"></p>
       <pre><code class="language-c#">var a;</code></pre>
       <table><tr><td>INV_2026_014</td><td>2</td></tr><tr><td><p>3</p><p>nights</p></td></tr></table>`,
    );
    clipboardData.setData("text/plain", "Call us or write\nvar a;\nINV_2026_014\t2\n3");
    element.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
  });
  await editor.getByText("var a;").waitFor();
  // The colour is looked for in the editor as well as in the stored blocks, so that it isn't
  // merely lost on saving while the window still shows it.
  expect(await editor.locator("[style*='rgb(1, 2, 3)']").count()).toBe(0);
  await page.keyboard.press("Control+s");
  await status("Saved in this workspace");
  const { document } = await stored("Pasted");
  expect(JSON.stringify(document)).toContain("https://harbour.example");
  expect(JSON.stringify(document)).not.toMatch(/rgb|tel:|c#/);
  // The two paragraphs of the cell become one text with a line break. JSON writes that break as a
  // backslash and an n, which is why the backslash is doubled here.
  expect(JSON.stringify(document)).toContain("3\\nnights");

  // Only plain text is offered this time, and what looks like markup, emphasis or an escape in it
  // has to stay as it was written. The address on its own line is the one part that turns into
  // something else, a link.
  await editor.evaluate((element) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData(
      "text/plain",
      'Dear <name>, <img src="x" onerror="console.error(1)"> 2 * 3 * 4, 5*6*7\nhttps://harbour.example/a\nFrom 9:00\n\n^\\d+\\.\\*$',
    );
    element.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
  });
  await editor.getByText('Dear <name>, <img src="x" onerror="console.error(1)"> 2 * 3 * 4, 5*6*7').waitFor();
  await editor.locator("a[href='https://harbour.example/a']").waitFor();
  await editor.getByText("^\\d+\\.\\*$").waitFor();

  // Offers the same rows as an HTML table and as lines with tabs, as a copied table would come:
  // one row of 1 and 2 gives a table row with two cells, and "1", a tab and "2" as text. Cells go
  // into the markup unescaped, so a cell can hold tags of its own, as "Sea" and "Garden" do
  // further down. The rows are passed as an argument because the function runs in the page.
  const pasteTable = (rows: string[][]) =>
    editor.evaluate((element, cells) => {
      const clipboardData = new DataTransfer();
      const lines = cells.map((row) => `<tr>${row.map((cell) => `<td>${cell}</td>`).join("")}</tr>`);
      clipboardData.setData("text/html", `<table>${lines.join("")}</table>`);
      clipboardData.setData("text/plain", cells.map((row) => row.join("\t")).join("\n"));
      element.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
    }, rows);
  await addPage("Hotels");
  await page.keyboard.type("At the ");
  // A table of a single cell counts as its words when it is pasted into a line, so the sentence
  // goes on as "At the Ritz & Co" and no table appears.
  await pasteTable([["Ritz"]]);
  await page.keyboard.type(" & Co");
  await page.keyboard.press("Enter");
  await pasteTable([["INV_2026_014", "Ritz"]]);
  // What is written next stands below the table. Into its cells, others can be pasted.
  await page.keyboard.press("ArrowUp");
  await pasteTable([["1", "2"]]);
  // Typing goes on right behind the last pasted cell, so "2" grows to "200 EUR". The same paste
  // made a table of its own before, but here it fills the cells the cursor stands in.
  await page.keyboard.type("00 EUR");
  await page.keyboard.press("Control+s");
  await status("Saved in this workspace");
  expect((await stored("Hotels")).body).toMatch(/^At the Ritz & Co\n.*\| 1 +\| 200 EUR +\|/s);
  await addPage("Prices");
  await page.keyboard.type("Prices:");
  await pasteTable([["1", "2"]]);
  await page.keyboard.press("ArrowDown");
  await page.keyboard.type("for each");
  // At the end of the line above it, the key leaves the table alone.
  for (const key of ["Control+Home", "End", "Delete", "Control+s"]) await page.keyboard.press(key);
  await status("Saved in this workspace");
  const blocks = (await stored("Prices")).document;
  // Empty children show that the table stands after the first line and hasn't become nested below
  // it.
  expect(blocks).toMatchObject([{ children: [] }, { type: "table" }, { type: "paragraph" }]);

  // Before other words, the writing goes on between the table and them. The end of a list is a line above it, too.
  await addPage("Rooms");
  // This makes "Horta" with "June" indented below it. The empty lines then lead out of the list,
  // so that "and view" is an ordinary paragraph.
  await page.keyboard.type("- Horta\n");
  await page.keyboard.press("Tab");
  await page.keyboard.type("June\n\n\nand view");
  await page.keyboard.press("Home");
  await pasteTable([["1", "Sea<div>Garden</div>"]]);
  // The table was pasted in front of "and view", and the cursor stands between the two, so the
  // words become "Breakfast and view".
  await page.keyboard.type("Breakfast ");
  // The cursor goes to the end of "June", the nested last line of the list. Delete is pressed
  // twice, in case the first press only selects the table and the second would remove it.
  for (const key of ["Control+Home", "ArrowDown", "End", "Delete", "Delete", "Control+s"])
    await page.keyboard.press(key);
  await status("Saved in this workspace");
  const rooms = await stored("Rooms");
  expect(rooms.document).toMatchObject([{ children: [{}] }, { type: "table" }, { type: "paragraph" }]);
  // The inner block of the pasted cell is kept as a line break, which a Markdown table can only
  // write as a tag within the cell.
  expect(rooms.body).toMatch(/\| Sea<br>Garden \|\n\nBreakfast and view\n$/);
  expect(pageErrors).toEqual([]);
});

test("below a table that ends the page the writing goes on in a line of its own", async () => {
  const { page, editor, status, stored, addPage } = await openPages();
  await addPage("Ferries");
  await page.keyboard.type("/table");
  // Enter chooses from the menu only once it is open; pressed earlier, it would start a new line
  // behind "/table".
  await page.getByRole("option", { name: /^Table/ }).waitFor();
  await page.keyboard.press("Enter");
  await editor.locator("td, th").first().waitFor();
  await page.keyboard.type("Horta");
  // A new table has two rows: the first press leads from the first to the last, and the second one
  // leaves the table. There has to be a line below it to write in.
  for (const _row of ["to the last", "below it"]) await page.keyboard.press("ArrowDown");
  await page.keyboard.type("Ask at the harbour.");
  await page.keyboard.press("Control+s");
  await status("Saved in this workspace");
  expect((await stored("Ferries")).document).toMatchObject([
    { type: "table" },
    { type: "paragraph", content: [{ text: "Ask at the harbour." }] },
  ]);

  // Lines that are dropped on a cell leave the table whole.
  await page.keyboard.type("\nDaily");
  // The selection grows from the end of "Daily" up to the start of the line above, so two whole
  // lines are dragged at once.
  for (const key of ["Shift+ArrowUp", "Shift+Home"]) await page.keyboard.press(key);
  await editor.getByText("Daily").hover({ position: { x: 10, y: 10 } });
  await page.mouse.down();
  const { x, y } = (await editor.getByText("Horta").boundingBox())!;
  // The pointer moves in many small steps, because a browser starts a drag only after some
  // movement with the button held.
  await page.mouse.move(x + 5, y + 10, { steps: 20 });
  await page.mouse.up();
  await page.keyboard.type("!");
  // The lines stand where they were, and the typed sign follows "Daily", so the drop has changed
  // neither the text nor the place of the cursor.
  await expect.poll(() => editor.innerText()).toMatch(/harbour\.\s+Daily!/);
  // So does a word that is dropped at its edge, which goes into it.
  const cell = editor.locator("td, th").first();
  const edge = (await cell.boundingBox())!;
  // A double click takes the word alone, without the "!" behind it, which is why the cell ends up
  // as "HortaDaily".
  await editor.getByText("Daily").dblclick({ position: { x: 10, y: 10 } });
  await page.mouse.down();
  // The target lies 2 pixels above the lower border of the cell, where a drop could also be taken
  // as one between blocks.
  await page.mouse.move(edge.x + 20, edge.y + edge.height - 2, { steps: 20 });
  await page.mouse.up();
  await expect.poll(() => cell.innerText()).toBe("HortaDaily");
  expect(await editor.locator("table").count()).toBe(1);
});

test("a table that is filled from cell to cell gets another row after its last one, keeps sums as they are typed, and is left with Enter", async () => {
  const { page, editor, titleField, status, stored, addPage } = await openPages();
  await addPage("Ferries");
  await page.keyboard.type("/table");
  await page.getByRole("option", { name: /^Table/ }).waitFor();
  await page.keyboard.press("Enter");
  await editor.locator("td, th").first().waitFor();
  // "From", "To" and "At" fill the first row, "Horta", "Pico" and the sum the second. The Tab
  // behind the sum finds no next cell and adds a third row, which takes "Pico", "Horta" and then
  // "9:00".
  for (const word of ["From", "To", "At", "Horta", "Pico", "2 * 3 * 4", "Pico", "Horta"]) {
    await page.keyboard.type(word);
    await page.keyboard.press("Tab");
  }
  await page.keyboard.type("9:00");
  // Enter in the last row leaves the table, so "Daily" becomes a paragraph below it. The pattern
  // also wants the stars of the sum without escapes.
  await page.keyboard.press("Enter");
  await page.keyboard.type("Daily");
  await page.keyboard.press("Control+s");
  await status("Saved in this workspace");
  expect((await stored("Ferries")).body).toMatch(
    /2 \* 3 \* 4 +\|\n\| Pico +\| Horta +\| 9:00 +\|\n\nDaily\n$/,
  );

  // A row from its menu is written in at once, in place of the words that it was added to.
  await editor.getByText("9:00").hover();
  // The first handle belongs to the row under the pointer and the second to its column, which the
  // menu items chosen here and below show.
  await page.locator("[data-test=tableHandle]").first().click();
  await page.getByRole("menuitem", { name: "Add row above" }).click();
  // No cell is clicked first: the word has to land in the first cell of the new row, not in the
  // row of "9:00" that the menu was opened from.
  await page.keyboard.type("Faial");
  await page.keyboard.press("Control+s");
  await expect
    .poll(async () => (await stored("Ferries")).body)
    .toMatch(/\n\| Faial +\| +\| +\|\n\| Pico +\| Horta +\| 9:00 +\|/);

  // Enter leads to the cell below, whose words stay.
  await page.keyboard.press("Enter");
  await page.keyboard.type(" island");
  await editor.getByText("Pico island").waitFor();

  // After a line is deleted from its menu, the keyboard goes on in the text.
  await editor.getByText("Daily").hover();
  await page.getByRole("button", { name: "Open block menu" }).click();
  await page.getByRole("menuitem", { name: "Delete" }).click();
  await editor.getByText("Daily").waitFor({ state: "detached" });
  // The menu had the keyboard while it was open. Unless the editor gets it back, what is typed
  // next goes nowhere.
  await expect.poll(() => editor.evaluate((text) => text === document.activeElement)).toBe(true);

  // The words beside a deleted column stay, too.
  await editor.getByText("To", { exact: true }).hover();
  await page.locator("[data-test=tableHandle]").nth(1).click();
  await page.getByRole("menuitem", { name: "Delete column" }).click();
  // The sign ends up behind "At", the neighbour of the deleted column. If its word were left
  // selected, typing would replace it.
  await page.keyboard.type("!");
  await editor.getByText("At!", { exact: true }).waitFor();

  // A handle that is let go beside the table leaves the keyboard to the text, too: its menu would take the words for choices.
  await editor.getByText("At!", { exact: true }).hover();
  await page.locator("[data-test=tableHandle]").nth(1).hover();
  await page.mouse.down();
  const title = await titleField.boundingBox();
  await page.mouse.move(title!.x + 10, title!.y + 10, { steps: 5 });
  await page.mouse.up();
  await expect.poll(() => editor.evaluate((text) => text === document.activeElement)).toBe(true);
  // It is moved all the same, also where the pointer has reached the title.
  await expect.poll(() => editor.locator("th, td").first().innerText()).toBe("At!");

  // The handles need the mouse. The menu key does the same where the cursor is.
  const chooseByKey = async (name: string) => {
    await page.keyboard.press("ContextMenu");
    await page.getByRole("menuitem", { name }).press("Enter");
  };
  await editor.getByText("Pico island").click();
  await chooseByKey("Delete row");
  await editor.getByText("Pico island").waitFor({ state: "detached" });
  await editor.getByText("From", { exact: true }).click();
  await chooseByKey("Add column right");
  await page.keyboard.type("Quay");
  // The text of a row joins its cells without a gap, so "FromQuay" means that the new column
  // stands directly to the right and took the word at once.
  await expect.poll(() => editor.locator("tr").first().textContent()).toContain("FromQuay");
  // On its way to the menu, the mouse may cross another table.
  await page.keyboard.press("Control+End");
  await page.keyboard.type("/table");
  await page.getByRole("option", { name: /^Table/ }).waitFor();
  await page.keyboard.press("Enter");
  await page.keyboard.type("Other");
  await page.keyboard.press("ContextMenu");
  await page.getByRole("menuitem", { name: "Delete row" }).waitFor();
  // The menu may lie over the cell, and force skips the check that the pointer reaches it. What
  // matters is that the mouse passes over the first table while the menu belongs to the second.
  await editor.getByText("From", { exact: true }).hover({ force: true });
  await page.getByRole("menuitem", { name: "Delete row" }).click();
  // The row of "Other" goes, not the one the mouse crossed on its way.
  await editor.getByText("Other").waitFor({ state: "detached" });
});

test("dates, addresses and the like stay as they are typed, though their signs open menus elsewhere", async () => {
  const { page, status, stored, addPage } = await openPages();
  await addPage("Ferries");
  const lines = [
    "Horta 12/06",
    "80 km/h",
    "Boat 1 / 2",
    "ana@faial.example",
    "See https://faial.example/a, b",
    "Read README.md, main.rs and setup.py first",
    "« Bonjour »",
    "Thanks @Bob",
  ];
  // The keys are slightly spaced, so that the menus a sign can open have time to appear and to get
  // in the way.
  for (const line of lines) {
    await page.keyboard.type(line, { delay: 20 });
    // Meant for the menu, which has closed by itself.
    if (line === "Boat 1 / 2") await page.keyboard.press("Escape");
    // The menu for "@" is open and empty at this point. The Enter that follows has to start a new
    // line all the same.
    if (line.endsWith("@Bob")) await page.getByText("No items found").waitFor();
    await page.keyboard.press("Enter");
  }
  await page.keyboard.type("Very");
  // Bold is switched on before the space, so the space is bold, too. Markdown wants the stars
  // right at the word, so the space has to move out: "Very **soon**".
  await page.keyboard.press("Control+b");
  await page.keyboard.type(" soon");
  await page.keyboard.press("Control+s");
  await status("Saved in this workspace");
  const { body, document } = await stored("Ferries");
  // The signs of a style stand right at its words.
  expect(body).toBe([...lines, "Very **soon**", ""].join("\n\n").slice(0, -1));
  expect(JSON.stringify(document)).toContain('"https://faial.example/a"');
  // Undo goes back beyond the link.
  const undone = async () => {
    await page.keyboard.press("Control+z");
    return page.getByRole("textbox", { name: "Page editor" }).innerText();
  };
  await expect.poll(undone).not.toContain("Horta");
});

test("a block is moved, not copied, when the page scrolls while it is dragged", async () => {
  const { page, editor, status, stored, addPage } = await openPages();
  await addPage("Packing");
  // Forty rows make the page long enough to scroll "Boots" out of the window.
  const rows = Array.from({ length: 40 }, (_, index) => `Row ${index}`);
  await page.keyboard.type(["Boots", ...rows].join("\n"));
  await page.keyboard.press("Control+Home");
  const boots = editor.getByText("Boots");
  await boots.hover();
  // The button that opens the menu of a block is also what it is dragged by. It shows for the
  // block under the pointer, so "Boots" is hovered first.
  await page.getByRole("button", { name: "Open block menu" }).hover();
  await page.mouse.down();
  // A first step that is too long would reach the next block before the drag begins.
  await page.mouse.move(600, 400, { steps: 50 });
  await page.mouse.wheel(0, 600);
  // A negative position means that the block has left the window at the top while the drag is
  // still on, which is the case that matters here.
  await expect.poll(async () => (await boots.boundingBox())?.y).toBeLessThan(0);
  // Another small movement lets the drop place be worked out anew for the scrolled page before the
  // button is released.
  await page.mouse.move(605, 405, { steps: 5 });
  await page.mouse.up();
  await page.keyboard.type("!");
  await page.keyboard.press("Control+s");
  await status("Saved in this workspace");
  const { body } = await stored("Packing");
  // "Row 0" has become the first line and "Boots!" stands between two rows. The count below makes
  // sure that nothing was left behind at the old place.
  expect(body).toMatch(/^Row 0\n(.*\n)+Boots!\n\nRow/);
  expect(body.match(/Boots/g)).toHaveLength(1);
});

test("days stay what they are, and the keyboard stays with the text when a button is pressed or a move taken back", async () => {
  const { page, display, editor, button, status, stored, titleField, addPage, pageErrors } =
    await openPages();
  await addPage("Days");
  // A day with a dot looks like the start of a numbered list, but these lines have to stay
  // paragraphs. The brackets do make a checkbox, and "Maps" continues that list.
  await page.keyboard.type(
    "20. April\n23. April\n1. Mai\n3. Mai\n1. 5. 2027: Pico\n01. Juni\n[] Boots\nMaps",
  );
  await status("Unsaved changes");
  await button("Save page").dblclick();
  // Neither the button nor the checkbox may take the keyboard: " and coat" and then "s" are typed
  // without a click into the text, and the line reads "Maps and coats".
  await page.keyboard.type(" and coat");
  await editor.getByRole("checkbox").first().click();
  await page.keyboard.type("s");

  // Moved by the pointer of the display: only there, a drag ends after its drop.
  const dragged = page.evaluate(
    () => new Promise((resolve) => window.addEventListener("dragend", () => resolve(true), { once: true })),
  );
  // The pointer is moved in screen coordinates, while the boxes below are measured within the
  // page. With the window at 0, an outer height of 800 and an inner one of 770, the page starts 30
  // pixels down.
  const [left, top] = await page.evaluate(() => [screenX, screenY + outerHeight - innerHeight]);
  const pointer = (...args: (string | number)[]) => display?.run("xdotool", ...args.map(String));
  await editor.getByText("Boots").hover();
  const handle = await page.getByRole("button", { name: "Open block menu" }).boundingBox();
  const first = await editor.getByText("20. April").boundingBox();
  await pointer("mousemove", left + handle!.x + 9, top + handle!.y + 9, "mousedown", 1);
  // The pointer first goes sideways at the height of the handle, then up to the first line and
  // slowly towards its upper edge. The pauses give the window time to follow, and the last place,
  // 2 pixels below the edge, puts the block above that line.
  for (const y of [handle!.y, first!.y + 20, first!.y + 3, first!.y + 2])
    await pointer("mousemove", left + first!.x + 20, top + y, "sleep", 0.1);
  await pointer("mouseup", 1);
  await dragged;
  await expect.poll(async () => (await editor.innerText()).trim()).toMatch(/^Boots/);
  await expect.poll(() => editor.evaluate((text) => text === document.activeElement)).toBe(true);
  // One undo takes back the move alone. The tick and the typed words stay, and the "!" that
  // follows lands behind "Boots" at its old place.
  await page.keyboard.press("Control+z");
  await page.keyboard.type("!");
  await page.keyboard.press("Control+s");
  const body =
    "20. April\n\n23. April\n\n1. Mai\n\n3. Mai\n\n1. 5. 2027: Pico\n\n01. Juni\n\n* [x] Boots!\n* [ ] Maps and coats\n";
  await expect.poll(async () => (await stored("Days")).body).toBe(body);

  // The address of a link counts with a press elsewhere, too.
  await page.keyboard.press("Shift+Home");
  await page.keyboard.press("Control+k");
  await page.getByPlaceholder("Edit URL").fill("pico.example/maps");
  // The address isn't confirmed with Enter. The press on the title closes its field and has to
  // apply it, with https put in front of the bare address.
  await titleField.click();
  await button("Save page").click();
  await expect.poll(async () => (await stored("Days")).body).toContain("](https://pico.example/maps)");
  await editor.focus();
  await page.keyboard.type(" here");
  await editor.getByText("Boots! here").waitFor();

  // A page that begins with a table is cleared as any other.
  await addPage("Hotels");
  await page.keyboard.type("/table");
  await page.getByRole("option", { name: /^Table/ }).waitFor();
  for (const key of ["Enter", "Control+a", "Delete"]) await page.keyboard.press(key);
  await page.keyboard.type("None");
  await page.keyboard.press("Control+s");
  await expect.poll(async () => (await stored("Hotels")).body).toBe("None\n");
  expect(pageErrors).toEqual([]);
});

test("an empty line comes and goes, and a word is typed over, without a change to what stands beside them", async () => {
  const { page, editor, titleField, status, stored, addPage } = await openPages();
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  await addPage("Pico");
  // Makes three blocks: a ticked item, a paragraph and a heading. The second line break ends the
  // list instead of leaving an empty line.
  await page.keyboard.type("[x] Book the room\n\n1. Mai Feiertag\n# Getting there");
  await press("Control+s");
  await status("Saved in this workspace");
  // The blocks are kept whole as they were saved, so that the comparison below covers all their
  // fields and not just the text.
  const [task, , heading] = (await stored("Pico")).document ?? [];
  // An empty line is put above the heading and removed again, then put there once more. The first
  // round must leave the heading a heading, and the second leaves the empty paragraph expected
  // below.
  await press("Home", "Enter", "ArrowUp", "Delete", "Home", "Enter");
  await editor.getByText("Book the room").click();
  // The new item comes above the ticked one and starts without a tick, while the old one keeps its
  // own.
  await press("Home", "Enter", "ArrowUp");
  await page.keyboard.type("Ask Ana first");
  // The position falls on the month, so the double click selects that word only and the day in
  // front of it stays.
  await editor.getByText("Mai Feiertag").dblclick({ position: { x: 25, y: 10 } });
  await page.keyboard.type("Juni");
  await press("Control+s");
  await status("Saved in this workspace");
  expect((await stored("Pico")).document).toMatchObject([
    { type: "checkListItem", props: { checked: false }, content: [{ text: "Ask Ana first" }] },
    task,
    { type: "paragraph", content: [{ text: "1. Juni Feiertag" }] },
    { type: "paragraph", content: [] },
    heading,
  ]);

  // Dragged to the title, which is near the text, a word comes there, and stays where it was.
  const there = editor.getByText("Getting there");
  const sourcePosition = { x: 10, y: 10 };
  await there.dblclick({ position: sourcePosition });
  await there.dragTo(titleField, { sourcePosition });
  await expect.poll(() => titleField.inputValue()).toContain("Getting");
  // The drop on the title copies the word: the heading still has it, although a drag within the
  // text would move it.
  expect(await editor.innerText()).toMatch(/Feiertag\s+Getting there/);

  // A line that is dragged elsewhere in the page can be saved there.
  await editor.click();
  await press("Control+Home", "Shift+ArrowDown");
  await editor.getByText("Ask Ana first").hover();
  await page.mouse.down();
  const { x, y } = (await there.boundingBox())!;
  // The pointer is let go at the very start of the heading, so the line lands in front of it.
  await page.mouse.move(x + 1, y + 10, { steps: 20 });
  await page.mouse.up();
  await expect.poll(() => editor.innerText()).toMatch(/Feiertag\s+Ask Ana first/);
  await press("Control+s");
  await status("Saved in this workspace");

  await press("Control+Home", "Enter", "Control+a", "Delete");
  expect((await editor.innerText()).trim()).toBe("");
});

test("an address leads to what it says, also when it is corrected, and a pasted link to where it led", async () => {
  const { page, editor, addPage } = await openPages();
  // Pairs the visible text of each link with the address as it is written in the attribute, in the
  // order of the page, so one comparison covers both, and a surplus link fails it.
  const links = () =>
    editor
      .locator("a")
      .evaluateAll((all) => all.map((link) => [link.textContent, link.getAttribute("href")]));
  // The page function can be given only one argument, so both texts travel in a list. An empty
  // string offers that format without content.
  const paste = (html: string, text: string) =>
    editor.evaluate(
      (element, [markup = "", plain = ""]) => {
        const clipboardData = new DataTransfer();
        clipboardData.setData("text/html", markup);
        clipboardData.setData("text/plain", plain);
        element.dispatchEvent(
          new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }),
        );
      },
      [html, text],
    );
  await addPage("Hotels");
  await paste(
    '<p>Book at <a href="https://harbour.example/r/8812">Booking.com</a></p>',
    "Book at Booking.com",
  );
  // The address stands between Chinese words without a space. The link has to begin at its first
  // letter and end before the wide comma.
  await page.keyboard.type(" or 请看https://faial.example/a，谢谢");
  const booking = ["Booking.com", "https://harbour.example/r/8812"];
  await expect.poll(links).toEqual([booking, ["https://faial.example/a", "https://faial.example/a"]]);
  // Goes back one step for each of the four signs, which puts the cursor right before the last "a"
  // of the address. "rooms/" then makes it end in "rooms/a", and the link has to follow. The
  // pasted link keeps its own target, although its text looks like an address.
  for (const _sign of "a，谢谢") await page.keyboard.press("ArrowLeft");
  await page.keyboard.type("rooms/");
  const rooms = "https://faial.example/rooms/a";
  await expect.poll(links).toEqual([booking, [rooms, rooms]]);

  // Pasted over a word, a picture leaves it alone, and an address links it. The next letters stand behind the link.
  for (const key of ["End", "Enter"]) await page.keyboard.press(key);
  await page.keyboard.type("Website");
  await page.keyboard.press("Shift+Home");
  // The picture can't be taken over and must not delete the selected word either, as the next
  // paste still needs that selection.
  await paste('<img src="https://pico.example/a.png">', "");
  await paste("<p>www.pico.example</p>", "www.pico.example");
  await page.keyboard.type("s");
  await editor.getByText("Websites").waitFor();
  const website = ["Website", "https://www.pico.example"];
  expect(await links()).toEqual([booking, [rooms, rooms], website]);

  // Another address makes room for it.
  await page.keyboard.type("\nhttps://horta.example");
  await page.keyboard.press("Shift+Home");
  // The selected text is an address itself, so it is replaced instead of being linked to the new
  // one. Otherwise the words would name one place and lead to another.
  await paste("", rooms);
  await expect.poll(links).toEqual([booking, [rooms, rooms], website, [rooms, rooms]]);
});

test("a page is corrected from its start and selected as a whole, also with a checkbox first or an empty cell last", async () => {
  const { page, editor, status, stored, addPage } = await openPages();
  await addPage("Packing");
  await page.keyboard.type("[] Boots\nMaps");
  await page.keyboard.press("Control+Home");
  await page.keyboard.type("Old ");
  await editor.getByText("Old Boots").waitFor();
  await page.keyboard.press("Control+a");
  // Typing over the whole page replaces both lines, the checkbox line among them.
  await page.keyboard.type("Nothing");
  await expect.poll(async () => (await editor.innerText()).trim()).toBe("Nothing");

  await page.keyboard.type("\n/table");
  await page.getByRole("option", { name: /^Table/ }).waitFor();
  // Enter chooses the table, then the whole page is cut and pasted back. The end of the selection
  // lies in an empty cell, and both blocks have to return with their types.
  for (const key of ["Enter", "Control+a", "Control+x", "Control+v", "Control+s"])
    await page.keyboard.press(key);
  await status("Saved in this workspace");
  expect((await stored("Packing")).document).toMatchObject([{ type: "checkListItem" }, { type: "table" }]);
});

test("the items of a list are indented with Tab, one or several, and the keyboard stays where none can be", async () => {
  const { page, editor, status, stored, addPage } = await openPages();
  await addPage("Packing");
  await page.keyboard.type("- Clothes\nBoots\nCoat");
  await page.keyboard.press("Shift+ArrowUp");
  // The toolbar of the selection has opened by now. Tab still has to indent the lines instead of
  // moving the keyboard to its buttons.
  await page.getByRole("button", { name: "Bold" }).waitFor();
  // The first Tab indents "Boots" and "Coat" together. ArrowRight drops the selection, the next
  // Tab puts "Coat" below "Boots", and the last two find no deeper level. The "s" shows that the
  // keyboard is still in the text.
  for (const key of ["Tab", "ArrowRight", "Tab", "Tab", "Tab"]) await page.keyboard.press(key);
  await page.keyboard.type("s");
  await page.keyboard.press("Control+s");
  await status("Saved in this workspace");
  expect((await stored("Packing")).body).toBe("* Clothes\n  * Boots\n    * Coats\n");

  // Indented lines are dragged elsewhere with those that are not, and stay where they are when they are let go over themselves.
  for (const key of ["End", "Enter", "Shift+Tab", "Shift+Tab"]) await page.keyboard.press(key);
  await page.keyboard.type("Hats");
  for (const key of ["Shift+ArrowUp", "Shift+ArrowUp", "Shift+Home"]) await page.keyboard.press(key);
  // The first round lets the lines go over "Hats", which is itself selected, so nothing may
  // change. The selection has to survive that, because the second round drags the same lines to
  // "Clothes".
  for (const target of ["Hats", "Clothes"]) {
    await editor.getByText("Coats").hover({ position: { x: 10, y: 10 } });
    await page.mouse.down();
    const { x, y } = (await editor.getByText(target).boundingBox())!;
    await page.mouse.move(x + 5, y + 10, { steps: 20 });
    await page.mouse.up();
  }
  await page.keyboard.type("!");
  await expect.poll(() => editor.innerText()).toMatch(/Boots\s+Coats\s+Hats!/);

  await addPage("Letter");
  await page.keyboard.type("Dear Ada");
  await page.keyboard.press("Tab");
  await page.keyboard.type(" Example");
  await editor.getByText("Dear Ada Example").waitFor();

  // Several lines of code are, too. All of it can be deleted, and written anew, but not from the end of the line above it.
  await addPage("Code");
  // The three signs and the space turn the line into code, and the "a" is its first letter.
  // Backspace empties the block, which has to stay code for the lines that follow.
  await page.keyboard.type("Run\n``` a");
  await page.keyboard.press("Backspace");
  await page.keyboard.type("if\nthen");
  // Two Tabs and one Shift+Tab leave both lines indented by one step of two spaces. Delete at the
  // end of "Run" must then leave the code below it alone.
  const keys = ["Shift+ArrowUp", "Tab", "Tab", "Shift+Tab", "Control+Home", "End", "Delete", "Control+s"];
  for (const key of keys) await page.keyboard.press(key);
  await status("Saved in this workspace");
  expect((await stored("Code")).body).toMatch(/^Run\n.*\n {2}if\n {2}then\n/s);
});

test("what is cut comes back whole, also from an indented line on or out of cells, and words are copied without Markdown", async () => {
  const { page, editor, status, stored, addPage, titleField } = await openPages();
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  await addPage("Horta");
  await page.keyboard.type("- Hotels\n");
  await press("Tab");
  await page.keyboard.type("Azor\n");
  await press("Shift+Tab");
  await page.keyboard.type("Ferries\nTaxis\n\nBook at www.azor.example");
  // Selects from the end of "Taxis" back to the start of "Azor", so the cut begins on an indented
  // line and ends on one that is not.
  await press("ArrowUp", "End", "Shift+ArrowUp", "Shift+ArrowUp", "Shift+Home", "Control+x");
  await press("Control+End", "Enter", "Control+v", "Control+s");
  await status("Saved in this workspace");
  // Pasted below a paragraph, the first item has nothing to be nested under, so all three come
  // back on one level.
  expect((await stored("Horta")).body).toMatch(/example\n\n\* Azor\n\* Ferries\n\* Taxis\n$/);

  // Back in its place, an item with those below it leaves the next one as it was.
  await press("ArrowUp", "Tab", "End", "Shift+ArrowUp", "Shift+Home", "Control+x", "Control+v", "Control+s");
  await expect
    .poll(async () => (await stored("Horta")).body)
    .toMatch(/\n\* Azor\n {2}\* Ferries\n\* Taxis\n$/);

  await editor.getByText("Book at").click({ position: { x: 2, y: 5 } });
  await press("Home", "Shift+End", "Control+x");
  await titleField.fill("");
  // A title takes plain text, so this shows what the cut put on the clipboard as such: the address
  // alone, without the brackets of a Markdown link.
  await press("Control+v", "End");
  await page.keyboard.type(" now");
  expect(await titleField.inputValue()).toBe("Book at www.azor.example now");

  // Cells that are pasted back leave the next one alone.
  await addPage("Rooms");
  await page.keyboard.type("/table");
  await page.getByRole("option", { name: /^Table/ }).waitFor();
  await press("Enter");
  await page.keyboard.type("June");
  await press("Tab");
  await page.keyboard.type("July");
  await press("Tab");
  await page.keyboard.type("May");
  // Goes back to "June", drops the selection at the end of the word and extends it from there into
  // the next cell, so that two cells are selected. They are cut and pasted back, and "May" has to
  // stay untouched.
  await press(
    "Shift+Tab",
    "Shift+Tab",
    "ArrowRight",
    "Shift+ArrowRight",
    "Control+x",
    "Control+v",
    "Control+s",
  );
  await status("Saved in this workspace");
  expect((await stored("Rooms")).body).toMatch(/\| June +\| July +\| May +\|/);

  // One cell that is taken by three clicks stands for its words.
  await editor.getByText("July").click({ clickCount: 3 });
  await press("Control+c");
  await editor.getByText("May").click();
  await press("End", "Control+v", "Control+s");
  await expect.poll(async () => (await stored("Rooms")).body).toMatch(/\| July +\| MayJuly +\|/);
});

test("what is pasted over whole lines takes their place with its headings and lists, and one undo brings them back", async () => {
  const { page, status, stored, addPage } = await openPages();
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  const body = async () => (await stored("Trip")).body;
  await addPage("Packing");
  await page.keyboard.type("- Boots\nMaps");
  await press("Control+a", "Control+c");
  // Reads the system clipboard after a real copy, to see the markup that other programs would be
  // given.
  const markup = await page.evaluate(async () => {
    const [item] = await navigator.clipboard.read();
    return (await item!.getType("text/html")).text();
  });
  // With a paragraph in each item, a mail would show the words below their bullets.
  expect(markup).toMatch(/<li[^>]*>Boots<\/li>/);
  await addPage("Trip");
  await page.keyboard.type("Above\nOne\nTwo\nBelow");
  // Starts at "One" and extends by two lines, so the selection reaches the start of "Below"
  // without taking any of it. The list replaces two lines and "Below" stays a paragraph.
  await press("Control+Home", "ArrowDown", "Shift+ArrowDown", "Shift+ArrowDown", "Control+v", "Control+s");
  await status("Saved in this workspace");
  expect(await body()).toBe("Above\n\n* Boots\n* Maps\n\nBelow\n");

  // Only HTML is put on the clipboard, without a plain text beside it, so the heading can come
  // from the markup alone.
  await page.evaluate(async () => {
    const html = new Blob(["<h2>Later</h2><p>Words</p>"], { type: "text/html" });
    await navigator.clipboard.write([new ClipboardItem({ "text/html": html })]);
  });
  // What follows at once is undone together.
  await page.waitForTimeout(600);
  await press("Control+a", "Control+v", "Control+s");
  await expect.poll(body).toBe("## Later\n\nWords\n");
  // A single undo has to restore all the lines that the paste replaced, with their types, and not
  // only part of them.
  await press("Control+z", "Control+s");
  await expect.poll(body).toBe("Above\n\n* Boots\n* Maps\n\nBelow\n");
});

test("code keeps its signs, whether it is typed, copied within a page or comes from elsewhere", async () => {
  const { page, editor, status, stored, addPage } = await openPages();
  // Takes a text for each clipboard format, so a test can offer any mix of them, also formats that
  // contradict each other.
  const paste = (data: Record<string, string>) =>
    editor.evaluate((element, formats) => {
      const clipboardData = new DataTransfer();
      for (const [type, text] of Object.entries(formats)) clipboardData.setData(type, text);
      element.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
    }, data);
  await addPage("Notes");
  // The stars and underscores here belong to names, powers and code spans. None of them may turn
  // into emphasis, neither while typing nor when the line is copied and pasted below itself.
  const line = "Set `__all__`, `**more` and `**rest` to 2 ** 3 ** 4, see __init__ and **this**";
  await page.keyboard.type(line);
  for (const key of ["Home", "Shift+End", "Control+c", "End", "Enter", "Control+v", "Enter"])
    await page.keyboard.press(key);
  const names = "Set _id to user_id in **/a.ts of src/**/b, x**2, f(**kw) of g(**kw)";
  await page.keyboard.type(names);
  await page.keyboard.press("Enter");
  await paste({ "text/html": "<p>Call <code>__exit__</code></p>", "text/plain": "Call __exit__" });
  await page.keyboard.press("Enter");
  await paste({
    "text/html": "<p>__del__ of List&lt;String&gt;:</p>",
    "text/plain": "__del__ of List<String>:",
  });
  const code = "def __init__(self):\n    return List<String>()";
  // The first four letters, "def" and its space, are cut off and put back with a span around the
  // word, as an editor with coloured code would copy it. The angle brackets are escaped, since
  // they would be read as a tag otherwise.
  const lines = `<pre><span>def</span> ${code.slice(4).replace("<String>", "&lt;String&gt;")}</pre>`;
  await paste({ "text/html": lines, "text/plain": code });
  await page.keyboard.press("Enter");
  // The markup still holds the earlier lines while the plain text says "a = 1", so the result
  // tells which of the two was used. The plain text has to win and join the code block that the
  // cursor is in.
  await paste({ "vscode-editor-data": '{"mode":"python"}', "text/html": lines, "text/plain": "a = 1" });
  await page.keyboard.press("Control+s");
  await status("Saved in this workspace");
  expect((await stored("Notes")).body).toBe(
    `${line}\n\n${line}\n\n${names}\n\nCall \`__exit__\`\n\n__del__ of List<String>:\n\n\`\`\`\n${code}\na = 1\n\`\`\`\n`,
  );
});

test("Chinese is written with an input method", async () => {
  const { page, status, stored, addPage } = await openPages();
  await addPage("亚速尔");
  // Playwright's keyboard can't compose signs, so this talks to Chromium's own protocol.
  const input = await page.context().newCDPSession(page);
  // Each step replaces the composed letters before it, as an input method does while syllables are
  // typed, with the cursor behind them.
  for (const text of ["n", "ni", "ni h", "ni hao"]) {
    await input.send("Input.imeSetComposition", {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });
  }
  // Commits the chosen signs in place of the composition. None of the Latin letters may remain in
  // the saved text.
  await input.send("Input.insertText", { text: "你好" });
  await page.keyboard.type(" Pico");
  await page.keyboard.press("Control+s");
  await status("Saved in this workspace");
  expect((await stored("亚速尔")).body).toBe("你好 Pico\n");
});

test("a draft that the storage refuses is said to be kept by the window alone, and outlives its page", async () => {
  const { page, button, editor, addPage, status, openSection } = await openPages();
  await page.evaluate(() => {
    // Replaced on the prototype, the method fails for both kinds of browser storage. It has to
    // happen before the first draft is written, or an older entry could bring the words back.
    Storage.prototype.setItem = () => {
      throw new DOMException("full", "QuotaExceededError");
    };
  });
  await addPage("Full");
  await page.keyboard.type("Kept");
  await status("Draft could not be retained on this device. Save before leaving.");
  await page.locator("[data-sidebar]").getByRole("button", { name: "Work", exact: true }).click();
  // The editor has to be gone before going back, so that the text can't simply come from an
  // element that stayed open.
  await editor.waitFor({ state: "detached" });
  await openSection();
  // The name "Full" was never saved, so the list still calls the page by its first title.
  await button("Untitled page").click();
  await editor.getByText("Kept").waitFor();
});

test("what was typed just before the browser died is there at the next start", async () => {
  const pages = await openPages();
  await pages.addPage("Azores");
  await pages.page.keyboard.type("The early ferry is calm.");
  // Not only the title, which was changed before.
  const keptTexts = () => pages.page.evaluate(() => JSON.stringify(localStorage));
  // The kill leaves no time for a last write, so this waits until the words are in the storage of
  // the browser.
  await expect.poll(keptTexts).toContain("The early ferry is calm.");
  // The browser runs as a child of the started process and is known by this switch on its command
  // line.
  const [browser] = descendantsOf(pages.process.pid!).filter((pid) =>
    commandLineOf(pid).includes("--remote-debugging-pipe"),
  );
  // This signal can't be caught, so nothing that would run on an orderly quit gets the chance to
  // save the draft.
  process.kill(browser!, "SIGKILL");

  const again = pagesOf(await pages.restart());
  await again.openSection();
  await again.editor.getByText("The early ferry is calm.").waitFor();
});

test("what was typed is there when its folder was removed and is opened again", async () => {
  const pages = await openPages();
  await pages.addPage("Azores");
  await pages.page.keyboard.type("The early ferry is calm.");
  // The draft has to be retained before the workspace is removed; otherwise there would be nothing
  // to find again.
  await pages.status("Unsaved changes · draft retained on this device");
  await pages.page.evaluate(async () => {
    const { workspace } = window.oruDesktop;
    await workspace.remove((await workspace.getActive())!.id);
  });
  // Opens the same folder again after its removal, so the draft has to be found for the folder
  // although the workspace was taken off the list.
  const again = pagesOf(await pages.restart({ workspace: pages.folder }));
  await again.openSection();
  await again.editor.getByText("The early ferry is calm.").waitFor();
});

test("words that aren't saved are told to whoever asks Sefa, and in the list, also below a folded page", async () => {
  const { page, editor, button, storeCommand } = await openPages();
  await storeCommand(createPage("trip", { title: "Trip" }));
  await storeCommand(createPage("ferry", { title: "Ferry", parentId: "trip" }));
  // Takes only the row directly inside the list item of that page, so a click can't land on
  // anything deeper in it.
  const row = (id: string) => page.locator(`li[data-page=${id}] > .row`);
  // The mark is looked up by its accessible description, so the test covers what assistive
  // technology is told.
  const marked = page
    .locator("li[data-page]")
    .filter({ has: page.locator(".row[aria-description='Draft on this device']") });
  const hint = page.getByText("This page has unsaved changes. I only see what is saved.");
  await button("Expand Trip").click();
  await row("ferry").click();
  await button("Open Sefa copilot").last().click();
  await editor.click();
  await page.keyboard.type("At 9");
  await hint.waitFor();
  await row("trip").click();
  // The hint belongs to the page that is open: "Trip" has no draft, so it goes away, while the
  // list still marks "Ferry".
  await hint.waitFor({ state: "detached" });
  await expect.poll(() => marked.allInnerTexts()).toEqual(["Ferry"]);
  await button("Collapse Trip").click();
  // With "Ferry" folded away, its mark would be out of sight, so "Trip" carries it in its place
  // although it has no draft itself.
  await expect.poll(() => marked.allInnerTexts()).toEqual(["Trip"]);

  await button("Expand Trip").click();
  await row("ferry").click();
  await button("Discard draft").click();
  await button("Discard changes").click();
  await hint.waitFor({ state: "detached" });
  // Discarding has to clear both places, the hint and the mark in the list.
  await expect.poll(() => marked.count()).toBe(0);
});
