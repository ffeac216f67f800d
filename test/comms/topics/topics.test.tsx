// @vitest-environment happy-dom

import { CommsTopics } from "@renderer/comms/topics/comms-topics";
import { useAppStore } from "@renderer/store/app-store";
import type { CommsRequest } from "@shared/comms/comms-request";
import type { HostedBinding } from "@shared/hosted/hosted-workspace";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen, waitFor } from "@testing-library/react";
import { StrictMode } from "react";
import { beforeEach, expect, test, vi } from "vitest";

/**
 * The opening words of the text shown in place of the topics. Tests look for it with getByText,
 * which throws when it is absent, so such a line is an assertion by itself.
 */
const GATE = /^Open your connected personal workspace/;
/**
 * One object shared by reference: `connected` holds it, and both beforeEach and the account test
 * write accountId into it. The next status reply then carries the new account without being
 * rebuilt.
 */
const binding = { visibility: "personal", accountId: "ada" } as HostedBinding;
const connected = { ok: true, value: { binding, availability: "connected" } };
/**
 * The digest is the title itself, so replies about different topics never share one. The title
 * also ends up in the heading, which is how tests tell which topic is on screen.
 */
const view = (title: string) => ({ topic: { digest: title, revision: 1, payload: { topic: { title } } } });

/**
 * The stubbed bridge reads `status` and `answer` when it is called, not when it is set up. A test
 * can therefore reassign them after the topics are rendered, and the next request sees the change.
 */
let status: unknown;
let answer: (request: Record<string, unknown>) => unknown;
const notices = new Set<(workspaceId: string) => void>();

const activate = (id: string) => useAppStore.setState({ activeWorkspace: { id } as WorkspaceRecord });
const button = (name: string | RegExp) => screen.getByRole("button", { name });
/**
 * The async form of act also lets promises that the click starts settle, so long as they need no
 * outside trigger. The lines after a press can then look at the result directly.
 */
const press = (name: string | RegExp) => act(async () => button(name).click());
/**
 * The notice names "another", which is neither the active workspace nor one in the list. The
 * topics therefore have to react to a change of any connection, not just to one of their own.
 */
const connectionChanges = () =>
  act(async () => {
    for (const notice of notices) notice("another");
  });

/**
 * Unmounts what an earlier call rendered and mounts the topics anew, so a second call in a test
 * stands for leaving and coming back. Component state is lost in between, while loaded modules and
 * localStorage stay. StrictMode runs effects twice on mounting, so a subscription that isn't
 * undone properly would show up here.
 */
async function openTopics() {
  cleanup();
  await act(async () =>
    renderWithTexts(
      <StrictMode>
        <CommsTopics onBack={() => {}} />
      </StrictMode>,
    ),
  );
}

/**
 * Clearing localStorage doesn't reset modules, which stay loaded from one test to the next. A new
 * account for each test ("ada 0", then "ada 1") keeps anything held by account from reaching the
 * following test.
 */
let accounts = 0;

beforeEach(() => {
  localStorage.clear();
  // Nobody has explained anything yet.
  binding.accountId = `ada ${accounts++}`;
  status = connected;
  // By default a topic's id equals its title, and each request other than "list" gets a view
  // titled after the topic it asked for. Opening "Porto" thus yields the heading "Porto".
  answer = ({ op, topic_id }) =>
    op === "list" ? ["Lisbon", "Porto"].map((title) => ({ id: title, title })) : view(String(topic_id));
  vi.stubGlobal("oruDesktop", {
    ui: { keepText: async () => true },
    hosted: {
      status: async () => status,
      // Three connected workspaces: "mine" is shared, "bens" is personal to another account, and
      // "own" has the very binding that `connected` has. The spreads run at each call, so the
      // entries follow the current accountId.
      catalog: async () => ({
        ok: true,
        value: [
          ["mine", { ...binding, visibility: "agency" }],
          ["bens", { ...binding, accountId: "ben" }],
          ["own", binding],
        ].map(([workspaceId, binding]) => ({
          workspaceId,
          connection: { ...connected.value, binding },
        })),
      }),
      onChanged(notice: () => void) {
        // Handing back the removal matters because this set is never emptied between tests: a view
        // that unsubscribes on unmounting gets no later notices.
        notices.add(notice);
        return () => notices.delete(notice);
      },
    },
    comms: {
      // Passes on just the inner request, with its op and topic_id. Because the function is async,
      // an `answer` that throws and one that returns a rejected promise look the same to the
      // caller: a failed request.
      request: async (request: CommsRequest) => ({
        data: await answer((request as { request: Record<string, unknown> }).request),
      }),
    },
  });
  activate("mine");
  // These names are what the gate's buttons are built from: the id "own" gives "my own", which the
  // test below finds as "Open my own".
  const workspaces = ["mine", "bens", "own"].map((id) => ({ id, name: `my ${id}` }) as WorkspaceRecord);
  useAppStore.setState({ workspaces });
});

