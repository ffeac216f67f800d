import { launchApp } from "@test/support/app";
import { installEngine, type PastSession } from "@test/support/engine";
import type { EngineScript } from "@test/support/engine-script";
import { tempDir } from "@test/support/sandbox";

const SENTENCE =
  "The stay is rounded **before** the city tax is added, see `deposit.ts`, so a cent gets lost. ";

/** Prompts and answers of uneven height, each of which names its number. */
export function longConversation(name: string, length: number): string[] {
  // Even numbers ask and odd ones answer. Answer 1 has two sentences and a list, answer 3 four
  // sentences and a code block, answer 5 one sentence and a list again.
  return Array.from({ length }, (_, index) => {
    if (index % 2 === 0) return `${name} question ${index}?`;
    const extra =
      index % 3
        ? "- one\n- two\n- three"
        : `\`\`\`ts\nconst total = round(${index} * rate);\nreturn total;\n\`\`\``;
    return `${name} answer ${index}.\n\n${SENTENCE.repeat(1 + (index % 5))}\n\n${extra}`;
  });
}

/** The window on a project with these earlier sessions, by their names. */
export async function openSessions(
  sessions: Record<string, PastSession["messages"]>,
  { script, settings }: { script?: EngineScript; settings?: Record<string, unknown> } = {},
) {
  const home = tempDir("home");
  const cwd = tempDir("project");
  const engine = installEngine(script, { home });
  for (const [name, messages] of Object.entries(sessions)) engine.pastSession({ cwd, name, messages });
  // The caller's settings come last and win over those of the engine and the start page.
  const app = await launchApp({
    home,
    workspace: cwd,
    ignoreNetwork: true,
    settings: { openToHomeOnLaunch: false, ...engine.settings(), ...settings },
  });
  const { page } = app;
  const thread = page.getByRole("log");
  const box = page.locator("[data-composer] textarea");
  // Waits for a first message, so at least one session needs messages or this never gets through.
  await thread.getByRole("article").first().waitFor();

  return {
    ...app,
    engine,
    cwd,
    thread,
    box,
    // Matches the whole name, so a session isn't confused with one whose name contains it.
    sessionRow: (name: string) => page.getByRole("button", { name, exact: true }),
    // Returns once Enter is pressed; waiting for the reply is up to the caller.
    async send(text: string) {
      await box.fill(text);
      await box.press("Enter");
    },
  };
}
