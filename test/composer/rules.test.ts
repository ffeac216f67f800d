// @vitest-environment happy-dom
import { formatGitStatus } from "@renderer/chat/review/git-status-badge";
import { chatProjectSelection } from "@renderer/composer/pickers/chat-project-selection";
import {
  filterModels,
  MODEL_RECENCY_STORAGE_KEY,
  readModelRecency,
  recordModelUse,
  sortModelsByRecency,
} from "@renderer/composer/pickers/model-list";
import { stepThinkingLevel, thinkingLevels } from "@renderer/composer/pickers/thinking-levels";
import { detectMention, mentionedPath } from "@renderer/composer/popups/mention";
import { PromptRecall } from "@renderer/composer/prompt-recall";
import { rankFileResults } from "@shared/files/rank-file-results";
import { joinTranscript } from "@shared/voice/voice-composer";
import { allSpeechFixed, segmentPaused } from "@shared/voice/voice-speech-coverage";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { describe, expect, test } from "vitest";

/** A bar is the caret; two of them enclose a selection. */
function field(text: string) {
  const selectionStart = text.indexOf("|");
  return {
    value: text.replaceAll("|", ""),
    selectionStart,
    selectionEnd: Math.max(selectionStart, text.lastIndexOf("|") - 1),
  };
}

test.each([
  ["@|", { start: 0, query: "" }],
  ["see @dep| now", { start: 4, query: "dep" }],
  ["one\n@a/b.ts|", { start: 4, query: "a/b.ts" }],
  ["me@example|", null],
  ["@a@b|", null],
  ["@dep |", null],
  ["@d|ep|", null],
])("the mention in %j", (text, mention) => {
  expect(detectMention(field(text))).toEqual(mention);
});

test.each([
  ["the agent's folder", "/work/shop", "/work/shop/docs/read me.md", "docs/read me.md"],
  ["that folder on Windows", "C:\\shop", "C:\\shop\\docs\\read me.md", "docs/read me.md"],
  ["another repository", "/work/shop", "/work/api/docs/read me.md", "/work/api/docs/read me.md"],
  [
    "a repository within the agent's",
    "/work/shop",
    "/work/shop/api/docs/read me.md",
    "/work/shop/api/docs/read me.md",
  ],
])("a file in %s is mentioned so that the agent finds it", (_, folder, path, mentioned) => {
  const file = { name: "read me.md", path, relativePath: "docs/read me.md", matchType: "filename" } as const;
  expect(mentionedPath(file, folder)).toBe(mentioned);
});

test("files are ranked by name, then by the shorter path", () => {
  const ranked = ["a/Plan", "z/x/plan", "plan.md", "planet", "a-plan", "x"];
  const results = ranked.toReversed().map((path) => ({
    path,
    relativePath: path,
    name: path.split("/").at(-1)!,
    matchType: "filename" as const,
  }));
  expect(rankFileResults(results, "PLAN").map(({ path }) => path)).toEqual([
    "a/Plan",
    "z/x/plan",
    "planet",
    "plan.md",
    "a-plan",
    "x",
  ]);
});

describe("prompt recall", () => {
  const history = ["first", "second"];

  test("stops at the oldest prompt and comes back to the draft", () => {
    const recall = new PromptRecall();
    expect(recall.older(field("my|\ndraft"), history)).toBe("second");
    expect(recall.older(field("second|"), history)).toBe("first");
    expect(recall.older(field("first|"), history)).toBe("first");
    expect(recall.draftText("first")).toBe("my\ndraft");
    expect(recall.newer(field("first|"), history)).toBe("second");
    expect(recall.newer(field("second|"), history)).toBe("my\ndraft");
    expect(recall.newer(field("my\ndraft|"), history)).toBeNull();
  });

  test("leaves the arrows to the caret inside a text and in a selection", () => {
    const recall = new PromptRecall();
    expect(recall.older(field("a\nb|"), history)).toBeNull();
    expect(recall.older(field("|a|"), history)).toBeNull();
    expect(recall.older(field("|"), [])).toBeNull();
    recall.older(field("|"), history);
    expect(recall.newer(field("a|\nb"), history)).toBeNull();
  });

  test("gives the draft back when the history was emptied meanwhile", () => {
    const recall = new PromptRecall();
    recall.older(field("mine|"), history);
    expect(recall.newer(field("second|"), [])).toBe("mine");
  });
});

describe("models", () => {
  const models = ["small-4", "large_4.1", "tiny"].map((id) => ({ provider: "acme", id }));
  const ids = (list: { id: string }[]) => list.map(({ id }) => id);
  const seven = ["off", "minimal", "low", "medium", "high", "xhigh", "max"];

  test.each([
    [
      ["high", "off", "low"],
      ["off", "high", "low"],
    ],
    [["off", ""], seven],
    [undefined, seven],
  ])("the levels for the efforts %j", (efforts, levels) => {
    expect(thinkingLevels({ provider: "p", id: "m", thinking: { efforts } })).toEqual(levels);
  });

  test.each([
    ["max", 1, "max"],
    ["off", -1, "off"],
    ["low", 1, "medium"],
    ["other", 1, "off"],
    ["other", -1, "off"],
  ] as const)("from %s a step of %i leads to %s", (from, step, to) => {
    expect(stepThinkingLevel(seven, from, step)).toBe(to);
  });

  test.each([
    ["4 LARGE", ["large_4.1"]],
    ["cme/mall", ["small-4"]],
    ["-./: ", ids(models)],
  ])("the search for %j", (query, found) => {
    expect(ids(filterModels(models, query))).toEqual(found);
  });

  test.each(["{", "[1]", "null", '{"acme/tiny":"late"}'])(
    "the stored recency %s counts as none",
    (stored) => {
      localStorage.setItem(MODEL_RECENCY_STORAGE_KEY, stored);
      expect(readModelRecency()).toEqual({});
    },
  );

  test("the one chosen last comes first", () => {
    recordModelUse(models[2]!, 1);
    recordModelUse(models[1]!, 2);
    expect(ids(sortModelsByRecency(models, readModelRecency()))).toEqual(["large_4.1", "tiny", "small-4"]);
  });
});

test("the home folder's workspace is no project, once that folder is known", () => {
  const workspace = { path: "/home/ada/" } as WorkspaceRecord;
  expect(chatProjectSelection(workspace, "/home/ada")).toBeNull();
  expect(chatProjectSelection(workspace, "")).toBe(workspace);
});

test.each(
  Object.entries({ "??": "NEW", AM: "ADD", MD: "DEL", " M": "MOD", MM: "STG", RM: "REN", UU: "CHG" }),
)("the git status %j reads %s", ([index = "", worktree = ""], badge) => {
  expect(formatGitStatus({ index, worktree, isStaged: !" ?".includes(index) })).toBe(badge);
});

test("a transcript is joined without gaps", () => {
  expect(joinTranscript("", " a ", "b")).toBe("a b");
});

test("a stretch of speech has paused as soon as the pause is reached", () => {
  const state = { everSawSpeech: true, segmentHasSpeech: true, lastVoiceAt: 100 };
  expect([599, 600].map((now) => segmentPaused(state, now, 500))).toEqual([false, true]);
  expect([state, { ...state, segmentHasSpeech: false }].map(allSpeechFixed)).toEqual([false, true]);
});
