// @vitest-environment happy-dom
// The settings page on a scripted host, for orders of replies that a real one cannot be made to keep.

import { WorkspaceSettings } from "@renderer/configuration/workspace-settings";
import { useWantedSettings } from "@renderer/content/guarded-navigation";
import { useAppStore } from "@renderer/store/app-store";
import type { Reply } from "@shared/ipc/reply";
import type { PermissionRule } from "@shared/permissions/permission-rules";
import { type AppSettings, DEFAULT_SETTINGS } from "@shared/settings/default-settings";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { heldCall } from "@test/store/scripted-store";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";

type FileReply = Reply<{ rules: PermissionRule[]; exists: boolean }>;

/**
 * The store is one module-level object that outlives a test, so state is read through this getter
 * at the moment it is needed and not kept from an earlier read.
 */
const store = useAppStore.getState;
/**
 * The promise never settles. Its type fits wherever a reply of some other type is expected, so it
 * can stand in for any host call.
 */
const never = () => new Promise<never>(() => {});
const NO_RECORDS = { value: null, loading: false, error: "disconnected", refresh: async () => {} };
/**
 * The cast hides that a record here has nothing but an id and a path: "a" gives the path "/a", and
 * other fields read as undefined.
 */
const workspace = (id: string) => ({ id, path: `/${id}` }) as WorkspaceRecord;
/**
 * The tool name marks which workspace a reply belongs to, so a test can tell from the page whose
 * rules it shows.
 */
const denying = (tool: string): FileReply => ({ ok: true, exists: true, rules: [{ action: "deny", tool }] });
const button = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name });
/**
 * The async act also lets promises that the click has started settle before the next line. A call
 * that is held or unanswered stays pending.
 */
const click = (element: Element) => act(async () => void fireEvent.click(element));
const toggle = (name: string) => screen.getByRole<HTMLInputElement>("switch", { name });

/** Calls that the test says nothing about stay unanswered. */
async function open(settings: Partial<AppSettings> | null = {}) {
  // Spreading null adds nothing, so with null this equals the defaults, but getAll then never
  // answers with it. Each save merges its change in here and replies with the whole.
  let stored = { ...DEFAULT_SETTINGS, ...settings };
  const host = {
    settings: {
      getAll: vi.fn(async () => (settings ? stored : never())),
      save: vi.fn(async (change: Partial<AppSettings>) => (stored = { ...stored, ...change })),
    },
    permissionRules: {
      get: vi.fn(async (_: string): Promise<FileReply> => ({ ok: true, exists: false, rules: [] })),
      set: vi.fn(async (): Promise<Reply> => ({ ok: true })),
      workspaceStatus: vi.fn(async () => ({ trusted: true })),
      setWorkspaceTrust: vi.fn(never),
    },
    system: { platform: "linux" },
    themes: { list: async () => ({ themes: [], warnings: [] }) },
    i18n: { getEnvironment: async () => ({ systemLanguages: ["en"], pseudoLanguageEnabled: false }) },
  };
  // A name such as onShortcut is taken for a subscription and has to hand back a function that
  // unsubscribes, which a pending promise could not be.
  const unanswered = (name: string | symbol) => (/^on[A-Z]/.test(String(name)) ? () => () => {} : never);
  // Members are looked up at each access, first in the given group and then among the unanswered
  // ones.
  const group = (given = {}) =>
    new Proxy(given, { get: (_, name) => Reflect.get(given, name) ?? unanswered(name) });
  // A group that the host lacks becomes an empty one, so calls into it stay pending instead of
  // throwing. The host is read anew each time, which lets a test add a group after the page has
  // been rendered.
  vi.stubGlobal("oruDesktop", new Proxy(host, { get: (_, name) => group(Reflect.get(host, name)) }));
  // Drafts and settings of the previous test would otherwise still be in the shared store. With
  // null the store starts without settings, as before the first reply.
  useAppStore.setState({
    ...useAppStore.getInitialState(),
    settings: settings && stored,
    activeWorkspace: workspace("a"),
  });
  await act(
    async () =>
      void renderWithTexts(<WorkspaceSettings workspaceId="a" name="A" state={NO_RECORDS} visit={null} />),
  );
  await click(button("Behavior"));
  return host;
}

