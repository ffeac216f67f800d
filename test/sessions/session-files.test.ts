/*
 * Writes small and very large session files to disk and checks what can be told from them: their
 * folder, their engine, their name and preview, and whether they hold any content. A plain string
 * among the records becomes a raw line, which is how damaged files are made. Where a file can't be
 * judged, the readers are expected to give null or "unknown" and not to throw.
 */
import { statSync } from "node:fs";
import { join } from "node:path";
import { readSessionEntries } from "@main/sessions/files/session-lines";
import {
  engineForBoundSession,
  getQuonSessionsRoot,
  getSessionRoots,
  getSessionsRoot,
} from "@main/sessions/oru-paths";
import {
  inspectSessionContent,
  readFirstUserMessage,
  readSessionMetadata,
  readSessionMetadataCached,
} from "@main/sessions/session-metadata";
import { desanitizeSessionDir, quonSessionDirName, sanitizePath } from "@main/sessions/session-paths";
import { formatAttachedFile } from "@shared/chat/untrusted-data";
import { buildPlanningPrompt } from "@shared/sessions/planning-preamble";
import { describe, expect, test, vi } from "vitest";
import { header, message, rename, sessionFile, toolOutput } from "./records";

describe("where sessions lie", () => {
  // The colon and each separator become one dash, and the result is wrapped in double dashes, so
  // "C:\" gives "C--" and then "--C----". A dash in a folder's own name would look the same as a
  // separator, so only names without one can be read back.
  test.each([
    ["/home/alice", "--home-alice--"],
    ["C:\\Users\\me\\work", "--C--Users-me-work--"],
    ["C:\\", "--C----"],
  ])("%s is stored as %s and read back", (path, name) => {
    expect(sanitizePath(path)).toBe(name);
    expect(desanitizeSessionDir(name)).toBe(path);
  });

  // Below the home folder the prefix is dropped, so the home folder itself leaves just "-". Paths
  // elsewhere take the double-dash form.
  test.each([
    ["/home/u/Projects/app", "-Projects-app"],
    ["/home/u", "-"],
    ["/tmp/x", "-tmp-x"],
    ["/tmp", "-tmp"],
    ["/opt/app", "--opt-app--"],
  ])("Quon stores %s as %s", (project, name) => {
    expect(quonSessionDirName(project, "/home/u", "/tmp")).toBe(name);
  });

  test("the store decides the engine, and a path that leaves it has none", () => {
    const [oru, quon] = [join(getSessionsRoot(), "a.jsonl"), join(getQuonSessionsRoot(), "a.jsonl")];
    // When both paths are given, the fork's store wins.
    expect(engineForBoundSession({ sessionPath: oru, forkSessionPath: quon })).toBe("quon");
    expect(engineForBoundSession({ sessionPath: oru })).toBe("oru");
    // The text begins with the store's root, so a bare prefix check would answer "oru". The ".."
    // has to be resolved first.
    expect(engineForBoundSession({ sessionPath: `${getSessionsRoot()}/../auth.jsonl` })).toBeNull();
    vi.stubEnv("ORU_CODING_AGENT_DIR", "/shared").stubEnv("QUON_CODING_AGENT_DIR", "/shared");
    // Two engines that share a folder must yield one root, or its sessions would be listed twice.
    expect(getSessionRoots()).toEqual(["/shared/sessions"]);
    vi.unstubAllEnvs();
  });
});