// Topics need a personal workspace that is also connected. The first two rows each break one of
// these conditions, the third has no hosted binding at all, and in the last the status itself
// could not be read.
test.each<[string, unknown]>([
  ["offline", { ok: true, value: { binding, availability: "offline" } }],
  [
    "shared",
    { ok: true, value: { binding: { ...binding, visibility: "agency" }, availability: "connected" } },
  ],
  ["local", { ok: true, value: null }],
  ["unknown", { ok: false, error: "offline" }],
])("a workspace that is %s shows no topics, and leads to one that does", async (_name, reply) => {
  status = reply;
  await openTopics();
  screen.getByText(GATE);
  button("Open my own");
});

// The status stub goes on answering "connected" throughout, so the gate can come only from the
// notice. Switching to another workspace and back must not lift it; mounting the topics again
// does.
test("any changed connection closes the topics until they are opened again", async () => {
  await openTopics();
  await press("Lisbon");
  await connectionChanges();
  screen.getByText(GATE);
  act(() => activate("other"));
  await act(async () => activate("mine"));
  screen.getByText(GATE);
  await openTopics();
  expect(screen.queryByText(GATE)).toBeNull();
});

/**
 * Undefined means that the field is not on screen, and an empty string that it is there with
 * nothing in it. The tests below depend on this difference.
 */
const words = () => screen.queryByRole<HTMLTextAreaElement>("textbox", { name: /^Your explanation/ })?.value;
/**
 * Takes the only textbox on screen; getByRole throws if there are two, so just one form with a
 * text field may be open when this is called.
 */
const type = (text: string) => fireEvent.change(screen.getByRole("textbox"), { target: { value: text } });

test("an explanation is there until it is emptied, for its account alone", async () => {
  await openTopics();
  await press("Lisbon");
  await press("Explain or correct");
  type("The deposit is paid.");
  // The same button folds the form away and opens it again. The text has to outlive the field that
  // showed it.
  await press("Explain or correct");
  expect(words()).toBeUndefined();
  await press("Explain or correct");
  expect(words()).toBe("The deposit is paid.");

  // Never presses "Explain or correct", so the field can only be there if a kept text opened the
  // form by itself. That makes the result undefined for a topic without one.
  const comeBack = async () => {
    await openTopics();
    await press("Lisbon");
    return words();
  };
  expect(await comeBack()).toBe("The deposit is paid.");
  await press("Topics");
  await press("Porto");
  // Within one mount the form stays open from topic to topic, but its text belongs to the topic:
  // Porto has an empty field, not Lisbon's words and not a missing field.
  expect(words()).toBe("");
  // Closing the gate and changing workspaces must not cost the text either.
  await connectionChanges();
  act(() => activate("other"));
  act(() => activate("mine"));
  expect(await comeBack()).toBe("The deposit is paid.");

  const { accountId } = binding;
  // Written into the shared binding, so the next status reply names another account. That account
  // finds no text, and the first one finds its own again once the id is restored.
  binding.accountId = "ben";
  expect(await comeBack()).toBeUndefined();
  binding.accountId = accountId;
  expect(await comeBack()).toBe("The deposit is paid.");
  // Emptying the field drops the kept text, so on the next visit the form is closed instead of
  // open and empty.
  type("");
  expect(await comeBack()).toBeUndefined();
});

test("an unsaved explanation outlives reading its topic anew, also when that fails", async () => {
  await openTopics();
  await press("Lisbon");
  await press("Explain or correct");
  type("The deposit is paid.");
  await press("Reload current view");
  expect(words()).toBe("The deposit is paid.");

  const answerWell = answer;
  // With the topic unreadable, its form leaves the screen and `words` gives undefined. The text
  // itself must survive, and it returns with the form as soon as the topic can be read again.
  answer = () => Promise.reject(new Error("offline"));
  await press("Reload current view");
  expect(words()).toBeUndefined();
  answer = answerWell;
  await press("Topics");
  await press("Lisbon");
  expect(words()).toBe("The deposit is paid.");
});

