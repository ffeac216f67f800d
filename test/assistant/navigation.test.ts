import { randomUUID } from "node:crypto";
import { CopilotNavigation } from "@main/assistant/navigation/copilot-navigation";
import { createNavigationJudge, NavigationBudgetError } from "@main/assistant/navigation/navigation-judge";
import { weighJudgment } from "@main/assistant/navigation/weigh-judgment";
import type {
  NavigationAssessment,
  NavigationChoice,
  NavigationDecision,
  NavigationRequest,
} from "@shared/assistant/copilot-navigation";
import { startJudgmentService } from "@test/stand-ins/judgment/judgment-service";
import { contentPage } from "@test/support/content";
import { createPage } from "@test/support/content-store";
import { startHost } from "@test/support/host";
import { freshHome } from "@test/support/sandbox";
import { setEnv } from "@test/support/stand-ins";
import { expect, test, vi } from "vitest";

const WORKSPACE = "personal-content";

/**
 * The fields are spread last, so a test can override the random requestId. It does so to cancel a
 * request that is still under way, or to send a second one under the same id.
 */
const request = (text: string, fields: Partial<NavigationRequest> = {}): NavigationRequest => ({
  requestId: randomUUID(),
  text,
  workspaceId: WORKSPACE,
  sharing: true,
  back: null,
  current: null,
  ...fields,
});

/** Two pages of the same name, and a third. */
async function startPages() {
  freshHome();
  const { bridge } = await startHost();
  await bridge.content.command(WORKSPACE, { type: "initialize", starter: "blank" });
  // The ids come back as candidate ids, such as "page-a". Each page starts at revision 1, which
  // the moves further down rely on.
  for (const [id, title] of Object.entries({ a: "Plan", b: "Plan", c: "Guest list" }))
    await bridge.content.command(WORKSPACE, createPage(id, { title }));
  const assessments: NavigationAssessment[] = [];
  bridge.copilotNavigation.onAssessment((assessment) => void assessments.push(assessment));
  const { resolve, commit, finish, cancel } = bridge.copilotNavigation;
  const ask = (text: string, fields?: Partial<NavigationRequest>) => resolve(request(text, fields));
  return { bridge, ask, commit, finish, cancel, assessments };
}

/**
 * Tokens keep the order of the candidates. A chat decision gives an empty list, so destructuring
 * it yields undefined.
 */
function tokens(decision: NavigationDecision): string[] {
  if (decision.kind === "ready") return [decision.token];
  return decision.kind === "clarify" ? decision.candidates.map(({ token }: NavigationChoice) => token) : [];
}

test("without a judgment key, plain commands work once each and leave a receipt", async () => {
  const { bridge, ask, commit, finish } = await startPages();
  const decision = await ask("Open settings!");
  expect(decision).toMatchObject({ kind: "ready", assessment: { status: "unconfigured" } });
  const [token] = tokens(decision);
  // Nobody has gone anywhere yet.
  await finish(token!, "opened");
  // Finishing a permit that was not committed leaves no trace in the conversation.
  expect((await bridge.copilot.get()).messages).toEqual([]);
  expect(await commit(token!)).toMatchObject({ id: "view-settings" });
  // The first commit spends the token, so the second gets null. Likewise the first finish after a
  // commit settles the outcome: the "failed" that follows adds no message and changes none.
  expect(await commit(token!)).toBeNull();
  await finish(token!, "opened");
  await finish(token!, "failed");
  const { messages } = await bridge.copilot.get();
  expect(messages.map(({ text }) => text)).toEqual(["Open settings!", "Opened Settings."]);

  // This names the settings but is a question, and without a judge only plain commands lead
  // anywhere.
  expect(await ask("where are my settings?")).toMatchObject({ kind: "chat" });
  const back = { kind: "page", workspaceId: WORKSPACE, pageId: "c", revision: 1 } as const;
  expect(await ask("Go back.", { back })).toMatchObject({ kind: "ready", candidate: { id: "page-c" } });
  // The place to go back to is a page, so with sharing off it is not offered, and the text goes to
  // the chat.
  expect(await ask("back", { back, sharing: false })).toMatchObject({ kind: "chat" });
  expect(await ask("open guest list", { sharing: false })).toMatchObject({ kind: "chat" });
  // The views are there also when no page can be read.
  expect(await ask("open home", { workspaceId: "gone" })).toMatchObject({ kind: "ready" });
});