test("the settings turn to the category that a visit asks for, and not to that of another one", async () => {
  await open();
  // The page under test belongs to workspace "a", so a wish that comes with this visit is not
  // meant for it.
  const visit = { workspaceId: "b", workspaceName: "B", section: "settings", nonce: 1 } as const;
  const current = () => screen.getAllByRole("heading", { level: 2 }).map(({ textContent }) => textContent);
  await act(async () => useWantedSettings.setState({ category: "connections", visit }));
  expect(current()).toContain("Behavior");
  // Without a visit the wish concerns whichever settings page is open, so this one has to follow
  // it.
  await act(async () => useWantedSettings.setState({ category: "agent", visit: null }));
  expect(current()).toContain("Agent Configuration");
  // It was asked for once.
  await click(button("Behavior"));
  expect(current()).toContain("Behavior");
});

test("Save waits for the stored settings, and for a shortcut map without a problem", async () => {
  await open(null);
  expect(button("Save Settings").disabled).toBe(true);

  // Mod+B is the default of the sidebar too, so this map holds a duplicate from the moment it is
  // loaded.
  const shortcuts = { ...DEFAULT_SETTINGS.shortcuts, diff: "Mod+B" };
  // The settings are put straight into the store, because getAll stays unanswered here. Auto
  // Scroll is on by default, so a switch that is off proves that the stored value is shown.
  act(() => useAppStore.setState({ settings: { ...DEFAULT_SETTINGS, autoScroll: false, shortcuts } }));
  expect(toggle("Auto Scroll").checked).toBe(false);
  expect(button("Save Settings").disabled).toBe(true);
  screen.getByText("Diff viewer and Sidebar use the same shortcut. Choose another combination.");
  // With the sidebar's binding gone, Mod+B belongs to the diff viewer alone and the map has no
  // problem left.
  await click(button("Disable shortcut for Sidebar"));
  expect(button("Save Settings").disabled).toBe(false);
});

test("the palette's row says which key opens it, while the search has its default", async () => {
  await open();
  const hint = () => screen.queryByText(/^Ctrl\+K opens Search instead/)?.textContent;
  // Each call starts from the default map, so changes don't add up: the last one gives the sidebar
  // its default key back.
  const bind = (change: object) =>
    act(() => store().setSettingsDraft({ shortcuts: { ...DEFAULT_SETTINGS.shortcuts, ...change } }));
  expect(hint()).toContain("Use Ctrl+Shift+K");
  // The sidebar now holds the key that the hint would suggest, so the hint must stop offering it.
  bind({ sidebar: "Mod+Shift+K" });
  expect(hint()).not.toContain("Ctrl+Shift+K");
  bind({ commandPalette: "Mod+J" });
  expect(hint()).toBeUndefined();
});

test("an edit made while Save reads the rules is not lost", async () => {
  const host = await open();
  const rules = heldCall<FileReply>();
  // Only the next read of the rules is held, and that is the one Save makes. Reads made while the
  // page opened have been answered already.
  host.permissionRules.get.mockImplementationOnce(rules.call);
  await click(button("Save Settings"));
  await click(toggle("Auto Scroll"));
  await act(() => rules.answer(0, { ok: true, exists: false, rules: [] }));
  // The switch is on by default. If Save threw away the whole draft at its end, it would be on
  // again here.
  expect(toggle("Auto Scroll").checked).toBe(false);
});

test("a mode chosen in the chat outlasts an older, looser draft", async () => {
  const host = await open();
  await act(async () => {
    // The draft has to come first: the test is about a later choice in the chat winning over it.
    // The font size shows that the rest of the draft is still saved.
    store().setSettingsDraft({ permissionMode: "trusted", fontSize: 18 });
    await store().setPermissionMode("plan-readonly");
  });
  await click(button("Save Settings"));
  expect(host.settings.save.mock.lastCall).toMatchObject([{ permissionMode: "plan-readonly", fontSize: 18 }]);
});

