/*
 * Measures the chat in the app's window under heavy loads: long histories, typing, switching
 * sessions and fast streams. Times are taken inside the page, from marks and frame callbacks on
 * the page's own clock, because a round trip to the test would blur them. Long histories are
 * swapped in while the page parses the host's reply, and the streams come from a scripted engine.
 * Where smoothness matters, the longest frame is the measure; for the streams, the heap that stays
 * in use counts too.
 */
import { longConversation, openSessions } from "@test/window/chat/open-sessions";
import type { Page } from "playwright-core";
import { expect, it } from "vitest";
import { longestFrame } from "./timing";

const FRAME_LIMIT_MS = 50;
/** A drawn answer takes a few megabytes; anything kept for each delta would take many more. */
const KEPT_LIMIT_MB = 15;

/** Resolves after the frame that shows the text as the last message. Playwright's own waits would weigh on the page. */
function painted(page: Page, text: string): Promise<number> {
  return page.evaluate(async (text) => {
    const shows = () =>
      !document.querySelector("[data-live-answer]") &&
      document.querySelector("[data-stretches] > :last-child > :last-child")?.textContent.includes(text);
    // The live answer must be gone as well, so a reply that is still streaming does not count
    // although its text is already there.
    do await new Promise(requestAnimationFrame);
    while (!shows());
    await new Promise((resolve) => setTimeout(resolve));
    return performance.now();
  }, text);
}

async function heapMb(page: Page): Promise<number> {
  // Garbage is collected first, so that the difference of two readings shows what is still
  // referenced and not what merely waits to be freed.
  const session = await page.context().newCDPSession(page);
  await session.send("HeapProfiler.collectGarbage");
  const { usedSize } = await session.send("Runtime.getHeapUsage");
  await session.detach();
  return usedSize / 2 ** 20;
}

/**
 * A mark's startTime and performance.now() count from the same origin in a page, so they can be
 * subtracted. The latest mark of the name is taken, and there must be one.
 */
const markedAt = (page: Page, name: string) =>
  page.evaluate((name) => performance.getEntriesByName(name).at(-1)!.startTime, name);

/** The host hands over only the end of a history, so the long one is put in its place as the page reads the reply. */
async function openLongSession(length: number) {
  const chat = await openSessions({ Long: ["long"], Short: ["short"] });
  // The short session is shown first, so that the click on the long one is a real change of view.
  await chat.sessionRow("Short").click();
  await painted(chat.page, "short");
  await chat.page.evaluate(
    (texts) => {
      const { parse } = JSON;
      const messages = texts.map((text, index) => ({
        role: index % 2 ? "assistant" : "user",
        model: "stub-large",
        content: [{ type: "text", text }],
      }));
      JSON.parse = (json) => {
        // Other JSON goes through unchanged. The mark is set before the parsing, so that the
        // parsing counts towards the opening time.
        if (!json.includes("truncatedFromStart")) return parse(json);
        performance.mark("arrived");
        return parse(json, (key, value) => (key === "messages" ? messages : value));
      };
    },
    longConversation("Long", length),
  );
  await chat.sessionRow("Long").click();
  // Messages count from 0, so of 5,000 the last is "answer 4999.". An even length makes it one of
  // the assistant's.
  const openMs = (await painted(chat.page, `answer ${length - 1}.`)) - (await markedAt(chat.page, "arrived"));
  return { ...chat, openMs };
}

async function search(page: Page, query: string) {
  await page.keyboard.press("Control+f");
  const asked = performance.now();
  await page.keyboard.insertText(query);
  // An empty counter is falsy, so the wait goes on until the search is no longer busy and has
  // written its result. Polling adds up to about 20 ms.
  const counter = await page.waitForFunction(
    () => document.querySelector("search [aria-busy=false]")?.textContent,
    null,
    { polling: 20, timeout: 120_000 },
  );
  const result = { ms: Math.round(performance.now() - asked), counter: await counter.jsonValue() };
  await page.keyboard.press("Escape");
  return result;
}

it("opens, scrolls and searches 5,000 messages", async () => {
  const { page, openMs } = await openLongSession(5000);
  await page.mouse.move(760, 300);
  const scrollMs = await longestFrame(page, async () => {
    for (let turn = 0; turn < 300; turn++) await page.mouse.wheel(0, -400);
  });

  const rare = await search(page, "question 1234?");
  const common = await search(page, "city tax");

  console.info(
    `5,000 messages: painted in ${openMs.toFixed(0)} ms, longest frame while scrolling ${scrollMs} ms,`,
    `one match found in ${rare.ms} ms, a match in every answer counted in ${common.ms} ms`,
  );
  expect([rare.counter, common.counter]).toEqual(["1/1", "1/7500"]);
  expect(openMs).toBeLessThan(200);
  expect(scrollMs).toBeLessThanOrEqual(FRAME_LIMIT_MS);
});