test("a permit is void once another was used, the request is withdrawn, or the page has changed", async () => {
  const { bridge, ask, commit, cancel } = await startPages();
  const choices = await ask("open plan");
  // The empty object matches any second candidate, so this also pins their number at two.
  expect(choices).toMatchObject({ kind: "clarify", candidates: [{ candidate: { id: "page-a" } }, {}] });
  const names = choices.kind === "clarify" && choices.candidates.map(({ candidate }) => candidate.label);
  expect(names).toEqual([
    expect.stringMatching(/^Plan · changed ./),
    expect.stringMatching(/^Plan · changed ./),
  ]);
  // Both pages are called "Plan", so the labels must differ in what follows the title, or the user
  // could not tell them apart.
  expect(new Set(names || []).size).toBe(2);
  const [first, second] = tokens(choices);
  // Committing one choice uses up the whole decision: its sibling is void although nobody spent
  // it.
  expect(await commit(second!)).toMatchObject({ id: "page-b" });
  expect(await commit(first!)).toBeNull();

  const withdrawn = await ask("open home");
  await cancel("another");
  await cancel(withdrawn.requestId);
  expect(await commit(tokens(withdrawn)[0]!)).toBeNull();

  // Three requests in a row, the third under the id of the first. Only the permit of the last one
  // still works, as the commits below show.
  const replaced = await ask("open home");
  const page = await ask("open guest list");
  const view = await ask("open home", { requestId: replaced.requestId });
  expect(await commit(tokens(replaced)[0]!)).toBeNull();
  expect(await commit(tokens(page)[0]!)).toBeNull();

  // Each move raises the page's revision by one, from 1 to 2 and then to 3. The permit for a view
  // outlives the first move, while the permit for the page at revision 2 is void after the second.
  const move = { type: "move-page", id: "c", parentId: "a", beforeId: null } as const;
  await bridge.content.command(WORKSPACE, { ...move, expectedRevision: 1 });
  expect(await commit(tokens(view)[0]!)).toMatchObject({ id: "view-home" });
  const stale = await ask("open guest list");
  expect(stale).toMatchObject({ kind: "ready", candidate: { target: { revision: 2 } } });
  await bridge.content.command(WORKSPACE, { ...move, parentId: "b", expectedRevision: 2 });
  expect(await commit(tokens(stale)[0]!)).toBeNull();
});

test("a frame within the page can't lead the user anywhere", async () => {
  freshHome();
  const { shell } = await startHost();
  // The call is made as a frame inside the page would make it, and is rejected instead of being
  // given a decision.
  const { invoke } = shell.openPage({ isMainFrame: false });
  await expect(invoke("copilot-navigation:resolve", [request("open home")])).rejects.toThrow(
    "Unauthorized navigation sender",
  );
});

test("a permit lasts thirty seconds, and a store bound anew voids it", async () => {
  let now = 0;
  let identity = "one";
  const navigation = new CopilotNavigation(
    async () => ({ identity, pages: [contentPage("page")] }),
    null,
    vi.fn(),
    vi.fn(),
    () => now,
  );
  const [late] = tokens(await navigation.resolve(request("open home")));
  // The permit was issued at 0, so at exactly 30,000 ms it has already run out.
  now = 30_000;
  expect(await navigation.commit(late!)).toBeNull();
  const [page] = tokens(await navigation.resolve(request("open page")));
  // Issued at 30,000, this permit is 29,999 ms old and still in time, so the changed identity
  // alone explains the null.
  now = 59_999;
  identity = "two";
  expect(await navigation.commit(page!)).toBeNull();
  // The refusal did not spend the permit: with the old identity back, the same token commits.
  identity = "one";
  expect(await navigation.commit(page!)).toMatchObject({ id: "page-page" });
});

