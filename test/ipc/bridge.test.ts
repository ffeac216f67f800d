/*
 * Checks the way between a page and the host over a fake shell: what a page sends through its
 * bridge, which senders and arguments get as far as a handler, and how failures and broadcasts
 * come back. Most tests begin with `connect`, which gives a fresh shell, the host's channels on it
 * and one page with its bridge and `invoke`. Handlers have to be registered before the page calls
 * them.
 */
import { createHostChannels } from "@main/ipc/channels";
import { reporting } from "@main/ipc/reporting";
import { APP_ORIGIN } from "@main/shell/renderer-origin";
import { isObject } from "@shared/util/guards";
import { createFakeShell } from "@test/support/fake-shell";
import { startHost } from "@test/support/host";
import { expect, test, vi } from "vitest";

function connect() {
  const shell = createFakeShell();
  return { shell, channels: createHostChannels(shell.ipc), ...shell.openPage() };
}

test("the bridge can't be changed", () => {
  // Object.isFrozen looks at one level only, so the groups inside the bridge are checked along
  // with the bridge itself.
  const { bridge } = connect();
  const groups = Object.values<unknown>(bridge).filter(isObject);
  expect([bridge, ...groups].every(Object.isFrozen)).toBe(true);
});

// Two of these addresses begin with APP_ORIGIN, so comparing the start of the address would let
// them in. The last case gives no address and differs by its frame.
test.each([
  { url: undefined },
  { url: "not an address" },
  { url: `${APP_ORIGIN}.example.org/` },
  { url: `${APP_ORIGIN}:8080/` },
  { url: "http://oru-html.localhost/page.html" },
  { isMainFrame: false },
])("a sender like %j reaches no handler", async (sender) => {
  const { shell, channels } = connect();
  const handler = vi.fn();
  channels.handle("terminal:stop", handler);
  channels.on("ui:editor-dirty-set", handler);
  const stranger = shell.openPage(sender);

  // This member gets no answer that could be refused, so only the silent handler shows that the
  // message was dropped.
  stranger.bridge.ui.setEditorDirty(true, "a.md");
  await expect(stranger.invoke("terminal:stop", [7])).rejects.toThrow("Unauthorized IPC sender");
  expect(handler).not.toHaveBeenCalled();
});

test("the host answers every channel that the bridge has", async () => {
  const { context } = await startHost();
  expect(context.unhandled()).toEqual([]);
});

test("arguments are checked before the handler runs, and extra ones never reach it", async () => {
  const { channels, invoke } = connect();
  channels.handle("tag:get", async (sessionId, caller) => [sessionId, String(caller.isMainFrame)]);
  await expect(invoke("tag:get", [null])).rejects.toThrow("sessionId must be a string");
  // The caller is passed after the declared arguments. If the extra one weren't cut off, it would
  // land in the caller's place and the answer would be "forged".
  expect(await invoke("tag:get", ["s", { isMainFrame: "forged" }])).toEqual(["s", "true"]);
  expect(() => channels.handle("tag:get", async () => [])).toThrow("already has a handler");
});

test.each([
  ["ENOSPC", "The disk is full. Free some space, then try again."],
  ["EROFS", '"/notes/a.md" is protected. Check who may change this file or its folder, then try again.'],
  ["EEXIST", "EEXIST: the system's own words"],
])("a failure by %s is told in words that help, where there are any", async (code, words) => {
  const { channels, invoke } = connect();
  const failure = Object.assign(new Error(`${code}: the system's own words`), { code, path: "/notes/a.md" });
  channels.handle("tag:get", () => Promise.reject(failure));
  // This matches a part of the message, while the result of `reporting` below must equal the words
  // exactly. EEXIST has no words of its own here, so the error's message goes through unchanged.
  await expect(invoke("tag:get", ["s"])).rejects.toThrow(words);
  expect(await reporting(() => Promise.reject(failure))).toEqual({ ok: false, error: words });
});

test("the shaped members send and hear what their channels carry", async () => {
  const { shell, bridge } = connect();
  const heard: unknown[][] = [];
  const hear = (...args: unknown[]) => void heard.push(args);
  // These listeners sit on the shell's ipc itself, not on `channels`, so they hear the arguments
  // as the bridge sent them.
  shell.ipc.on("ui:editor-dirty-set", (_caller, args) => hear(...args));
  shell.ipc.handle("terminal:resize", (_caller, args) => hear(...args));
  bridge.zol.onChanged(hear);
  bridge.voice.onShortcut(hear);
  // The returned function ends the subscription. The menu action is therefore heard once below,
  // through the second subscription alone.
  bridge.onMenuAction(hear)();
  bridge.onMenuAction(hear);

  // Reflect.apply gets round the parameter types. The bridge turns the wrong values into false and
  // null before it sends them.
  Reflect.apply(bridge.ui.setEditorDirty, undefined, ["yes", 3]);
  // A bare workspace id is heard with the reason "connection"; the object in the next broadcast
  // brings its own reason.
  shell.ipc.broadcast("zol:changed", "ws-1");
  shell.ipc.broadcast("zol:changed", { workspaceId: "ws-2", reason: "content" });
  shell.ipc.broadcast("event:voice-shortcut", null);
  shell.ipc.broadcast("menu:open-project");
  await bridge.terminal.resize("ws-1", 80, 24);

  expect(heard).toEqual([
    [false, null],
    ["ws-1", "connection"],
    ["ws-2", "content"],
    [],
    ["menu:open-project"],
    ["ws-1", { cols: 80, rows: 24 }],
  ]);
});
