import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import type { OruCliResult, PackageUpdate } from "@shared/packages/types";
import { expect, test, vi } from "vitest";
import { pageWithWorkspace } from "./page";
import { heldCall, scriptedStore } from "./scripted-store";

test("loading the settings applies them to the document, with the draft's theme in force", async () => {
  const { page } = await pageWithWorkspace({ settings: { theme: "nord" } });
  expect(page.env.setUserThemes).toHaveBeenCalledWith([]);
  // The second argument is a function that reads the store when it is called. The one captured at
  // the first call therefore answers "nord" now and "system" once the draft exists, without
  // appearance being applied again.
  const [settings, effectiveTheme] = page.env.applyAppearance.mock.calls[0]!;
  expect([settings.theme, effectiveTheme()]).toEqual(["nord", "nord"]);
  page.state().setSettingsDraft({ theme: "system" });
  expect(effectiveTheme()).toBe("system");
});

test("listing starts the engine; a chosen model and level become the defaults, a cycled model doesn't", async () => {
  const { page } = await pageWithWorkspace();
  const chosen = (await page.state().listModels()).at(-1)!;
  await page.state().setModel(chosen.provider, chosen.id);
  await page.until((now) => now.sessionState?.model?.id).toBe(chosen.id);
  // Cycling changes the model of the conversation but leaves defaultModel on the chosen one.
  // Cycling the level, further down, does move its default, which must then equal the level the
  // session reports.
  await page.state().cycleModel();
  await page.until((now) => now.sessionState?.model?.id).not.toBe(chosen.id);
  await page.state().setThinkingLevel("low");
  expect(page.state().settings).toMatchObject({ defaultModel: chosen.id, defaultThinkingLevel: "low" });

  await page.state().cycleThinkingLevel();
  expect(page.state().settings?.defaultThinkingLevel).not.toBe("low");
  expect(page.state().settings?.defaultThinkingLevel).toBe(page.state().sessionState?.thinkingLevel);
});

test.each([
  ["keeps its model", true, "stub-small"],
  ["takes the new default while it is empty", false, "stub-deep"],
])("a conversation whose engine was ended to make room %s", async (_name, isBegun, model) => {
  const { page, host } = await pageWithWorkspace();
  await page.state().startOru();
  await page.state().setModel("stub", "stub-small");
  if (isBegun) await page.say("Hi");
  const { tabs } = host.workspaceManager;
  // The tab has to be held now, because the next conversation becomes the active one.
  const tab = tabs.active!;
  await page.state().createNewSession();
  await page.idle();
  // This makes stub-deep the default while the first tab still has stub-small. Coming back to that
  // tab then shows whether its own model or the default wins.
  await page.state().setModel("stub-labs", "stub-deep");
  await page.say("Hello");

  // Ended on the host directly, the tab loses its engine without the page asking for it. Switching
  // to its session has to bring up another.
  tab.stop();
  await page.state().switchSession(tab.sessionPath!);
  await page.idle();
  await page.until((now) => now.sessionState?.model?.id).toBe(model);
});

test("a restart, which brings a new key, reaches the other conversations with their next message", async () => {
  const { page, engine } = await pageWithWorkspace();
  await page.state().startOru();
  await page.say("Hi");
  const earlier = page.state().sessionState!.sessionFile!;
  await page.state().createNewSession();
  await page.idle();
  await page.say("Hello");
  await page.state().restartOru();
  // Two conversations have one engine each, and restarting the active one starts the third. The
  // earlier conversation keeps its old process until its next message, which starts the fourth;
  // the message after that must reuse it.
  expect(engine.processes()).toHaveLength(3);

  await page.state().switchSession(earlier);
  for (const message of ["Go on", "And on"]) {
    await page.say(message);
    expect(engine.processes()).toHaveLength(4);
  }
  expect(engine.processes()[3]?.received.filter(({ type }) => type === "prompt")).toHaveLength(2);
});

test("another mode and back again leaves an empty conversation its model and level, and the engines of others running", async () => {
  const { page, engine } = await pageWithWorkspace();
  await page.state().startOru();
  await page.say("Hi");
  const earlier = page.state().sessionState!.sessionFile!;
  await page.state().createNewSession();
  await page.idle();
  await page.state().setModel("stub-labs", "stub-deep");
  await page.until((now) => now.sessionState?.model?.id).toBe("stub-deep");
  await page.state().setThinkingLevel("high");
  // Engines write them down with the first message.
  rmSync(page.state().sessionState!.sessionFile!);
  const { permissionMode } = page.state().settings!;
  // Each change of mode restarts the active engine, so two engines become four. The loop ends on
  // the mode that the earlier conversation's engine was started with, which is why that engine may
  // go on and the count stays at four below.
  for (const mode of ["plan-readonly", permissionMode] as const) await page.state().setPermissionMode(mode);
  expect(engine.processes()).toHaveLength(4);
  expect(page.state().sessionState).toMatchObject({ model: { id: "stub-deep" }, thinkingLevel: "high" });
  await page.state().switchSession(earlier);
  await page.say("Go on");
  expect(engine.processes()).toHaveLength(4);

  // So does a restart for the models that were changed, unless it is gone.
  await page.state().createNewSession();
  await page.until((now) => now.sessionState?.model?.id).toBe("stub-deep");
  rmSync(page.state().sessionState!.sessionFile!);
  await page.state().restartOru();
  expect(page.state().sessionState).toMatchObject({ model: { id: "stub-deep" }, thinkingLevel: "high" });
  rmSync(page.state().sessionState!.sessionFile!);
  // With stub-deep unknown to the next engine, the restart must still succeed and settle on
  // stub-large instead of ending in an error.
  engine.script({ start: { unknownModel: "stub-deep" } });
  await page.state().restartOru();
  expect(page.state()).toMatchObject({ oruStatus: "running", sessionState: { model: { id: "stub-large" } } });
});