describe("reading a session's labels", () => {
  const title = (text: string) => ({ type: "title", title: text });
  const large = toolOutput(300_000);

  // "empty" needs proof: every record was read and is known to be mere metadata. An unfamiliar
  // record counts as content, and a damaged, headerless or overlong file is "unknown", because an
  // unused tab's file may be deleted on the strength of this answer.
  test.each([
    [
      "only metadata",
      [title(""), header(), { type: "label" }, { type: "custom", customType: "session_exit" }],
      "empty",
    ],
    ["an extension's state", [header(), { type: "custom", customType: "other" }], "non-empty"],
    ["a record of a new kind", [header(), { type: "usage" }], "non-empty"],
    ["a cut-off line", [header(), '{"type":"mess'], "unknown"],
    ["no header", [{ type: "model_change" }], "unknown"],
    ["nothing", [], "unknown"],
    ["more metadata than the budget", [header(), { type: "label", text: "x".repeat(1_100_000) }], "unknown"],
  ])("a file with %s", async (_, records, state) => {
    const path = sessionFile(records);
    expect((await readSessionMetadata(path)).contentState).toBe(state);
    expect(await inspectSessionContent(path)).toBe(state);
  });

  test.each([
    ["the latest rename wins", [header(), rename("A"), message("user", "Hi"), rename(" B ")], "B"],
    ["an empty name clears", [header(), rename("A"), rename("")], null],
    ["Quon's title", [title("T"), header()], "T"],
    ["the title of a large file", [title("T"), header(), large], "T"],
    ["the tail clears the head's name", [header(), rename("A"), large, rename("")], null],
    ["the head's name stands without a later one", [header(), rename("A"), large], "A"],
    ["a rename in the middle of a large file", [header(), large, rename("Middle"), large], "Middle"],
  ])("%s", async (_, records, name) => {
    expect((await readSessionMetadata(sessionFile(records))).name).toBe(name);
  });

  const withImage = [
    { type: "text", text: "Look" },
    { type: "image", data: "x".repeat(400_000) },
  ];

  // An emoji takes two UTF-16 units, so a cut by string length would keep 60 of them, not 120, or
  // split one in half.
  test.each([
    ["cut by code points", [message("user", "😀".repeat(200))], `${"😀".repeat(120)}…`],
    [
      "the user's own words",
      [message("user", buildPlanningPrompt(`Plan\n  it${formatAttachedFile("a.c", "int x;")}`))],
      "Plan it",
    ],
    ["from a line longer than the head", [message("user", withImage)], "Look"],
    ["none behind megabytes of output", [toolOutput(1_100_000), message("user", "Late")], null],
  ])("preview: %s", async (_, records, preview) => {
    expect((await readSessionMetadata(sessionFile([header(), ...records]))).preview).toBe(preview);
  });

  test("the first user message is read whole, and a missing file fails nobody", async () => {
    // Each "é" is two bytes in UTF-8, so the text spans 100,000 bytes, and a character split
    // between two reads would show up as a difference.
    const text = "é".repeat(50_000);
    expect(await readFirstUserMessage(sessionFile([header(), message("user", text)]))).toBe(text);
    expect(await readFirstUserMessage("/missing.jsonl")).toBeNull();
    expect(await inspectSessionContent("/missing.jsonl")).toBe("unknown");
  });

  test("a file is read again only when its time differs", async () => {
    const path = sessionFile([header(), rename("A")]);
    await readSessionMetadataCached(path, 1);
    // Overwrites the same path. Time 1 still answers "A" from the cache, and only time 2 makes the
    // new name visible.
    sessionFile([header(), rename("B")], path);
    expect((await readSessionMetadataCached(path, 1)).name).toBe("A");
    expect((await readSessionMetadataCached(path, 2)).name).toBe("B");
  });
});

test("a live file yields its complete entries, unless it is over the limit", async () => {
  // The carriage return is tolerated, while the blank line, the array and the unfinished last line
  // are skipped. The limit is inclusive: a file of exactly that size is read, and one byte less
  // gives null, not a part of the entries.
  const path = sessionFile(['{"a":1}\r', "", "[1]", '{"b":2}', '{"c"']);
  const { size } = statSync(path);
  expect(await readSessionEntries(path, size)).toEqual([{ a: 1 }, { b: 2 }]);
  expect(await readSessionEntries(path, size - 1)).toBeNull();
});
