import type { Step } from "@test/support/engine-script";
import type { Page } from "playwright-core";
import { describe, expect, test, vi } from "vitest";
import { EARLIER, openConversation } from "./open-conversation";

const command = (name: string, hold?: string): Step => ({
  tool: { name: "bash", args: { command: "make" }, updates: ["…"], result: `«${name}»`, hold },
});

/** Reports, also from the pages that reloads bring, whatever is on screen twice, be it only for a moment. */
async function watchForDoubles(page: Page): Promise<string[]> {
  const doubles: string[] = [];
  await page.exposeFunction("reportDouble", (mark: string) => doubles.push(mark));
  await page.addInitScript(() => {
    new MutationObserver(() => {
      const marks: string[] =
        document.querySelector("[role=log]")?.textContent.match(/«[^«»]*»|running/g) ?? [];
      const double = marks.find((mark, index) => marks.indexOf(mark) < index);
      if (double) Reflect.get(window, "reportDouble")(double);
    }).observe(document, { subtree: true, childList: true, characterData: true });
  });
  return doubles;
}

describe.each(["oru", "quon"] as const)("with the engine %s", (kind) => {
  test("a reload brings back each stage of a turn, an open question included", async () => {
    const steps: Step[] = [
      { hold: "silent" },
      { say: "«first half»" },
      { hold: "writing" },
      { say: " «second half»" },
      command("result", "tool"),
      { dialog: { method: "input", title: "Which branch?" } },
      { say: "«{{answer}}»" },
    ];
    const { page, engine, send, shows, turnEnds } = await openConversation(kind, { turns: [{ steps }] });
    async function showsAcrossReload(...turn: string[]) {
      await shows([...EARLIER, "«prompt»", ...turn]);
      await page.reload();
      await shows([...EARLIER, "«prompt»", ...turn]);
    }

    await send("«prompt»");
    await expect.poll(() => engine.sent("message_end")).not.toEqual([]);
    await showsAcrossReload();
    await page.locator("[data-live-answer]").waitFor();
    engine.release("silent");
    await showsAcrossReload("«first half»");
    engine.release("writing");
    const prose = ["«first half»", "«second half»"];
    await showsAcrossReload(...prose, "running");
    engine.release("tool");
    const question = page.getByRole("dialog", { name: "Which branch?" });
    await question.waitFor();
    await page.reload();
    await page.locator("[role=log]", { hasText: "«result»" }).waitFor();
    await question.getByRole("textbox").fill("main");
    await page.keyboard.press("Enter");
    await turnEnds();
    await showsAcrossReload(...prose, "«result»", "«main»");
    expect(engine.processes()).toHaveLength(1);
  });

  test("reloads at any moment of a busy turn lose and double nothing", async () => {
    const rounds = Array.from({ length: 20 }, (_, round) => round);
    const steps = rounds.flatMap((round): Step[] => [
      { say: `«round ${round}» ${"and so on ".repeat(round % 7)}`, everyMs: 20 },
      command(`result ${round}`),
    ]);
    const { page, engine, send, marks, shows, turnEnds } = await openConversation(kind, {
      turns: [{ steps: [...steps, { say: "«end»" }, { hold: "end" }] }],
    });
    const doubles = await watchForDoubles(page);
    const whole = [
      ...EARLIER,
      "«prompt»",
      ...rounds.flatMap((round) => [`«round ${round}»`, `«result ${round}»`]),
      "«end»",
    ];

    await send("«prompt»");
    await expect.poll(() => engine.received("prompt")).toHaveLength(1);
    let shown: string[] = [];
    while (!shown.includes("«end»")) {
      await page.reload();
      shown = await vi.waitUntil(async () => {
        const all = await marks();
        return all.includes(EARLIER[0]!) && all.filter((mark) => mark !== "running");
      }, 15_000);
      expect(shown).toEqual(whole.slice(0, shown.length));
    }
    engine.release("end");
    await turnEnds();
    await shows(whole);
    expect(doubles).toEqual([]);
  });

  test("a turn that went on in a background tab is complete to the letter, with the steer it got", async () => {
    const text = Array.from({ length: 300 }, (_, index) => `w${index}é`).join(" ");
    const steps: Step[] = [
      { say: "«before " },
      { hold: "away" },
      { say: `${text}»`, everyMs: 4 },
      { hold: "written" },
      command("result"),
    ];
    const { engine, send, open, shows, page } = await openConversation(kind, {
      turns: [{ match: "steer", steps: [{ say: "«steered»" }, { hold: "end" }] }, { steps }],
    });
    await send("«prompt»");
    await page.getByText("«before").waitFor();
    await send("«steer»");
    await expect.poll(() => engine.received("steer")).toHaveLength(1);
    await open("Other");
    await shows(["«other»"]);

    engine.release("away");
    await expect.poll(() => engine.sent("message_update").length).toBeGreaterThan(20);
    await open("Main");
    const written = [...EARLIER, "«prompt»", `«before ${text}»`];
    await shows([...written, "«steer»"]);
    engine.release("written");
    await shows([...written, "«result»", "«steer»", "«steered»"]);
  });
});