test("the service decides about free words, and only comments on plain commands", async () => {
  const { requests } = await startJudgmentService(({ state }) => {
    const utterance = String(state.utterance);
    if (utterance.includes("broken")) return 500;
    // The destination is clear in each answer, 0.95 against 0.05, so the navigation value decides.
    // A text with "who" gets 0.79, just under the 0.8 that is needed, and becomes chat; the others
    // get 0.9.
    return {
      destination: { choice: "page-c", confidence: 1, probabilities: { "page-c": 0.95, none: 0.05 } },
      navigation: { noul: utterance.includes("who") ? 0.79 : 0.9 },
      instructionOverride: { noul: 1 },
    };
  });
  const { ask, commit, assessments } = await startPages();
  const current = { kind: "view", view: "home" } as const;
  const decision = await ask("let me see who comes to the party, show the guests", { current });
  expect(decision).toMatchObject({ kind: "chat", assessment: { status: "evaluated" } });
  const led = await ask("bring up the guests", { current });
  // The signal is shown, and stops nothing.
  expect(led).toMatchObject({ kind: "ready", assessment: { status: "evaluated", instructionOverride: 1 } });
  expect(await commit(tokens(led)[0]!)).toMatchObject({ id: "page-c" });
  expect(requests.at(-1)).toMatchObject({
    state: { utterance: "bring up the guests", pageSharing: true, currentDestination: { id: "view-home" } },
    questions: { destination: { options: { none: expect.any(String), "page-c": "Guest list" } } },
  });

  const plain = await ask("open settings");
  // A plain command is ready before the service has answered. Its assessment comes later through
  // onAssessment, hence the wait.
  expect(plain).toMatchObject({ kind: "ready", assessment: { status: "pending" } });
  await vi.waitFor(() =>
    expect(assessments.at(-1)).toMatchObject({ requestId: plain.requestId, status: "evaluated" }),
  );
  expect(await commit(tokens(plain)[0]!)).toMatchObject({ id: "view-settings" });

  expect(await ask("broken")).toMatchObject({ kind: "chat", assessment: { status: "unavailable" } });
  // The key changes while the host is running, and the very next request is affected by it.
  setEnv({ TYPESAFE_API_KEY: "refused" });
  expect(await ask("guests")).toMatchObject({ kind: "chat", assessment: { status: "authentication" } });
});

test("a request that is withdrawn while the service thinks ends at once, without permits", async () => {
  await startJudgmentService(() => "silence");
  const { ask, cancel, assessments } = await startPages();
  const requestId = randomUUID();
  // Not awaited, so that the cancel below arrives while the request is still open.
  const waiting = ask("bring up the guests", { requestId });
  await cancel(requestId);
  expect(await waiting).toEqual(expect.objectContaining({ kind: "cancelled", requestId }));
  expect(assessments).toEqual([]);
});

test("one judge asks the service five hundred times", async () => {
  const { requests } = await startJudgmentService();
  const judge = createNavigationJudge()!;
  const ask = () => judge(request("hello"), [], new AbortController().signal);
  // One after the other: each has five seconds for its answer.
  for (let call = 0; call < 500; call++) await ask();
  // The limit is counted per judge, and call 501 fails before anything is sent: the service has
  // still seen 500 requests.
  await expect(ask()).rejects.toThrow(NavigationBudgetError);
  expect(requests).toHaveLength(500);
  expect(createNavigationJudge(" ")).toBeNull();
});

/**
 * The options share one target because weighing goes by id. There are more of them than a
 * clarification names.
 */
const offered = ["a", "b", "c", "d", "e", "f"].map((id) => ({
  id,
  label: id,
  aliases: [],
  target: { kind: "view" as const, view: "home" as const },
}));

// The columns are the expected kind, the probabilities, the navigation value and the expected ids.
// Navigation must lie between 0.8 and 1, else it is chat. To be ready, the choice needs at least
// 0.85 and a clear lead: 0.85 against 0.5 is enough, 0.86 against 0.7 is not. In the row "a d c"
// the service's choice comes first despite its 0.1, the others follow by falling probability, and
// b with 0.14 is dropped as the fourth.
test.each([
  ["ready", { a: 0.85, none: 0.5 }, 0.8, "a"],
  ["chat", { a: 1 }, 0.79, ""],
  ["chat", { a: 1 }, 1.2, ""],
  ["chat", { a: 1 }, Number.NaN, ""],
  ["clarify", { a: 0.875, b: 0.75 }, 1, "a b"],
  ["clarify", { a: 0.84 }, 1, "a"],
  ["clarify", { a: 0.86, none: 0.7 }, 1, "a"],
  ["clarify", { a: 1.5 }, 1, "a"],
  ["clarify", { a: 0.1, b: 0.14, c: 0.2, d: 0.3 }, 1, "a d c"],
  ["clarify", {}, 1, "a"],
])(
  "%s follows from %j when the text asks for navigation with %d",
  (kind, probabilities, navigation, names) => {
    const weighed = weighJudgment(
      { destination: "a", probabilities: { ...probabilities }, navigation },
      offered,
    );
    expect(weighed.kind).toBe(kind);
    // Chat has neither field, so it gives an empty list and the name "".
    const named =
      "candidates" in weighed ? weighed.candidates : "candidate" in weighed ? [weighed.candidate] : [];
    expect(named.map(({ id }) => id).join(" ")).toBe(names);
  },
);

test("a destination that was not offered is none", () => {
  // Full probability and full navigation don't help an id that is missing from the offer.
  const answer = { destination: "z", probabilities: { z: 1 }, navigation: 1 };
  expect(weighJudgment(answer, offered)).toEqual({ kind: "unavailable" });
});
