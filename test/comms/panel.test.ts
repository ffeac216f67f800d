/*
 * Drives the Comms panel without a screen or a host. Its requests stay open until the test answers
 * them by kind, so replies can come late, out of order or as failures. The tests start an action
 * without awaiting it, answer what it asked for, and then look at the store: which reply counts,
 * when the buttons are locked, and which words the user gets to see.
 */
import { setImmediate } from "node:timers/promises";
import { allowClassification, processOlder } from "@renderer/comms/sections/classification";
import { createPanel, isPanelBusy } from "@renderer/comms/sections/panel";
import { listItem } from "@renderer/comms/sections/section-replies";
import { type Section, sectionItems } from "@renderer/comms/sections/sections";
import type { CommsEnvelope, CommsRequest } from "@shared/comms/comms-request";
import { i18n } from "@shared/i18n/translate";
import { afterEach, expect, test, vi } from "vitest";

// Restored after each test, so that a test that fails with the fake clock on doesn't pass it to
// the next.
afterEach(() => vi.useRealTimers());

/** A panel whose requests wait for their answer. */
function openPanel(landing: Section = "attention") {
  // Holds only the requests still open, oldest first, while the list below keeps all that were
  // ever made.
  const waiting: { input: CommsRequest; settle(reply: object | Error): void }[] = [];
  const asked: CommsRequest[] = [];
  const panel = createPanel(landing, (input) => {
    asked.push(input);
    return new Promise<CommsEnvelope>((resolve, reject) => {
      const settle = (reply: object | Error) =>
        reply instanceof Error ? reject(reply) : resolve(reply as CommsEnvelope);
      waiting.push({ input, settle });
    });
  });
  /** Answers the oldest open request of the kind. */
  async function answer(kind: CommsRequest["kind"], reply: object | Error = {}) {
    // New requests are added at the end, so the first match is the oldest. When two of a kind are
    // open, the test thereby answers the superseded one first.
    const index = waiting.findIndex(({ input }) => input.kind === kind);
    if (index < 0) throw new Error(`No open request for ${kind}`);
    waiting.splice(index, 1)[0]!.settle(reply);
    // Gives the panel's promise callbacks time to run, so the store is up to date when the caller
    // looks at it.
    await setImmediate();
  }
  const state = () => panel.store.getState();
  // The store keeps errors and notes as functions of the translator, not as finished text. Where
  // there is none, this gives undefined.
  const words = (name: "error" | "note") => state()[name]?.(i18n.t);
  return { panel, asked, answer, state, words, kinds: () => asked.map(({ kind }) => kind) };
}

/**
 * Parsed with the panel's own schema, so an item made here equals one that came in a reply,
 * defaults included.
 */
const item = (id: string) => listItem.parse({ id });

/**
 * The tests expect the panel's texts below in its place: what the host says in an error isn't
 * shown as it is.
 */
const failure = new Error("The host's own words");
const UNAVAILABLE = "Comms is unavailable. Check the local CLI and its index.";
const NOT_CHANGED = "The local review change did not complete. Reload before retrying.";

test("only the newest section's reply is shown, and choosing the section again reads it anew", async () => {
  const { panel, answer, state, words } = openPanel();
  void panel.load();
  panel.changeSection("topics");
  // The reply belongs to the section that was just left. It is dropped, and the panel stays busy
  // because the topics are still being read.
  await answer("attention", { lanes: { to_do: { items: [{ id: "late" }] } } });
  expect([state().data, isPanelBusy(state())]).toEqual([{}, true]);
  await answer("groups", { items: [{ id: "topic" }] });
  expect([sectionItems(state(), state().data), isPanelBusy(state())]).toEqual([[item("topic")], false]);

  panel.changeSection("topics");
  // The old list is cleared at once and doesn't wait for the reply, so a failed reading can't
  // leave it standing as if it were fresh.
  expect(state().data).toEqual({});
  await answer("groups", failure);
  expect([words("error"), isPanelBusy(state())]).toEqual([UNAVAILABLE, false]);
});

test("a page of conversations is dropped when the list was read anew meanwhile", async () => {
  const { panel, answer, state, kinds } = openPanel("conversations");
  const first = { items: [{ id: "a" }], next_cursor: "2" };
  const loaded = () => state().data.conversations?.items.map(({ id }) => id);
  void panel.load();
  await answer("conversations", first);
  void panel.loadMoreConversations();
  void panel.loadMoreConversations();
  // The second call for more finds the first still running and sends nothing: one request for the
  // list, one for the page.
  expect(kinds()).toHaveLength(2);
  void panel.load();
  // Two requests are open now, and the older one is the page. It continues a list that is being
  // read anew, so "b" isn't added. Once the list is back, the same page is asked for again and
  // joined on.
  await answer("conversations", { items: [{ id: "b" }] });
  expect([loaded(), isPanelBusy(state())]).toEqual([["a"], true]);
  await answer("conversations", first);
  void panel.loadMoreConversations();
  await answer("conversations", { items: [{ id: "b" }] });
  expect([loaded(), isPanelBusy(state())]).toEqual([["a", "b"], false]);
});

