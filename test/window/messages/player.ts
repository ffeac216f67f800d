import { rmSync } from "node:fs";
import { basename, join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { PERMISSION_MODES, type PermissionMode } from "@shared/permissions/permission-mode";
import { launchApp, profileOf } from "@test/support/app";
import { attachToPage, portFile } from "@test/support/attach";
import { installEngine } from "@test/support/engine";
import { commandLineOf, descendantsOf } from "@test/support/processes";
import { tempDir } from "@test/support/sandbox";
import type { Page } from "playwright-core";
import { vi } from "vitest";
import type { Found, Sent } from "./account";
import type { Action } from "./actions";
import { scriptFor } from "./engine-moods";
import { saidIn } from "./said";

const PIXEL =
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==";
/** The application gives up on a browser that dies for the third time within a minute. */
const BROWSER_DEATHS_APART_MS = 31_000;
/** From an engine's last word until the host has heard it. */
const HEARING_MS = 200;

/** False when the process has just ended. */
function tell(pid: number, signal: NodeJS.Signals): boolean {
  try {
    return process.kill(pid, signal);
  } catch {
    return false;
  }
}

/** Answers the question that a narrower mode may raise, at any later moment: now so, now so. */
async function attended(page: Page): Promise<Page> {
  const answers = ["Let it finish", "Stop now"];
  await page.addLocatorHandler(page.getByRole("heading", { name: "Stop what is running?" }), async () => {
    const answer = answers.shift()!;
    answers.push(answer);
    await page.getByRole("button", { name: answer }).click();
  });
  return page;
}

/** Two projects with two conversations each, in a window that a player uses as a person does. */
export async function openProjects(kind: AgentEngineKind) {
  const [home, alder, birch] = [tempDir("home"), tempDir("alder"), tempDir("birch")];
  const engine = installEngine(scriptFor("willing"), { home });
  for (const cwd of [alder, birch])
    for (const name of ["First", "Second"])
      engine.pastSession({ cwd, kind, name, messages: ["Hello", "Hello."] });
  let app = await launchApp({
    home,
    workspace: alder,
    env: engine.env,
    settings: { openToHomeOnLaunch: false, permissionMode: "trusted", ...engine.settings(kind) },
  });
  let page = await attended(app.page);
  await page.evaluate((path) => oruDesktop.workspace.create("birch", path), birch);
  await reload();

  const sent: Sent[] = [];
  const frozen = new Set<number>();
  /** Whose tab may still be shown for a moment, though the user has begun a new one. */
  let leftConversation: string | undefined;
  let browserDied = 0;

  function box() {
    return page.locator("[data-composer] textarea");
  }
  function tabs(strip: "projects" | "sessions") {
    return page.locator(`[data-strip=${strip}] [data-tab]`);
  }
  function button(name: string) {
    return page.getByRole("button", { name, exact: true });
  }
  const processesWith = (argument: string) =>
    descendantsOf(app.process.pid!).filter((pid) => commandLineOf(pid).includes(argument));

  async function reload() {
    await page.reload();
    await settleIn();
  }

  /** With the technical details, every open conversation has a tab. */
  async function settleIn() {
    await box().waitFor();
    await button("Technical details").click();
    await tabs("projects").first().waitFor();
  }

  async function pastePicture() {
    const paste = () =>
      box().evaluate((element, data) => {
        const bytes = Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0));
        const clipboardData = new DataTransfer();
        clipboardData.items.add(new File([bytes], "dot.png", { type: "image/png" }));
        const event = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true });
        return !element.dispatchEvent(event);
      }, PIXEL);
    // The box found may just have made way for that of an empty conversation.
    await vi.waitUntil(paste, 15_000);
    await page.locator("[data-composer] li[data-kind]").first().waitFor();
  }

  /** Its file, once it has one. */
  async function conversationOnView() {
    const shown = tabs("sessions").and(page.locator("[aria-current]"));
    const files = await shown.evaluateAll((found) => found.map((tab) => tab.dataset.tooltip));
    return files.length === 1 && files[0] !== leftConversation ? files[0] : undefined;
  }

  async function send(text: string, picture?: boolean) {
    // After an engine that didn't start.
    if (await box().isDisabled()) await button("Retry").click();
    await box().click();
    if (picture) await pastePicture();
    await page.keyboard.press("Control+End");
    if (await box().inputValue()) await page.keyboard.press("Shift+Enter");
    await page.keyboard.insertText(text);
    const conversation = await conversationOnView();
    sent.push({ text, picture, conversation });
    await page.keyboard.press("Enter");
    return conversation && basename(conversation).slice(-12);
  }

  async function beginConversation() {
    leftConversation = await conversationOnView();
    await button("New session in this project").click();
  }

  async function show(strip: "projects" | "sessions", place: number) {
    leftConversation = undefined;
    const count = await tabs(strip).count();
    if (count === 0) return "none";
    const name = await tabs(strip)
      .nth(place % count)
      .getAttribute("data-tooltip");
    // By its name: a new conversation's tab may come in front at any moment.
    const chosen = tabs(strip).and(page.locator(`[data-tooltip="${name}"]`));
    await chosen.click();
    // A new conversation is named anew when it gets its file.
    const isShown = async () =>
      (await chosen.and(page.locator("[aria-current]")).count()) > 0 || (await chosen.count()) === 0;
    await vi.waitUntil(isShown, 15_000);
    return name?.slice(-12);
  }

  function signalEngine(place: number, signal: "SIGKILL" | "SIGSTOP") {
    const engines = processesWith("--mode rpc");
    if (engines.length === 0) return "none runs";
    const pid = engines[place % engines.length]!;
    if (signal === "SIGSTOP") frozen.add(pid);
    return tell(pid, signal) ? pid : "gone by itself";
  }

  function wakeEngines() {
    for (const pid of processesWith("--mode rpc")) if (frozen.delete(pid)) tell(pid, "SIGCONT");
  }

  /** Whatever the page has told the host so far comes before this answer. */
  const hostHasHeard = () => page.evaluate(() => oruDesktop.oru.getStatus());

  async function killBrowser() {
    if (Date.now() - browserDied < BROWSER_DEATHS_APART_MS) return "too soon";
    await hostHasHeard();
    browserDied = Date.now();
    rmSync(portFile(profileOf(app.dataDir)), { force: true });
    process.kill(processesWith("--remote-debugging-pipe")[0]!, "SIGKILL");
    page = await attended(await attachToPage(profileOf(app.dataDir)));
    return settleIn();
  }

  async function startAgain() {
    app = await app.restart();
    page = await attended(app.page);
    await settleIn();
  }

  async function killHost() {
    // A command leaves no trace of its run: what the host hasn't heard of by its end, nobody can tell.
    const engines = processesWith("--mode rpc");
    for (const pid of engines) tell(pid, "SIGSTOP");
    await sleep(HEARING_MS);
    await hostHasHeard();
    app.process.kill("SIGKILL");
    for (const pid of engines) tell(pid, "SIGKILL");
    await startAgain();
  }

  async function chooseMode(mode: PermissionMode) {
    await page.locator("[data-permission-selector]").click();
    await page.getByRole("menuitemradio").nth(PERMISSION_MODES.indexOf(mode)).click();
    await page.getByRole("menu").waitFor({ state: "hidden" });
  }

  async function stop() {
    if (!(await button("Stop generating").isVisible())) return "nothing runs";
    const click = button("Stop generating").click({ timeout: 2000 });
    return click.catch(() => "the turn has ended");
  }

  /** Resolves to what the log should tell beside the action. */
  function perform(action: Action): unknown {
    switch (action.do) {
      case "send":
        return send(action.text, action.picture);
      case "pause":
        return sleep(action.ms);
      case "stop":
        return stop();
      case "show project":
        return show("projects", action.place);
      case "show conversation":
        return show("sessions", action.place);
      case "new conversation":
        return beginConversation();
      case "choose mode":
        return chooseMode(action.mode);
      case "engines are":
        return engine.script(scriptFor(action.mood));
      case "kill engine":
        return signalEngine(action.place, "SIGKILL");
      case "freeze engine":
        return signalEngine(action.place, "SIGSTOP");
      case "wake engines":
        return wakeEngines();
      case "reload":
        return reload();
      case "kill browser":
        return killBrowser();
      case "quit":
        return startAgain();
      case "kill host":
        return killHost();
    }
  }

  /** What a conversation that isn't on view has yet to give back. A picture's message stays with the host until it is sent. */
  async function waitingFor(composers: string): Promise<string[]> {
    const { returned } = await page.evaluate(() => oruDesktop.commands.recover([]));
    const isBack = ({ text, returned: back }: (typeof returned)[number]) =>
      back?.draft?.attachments.length && composers.includes(text);
    return returned.filter((message) => !isBack(message)).map(({ text }) => text);
  }

  async function look(): Promise<Found> {
    const unsent: string[] = [];
    for (const place of [0, 1]) {
      await show("projects", place);
      unsent.push(await box().inputValue());
    }
    return {
      unsent: [...unsent, ...(await waitingFor(unsent.join("\n")))],
      ran: engine.sent("command_output").map(({ text }) => String(text)),
      conversations: saidIn(join(home, `.${kind}`, "agent", "sessions")),
    };
  }

  return { sent, perform, look, screen: () => page.locator("body").innerText(), quit: () => app.quit() };
}
