/*
 * Plays the whole desktop shell in memory for host code under test. The windows it creates stay in
 * one list, from which focus, quitting and the window of an opened page are worked out. Quitting
 * asks the `beforeQuit` listeners, closes the living windows and asks the `willQuit` listeners
 * before it calls `exit`, which is a mock, so the test process goes on.
 */
import { homedir, tmpdir } from "node:os";
import { join } from "node:path";
import type { QuitRequest, ShellApp, Vetoable } from "@main/shell/app-types";
import type { Caller } from "@main/shell/ipc-types";
import { isVetoed } from "@main/shell/lifecycle/veto";
import type { Shell } from "@main/shell/shell";
import { APP_VERSION } from "@main/util/installation";
import { createEmitter } from "@shared/util/emitter";
import { vi } from "vitest";
import { createFakeIpc } from "./fake-ipc";
import { createFakeWindow, type FakeWindow } from "./fake-window";

export type FakeShell = ReturnType<typeof createFakeShell>;

/** The one double of the shell. What asks the user is a mock that cancels; `events` plays the desktop. */
export function createFakeShell() {
  const { ipc, openPage } = createFakeIpc();
  const created: FakeWindow[] = [];
  // Filtered anew on each call because windows mark themselves destroyed; `created` keeps those
  // too, for `createdWindows`.
  const living = () => created.filter((window) => !window.isDestroyed());
  const events = {
    secondInstance: createEmitter(),
    activate: createEmitter(),
    allWindowsClosed: createEmitter(),
    beforeQuit: createEmitter<[QuitRequest]>(),
    willQuit: createEmitter<[Vetoable]>(),
    failure: createEmitter<[Error]>(),
  };
  const folders = new Map<string, string>([
    ["home", homedir()],
    ["appData", join(homedir(), ".config")],
    ["userData", process.env.ORU_DESKTOP_USER_DATA_DIR ?? ""],
    ["temp", tmpdir()],
  ]);
  const exit = vi.fn<ShellApp["exit"]>();
  // True only while the loop in `quit` runs. The closed listeners read it in that time, so windows
  // that close for a quit don't announce `allWindowsClosed`.
  let closingToQuit = false;

  function quit(bySignal = false) {
    if (isVetoed((step) => events.beforeQuit.emit({ ...step, bySignal }))) return;
    closingToQuit = true;
    for (const window of living()) window.close();
    closingToQuit = false;
    // A window that vetoes its closing stops the quit here. With two windows of which one refuses,
    // the other is gone, one still lives, and neither `willQuit` nor `exit` follows.
    if (living().length === 0 && !isVetoed(events.willQuit.emit)) exit(0);
  }

  const shell = {
    app: {
      version: APP_VERSION,
      isPackaged: false as boolean,
      setName: vi.fn<ShellApp["setName"]>(),
      // A folder that isn't in the map lies under the home folder by its own name, so "downloads"
      // gives `downloads` there.
      getPath: (folder) => folders.get(folder) ?? join(homedir(), folder),
      setUserDataPath: (path) => void folders.set("userData", path),
      getPreferredLanguages: vi.fn(() => ["en-US"]),
      getVersions: () => ({ shell: APP_VERSION, browser: "1.0", node: process.versions.node }),
      requestInstanceLock: vi.fn(async () => true),
      appendSwitch: vi.fn<ShellApp["appendSwitch"]>(),
      start: vi.fn(async () => {}),
      // Wrapped so that an argument from the caller can't end up as `bySignal`.
      quit: () => quit(),
      exit,
      onSecondInstance: events.secondInstance.on,
      onActivate: events.activate.on,
      onAllWindowsClosed: events.allWindowsClosed.on,
      onBeforeQuit: events.beforeQuit.on,
      onWillQuit: events.willQuit.on,
    },
    ipc,
    windows: {
      create(options) {
        // The window sends by broadcast, so what the host sends to one window reaches every open
        // page.
        const window = createFakeWindow(options, ipc.broadcast);
        created.push(window);
        // The choice is made at the moment of closing and only the event waits for the microtask.
        // When two windows close in turn, the first still finds one living and announces nothing;
        // the second finds none and emits.
        window.onClosed(() =>
          queueMicrotask(closingToQuit || living().length > 0 ? () => {} : events.allWindowsClosed.emit),
        );
        return window;
      },
      getFocused: () => living().find((window) => window.isFocused()) ?? null,
      setMenu: vi.fn<Shell["windows"]["setMenu"]>(),
      serveScheme: vi.fn<Shell["windows"]["serveScheme"]>(),
      onFailure: events.failure.on,
    },
    dialogs: {
      open: vi.fn<Shell["dialogs"]["open"]>(async () => []),
      save: vi.fn<Shell["dialogs"]["save"]>(async () => null),
      confirmWarning: vi.fn<Shell["dialogs"]["confirmWarning"]>(async () => false),
      showError: vi.fn<Shell["dialogs"]["showError"]>(async () => {}),
    },
    opener: { openUrl: vi.fn(async (_url: string) => {}), revealFile: vi.fn(async (_path: string) => {}) },
    notifications: {
      isSupported: vi.fn(async () => true),
      show: vi.fn<Shell["notifications"]["show"]>(async () => {}),
    },
    trays: {
      create: vi.fn<Shell["trays"]["create"]>(async () => ({
        isShown: () => true,
        setMenu: vi.fn(),
        destroy: vi.fn(),
      })),
    },
    shortcuts: {
      register: vi.fn<Shell["shortcuts"]["register"]>(async () => true),
      unregister: vi.fn<Shell["shortcuts"]["unregister"]>(),
      unregisterAll: vi.fn(),
    },
    secrets: {
      getBackend: async () => "secret-service",
      isAvailable: async () => true,
      // Reversing the bytes makes "abc" into "cba", so a test can tell sealed from plain text, and
      // `decrypt` needs no key to turn it back.
      encrypt: async (text) => Buffer.from(text).reverse(),
      // `reverse` works in place, so the bytes are copied first and the caller's sealed value
      // stays as it was.
      decrypt: async (sealed) => Buffer.from(sealed).reverse().toString(),
    },
    loginItem: { command: ["/opt/morlex-oru/start"], set: vi.fn(async (_enabled: boolean) => {}) },
  } satisfies Shell;

  return {
    ...shell,
    events,
    quitBySignal: () => quit(true),
    createdWindows: created,
    openPage: (sender?: Partial<Caller>) =>
      openPage(living()[0] ?? createFakeWindow(undefined, ipc.broadcast), sender),
  };
}