test("a reading that ends during a change leaves the buttons locked", async () => {
  const { panel, answer, state, words } = openPanel();
  const selected = item("a");
  void panel.select(selected);
  void panel.load();
  void panel.mutate({ kind: "itemState", id: "a", state: "confirm" });
  // Only the reading has ended. If its end unlocked the buttons, a second change could start while
  // the first is still open.
  await answer("attention");
  expect(isPanelBusy(state())).toBe(true);
  await answer("itemState", failure);
  // A failed change keeps the item selected, so the user can try again from where they were.
  expect([isPanelBusy(state()), words("error"), state().selected]).toEqual([false, NOT_CHANGED, selected]);

  void panel.mutate({ kind: "itemState", id: "a", state: "confirm" });
  await answer("itemState");
  expect(state().selected).toBeNull();
  // A change that went through closes the item and reads the section again. When that reading
  // fails, the words are those of a failed reading, not of a failed change.
  await answer("attention", failure);
  expect([isPanelBusy(state()), words("error")]).toEqual([false, UNAVAILABLE]);
});

test("a created contact opens, and a directory that can't be read again is no failed creation", async () => {
  const { panel, answer, state } = openPanel("people");
  panel.store.setState({ form: "person" });
  // Adding a contact takes three requests in turn: the directory is looked through, the contact is
  // created, and the directory is read again.
  void panel.addPerson("Carla");
  await answer("cloudPeople");
  await answer("cloudPersonCreate", { data: { person: { id: "p1", name: "Carla" } } });
  // The contact exists by now. The failed reading is marked on the directory alone, and the form
  // closes as after any success.
  await answer("cloudPeople", failure);
  expect(state()).toMatchObject({
    selected: { id: "p1", name: "Carla", cloudId: "p1" },
    form: null,
    error: null,
    cloudFailed: true,
  });
});

test("whoever is signed out when they add a contact is told so, also where they can sign in", async () => {
  const { panel, answer, state, words } = openPanel("people");
  panel.store.setState({ form: "person" });
  void panel.addPerson("Carla");
  // This fails the look at the directory, so no contact is created, and the form stays open with
  // what was typed. The directory is read again all the same, which takes the second answer.
  await answer("cloudPeople", new Error("sign-in-again"));
  expect([words("error"), state().form]).toEqual(["Sign in to Morlex again to continue.", "person"]);
  await answer("cloudPeople", new Error("sign-in-again"));
  expect(state()).toMatchObject({ cloudFailed: true, isOffline: false });
});

/** The hosted contacts, as the host replies them. */
const directory = (...ids: string[]) => ({ data: { people: ids.map((id) => ({ id, name: "Ben" })) } });

test("saving a contact again after a lost answer opens the one that was created, and only then makes another", async () => {
  const { panel, answer, state, words, kinds } = openPanel("people");
  void panel.addPerson("Ben ");
  // The panel keeps in mind who was there under this name before the creation. That is what makes
  // a later newcomer recognisable.
  await answer("cloudPeople", directory("old"));
  await answer("cloudPersonCreate", failure);
  await answer("cloudPeople", failure);
  expect([words("error"), state().selected]).toEqual([NOT_CHANGED, null]);

  void panel.addPerson("Ben");
  // "new" wasn't there at the first look, so it must come from the creation whose answer was lost.
  // It is opened, and no second one is created. The blank behind the first "Ben " makes no
  // difference.
  await answer("cloudPeople", directory("old", "new"));
  expect(state().selected).toMatchObject({ cloudId: "new" });
  await answer("cloudPeople");
  void panel.addPerson("Ben");
  // The lost creation is settled, so the same directory now leads to a new contact: two creations
  // for three attempts.
  await answer("cloudPeople", directory("old", "new"));
  await answer("cloudPersonCreate", { data: { person: { id: "another" } } });
  expect(state().selected).toMatchObject({ cloudId: "another" });
  expect(kinds().filter((kind) => kind === "cloudPersonCreate")).toHaveLength(2);
});

test("a change that ends after the user has moved on leaves the new section alone", async () => {
  const { panel, answer, state } = openPanel("people");
  void panel.addPerson("Carla");
  await answer("cloudPeople");
  panel.changeSection("attention");
  const selected = item("a");
  void panel.select(selected);
  // The contact was created, but the user is in another section by now. Opening it would take away
  // the item they have selected since.
  await answer("cloudPersonCreate", { data: { person: { id: "p1" } } });
  expect(state().selected).toBe(selected);
});

test("what the user opens during a change stays open", async () => {
  const { panel, answer, state } = openPanel("people");
  panel.toggleReview();
  void panel.select(item("a"));
  void panel.mutate({ kind: "personCandidateReject", id: "a" });
  const selected = item("b");
  void panel.select(selected);
  panel.store.setState({ form: "person" });
  await answer("personCandidateReject");
  // The change was about "a", so its end closes neither "b" nor the form, both opened while it
  // ran.
  expect(state()).toMatchObject({ selected, form: "person" });

  void panel.mutate({ kind: "personCandidateReject", id: "b" });
  await answer("personCandidateReject");
  // This time the item the change was about is still the selected one, so it is closed. The form
  // is not part of the change and stays.
  expect(state()).toMatchObject({ selected: null, form: "person" });
});

