/*
 * Drags a marking from the heading to just above the summary, copies it, and renders the
 * clipboard's HTML in an iframe to read back its words and colours. The words must equal the
 * page's own selection, with white space left out on both sides.
 */
import { launchApp } from "@test/support/app";
import { expect, test } from "vitest";

test("what is copied ends where the marking ends, and is black on nothing in a dark window", async () => {
  const { page } = await launchApp({ settings: { theme: "dark" } });
  const title = await page.getByRole("heading").boundingBox();
  const below = await page.locator("summary").boundingBox();
  await page.mouse.move(title!.x, title!.y + 10);
  await page.mouse.down();
  await page.mouse.move(below!.x + 1, below!.y - 4, { steps: 5 });
  await page.mouse.up();
  await page.keyboard.press("Control+c");
  const { colours, ...copied } = await page.evaluate(async () => {
    const [item] = await navigator.clipboard.read();
    const html = await (await item!.getType("text/html")).text();
    // A new iframe has none of the app's style sheets, so the computed colours come from the
    // copied HTML or the browser's defaults. It must be in the document before it has a
    // contentDocument.
    const frame = document.createElement("iframe");
    document.body.append(frame);
    frame.contentDocument!.body.innerHTML = html;
    const parts = Array.from(frame.contentDocument!.body.querySelectorAll("h1, p"), (part) =>
      getComputedStyle(part),
    );
    return {
      marked: getSelection()!.toString().replace(/\s+/g, ""),
      words: frame.contentDocument!.body.textContent.replace(/\s+/g, ""),
      colours: parts.map(({ color, backgroundColor }) => `${color} on ${backgroundColor}`),
      left: document.querySelectorAll("[data-copying], form").length,
    };
  });
  expect(copied.words).toBe(copied.marked);
  expect(copied.left).toBe(0);
  // No match for "h1, p" would give an empty set and fail here too.
  expect(new Set(colours)).toEqual(new Set(["rgb(0, 0, 0) on rgba(0, 0, 0, 0)"]));
});
