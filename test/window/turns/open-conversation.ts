import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { launchApp } from "@test/support/app";
import { installEngine } from "@test/support/engine";
import type { EngineScript } from "@test/support/engine-script";
import { tempDir } from "@test/support/sandbox";
import { expect, onTestFinished } from "vitest";

/** What these tests follow on screen: texts written «so», the status of a running tool, and error lines. */
const MARK = /«[^«»]*»|^running$|^Error: .+/g;

/** Runs in the page. Nothing while a part of the conversation waits to be drawn. */
function readMarks(mark: RegExp): string[] {
  const thread = document.querySelector("[role=log]:not(:has([data-part=undrawn]))");
  if (!thread) return [];
  const texts = document.createTreeWalker(thread, NodeFilter.SHOW_TEXT);
  const marks: string[] = [];
  while (texts.nextNode()) marks.push(...(texts.currentNode.nodeValue?.match(mark) ?? []));
  return marks;
}

export const EARLIER = ["«earlier question»", "«earlier answer»"];

/** The window on the session "Main", which holds `EARLIER`, with the session "Other" in the sidebar. */
export async function openConversation(kind: AgentEngineKind, script: EngineScript) {
  const [home, cwd] = [tempDir("home"), tempDir("project")];
  const engine = installEngine(script, { home });
  engine.pastSession({ cwd, kind, name: "Other", messages: ["«other»", "Yes."], time: Date.now() - 60_000 });
  engine.pastSession({ cwd, kind, name: "Main", messages: EARLIER });
  const { page, pageErrors } = await launchApp({
    home,
    workspace: cwd,
    settings: { openToHomeOnLaunch: false, permissionMode: "trusted", ...engine.settings(kind) },
  });
  onTestFinished(() => expect(pageErrors).toEqual([]));

  const box = page.locator("[data-composer] textarea");
  const marks = () => page.evaluate(readMarks, MARK);
  const shows = (expected: string[]) => expect.poll(marks).toEqual(expected);
  await shows(EARLIER);

  return {
    page,
    pageErrors,
    engine,
    box,
    marks,
    shows,
    turnEnds: () => page.locator("[data-live-answer]").waitFor({ state: "detached" }),
    open: (name: "Main" | "Other") => page.locator("[data-sidebar]").getByText(name, { exact: true }).click(),
    async send(text: string) {
      await box.fill(text);
      await box.press("Enter");
    },
  };
}