test("what was asked for one topic doesn't disturb another that was opened meanwhile", async () => {
  let answerLate = (_reply: unknown) => {};
  // Keeps the default answer before `answer` is replaced. Calling `answer` inside the replacement
  // would call the replacement itself, without end.
  const answerAtOnce = answer;
  const asked: unknown[] = [];
  answer = (request) => {
    asked.push(request.op);
    if (request.op !== "prepare") return answerAtOnce(request);
    // The reply to "prepare" stays pending until the test calls answerLate, which leaves time to
    // open Porto in between.
    return new Promise((resolve) => {
      answerLate = resolve;
    });
  };
  await openTopics();
  await press("Lisbon");
  await press("Prepare evidence update");
  await press("Topics");
  await press("Porto");
  // Empties the log after Porto has been opened, so that it holds just what the late reply sets
  // off. The expected ["list"] means that the list is refreshed but neither topic is read again.
  asked.length = 0;
  await act(async () => answerLate({}));
  screen.getByRole("heading", { name: "Porto" });
  expect(asked).toEqual(["list"]);
});

test("a late reply doesn't replace the topic that was opened after it", async () => {
  let answerLate = (_reply: unknown) => {};
  const late = new Promise((resolve) => {
    answerLate = resolve;
  });
  const answerAtOnce = answer;
  // Every request about Lisbon waits on this one promise, so its view can arrive only after Porto
  // is on screen.
  answer = (request) => (request.topic_id === "Lisbon" ? late : answerAtOnce(request));
  await openTopics();
  await press("Lisbon");
  await press("Topics");
  await press("Porto");
  // Lisbon's view arrives last. If the latest reply won instead of the latest choice, the heading
  // would now change from Porto to Lisbon.
  await act(async () => answerLate(view("Lisbon")));
  await waitFor(() => screen.getByRole("heading", { name: "Porto" }));
  expect(screen.queryByRole("heading", { name: "Lisbon" })).toBeNull();
});

test("a look at the past is named after what was asked for, not after what the form says by now", async () => {
  const answerAtOnce = answer;
  // Echoes the cutoff as the sign of a historical view. Requests without one get the ordinary
  // answer, so the topic opens normally first.
  answer = (request) =>
    request.cutoff ? { ...view("Lisbon"), cutoff: request.cutoff } : answerAtOnce(request);
  await openTopics();
  await press("Lisbon");
  await press("History");
  fireEvent.change(screen.getByLabelText(/^Cutoff/), { target: { value: "2026-12-24T10:00" } });
  await press("Inspect cutoff");
  screen.getByText(/^Recorded view · /);
  // Changes the form alone. The view on screen was asked for in the former mode, so its label must
  // stay "Recorded view" until "Inspect cutoff" asks again.
  fireEvent.change(screen.getByLabelText("Historical mode"), { target: { value: "retrospective" } });
  screen.getByText(/^Recorded view · /);
  await press("Inspect cutoff");
  screen.getByText(/^Retrospective analysis · /);
});

test("words typed while others are being saved are not taken for saved", async () => {
  const saves: Record<string, unknown>[] = [];
  let answerFirst = (_reply: unknown) => {};
  const first = new Promise((resolve) => {
    answerFirst = resolve;
  });
  const answerAtOnce = answer;
  answer = (request) => {
    if (request.op !== "feedback") return answerAtOnce(request);
    saves.push(request);
    // Holds back the reply to the first save; later ones are answered at once with an id that
    // counts the saves, so the second becomes "feedback:2".
    return saves.length === 1 ? first : { id: `feedback:${saves.length}` };
  };
  await openTopics();
  await press("Lisbon");
  await press("Explain or correct");
  const field = screen.getByRole("textbox", { name: /^Your explanation/ });
  fireEvent.change(field, { target: { value: "One" } });
  await press("Save transcript revision");
  // Typed while "One" is still being saved. The reply that follows confirms "One", not what the
  // field now says.
  fireEvent.change(field, { target: { value: "Two" } });
  await act(async () => answerFirst({ id: "feedback:1" }));
  await press("Save transcript revision");
  await press("Save transcript revision");
  // The second save has no parent, because the reply to "One" came when the field already said
  // "Two". The third repeats a text that was saved as it stood, so it names that save,
  // "feedback:2", as its parent.
  expect(saves.map(({ transcript, parent }) => [transcript, parent])).toEqual([
    ["One", undefined],
    ["Two", undefined],
    ["Two", "feedback:2"],
  ]);
});