test("a task that is made of the conversation in the reader is in the list at once", async () => {
  const { panel, answer, state } = openPanel();
  void panel.requestFromFeed({ kind: "actionCreate", id: "a", title: "Call" });
  // The list is read again after the creation, and the next line could not answer that request if
  // it hadn't been made.
  await answer("actionCreate");
  await answer("attention", { lanes: { to_do: { items: [{ id: "call" }] } } });
  expect(sectionItems(state(), state().data)).toEqual([item("call")]);
});

test("only the context of the topic that is still open is shown", async () => {
  const { panel, answer, state, words } = openPanel("topics");
  void panel.select(item("one"));
  void panel.select(item("two"));
  // Answers for the topic chosen first, after the second was opened. Without a check, its evidence
  // would stand under the wrong topic.
  await answer("context", { evidence: [{ excerpt: "one" }] });
  expect(state().context).toBeNull();
  await answer("context", { evidence: [{ excerpt: "two" }] });
  expect(state().context?.evidence).toEqual([{ excerpt: "two" }]);
  void panel.select(item("gone"));
  await answer("context", failure);
  expect(words("error")).toBe("Could not load this context. The group may have changed.");
});

test("the hosted contacts follow the search, and only its last words count", async () => {
  const { panel, asked, answer, state } = openPanel("people");
  panel.search("a");
  panel.search("ad");
  // Each keystroke sends its own request, and this answers the one for "a". It no longer fits what
  // is typed, so the list stays empty.
  await answer("cloudPeople", directory("a"));
  expect(state().contacts).toEqual([]);
  await answer("cloudPeople", directory("ad"));
  expect(state().contacts).toMatchObject([{ id: "ad" }]);
  panel.search("");
  // With nothing typed, the directory is asked for without any search words instead of with empty
  // ones.
  expect(asked.at(-1)).toEqual({ kind: "cloudPeople" });
});

test("sources are refreshed once at a time, and a partial refresh says so", async () => {
  const { panel, answer, words, kinds } = openPanel();
  void panel.refresh();
  void panel.refresh();
  // The second press sends nothing while the first is under way.
  expect(kinds()).toEqual(["refresh"]);
  await answer("refresh", { partial: true });
  expect(words("note")).toBe("Source refresh was partial. Check coverage before relying on this view.");
  // After the sources, the connections and the section in sight are read again. Both are answered
  // here before the next refresh begins.
  await answer("connections");
  await answer("attention");
  void panel.refresh();
  await answer("refresh", failure);
  expect(words("note")).toBe("Refresh failed or timed out. Check comms doctor locally.");
});

test("every five minutes the section in sight is read, until the panel is closed", async () => {
  // The fake clock has to be in place before the panel starts, or its timer would run on the real
  // one.
  vi.useFakeTimers();
  const { panel, answer, state, kinds } = openPanel();
  const stop = panel.start();
  panel.changeSection("topics");
  const before = kinds().length;
  vi.advanceTimersByTime(300_000);
  // The timer reads the section that is open when it fires, not the one the panel started with.
  expect(kinds().slice(before)).toEqual(["groups", "connections"]);
  stop();
  vi.advanceTimersByTime(600_000);
  // Ten minutes would have brought two more rounds, so stopping has ended the timer for good.
  expect(kinds()).toHaveLength(before + 2);
  // answer() waits for setImmediate, so the real timers are put back before it is called.
  vi.useRealTimers();
  await answer("groups", { items: [{ id: "late" }] });
  expect(state().data).toEqual({});
});

test("older messages are only looked through with the user's consent, which can be taken back", async () => {
  const { panel, answer, asked, state, words } = openPanel();
  void processOlder(panel);
  // The lack of consent comes as an ordinary reply, not as an error. The panel asks for consent
  // and is free again, so the user can act on it.
  await answer("classifyOlder", { operation: "ai_consent_required" });
  expect([state().consent, words("note"), isPanelBusy(state())]).toEqual([
    false,
    "Allow Gmail AI classification before processing older messages.",
    false,
  ]);
  void allowClassification(panel, true);
  await answer("aiConsentGrant", { gmail: true });
  // The consent shown is what the host's reply says of it, not merely what was pressed.
  expect([state().consent, words("note")]).toEqual([true, "Gmail AI classification allowed."]);
  void processOlder(panel);
  // The counts may come as a number or as text, and both end up in the same sentence.
  await answer("classifyOlder", { operation: "index", classification: { processed: 1, calls: "3" } });
  expect(words("note")).toBe("Processed 1 message · 3 Ziv calls");
  await answer("attention");

  void allowClassification(panel, false);
  // Taking consent back is a request of its own and has to carry an explicit confirmation.
  expect(asked.at(-1)).toEqual({ kind: "aiConsentRevoke", confirm: true });
  await answer("aiConsentRevoke", { gmail: false });
  expect([state().consent, words("note")]).toEqual([false, "Gmail AI classification is off."]);
});