it("types beside 2,000 messages", async () => {
  const { page, box } = await openLongSession(2000);
  await box.click();
  // The handle keeps the array in the page, where the listener goes on filling it until it is read
  // after the typing. The key event's timeStamp is on the clock of performance.now(), so time
  // spent queued behind other work counts as well.
  const delays = await page.evaluateHandle(() => {
    const delays: number[] = [];
    addEventListener("keydown", ({ timeStamp }) =>
      requestAnimationFrame(() => setTimeout(() => delays.push(performance.now() - timeStamp))),
    );
    return delays;
  });
  await page.keyboard.type("Please round the deposit once, at the very end. ".repeat(4), { delay: 40 });

  const sorted = (await delays.jsonValue()).sort((a, b) => a - b);
  const [median, worst] = [sorted[sorted.length >> 1]!, sorted.at(-1)!];
  console.info(
    `a key is painted in ${median.toFixed(1)} ms at the median, ${worst.toFixed(1)} ms at the worst`,
  );
  expect(median).toBeLessThanOrEqual(16);
  expect(worst).toBeLessThanOrEqual(FRAME_LIMIT_MS);
});

it("switches between two sessions of 150 messages", async () => {
  const { page, sessionRow } = await openSessions({
    A: longConversation("A", 150),
    B: longConversation("B", 150),
  });
  // A capturing listener on the window runs before the handlers further down, so their work falls
  // after the mark.
  await page.evaluate(() => addEventListener("click", () => performance.mark("click"), true));
  const times: number[] = [];
  for (const name of "ABABABAB") {
    // The watch begins along with the click. Begun after it, a quick paint would be noticed late.
    const [shownAt] = await Promise.all([painted(page, `${name} answer 149.`), sessionRow(name).click()]);
    times.push(shownAt - (await markedAt(page, "click")));
    // Drawing that is left over from this switch would otherwise slow the next one.
    await page.waitForFunction(() => !document.querySelector("[data-part=undrawn]"));
  }
  // The first two start their engines.
  const median = times.slice(3).sort((a, b) => a - b)[2]!;
  console.info(`switching sessions: ${median.toFixed(0)} ms`);
  expect(median).toBeLessThan(100);
});

const CODE = Array.from({ length: 3000 }, (_, line) => `const v${line} = f("a", ${line});`).join("\n");
/**
 * A delta every 0.5 ms makes 2,000 a second, so 60,000 characters sent one by one take 30 s. The
 * chunk of 1,000,000 is larger than the whole code block, which therefore comes at once. "The end"
 * is added last, after any cutting, since the test waits for it.
 */
const STREAMS = {
  "a 3,000-line code block at once": { say: `\`\`\`ts\n${CODE}\n\`\`\`\n\nThe end`, chunk: 1_000_000 },
  "a 3,000-line code block in deltas": {
    say: `\`\`\`ts\n${CODE}\n\`\`\`\n\nThe end`,
    chunk: 10,
    everyMs: 0.5,
  },
  "2,000 deltas a second of Markdown": {
    say: `${longConversation("S", 300).join("\n\n")}\n\nThe end`,
    chunk: 5,
    everyMs: 0.5,
  },
  "2,000 deltas a second for 30 s": {
    say: `${longConversation("S", 400).join("\n\n").slice(0, 60_000)}\n\nThe end`,
    chunk: 1,
    everyMs: 0.5,
  },
  "2,000 deltas a second of one paragraph": {
    say: `${"one more word, ".repeat(2500)}The end`,
    chunk: 4,
    everyMs: 0.5,
  },
};

it.for(Object.entries(STREAMS))("takes %s", async ([name, step]) => {
  const { page, send } = await openSessions(
    { A: longConversation("A", 150) },
    { script: { turns: [{ steps: [{ sleep: 300 }, step] }] } },
  );
  // The history must be fully drawn before the first heap reading, or its own drawing would count
  // as memory kept by the stream.
  await page.waitForFunction(() => !document.querySelector("[data-part=undrawn]"));
  const heapBefore = await heapMb(page);
  await send("go");
  const begun = performance.now();
  const frameMs = await longestFrame(page, async () => {
    await painted(page, "The end");
    // The closing text can be on the screen before the code is coloured, so the measure runs on
    // until the last block beside a gutter has syntax colours.
    await page.waitForFunction(
      () => [...document.querySelectorAll("[data-gutter] + *")].at(-1)?.querySelector(".syntax"),
      null,
      { polling: 200 },
    );
  });
  const doneMs = Math.round(performance.now() - begun);
  const keptMb = (await heapMb(page)) - heapBefore;
  console.info(`${name}: longest frame ${frameMs} ms, done in ${doneMs} ms, ${keptMb.toFixed(1)} MB kept`);
  expect(keptMb).toBeLessThan(KEPT_LIMIT_MB);
  expect(frameMs).toBeLessThanOrEqual(FRAME_LIMIT_MS);
});