test("a refused level saves nothing, and a refused list fails", async () => {
  const replies = { set_thinking_level: { error: "No" }, get_available_models: { error: "No" } };
  const { page } = await pageWithWorkspace({ script: { replies } });
  await expect(page.state().listModels()).rejects.toThrow("Could not load models");
  // This resolves although the engine refuses, whereas listModels rejects. The default stays null
  // because it may only be saved once the engine has taken the level.
  await page.state().setThinkingLevel("low");
  expect(page.state().settings?.defaultThinkingLevel).toBeNull();
});

test("the models file that was read is written, even when another engine is active by then", async () => {
  const { page, host, engine } = await pageWithWorkspace();
  await page.state().loadCustomModels();
  const { customModels, customModelsFile } = page.state();
  expect(customModelsFile?.engine).toBe("oru");
  await page.state().loadCustomModels();
  // Reading an unchanged file again keeps the same object, which toBe checks by identity.
  expect(page.state().customModels).toBe(customModels);

  page.state().setCustomModelsEdited(true);
  // The settings now name another engine, while the edited models still belong to the file read
  // for "oru". The save has to go to that file, and only afterwards does the state show the one of
  // "quon". A blank provider name is refused before that.
  await host.bridge.settings.save(engine.settings("quon"));
  await page.state().loadSettings();
  expect(await page.state().saveCustomModels({ providers: { " ": {} } })).toMatchObject({ ok: false });
  expect(await page.state().saveCustomModels({ providers: { own: { models: [{ id: "m" }] } } })).toEqual({
    ok: true,
  });
  expect(JSON.parse(readFileSync(customModelsFile!.file, "utf8"))).toHaveProperty("providers.own");
  expect(page.state().customModelsFile?.engine).toBe("quon");
});

test("what others have written into the models file since it was read stays there", async () => {
  const { page } = await pageWithWorkspace();
  const { loadCustomModels, setCustomModelsDraft, saveCustomModels } = page.state();
  await loadCustomModels();
  const { file } = page.state().customModelsFile!;
  const onDisk = () => readFileSync(file, "utf8");
  mkdirSync(dirname(file), { recursive: true });
  const [own, theirs] = [{ models: [{ id: "m" }] }, { models: [{ id: "theirs" }] }];
  writeFileSync(file, JSON.stringify({ providers: { old: own } }));
  // This second read, now that the file exists, is what later saves are compared with. "old" was
  // in it and is missing from the saved providers, so it is removed; "theirs" was not in it, so it
  // is kept.
  await loadCustomModels();

  setCustomModelsDraft([]);
  writeFileSync(file, JSON.stringify({ providers: { old: own, theirs } }));
  expect(await saveCustomModels({ providers: { own } })).toEqual({ ok: true });
  expect(JSON.parse(onDisk())).toEqual({ providers: { theirs, own } });

  setCustomModelsDraft([]);
  // A file that can't be parsed can't be merged, so the save fails and leaves its text exactly as
  // it was.
  writeFileSync(file, '{ "providers": { "half');
  expect(await saveCustomModels({ providers: {} })).toMatchObject({ ok: false });
  expect(onDisk()).toBe('{ "providers": { "half');
});

// The last column counts how often the installed packages are listed again: once after any result,
// even a failed one, and not at all when the call itself rejects. A failure without output falls
// back to a general message.
test.each<[OruCliResult | Error, string, string, number]>([
  [{ success: true, output: "" }, "success", "Installed npm:a. Restart Oru to load it.", 1],
  [{ success: false, output: "" }, "error", "Install failed", 1],
  [{ success: false, output: "404" }, "error", "404", 1],
  [new Error("Invalid package specification"), "error", "Invalid package specification", 0],
])("an install that gives %j", async (outcome, type, message, reloads) => {
  const listInstalled = vi.fn(async () => []);
  const install = () => (outcome instanceof Error ? Promise.reject(outcome) : Promise.resolve(outcome));
  const { state } = scriptedStore({ packages: { install, listInstalled } });
  await state().installPackage("npm:a");
  expect(state()).toMatchObject({ packageNotification: { type, message }, packageLoading: false });
  expect(listInstalled).toHaveBeenCalledTimes(reloads);
});

test("of two packages installed at once, each end is told, and what failed stays a failure", async () => {
  const install = heldCall<OruCliResult>();
  const { state } = scriptedStore({ packages: { install: install.call, listInstalled: async () => [] } });
  const both = [state().installPackage("npm:a"), state().installPackage("npm:b")];
  // The answers come in order, failure first. Were the second notice to replace the first, the
  // failure would vanish, so the messages are joined and the type stays "error".
  await install.answer(0, { success: false, output: "npm:a: 404" });
  await install.answer(1, { success: true, output: "" });
  await Promise.all(both);
  const message = "npm:a: 404\nInstalled npm:b. Restart Oru to load it.";
  expect(state().packageNotification).toEqual({ type: "error", message });
});

test("only the latest update check counts", async () => {
  const check = heldCall<PackageUpdate[]>();
  const { state } = scriptedStore({ packages: { checkUpdates: check.call } });
  void state().checkPackageUpdates();
  void state().checkPackageUpdates();
  // Both answers are empty lists, so only the identity of this array tells which of them was
  // stored. The first answer must not end the checking state either.
  const latest: PackageUpdate[] = [];
  await check.answer(0, []);
  expect(state().packageUpdatesChecking).toBe(true);
  await check.answer(1, latest);
  expect(state().packageUpdates).toBe(latest);
  expect(state().packageUpdatesChecking).toBe(false);
});
