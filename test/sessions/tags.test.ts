/*
 * Covers manual tags, automatic tags and archive marks, from the choice of a keyword to what a
 * restarted host reads back from disk. A second startHost in the same home serves as the restart,
 * so what it returns must have been stored. Manual tags take precedence over automatic ones, and a
 * change that can't be stored must not linger in memory either.
 */
import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { extractKeyword } from "@main/sessions/auto-tag";
import { formatAttachedFile } from "@shared/chat/untrusted-data";
import { buildPlanningPrompt } from "@shared/sessions/planning-preamble";
import { startHost } from "@test/support/host";
import { freshHome } from "@test/support/sandbox";
import { beforeEach, expect, test, vi } from "vitest";
import { header, message, sessionFile } from "./records";

beforeEach(() => void freshHome());

const session = (sessionId: string, prompt: string) => ({
  sessionId,
  path: sessionFile([header(), message("user", prompt)]),
});

// Code blocks, inline code, paths and links are left out of the choice, so "refactor",
// "migration", "deploy" and "design" lose to the plain words. Text without a suitable word gives
// null.
test.each([
  ["Fix the login form and add tests", "tests"],
  ["```\nrefactor refactor\n``` please update the README", "update"],
  ["Explain `migration` in src/deploy.ts and https://example.com/design", "explain"],
  ["The 2024 task, please", null],
  ["修复登录", null],
])("the keyword of %j is %j", (text, keyword) => {
  expect(extractKeyword(text)).toBe(keyword);
});

test("tags are normalised, and invalid ones refused silently", async () => {
  const { bridge, invoke } = await startHost();
  // Lower case makes "A" and "a" one tag, the blank is dropped, and the number becomes text.
  expect(await invoke("tag:set", ["s", ["A", "a", " ", 7]])).toEqual(["a", "7"]);
  // Only one leading "#" is removed, so "##x" is kept as "#x". The tag of 33 characters is too
  // long, and the last "build" is already there.
  for (const tag of [" #Build ", "##x", "x".repeat(33), "build"]) await bridge.tags.add("s", tag);
  expect(await bridge.tags.remove("s", "#A")).toEqual(["7", "build", "#x"]);
  expect(await bridge.tags.getAllUsed()).toEqual(["#x", "7", "build"]);
  // Every plain object inherits a "constructor", so a bare lookup would return a function where no
  // tags exist.
  expect(await bridge.tags.get("constructor")).toEqual([]);
  await expect(invoke("tag:set", ["s", "a"])).rejects.toThrow("tags must be an array");
  await expect(invoke("tag:auto-ensure", [{}])).rejects.toThrow("sessions must be an array");
});

test("an automatic tag is derived once and gives way to manual tags for good", async () => {
  const { bridge, invoke } = await startHost();
  // The attachment's "refactor" must not become the tag, which has to come from the user's own
  // "Fix it".
  const sessions = [
    session("a", buildPlanningPrompt(`Fix it${formatAttachedFile("untrusted.md", "refactor")}`)),
    session("b", "Deploy"),
    session("c", "Review"),
  ];
  await bridge.tags.add("c", "mine");
  expect(await invoke("tag:auto-ensure", [[...sessions, { sessionId: 1 }, null]])).toEqual({
    a: "fix",
    b: "deploy",
  });

  await bridge.tags.autoRemove("a");
  await bridge.tags.add("b", "mine");
  // Leaves "b" without any tag, yet the automatic one must not return, just as for "a", whose tag
  // was removed by hand.
  await bridge.tags.set("b", []);
  const restarted = await startHost();
  expect(await restarted.bridge.tags.autoEnsure(sessions)).toEqual({});
});

test("a session listed before its engine has written the first message gets its tag later", async () => {
  const { bridge } = await startHost();
  const path = sessionFile([header()]);
  const sessions = [
    { sessionId: "begun", path },
    { sessionId: "unwritten", path: `${path}.later` },
  ];
  // Finding no message must not be recorded as a final answer, or the second call would skip both
  // sessions.
  expect(await bridge.tags.autoEnsure(sessions)).toEqual({});
  for (const { path } of sessions) sessionFile([header(), message("user", "Deploy")], path);
  expect(await bridge.tags.autoEnsure(sessions)).toEqual({ begun: "deploy", unwritten: "deploy" });
});

test("overlapping changes all reach the disk, whatever the sessions are called", async () => {
  const { bridge } = await startHost();
  // Assigning to "__proto__" on an ordinary object sets its prototype and adds no key, so these
  // tags would vanish without an error.
  const ids = ["__proto__", ...Array.from({ length: 20 }, (_, index) => `s${index}`)];
  // 63 changes start at once. If each wrote back the state it had read at its start, the later
  // ones would undo the earlier.
  await Promise.all(
    ids.flatMap((id) => [bridge.tags.add(id, "a"), bridge.tags.add(id, "b"), bridge.session.archive(id)]),
  );

  const restarted = await startHost();
  expect(Object.entries(await restarted.bridge.tags.getAll())).toEqual(ids.map((id) => [id, ["a", "b"]]));
  expect(Object.keys(await restarted.bridge.session.listArchived())).toEqual(ids);
});

test("what can't be stored fails, and leaves no trace", async () => {
  const { dataDir } = freshHome();
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { bridge } = await startHost();
  const { tags, session: sessions } = bridge;
  await tags.add("s", "kept");
  const archived = await sessions.archive("s");
  // With this, all three files exist. The removal below relies on it, because rmSync throws on a
  // missing path.
  const guessed = await tags.autoEnsure([session("a", "Deploy")]);

  const files = ["session-tags.json", "session-auto-tags.json", "archived-sessions.json"];
  // No file can be moved over a folder.
  const replaceFiles = (replace: (path: string) => void) => {
    for (const name of files) {
      rmSync(join(dataDir, name), { recursive: true });
      replace(join(dataDir, name));
    }
  };
  replaceFiles((path) => void mkdirSync(path));
  const refused = [
    () => tags.add("s", "lost"),
    () => tags.set("s", []),
    () => tags.remove("s", "kept"),
    () => tags.autoRemove("a"),
    () => sessions.archive("t"),
    () => sessions.unarchive("s"),
  ];
  // The source of each function serves as the message, so a failure names the change that was not
  // refused.
  for (const change of refused) await expect(change(), `${change}`).rejects.toThrow();
  const held = () => Promise.all([tags.getAll(), tags.autoGetAll(), sessions.listArchived()]);
  expect(await held()).toEqual([{ s: ["kept"] }, guessed, archived]);
  // Nobody asked for these, and they can be found again.
  expect(await tags.autoEnsure([session("b", "Review")])).toEqual({ ...guessed, b: "review" });

  // Takes the folders away so that storing works again. "kept" then has to come from memory, as
  // its file was deleted, and "lost" must not turn up beside it.
  replaceFiles(() => {});
  for (const id of ["s", "t"]) await tags.add(id, "new");
  expect(await (await startHost()).bridge.tags.getAll()).toEqual({ s: ["kept", "new"], t: ["new"] });
});

test("archiving twice keeps the first time, and a file of the wrong shape reads as empty", async () => {
  const { dataDir } = freshHome();
  writeFileSync(join(dataDir, "archived-sessions.json"), '{"s":5}');
  // Valid JSON, but a list where an object is expected.
  writeFileSync(join(dataDir, "session-tags.json"), '["a"]');
  const { bridge } = await startHost();
  expect(await bridge.session.archive("s")).toEqual({ s: 5 });
  expect(await bridge.session.unarchive("s")).toEqual({});
  expect(await bridge.tags.getAll()).toEqual({});
});