test("a topic whose creation went unanswered is there once, however often it is proposed", async () => {
  const items = [{ id: "old", title: "Lisbon" }];
  let isAway = false;
  answer = ({ op, title, topic_id }) => {
    if (isAway) throw new Error("offline");
    // A copy, so that a list handed out earlier doesn't grow when a topic is pushed later.
    if (op === "list") return [...items];
    if (op !== "create") return view(String(topic_id));
    // Stores the topic and then fails, as when a reply is lost on the way. The id is made before
    // the push, with one item in the list, hence "new 1". From here on each request fails, so the
    // list can't be read again until the test clears isAway.
    items.push({ id: `new ${items.length}`, title: String(title) });
    isAway = true;
    throw new Error("offline");
  };
  await openTopics();
  await press("New topic");
  fireEvent.change(screen.getByLabelText("Topic name"), { target: { value: "Lisbon" } });
  await press("Propose topic");
  screen.getByText(/^The request could not finish/);
  isAway = false;
  // The second proposal has to find the topic that the first one made, although the older "old"
  // has the same title. A second creation would push a third item; opening the wrong topic would
  // show "old" in place of "new 1".
  await press("Propose topic");
  await waitFor(() => screen.getByText("new 1"));
  expect(items).toHaveLength(2);
});

test("a new topic has nothing of one whose edit was given up, and the name that was typed for it", async () => {
  const created: unknown[] = [];
  answer = ({ op, title, sources }) => {
    if (op === "list") return [{ id: "Lisbon", title: "Lisbon" }];
    if (op === "create") created.push([title, sources]);
    // The topic being edited has a source, "m1". It must not turn up in the new topic, which is
    // what the empty list in the last expectation checks.
    return { topic: { payload: { topic: { title: "Lisbon", sources: ["m1"] } } } };
  };
  const name = () => screen.getByLabelText<HTMLInputElement>("Topic name");
  await openTopics();
  await press("New topic");
  fireEvent.change(name(), { target: { value: "Porto" } });
  await press("Lisbon");
  await press("Edit topic and source links");
  expect(name().value).toBe("Lisbon");
  // The first press closes the edit that is open, which gives it up; the second opens the form for
  // a new topic, where "Porto" is still waiting.
  await press("New topic");
  await press("New topic");
  expect(name().value).toBe("Porto");
  await press("Propose topic");
  expect(created).toEqual([["Porto", []]]);
});

test("another edit of a topic goes on from the one that waits for review", async () => {
  // Collects what the user proposes and returns it within the pending proposal on each later read,
  // so a second edit can find the first.
  const changes: unknown[] = [];
  const topic = { title: "Lisbon", scope: "personal", sources: ["m1"] };
  answer = ({ op, changes: proposed }) => {
    if (op === "list") return [{ id: "Lisbon", title: "Lisbon" }];
    if (op === "feedback") return { id: "feedback:1" };
    if (op === "propose") changes.push(...(proposed as unknown[]));
    // What the service itself suggests is none of the user's edits.
    const suggested = { key: "$topic", value: { ...topic, title: "Portugal" } };
    // The suggestion comes last and has the same key as an edit may have, so taking simply the
    // last change would yield "Portugal". Before the first edit it is even the only change, and
    // the form must still start with "Lisbon".
    const proposals = [{ id: "p1", payload: { changes: [...changes, suggested] } }];
    return { topic: { revision: 1, payload: { topic } }, proposals };
  };
  const name = () => screen.getByLabelText<HTMLInputElement>("Topic name");
  await openTopics();
  await press("Lisbon");
  await press("Edit topic and source links");
  expect(name().value).toBe("Lisbon");
  fireEvent.change(name(), { target: { value: "Lisbon in April" } });
  await press("Propose topic");
  await press("Edit topic and source links");
  expect(name().value).toBe("Lisbon in April");
});

