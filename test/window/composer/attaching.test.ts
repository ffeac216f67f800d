/*
 * Tries the ways a file gets into a message, by dropping, through the dialog and from the
 * clipboard, and checks what the engine then receives. Dragging goes through dragOnto, which
 * leaves the drag open, and drop, which finishes it on the composer; chips tells what is attached
 * afterwards. The end of a drop is not the end of attaching, so the tests poll the chips before
 * they send. Folders take another path and become the active workspace.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { ATTACHMENT_DATA_NOTE } from "@shared/chat/untrusted-data";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import { openFiles } from "../files/open-files";
import { expectFocus, folderWith, openChat, PIXEL, pastePicture } from "./open-chat";

/**
 * Gives a function, so that expect.poll can ask again. The labels come in the order shown, such as
 * "Remove: a.c".
 */
const chips = (page: Page) => () =>
  page
    .locator("[data-composer] li[data-kind] > button")
    .evaluateAll((buttons) => buttons.map(({ ariaLabel }) => ariaLabel));

const dropHint = (page: Page) => page.getByText("Drop files to attach");
const folderHint = (page: Page) => page.getByText("Drop folder to open as project");

/** Drags files onto the element, and gives the means to go on from there. */
async function dragOnto(target: Locator, files: string[], hint = dropHint) {
  const page = target.page();
  // The DevTools protocol takes paths on disk, so the page gets real files, as from a file
  // manager.
  const browser = await page.context().newCDPSession(page);
  // Measured once. Later events of this drag go to the same point even when the element has moved
  // or gone, unless another point is given.
  const { x, y } = (await target.boundingBox())!;
  const data = { items: [], files, dragOperationsMask: 1 };
  const drag = (type: "dragEnter" | "dragOver" | "drop", point = { x: x + 20, y: y + 8 }) =>
    browser.send("Input.dispatchDragEvent", { type, ...point, data });
  await drag("dragEnter");
  await drag("dragOver");
  // The hint shows that the page has taken notice of the drag before the caller goes on.
  await hint(page).waitFor();
  return drag;
}

async function drop(page: Page, files: string[]) {
  const drag = await dragOnto(page.locator("[data-composer] textarea"), files);
  await drag("drop");
  await dropHint(page).waitFor({ state: "hidden" });
}

test("dropped files reach the engine as quoted data and images; a dropped folder opens", async () => {
  const folder = folderWith({
    "a.c": "#include <old>",
    "dot.PNG": Buffer.from(PIXEL, "base64"),
    "b.pdf": "%PDF-1",
  });
  const { page, pageErrors, engine, box } = await openChat();
  await drop(
    page,
    ["b.pdf", "a.c", "dot.PNG"].map((name) => join(folder, name)),
  );
  await page
    .getByRole("alert")
    .getByText("b.pdf: Attachment is not a text file or a supported image")
    .waitFor();
  // The file is attached already. Dropped again with new content it gets no second chip, and the
  // prompt below carries the new content.
  writeFileSync(join(folder, "a.c"), "#include <x>");
  await drop(page, [join(folder, "a.c")]);
  await expect.poll(chips(page)).toEqual(["Remove: a.c", "Remove: dot.PNG"]);

  await expectFocus(box);
  // The first line break is Enter in an empty composer. With files attached but no words it must
  // not send, as the single expected prompt shows.
  await page.keyboard.type("\nread #this\n");
  const marker = (edge: string) => `===== ${edge} UNTRUSTED ATTACHED FILE: a.c =====`;
  // The text file is quoted in the message between its markers, after a note, while the image
  // travels beside the text.
  await expect
    .poll(() => engine.received("prompt"))
    .toMatchObject([
      {
        message: [
          "read #this",
          "",
          marker("BEGIN"),
          ATTACHMENT_DATA_NOTE,
          "#include <x>",
          marker("END"),
        ].join("\n"),
        images: [{ type: "image", mimeType: "image/png", data: PIXEL }],
      },
    ]);
  await expect.poll(chips(page)).toEqual([]);
  // "#include" in the attached file looks like a tag as well, but the user's own words are what
  // counts.
  expect(await page.evaluate(() => oruDesktop.tags.getAllUsed())).toEqual(["this"]);

  await drop(page, [folder]);
  await expect
    .poll(() => page.evaluate(async () => (await oruDesktop.workspace.getActive())?.path))
    .toBe(folder);
  expect(pageErrors).toEqual([]);
});

