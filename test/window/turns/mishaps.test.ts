import type { Step } from "@test/support/engine-script";
import { describe, expect, test } from "vitest";
import { expectFocus } from "../composer/open-chat";
import { EARLIER, openConversation } from "./open-conversation";

const ANSWER = { steps: [{ say: "«answer»" }] };

describe.each(["oru", "quon"] as const)("with the engine %s", (kind) => {
  test("a prompt waits in one open turn while its engine restarts for the new permission mode", async () => {
    const { page, engine, box, send, shows, turnEnds } = await openConversation(kind, { turns: [ANSWER] });
    await page.evaluate(() => oruDesktop.settings.save({ permissionMode: "ask-edits" }));
    engine.script({ start: { hold: "start" }, turns: [ANSWER] });
    await send("«prompt»");
    const status = () => page.evaluate(async () => (await oruDesktop.oru.getStatus()).status);
    await expect.poll(status).toBe("starting");
    expect(await page.locator("[data-live-answer]").count()).toBe(1);

    engine.release("start");
    await turnEnds();
    await shows([...EARLIER, "«prompt»", "«answer»"]);
    await expectFocus(box);
    expect(engine.processes().map(({ env }) => env.ORU_DESKTOP_PERMISSION_MODE)).toEqual([
      "trusted",
      "ask-edits",
    ]);
    expect(engine.received("prompt")).toHaveLength(1);
  });

  test("a refusal and a crash each say so once, and the next prompt is answered", async () => {
    const crash: Step[] = [{ say: "«last words»" }, { exit: 1 }];
    const { send, shows, turnEnds } = await openConversation(kind, {
      turns: [{ match: "refused", steps: [{ refuse: "No key" }] }, { match: "crash", steps: crash }, ANSWER],
    });
    const refused = [...EARLIER, "«refused»", "Error: No key"];
    await send("«refused»");
    await shows(refused);
    await turnEnds();

    const crashed = [...refused, "«crash»", "«last words»", "Error: Oru process exited"];
    await send("«crash»");
    await shows(crashed);
    await turnEnds();

    await send("«again»");
    await shows([...crashed, "«again»", "«answer»"]);
  });
});

test("a tool of a joined turn stops running when its engine dies", async () => {
  const steps: Step[] = [{ tool: { name: "bash", args: { command: "make" }, hold: "never" } }];
  const { page, engine, send, shows } = await openConversation("oru", { turns: [{ steps }] });
  await send("«prompt»");
  await shows([...EARLIER, "«prompt»", "running"]);
  await page.reload();
  await shows([...EARLIER, "«prompt»", "running"]);

  process.kill(engine.processes()[0]!.pid, "SIGKILL");
  await shows([...EARLIER, "«prompt»", "Error: Oru process exited"]);
});

test("a question that no turn raised leaves no turn open, also after a reload", async () => {
  const steps: Step[] = [{ dialog: { method: "confirm", title: "Sign in?" } }, { local: true }];
  const { page, send, shows, turnEnds } = await openConversation("oru", {
    turns: [{ match: "sign-in", steps }, ANSWER],
  });
  await send("sign-in");
  await page.getByRole("button", { name: "Confirm" }).click();
  await turnEnds();

  await page.reload();
  await shows(EARLIER);
  await turnEnds();
  await send("«prompt»");
  await shows([...EARLIER, "«prompt»", "«answer»"]);
});

test("malformed questions, notices and tool calls don't take the window down", async () => {
  const odd = { not: "a text" };
  const steps: Step[] = [
    { emit: { type: "tool_execution_start", toolCallId: "odd", toolName: odd } },
    { dialog: { method: "notify", message: odd, notifyType: "constructor" } },
    { dialog: { method: "select", title: odd, options: [odd, "«sound»"] } },
    { say: "{{answer}}" },
  ];
  const { page, send, shows } = await openConversation("oru", { turns: [{ steps }] });
  await send("«prompt»");
  await page.getByRole("dialog", { name: "Select" }).getByText("«sound»").click();
  await shows([...EARLIER, "«prompt»", "«sound»"]);
});

test("a view that fails to draw says so, leaves the rest usable, and comes back on request", async () => {
  const { page, pageErrors, open, shows } = await openConversation("oru", {});
  const working = await page.evaluateHandle(() => ResizeObserver.prototype.observe);
  await page.evaluate(() => {
    ResizeObserver.prototype.observe = () => {
      throw new Error("Broken on purpose");
    };
  });
  await page.keyboard.press("Control+KeyN");
  await open("Other");
  const fallback = page.locator('[data-view="chat"]').getByRole("alert");
  await fallback.waitFor();

  await working.evaluate((observe) => {
    ResizeObserver.prototype.observe = observe;
  });
  await fallback.getByRole("button", { name: "Retry" }).click();
  await shows(["«other»"]);
  expect(pageErrors.splice(0).join()).toContain("Broken on purpose");
});
