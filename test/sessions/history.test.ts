import { join } from "node:path";
import { getSessionsRoot } from "@main/sessions/oru-paths";
import { readForkPointsCached } from "@main/sessions/quon-fork-points";
import { withStoppedAnswers } from "@main/sessions/quon-stopped-answers";
import { readSessionLineage } from "@main/sessions/session-lineage-reader";
import { trimGetMessagesResponse, trimMessagePayload } from "@main/sessions/trim-messages";
import type { AgentMessage } from "@shared/engine/messages";
import { forkPointForUserMessage, normalizeForkMessages } from "@shared/sessions/fork-point";
import { buildPlanningPrompt } from "@shared/sessions/planning-preamble";
import { buildLineageTree } from "@shared/sessions/session-lineage";
import { freshHome } from "@test/support/sandbox";
import { describe, expect, test, vi } from "vitest";
import { header, message, sessionFile } from "./records";

const reply = (messages: AgentMessage[]) => ({ success: true, data: { messages } });

describe("lineage", () => {
  const stored = (name: string, records: unknown[]) =>
    sessionFile(records, join(getSessionsRoot(), "--app--", name));

  test("forks hang under their parents; orphans are roots; headerless and nested files are left out", async () => {
    freshHome();
    const parent = stored("a.jsonl", [header()]);
    stored("b.jsonl", [header({ parentSession: parent })]);
    stored("c.jsonl", [header({ parentSession: "/gone.jsonl" })]);
    stored("d.jsonl", [message("user", "No header")]);
    stored("a/subagent.jsonl", [header()]);
    expect(buildLineageTree(await readSessionLineage())).toMatchObject([
      { sessionId: "a", projectPath: "/work/app", children: [{ sessionId: "b" }] },
      { sessionId: "c", children: [] },
    ]);
  });

  test("a store over the cap is cut, with one warning", async () => {
    freshHome();
    const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
    for (let index = 0; index < 2000; index++) stored(`${index}.jsonl`, [header()]);
    await readSessionLineage();
    expect(warn).not.toHaveBeenCalled();
    stored("one-more.jsonl", [header()]);
    expect(await readSessionLineage()).toHaveLength(2000);
    expect(warn).toHaveBeenCalledOnce();
  });
});

describe("fork points", () => {
  test("only user messages with an id and a text count, and a grown file is read again", async () => {
    const records = [
      header(),
      message("user", "One", { id: "1" }),
      message("user", "No id"),
      message("user", " ", { id: "2" }),
    ];
    const path = sessionFile(records);
    expect(await readForkPointsCached(path)).toEqual([{ entryId: "1", text: "One" }]);
    sessionFile([...records, message("user", "Two", { id: "3" })], path);
    expect(await readForkPointsCached(path)).toHaveLength(2);
  });

  test("a compacted chat is aligned with the points from its end", () => {
    const points = normalizeForkMessages([
      { entryId: "e1", text: "Again" },
      { entryId: "", text: "dropped" },
      { id: "e2", content: buildPlanningPrompt("Again") },
    ]);
    const user = (id: string, content: string) => ({ id, role: "user", content });
    expect(forkPointForUserMessage([user("m", "Again ")], "m", points)?.entryId).toBe("e2");
    expect(forkPointForUserMessage([user("m", "Other")], "m", points)).toBeUndefined();
    expect(
      forkPointForUserMessage(
        ["a", "b", "c"].map((id) => user(id, "Again")),
        "a",
        points,
      ),
    ).toBeUndefined();
  });
});

describe("stopped answers", () => {
  const stopped = (id: string, parentId: string | null, timestamp: unknown) =>
    message("assistant", id, { id, parentId }, { stopReason: "aborted", timestamp });
  const history = [
    { role: "user", content: "u1", timestamp: 10 },
    { role: "assistant", content: "a1", timestamp: 20 },
    { role: "user", content: "u2", timestamp: 30 },
  ];

  test.each([
    ["go back to their places", [stopped("x", null, 25), stopped("y", "x", "40")], "u1 a1 x u2 y"],
    ["stay out on an abandoned branch", [stopped("x", null, 25), stopped("y", null, 26)], "u1 a1 y u2"],
    ["are not doubled", [stopped("x", null, 20)], "u1 a1 u2"],
    [
      "stay out before the history or without a time",
      [stopped("x", null, 5), stopped("y", "x", "soon")],
      "u1 a1 u2",
    ],
    ["survive a circle of parents", [stopped("x", "y", 25), stopped("y", "x", 26)], "u1 a1 x y u2"],
  ])("%s", async (_, records, order) => {
    const { data } = await withStoppedAnswers(reply(history), sessionFile([header(), ...records]));
    expect(data?.messages?.map(({ content }) => content).join(" ")).toBe(order);
  });
});

describe("trimming for the page", () => {
  test("only the newest 150 messages go out", () => {
    const messages = Array.from({ length: 400 }, (_, index) => ({ id: String(index) }));
    expect(trimGetMessagesResponse(reply(messages)).data).toEqual({
      messages: messages.slice(250),
      truncatedFromStart: true,
      totalMessageCount: 400,
    });
    expect(trimGetMessagesResponse(reply(messages.slice(250))).data?.truncatedFromStart).toBe(false);
  });

  test("each overlong field is cut with its own note", () => {
    const [long, kept] = ["x".repeat(100_000), "x".repeat(80_000)];
    const image = (size: number) =>
      ({ type: "image", mimeType: "image/png", data: "x".repeat(size) }) as const;
    const content = [{ type: "text", text: long } as const, image(2_000_000), image(2_000_001)];
    expect(
      trimMessagePayload({
        content,
        thinking: long,
        result: kept,
        toolCalls: [{ arguments: long, result: long }, 7],
      }),
    ).toEqual({
      content: [
        { type: "text", text: `${kept}\n\n… truncated 20000 characters for UI performance` },
        image(2_000_000),
        { ...image(0), _omitted: true },
      ],
      thinking: `${kept}…`,
      result: kept,
      toolCalls: [{ arguments: `${kept}…`, result: `${kept}\n\n… truncated 20000 characters` }, 7],
    });
  });
});
