import { setTimeout } from "node:timers/promises";
import { expect, test } from "vitest";
import { openSessions } from "./open-sessions";

/** Each row is filled up to the width of the first. */
const table = (size: number) => `${"|a".repeat(size)}\n${"|-".repeat(size)}\n${"b\n".repeat(size)}`;

/** Each part shows the one before it ten times. */
function endlessDrawing(): string {
  const parts = Array.from({ length: 9 }, (_, part) => {
    const uses = `<use href="#a${part}" x="1"/>`.repeat(10);
    return `<g id="a${part + 1}">${uses}</g>`;
  });
  return `<svg xmlns="http://www.w3.org/2000/svg"><rect id="a0" width="1" height="1"/>${parts.join("")}</svg>`;
}

/** To tell that nothing matches, the browser tries every way to choose twenty of the forty groups. */
function endlessStyle(): string {
  const selector = `${":is(".repeat(20)}none${" *)".repeat(20)}`;
  const groups = "<g>".repeat(40) + "</g>".repeat(40);
  return `<svg xmlns="http://www.w3.org/2000/svg"><style>${selector}{fill:red}</style>${groups}</svg>`;
}

test("answers that would take minutes to draw don't hold the window", async () => {
  const answers = {
    table: `${table(800)}\n\n\`\`\`svg\n${endlessStyle()}\n\`\`\``,
    marks: `${"*a_ ".repeat(4000)}\n\nx${"<?".repeat(29_000)}`,
    drawing: `\`\`\`svg\n${endlessDrawing()}\n\`\`\``,
  };
  const { thread, sessionRow, pageErrors } = await openSessions(
    Object.fromEntries(
      Object.entries(answers).map(([name, answer]) => [name, ["Why?", `${answer}\n\nEnd of ${name}`]]),
    ),
  );
  for (const name of Object.keys(answers)) {
    await sessionRow(name).click();
    await thread.getByText(`End of ${name}`).waitFor();
  }
  // The window still answers while the drawing goes on.
  await thread.getByTitle("Rendered SVG").waitFor();
  await thread.getByRole("button", { name: "View source" }).click();
  await thread.getByText("End of drawing").waitFor();
  expect(pageErrors).toEqual([]);
});

test("a conversation that held the window is not opened again by the next start", async () => {
  const { page, sessionRow, restart } = await openSessions({
    Heavy: ["Why?", "Heavy answer"],
    Main: ["Why?", "Main answer"],
  });
  await page.evaluate(() => {
    const hold = () => {
      while (document.querySelector("[data-stretches]")?.textContent?.includes("Heavy answer"));
    };
    new MutationObserver(hold).observe(document.body, { subtree: true, childList: true });
  });
  await sessionRow("Heavy").click();
  await expect.poll(() => Promise.race([page.title(), setTimeout(500, "held")])).toBe("held");

  // As long as nothing else was said, it is the last conversation of every start.
  const first = await restart();
  await first.page.getByRole("log").getByText("The last conversation was not opened again").waitFor();
  const next = await first.restart();
  const thread = next.page.getByRole("log");
  await thread.getByText("The last conversation was not opened again").waitFor();
  expect(await thread.innerText()).not.toContain("answer");
  await next.page.getByRole("button", { name: "Heavy", exact: true }).click();
  await thread.getByText("Heavy answer").waitFor();

  const last = await next.restart();
  await last.page.getByRole("log").getByText("Main answer").waitFor();
});