test("the dialog attaches files from anywhere, and the clipboard images", async () => {
  const folder = folderWith({ "notes.md": "Hello" });
  const bin = tempDir("bin");
  // The dialog's answer is a path with a line break at its end, which must not become part of the
  // name.
  const zenity = standInProgram(bin, "zenity", { stdout: `${join(folder, "notes.md")}\n` });
  const { page, box, button } = await openChat({ env: { PATH: `${bin}:${process.env.PATH}` } });
  await button("Attach file").click();
  await expect.poll(chips(page)).toEqual(["Remove: notes.md"]);
  expect(zenity.calls()[0]?.join(" ")).toContain("Images");

  await expectFocus(box);
  await pastePicture(page);
  await button("Remove: notes.md").click();
  await expect.poll(chips(page)).toEqual(["Remove: pasted-image.png"]);

  // Cells of a spreadsheet, which come with a picture of themselves.
  await page.evaluate(async () => {
    const [copied] = await navigator.clipboard.read();
    // getType() gives a promise, which a ClipboardItem accepts as it is. The picture is the one
    // that pastePicture left on the clipboard.
    const picture = copied!.getType("image/png");
    const cells = { "text/plain": "Ada\t12", "text/html": "<table><td>Ada<td>12</table>" };
    await navigator.clipboard.write([new ClipboardItem({ ...cells, "image/png": picture })]);
  });
  await page.keyboard.press("Control+v");
  // With text on offer the picture is ignored: the cells arrive as plain text and no chip is
  // added.
  await expect.poll(() => box.inputValue()).toBe("Ada\t12");
  expect(await chips(page)()).toEqual(["Remove: pasted-image.png"]);
});

test("a file that is corrected in the editor after it was attached is sent as it was saved, and unsaved words are told", async () => {
  const project = folderWith({ "notes.txt": "Ferry at 9\n" });
  const { page, engine, box, editor, open } = await openFiles(project);
  const hint = page.getByText("notes.txt has unsaved changes. The agent only sees what is saved.");
  await drop(page, [join(project, "notes.txt")]);
  await expect.poll(chips(page)).toEqual(["Remove: notes.txt"]);
  await open("notes.txt");
  await editor.fill("Ferry at 10\n");
  // The file is unsaved already, but with an empty composer there is nothing to warn about yet.
  expect(await hint.isVisible()).toBe(false);
  await box.fill("When?");
  await hint.waitFor();
  await editor.press("Control+s");
  await hint.waitFor({ state: "detached" });
  await box.press("Enter");
  // JSON turns line breaks into \n, so the dots can span the whole prompt. The part in brackets
  // fails the match if the old time follows anywhere after the new one.
  await expect
    .poll(() => JSON.stringify(engine.received("prompt")))
    .toMatch(/When\?.*Ferry at 10(?!.*Ferry at 9)/);

  // Dropped on the editor, files don't get into its text, about which the user would be asked before a folder opens there.
  const folder = folderWith({ "a.txt": "Lunch" });
  // The file goes first: had it left text in the editor, the folder after it would not open
  // without a question.
  for (const dropped of [join(folder, "a.txt"), folder]) {
    const drag = await dragOnto(editor, [dropped], folderHint);
    await drag("drop");
    await folderHint(page).waitFor({ state: "hidden" });
  }
  await expect
    .poll(() => page.evaluate(async () => (await oruDesktop.workspace.getActive())?.path))
    .toBe(folder);
});

test("the drop hint goes with the drag, also when the answer under it was replaced", async () => {
  const { page, engine, button } = await openChat({
    script: { turns: [{ steps: [{ say: "Still working on it" }, { hold: "end" }] }] },
  });
  await page.keyboard.type("go\n");
  const answer = page.getByText("Still working on it").first();
  await answer.waitFor();
  const drag = await dragOnto(answer, [join(folderWith({ "a.txt": "" }), "a.txt")]);
  // Ends the turn during the drag, so the answer the files hover over is replaced.
  engine.release("end");
  await button("Send message").waitFor();
  await drag("dragOver");
  // A point given here stands for itself and isn't counted from the element. It lies away from the
  // answer, so the hint has to go.
  await drag("dragOver", { x: 20, y: 400 });
  await dropHint(page).waitFor({ state: "hidden" });
});