test("an edit made while Save waits stays in the draft", async () => {
  const host = await open();
  const reply = heldCall<AppSettings>();
  host.settings.save.mockImplementationOnce(reply.call);
  await click(toggle("Show Thinking"));
  await click(button("Save Settings"));
  await click(toggle("Auto Scroll"));
  // The reply settles the one change that Save had sent, Show Thinking. Auto Scroll was switched
  // after that, so it must remain as the whole draft.
  await act(() => reply.answer(0, { ...DEFAULT_SETTINGS, showThinking: false }));
  expect(store().settingsDraft).toEqual({ autoScroll: false });
});

test("a failed save says so: Save keeps the draft, and a switch that saves at once goes back", async () => {
  const host = await open();
  // The rejection is lasting, not for one call, because two saves follow: the startup switch saves
  // by itself, and then the button does.
  host.settings.save.mockRejectedValue(new Error("disk full"));
  await click(toggle("Show Thinking"));
  await click(toggle("Run on Startup"));
  await click(button("Save Settings"));
  // One message comes from each failed save.
  expect(screen.getAllByText("Settings were not saved: disk full")).toHaveLength(2);
  expect(store().settingsDraft).toEqual({ showThinking: false });
  expect(toggle("Run on Startup").checked).toBe(false);
});

test("quick changes of the council build on each other", async () => {
  const host = await open({ council: { ...DEFAULT_SETTINGS.council, enabled: true } });
  // No save is ever answered, so the second change can't rely on the first having been stored. It
  // has to be built on what the page itself remembers.
  host.settings.save.mockImplementation(never);
  await click(button("Multi-Agent Council Planning"));
  fireEvent.change(screen.getByRole("combobox", { name: "Consensus mode" }), {
    target: { value: "arbiter" },
  });
  const timeout = screen.getByRole("spinbutton");
  fireEvent.change(timeout, { target: { value: "" } });
  fireEvent.blur(timeout);
  // The emptied field is saved as 10 seconds, and the mode chosen just before is still in the same
  // change.
  expect(host.settings.save.mock.lastCall).toMatchObject([
    { council: { consensusMode: "arbiter", timeoutSeconds: 10 } },
  ]);
});

test("the late rules of the workspace that was left never show in the next", async () => {
  const host = await open();
  const late = heldCall<FileReply>();
  // The first read, for workspace "a", is held. Reads after it get the rule of "b" at once, so the
  // older reply arrives last.
  host.permissionRules.get.mockImplementationOnce(late.call).mockResolvedValue(denying("of-b"));
  await click(screen.getByRole("tab", { name: "This workspace" }));
  await act(async () => useAppStore.setState({ activeWorkspace: workspace("b") }));
  await act(() => late.answer(0, denying("of-a")));
  expect(screen.getByLabelText<HTMLInputElement>("Rule 1 tool").value).toBe("of-b");
});

test("rules are written for the workspace they were made in, and a refusal comes into sight", async () => {
  const host = await open();
  const reply = heldCall<AppSettings>();
  host.settings.save.mockImplementationOnce(reply.call);
  host.permissionRules.set.mockResolvedValue({ ok: false, error: "no" });
  // The spaces around the tool and the blank match are there to be tidied up: what gets written is
  // "bash" without a match.
  act(() => store().setPermissionRulesDraft("workspace", [{ action: "allow", tool: " bash ", match: " " }]));
  await click(button("Agent Configuration"));
  await click(button("Save Settings"));
  // The switch happens while the settings are still being saved, before the rules are written.
  // Taking the active workspace at the time of writing would give "b" its neighbour's rules.
  await act(async () => useAppStore.setState({ activeWorkspace: workspace("b") }));
  await act(() => reply.answer(0, DEFAULT_SETTINGS));

  expect(host.permissionRules.set.mock.calls).toEqual([
    ["workspace", [{ action: "allow", tool: "bash" }], "a"],
  ]);
  expect(screen.getByRole("alert").textContent).toBe(
    "Settings saved, but workspace permission rules were not saved: no",
  );
  // The lookup throws if there is no such button, so this line is a check: after the refusal the
  // button must not read "Saved!".
  button("Save Settings");
});