test("a begun edit goes on from the topic as it is now, also after a look elsewhere", async () => {
  const proposed: unknown[] = [];
  // The topic as the edit begins. "gone" will be missing from the later version, which shows
  // whether the edit keeps an old copy of the whole list or just what the user changed.
  let topic = { digest: "1", revision: 1, payload: { topic: { title: "Lisbon", sources: ["old", "gone"] } } };
  answer = ({ op, expected_revision, changes }) => {
    if (op === "list") return [{ id: "Lisbon", title: "Lisbon" }];
    if (op === "sources") return [{ source_id: "mine", title: "Dates" }];
    // Anything but reading must name the current digest. A proposal based on digest "1" fails once
    // the topic is at "2", so the topic has to be read anew before the edit is sent.
    if (op !== "show" && expected_revision !== topic.digest) throw new Error("The topic has moved on.");
    if (op === "propose") proposed.push(...(changes as { value: unknown }[]).map(({ value }) => value));
    return op === "feedback" ? { id: "feedback:1" } : { topic };
  };
  const edit = async () => {
    await press("Lisbon");
    await press("Edit topic and source links");
  };
  await openTopics();
  await edit();
  fireEvent.change(screen.getByLabelText("Topic name"), { target: { value: "Lisbon in April" } });
  await press("Search indexed messages");
  fireEvent.click(screen.getByRole("checkbox", { name: /Dates/ }));
  // Leaves and returns in the middle of the edit; the ticked message must still be ticked.
  await openTopics();
  await edit();
  expect(screen.getByRole<HTMLInputElement>("checkbox", { name: /Dates/ }).checked).toBe(true);
  // The topic moves on while the form is open, without any notice to the client.
  topic = { digest: "2", revision: 2, payload: { topic: { title: "Portugal", sources: ["old", "new"] } } };
  await press("Propose topic");
  // The edit is applied to the current topic: ["old", "gone"] plus "mine" was the form, ["old",
  // "new"] is the topic now, and the result is ["old", "new", "mine"]. The name the user typed
  // wins over the new title "Portugal".
  expect(proposed).toEqual([
    expect.objectContaining({ title: "Lisbon in April", sources: ["old", "new", "mine"] }),
  ]);
  await press("Topics");
  // Once proposed, the edit is finished, so the form starts from the topic again.
  await edit();
  expect(screen.getByLabelText<HTMLInputElement>("Topic name").value).toBe("Portugal");

  // Closed, an edit is given up.
  fireEvent.change(screen.getByLabelText("Topic name"), { target: { value: "Spain" } });
  await press("New topic");
  await edit();
  expect(screen.getByLabelText<HTMLInputElement>("Topic name").value).toBe("Portugal");
});

test("what is ticked for a new topic stays in sight through the next search", async () => {
  const answerAtOnce = answer;
  // "Monday" is found by two of the searches and "car" finds nothing, which covers a ticked
  // message that is found again and one that isn't.
  const found: Record<string, string[]> = {
    dates: ["Monday", "Friday"],
    hotel: ["Rooms", "Monday"],
    car: [],
  };
  answer = (request) =>
    request.op === "sources"
      ? found[String(request.query)]?.map((title) => ({ source_id: title, title }))
      : answerAtOnce(request);
  // Gives one string for each row, made of its title and its tick, such as "Monday true".
  // Comparing the arrays checks order and duplicates too.
  const search = async (query: string) => {
    fireEvent.change(screen.getByLabelText("Find messages to associate"), { target: { value: query } });
    await press("Search indexed messages");
    return screen
      .queryAllByRole<HTMLInputElement>("checkbox")
      .map((box) => `${box.closest("li")?.querySelector(".font-medium")?.textContent} ${box.checked}`);
  };
  await openTopics();
  await press("New topic");
  expect(await search("dates")).toEqual(["Monday false", "Friday false"]);
  fireEvent.click(screen.getByRole("checkbox", { name: /Monday/ }));
  // Monday was second among the hits for "hotel", but as a ticked message it comes first, and only
  // once.
  expect(await search("hotel")).toEqual(["Monday true", "Rooms false"]);
  expect(await search("car")).toEqual(["Monday true"]);
  fireEvent.click(screen.getByRole("checkbox", { name: /Monday/ }));
  // Without its tick, nothing holds Monday in the list when a search doesn't find it.
  expect(await search("car")).toEqual([]);
});

test("a new topic is there another day, with the messages that were ticked in every search", async () => {
  async function anotherDay() {
    // Makes the next imports evaluate their modules afresh, like a restarted app. Only what was
    // stored outside the modules can carry the form over, and the fixed account "ada" lets the
    // second store find it.
    vi.resetModules();
    const { createTopics } = await import("@renderer/comms/topics/topics");
    const { createGate } = await import("@renderer/comms/topics/gate");
    return createTopics(false, "ada", createGate()).store;
  }
  const rows = ["a", "b", "c"].map((id) => ({
    source_id: id,
    title: id,
    account: "",
    source_at: "",
    text: "",
  }));
  const store = await anotherDay();
  const edit = (change: object) => store.setState(({ form }) => ({ form: { ...form, ...change } }));
  edit({ name: "Porto", found: rows.slice(0, 2) });
  edit({ sources: ["a"] });
  // This search replaces the rows, and "a" is not among them. Its row must be kept all the same,
  // or the ticked id would have no title to show.
  edit({ found: rows.slice(2) });
  const { form } = (await anotherDay()).getState();
  // Of the rows "a", "b" and "c" only "a" was ticked, so it alone comes back. toMatchObject
  // compares the length of arrays as well, so a leftover "b" or "c" would fail.
  expect(form).toMatchObject({ name: "Porto", sources: ["a"], found: [rows[0]] });
});
