import { mkdirSync, rmSync } from "node:fs";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { createAppStore } from "@renderer/store/create-app-store";
import type { StoreEnvironment } from "@renderer/store/store";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import type { AppSettings } from "@shared/settings/default-settings";
import { installEngine } from "@test/support/engine";
import type { EngineScript } from "@test/support/engine-script";
import { startHost, type TestHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, onTestFinished, vi } from "vitest";

export type Page = Awaited<ReturnType<typeof openPage>>;

export function fakeEnvironment() {
  return {
    setUserThemes: vi.fn(),
    applyAppearance: vi.fn<StoreEnvironment["applyAppearance"]>(async () => {}),
    readProjectTabOrder: () => [],
    rememberProjectTabOrder: vi.fn(),
  } satisfies StoreEnvironment;
}

/** The chat as short texts: "role: content", with the names of an answer's tool calls in brackets. */
export function chatOf(store: ReturnType<typeof createAppStore>): string[] {
  return store.getState().messages.map(({ role, content, toolCalls = [] }) => {
    return [`${role}:`, content, ...toolCalls.map(({ name }) => `[${name}]`)].filter(Boolean).join(" ");
  });
}

/** A store on the host, connected and started up as the page does it. */
export async function openPage(host: TestHost) {
  const { bridge, close } = host.shell.openPage();
  const env = fakeEnvironment();
  const store = createAppStore(bridge, env);
  const state = store.getState;
  onTestFinished(close);

  bridge.onEvent(state().handleOruEvent);
  bridge.onPendingPrompts(state().handlePendingPromptCounts);
  bridge.onWorkspaceActivity(state().handleWorkspaceActivity);
  bridge.onSessionRuntime(state().handleSessionRuntime);
  void state().recoverPendingPrompts();
  await state().loadSettings();
  await state().loadWorkspaces();
  void bridge.session.listRuntimes().then((runtimes) => runtimes.map(state().handleSessionRuntime));
  await state().openLastSession();

  const until = <Value>(read: (now: ReturnType<typeof state>) => Value) =>
    expect.poll(() => read(state()), { interval: 5 });
  const idle = () =>
    until((now) => [now.oruStatus, now.isStreaming, now.sessionLoading]).toEqual(["running", false, false]);
  return {
    store,
    state,
    env,
    until,
    idle,
    close,
    chat: () => chatOf(store),
    untilChat: (lines: unknown[]) => until(() => chatOf(store)).toEqual(lines),
    /** Sends a prompt and waits for the end of its turn. */
    async say(message: string) {
      await state().sendPrompt(message);
      await idle();
    },
    /** Waits for a confirmation, answers it and returns it. */
    async answer(confirmed: boolean) {
      await until((now) => now.confirmRequest).not.toBeNull();
      const question = state().confirmRequest;
      state().resolveConfirm(confirmed);
      return question;
    },
  };
}

/** Keeps a file of the data folder from being stored until it is repaired: nothing can be moved over a folder. */
export function breakFile(name: string) {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const path = getGuiDataPath(name);
  rmSync(path, { force: true });
  mkdirSync(path);
  return () => rmSync(path, { recursive: true });
}

interface Setting {
  script?: EngineScript;
  kind?: AgentEngineKind;
  settings?: Partial<AppSettings>;
  folder?: string;
}

/** The real host with the stand-in engine and one workspace. */
export async function hostWithWorkspace({
  script,
  kind = "oru",
  settings,
  folder = tempDir("alpha"),
}: Setting = {}) {
  freshHome();
  const engine = installEngine(script);
  const host = await startHost();
  await host.bridge.settings.save({ ...engine.settings(kind), permissionMode: "trusted", ...settings });
  const workspace = await host.bridge.workspace.create("alpha", folder);
  return { engine, host, workspace, folder };
}

export async function pageWithWorkspace(setting?: Setting) {
  const world = await hostWithWorkspace(setting);
  return { ...world, page: await openPage(world.host) };
}