test("a rule that is corrected while the list is saved takes the place of the saved one, and what came with a pull stays", async () => {
  const host = await open();
  // This variable plays the file of global rules. Reads return it and writes replace it.
  let rules: PermissionRule[] = [{ action: "deny", tool: "write" }];
  const { get, set } = host.permissionRules;
  get.mockImplementation(async (scope) => ({
    ok: true,
    exists: true,
    rules: scope === "global" ? rules : [],
  }));
  const write = async (...[scope, written]: unknown[]): Promise<Reply> => {
    if (scope === "global") rules = written as PermissionRule[];
    return { ok: true };
  };
  set.mockImplementation(write);
  // Both lists are opened, and Global comes last because the rule is added there.
  for (const name of ["This workspace", "Global"]) await click(screen.getByRole("tab", { name }));
  await click(button("Add rule"));
  const type = (value: string) =>
    fireEvent.change(screen.getByLabelText("Rule 2 tool"), { target: { value } });
  type("*");
  // The file gains a rule behind the page's back, as after a pull. The page has read the list
  // without it.
  rules = [...rules, { action: "deny", tool: "edit" }];
  // During the first write the user corrects "*" to "read", so the file still receives "*" and the
  // correction waits for the second save.
  set.mockImplementationOnce(async (...args: unknown[]) => {
    act(() => type("read"));
    return write(...args);
  });
  await click(button("Save Settings"));
  // After the first save the button goes by this name. Clicking it saves again, and "read" must
  // replace "*" in its place rather than join it.
  await click(await screen.findByRole("button", { name: "Saved!" }));
  await waitFor(() =>
    expect(rules).toEqual([
      { action: "deny", tool: "write" },
      { action: "allow", tool: "read" },
      { action: "deny", tool: "edit" },
    ]),
  );
});

test("a double click on Revoke does not trust the workspace again", async () => {
  const host = await open();
  await click(screen.getByRole("tab", { name: "This workspace" }));
  host.permissionRules.setWorkspaceTrust.mockResolvedValue(undefined as never);
  host.permissionRules.workspaceStatus.mockResolvedValue({ trusted: false });
  await click(button("Revoke trust"));
  // A detail of 2 marks the second click of a double click. It lands on the button that has taken
  // the place of Revoke, and must be ignored.
  fireEvent.click(button("Trust workspace"), { detail: 2 });
  expect(host.permissionRules.setWorkspaceTrust.mock.calls).toEqual([[false]]);
});

test("a revocation that could not be stored says so, and the strip shows what holds now", async () => {
  const host = await open();
  await click(screen.getByRole("tab", { name: "This workspace" }));
  host.permissionRules.setWorkspaceTrust.mockRejectedValue(new Error("Untrusted for now"));
  // The call fails, yet the status asked for afterwards says untrusted. The strip must follow that
  // status and not the failure.
  host.permissionRules.workspaceStatus.mockResolvedValue({ trusted: false });
  await click(button("Revoke trust"));
  expect(screen.getByRole("alert").textContent).toBe("Untrusted for now");
  button("Trust workspace");
});

test("a connection that could not be changed says so until the next try", async () => {
  const host = await open();
  const connect = vi
    .fn()
    .mockRejectedValueOnce(new Error("gone"))
    .mockResolvedValue({ ok: true, value: null });
  // This works after rendering because the proxy looks groups up at each access.
  Object.assign(host, { zol: { connect } });
  await click(button("Connections"));
  const details = screen.getByText("Local development connection").closest("details")!;
  details.open = true;
  // The event is fired by hand, so the page learns of the opening without relying on the test DOM
  // to report it.
  await act(async () => void fireEvent(details, new Event("toggle")));
  await click(button("Connect business records"));
  screen.getByText("The connection could not be changed. Please try again.");
  await click(button("Connect business records"));
  expect(screen.queryByText(/could not be changed/)).toBeNull();
  expect(connect).toHaveBeenCalledWith("a");
});
