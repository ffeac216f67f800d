import {
  type GroceryDraft,
  type GroceryGroup,
  type GrocerySources,
  type GroceryWeek,
  localToday,
  proposeWeek,
  same,
  weekStart,
} from "@morlex/planning";
import { readKept } from "@renderer/util/kept-drafts";
import { isBegunName } from "@renderer/util/typed-name";
import { keepText } from "@renderer/util/unsaved-text";
import { t } from "@shared/i18n/translate";
import type { ZolResult } from "@shared/records/zol-result";
import type { Unsubscribe } from "@shared/util/emitter";
import { createStaleGuard } from "@shared/util/stale-guard";
import { createStore } from "zustand";
import { addItem, type NewItem, onNewerWeek, withoutNameless } from "./draft-edits";
import {
  type GroceryCommand,
  type GrocerySnapshot,
  mayCommand,
  newerSnapshot,
  weekOf,
} from "./grocery-commands";
import { type GroceryRemark, isRecorded, isTyped, readKeptRemark } from "./kept-remark";
import { type KeptWeek, readKeptWeek } from "./kept-week";
import { createSendOnce, type GroceryRequest } from "./send-once";
import type { GroceryTarget } from "./use-grocery-navigation";

type GroceryTab = "past" | "current" | "future";

/** What decides how all of the plan is shown. */
export interface ShownPlan {
  snapshot: GrocerySnapshot | null;
  /** The code of the last failure. */
  error: string | null;
  reading: boolean;
  /** A command or a collection of sources is under way. */
  working: boolean;
  tab: GroceryTab;
  /** The Sunday of the selected week. */
  selected: string;
  /** The selected week as edited; none while it is as it was stored. */
  draft: GroceryDraft | null;
  /** How the week was stored when its edits began, or went on from somebody else's change. */
  basis: GroceryDraft | null;
  /** The edits went on from somebody else's change of the week. */
  isOvertaken: boolean;
}

/** The plan with what is typed into the forms around it, which outlasts a look at another tab. */
interface GroceryPlanState extends ShownPlan {
  /** Which month Past and Upcoming show; empty for all. */
  month: string;
  /** The item as it is typed. It names its week once the user has gone to another one. */
  added: { name: string; group: GroceryGroup; week?: string };
  stock: { name: string; unit: string; onHand: string; inbound: string };
  feedback: GroceryRemark;
}

const NO_ITEM: GroceryPlanState["added"] = { name: "", group: "other" };
const NO_STOCK: GroceryPlanState["stock"] = { name: "", unit: "", onHand: "", inbound: "" };
const NO_FEEDBACK: GroceryRemark = { note: "", kind: "", itemId: "" };

/** After these errors the connection may no longer see the plan. */
const CONNECTION_LOST = ["access-denied", "disconnected"];

/** The plan without the forms, so that a key typed into one of them draws no more than that form. */
export const shownPlan = ({ added, stock, feedback, month, ...shown }: GroceryPlanState): ShownPlan => shown;

/** The selected week as the editor shows it. */
export function editedWeek({ snapshot, selected, draft }: ShownPlan): GroceryWeek | undefined {
  const week = snapshot ? weekOf(snapshot.state, selected) : undefined;
  return week && draft ? { ...week, draft } : week;
}

export const isDirty = ({ draft }: ShownPlan): boolean => draft !== null;

/** A typed item is saved with its week. One typed for another week waits until the user is back there, or adds it here. */
export const isItemTyped = ({ selected, added: { name, week = selected } }: GroceryPlanState): boolean =>
  name.trim() !== "" && week === selected;

const isConflict = (answer: ZolResult<unknown>) => !answer.ok && answer.error === "conflict";

const answerOf = <Value>(reply: Promise<ZolResult<Value>>): Promise<ZolResult<Value>> =>
  reply.catch(() => ({ ok: false, error: "unavailable", definitive: false }));

type Collect = () => Promise<ZolResult<GrocerySources | null>>;

/** One workspace's grocery plan, and the unsaved draft of one of its weeks. */
export function createGroceryPlan(workspaceId: string, target: GroceryTarget | null) {
  const first = target?.workspaceId === workspaceId ? target : null;
  const store = createStore<GroceryPlanState>()(() => ({
    snapshot: null,
    error: null,
    reading: false,
    working: false,
    tab: "current",
    selected: first?.week ?? weekStart(localToday()),
    draft: null,
    basis: null,
    isOvertaken: false,
    month: "",
    added: NO_ITEM,
    stock: NO_STOCK,
    feedback: NO_FEEDBACK,
  }));
  const { getState: get, setState: set } = store;
  const { groceries, zol } = oruDesktop;
  let shown = false;
  const reads = createStaleGuard();
  const sendOnce = createSendOnce((request) => answerOf(groceries.command(workspaceId, request)), carriedOut);
  let followed = first?.nonce;
  let lastAsked = get().selected;
  /** The week that was asked for waits for the one that the user is at, and comes only when they discard their edits. */
  let isWaiting = false;
  let thisWeek = weekStart(localToday());
  /** Names the household whose plan is shown, and under it what is typed there. */
  let keptKey: string | null = null;
  const remarkKey = (key: string) => `${key} remark`;
  store.subscribe(({ selected: week, draft, basis, feedback }, before) => {
    if (!keptKey) return;
    if (draft !== before.draft || basis !== before.basis)
      keepText(keptKey, draft && basis && JSON.stringify({ week, draft, basis } satisfies KeptWeek));
    if (feedback !== before.feedback)
      keepText(remarkKey(keptKey), isTyped(feedback) ? JSON.stringify(feedback) : null);
  });

  /** Until it is undone, replies still count. */
  function show(): Unsubscribe {
    shown = true;
    return () => {
      shown = false;
    };
  }

  /** What was typed before the window closed is there again with the plan. */
  function resume({ authorityId, workspaceId: household, state }: GrocerySnapshot): void {
    const key = JSON.stringify(["grocery-week", workspaceId, authorityId, household]);
    if (key === keptKey) return;
    const kept = readKept(key, readKeptWeek);
    const remark = readKept(remarkKey(key), readKeptRemark);
    // Edits of another household stay with that one.
    keptKey = key;
    set({
      draft: null,
      added: NO_ITEM,
      feedback: remark && !isRecorded(state, remark) ? remark : NO_FEEDBACK,
    });
    if (!kept || !weekOf(state, kept.week)) return;
    // The week that was asked for has to wait.
    followed = undefined;
    const { week: selected, draft, basis } = kept;
    set({ tab: "current", selected, draft, basis, isOvertaken: false });
  }

  /** Unsaved edits stay, unless the plan has them by now, and go on from what somebody else has saved. */
  function take(read: GrocerySnapshot): void {
    const snapshot = newerSnapshot(get().snapshot, read);
    resume(snapshot);
    const { selected, draft, basis } = get();
    const stored = weekOf(snapshot.state, selected)?.draft;
    if (!draft || !stored || !basis || same(stored, basis)) {
      set({ snapshot, draft: same(draft, stored) ? null : draft });
      return;
    }
    const merged = onNewerWeek(basis, draft, stored);
    set({ snapshot, draft: same(merged, stored) ? null : merged, basis: stored, isOvertaken: true });
  }

  function carriedOut(request: GroceryRequest, reply: GrocerySnapshot): void {
    if (!shown) return;
    // Edits go on from what the user has saved, which is no change by somebody else.
    if (request.type === "save-week")
      set({ basis: weekOf(reply.state, request.week)?.draft ?? null, isOvertaken: false });
    take(reply);
  }

  /** Brings into sight what somebody else has changed. */
  async function renew(): Promise<void> {
    const reply = await answerOf(groceries.read(workspaceId));
    if (shown && reply.ok) take(reply.value);
  }

  async function load(): Promise<void> {
    keepUp();
    const isNewest = reads.begin();
    set({ reading: true });
    const reply = await answerOf(groceries.read(workspaceId));
    if (!shown || !isNewest()) return;
    const { snapshot } = get();
    if (reply.ok) {
      set({ reading: false, error: null });
      take(reply.value);
    } else {
      const isLost = CONNECTION_LOST.includes(reply.error);
      set({ reading: false, error: reply.error, snapshot: isLost ? null : snapshot });
    }
  }

  /** Nothing when it failed, or when nobody waits for it any more. */
  async function work<Value>(ask: () => Promise<ZolResult<Value>>): Promise<{ value: Value } | null> {
    set({ working: true, error: null });
    const reply = await answerOf(ask());
    if (!shown) return null;
    set({ working: false });
    if (reply.ok) return reply;
    set({ error: reply.error });
    return null;
  }

  async function send(input: GroceryCommand, basis: GrocerySnapshot): Promise<ZolResult<GrocerySnapshot>> {
    // A read under way would bring the state before the command.
    reads.drop();
    set({ reading: false });
    const answer = await sendOnce(input, basis.state.revision);
    if (isConflict(answer)) await renew();
    return answer;
  }

  /** `basis` is what the command was built on: the host refuses it when the plan has changed since. */
  async function command(input: GroceryCommand, basis = get().snapshot): Promise<GrocerySnapshot | null> {
    if (!basis || !mayCommand(basis, input.type)) return null;
    const reply = await work(() => send(input, basis));
    return reply?.value ?? null;
  }

  /** Sends a form and empties it, unless the user has typed on meanwhile. */
  async function submit(form: "stock" | "feedback", input: GroceryCommand): Promise<void> {
    const { [form]: typed } = get();
    if (!(await command(input)) || get()[form] !== typed) return;
    // The next remark is mostly on the same week.
    set(({ feedback: { week } }) =>
      form === "stock" ? { stock: NO_STOCK } : { feedback: { ...NO_FEEDBACK, week } },
    );
  }

  const amountOf = (text: string) => (text === "" ? null : Number(text));

  function saveStock(): Promise<void> {
    const { name, unit, onHand, inbound } = get().stock;
    const amounts = { onHand: amountOf(onHand), inbound: amountOf(inbound) };
    return submit("stock", { type: "stock", name, unit, ...amounts });
  }

  /** From all that is known, also from an amount at home that was typed and not saved yet. */
  async function suggest(): Promise<void> {
    const { stock, selected } = get();
    if (stock.name.trim() && stock.unit.trim() && (stock.onHand || stock.inbound)) await saveStock();
    if (shown && get().selected === selected) edit((week, state) => proposeWeek(state, week));
  }

  /** Adds one of something to the selected week. */
  function add(item: Omit<NewItem, "unit">): void {
    // The unit is stored, in the language in which it was added.
    edit(({ draft }) => addItem(draft, { ...item, unit: t("groceries.itemUnit") }));
    // What was found by its first letters is not to be added a second time.
    const { name } = get().added;
    if (isItemTyped(get()) && isBegunName(name, item.name)) set({ added: NO_ITEM });
  }

  function addTyped(): void {
    add(get().added);
    set({ added: NO_ITEM });
  }

  async function save(): Promise<GrocerySnapshot | null> {
    if (isItemTyped(get())) addTyped();
    edit(({ draft }) => withoutNameless(draft));
    const week = editedWeek(get());
    if (!week) return null;
    const saved = await command({ type: "save-week", week: week.start, draft: week.draft });
    if (saved) {
      set({ draft: null });
      isWaiting = false;
    }
    return saved;
  }

  async function accept(): Promise<void> {
    const { selected: week, snapshot } = get();
    const basis = isDirty(get()) || isItemTyped(get()) ? await save() : snapshot;
    if (basis) await command({ type: "accept-week", week }, basis);
  }

  const refresh = () => groceries.refreshSources(workspaceId);

  /** The host joins what it collects with the plan of that moment, so after a change elsewhere it collects once more. */
  async function collect(ask: Collect, isRepeated = false): Promise<ZolResult<unknown>> {
    const { snapshot } = get();
    const collected = await answerOf(ask());
    if (!shown || !collected.ok || !collected.value || !snapshot?.canImport) return collected;
    const answer = await send({ type: "sources", sources: collected.value }, snapshot);
    return isConflict(answer) && !isRepeated ? collect(refresh, true) : answer;
  }

  async function connect(): Promise<void> {
    if (await work(() => zol.connect(workspaceId))) await load();
  }

  /** Each week has a draft of its own, so the unsaved one has to be clean. */
  function showWeek(selected: string): void {
    const { selected: left, added } = get();
    const { week = left, ...item } = added;
    set({ selected, draft: null, added: week === selected ? item : { ...item, week } });
    isWaiting = false;
    // Whoever goes to the week that has just ended stays there.
    thisWeek = weekStart(localToday());
  }

  /**
   * A plan left open goes on to the new week with the calendar, but not away from unsaved edits, nor from another week
   * that the user has gone to.
   */
  function keepUp(today = localToday()): void {
    const { tab, selected } = get();
    const week = weekStart(today);
    if (week === thisWeek || tab !== "current" || isDirty(get())) return;
    // What is typed goes along: the user has not left its week.
    if (selected === thisWeek) set({ selected: week });
    thisWeek = week;
  }

  /**
   * The tab of the selected week, pressed where it is shown already, leads to this week. So it does for whoever has gone
   * back to the list that the selected week stands in, and is done with that one.
   */
  function showTab(tab: GroceryTab): void {
    const { tab: shownTab, selected, feedback } = get();
    const week = weekStart(localToday());
    const list = selected < week ? "past" : "future";
    const isDone = shownTab === (tab === shownTab ? "current" : list);
    if (tab !== shownTab) set({ tab, feedback: isTyped(feedback) ? feedback : NO_FEEDBACK });
    if (isDone && !isDirty(get())) showWeek(week);
    keepUp();
  }

  function discard(): void {
    const { error } = get();
    if (isWaiting) followed = undefined;
    if (isItemTyped(get())) set({ added: NO_ITEM });
    // Nothing is left that somebody else's change could stand against.
    set({ draft: null, error: error === "conflict" ? null : error });
    keepUp();
  }

  /** Whoever closes the application without saving gives up all that is typed here. */
  function discardAll(): void {
    discard();
    set({ added: NO_ITEM, feedback: NO_FEEDBACK });
  }

  function selectWeek(selected: string): void {
    if (isDirty(get())) return;
    showWeek(selected);
    set({ tab: "current" });
  }

  /** Goes where another screen has asked for, once for each request. */
  function follow(target: GroceryTarget | null): void {
    if (target?.workspaceId !== workspaceId || target.nonce === followed) return;
    followed = target.nonce;
    // Who asks for the same week again has only been away, and goes on with the grocery that they were typing.
    isWaiting = isDirty(get()) || (isItemTyped(get()) && target.week === lastAsked);
    lastAsked = target.week;
    if (!isWaiting) selectWeek(target.week);
  }

  function edit(change: (week: GroceryWeek, state: GrocerySnapshot["state"]) => GroceryDraft): void {
    const { snapshot, draft: edited } = get();
    const week = editedWeek(get());
    if (!snapshot || !week) return;
    const draft = change(week, snapshot.state);
    const stored = weekOf(snapshot.state, week.start)?.draft ?? null;
    const begins = edited ? {} : { basis: stored, isOvertaken: false };
    const isUndone = same(draft, stored);
    if (isUndone) isWaiting = false;
    set({ draft: isUndone ? null : draft, ...begins });
  }

  return {
    store,
    set,
    show,
    load,
    renew,
    command,
    submit,
    saveStock,
    suggest,
    add,
    addTyped,
    save,
    accept,
    edit,
    discard,
    discardAll,
    importSources: () => work(() => collect(() => groceries.importSources(workspaceId))),
    refreshSources: () => work(() => collect(refresh)),
    connect,
    selectWeek,
    showTab,
    keepUp,
    follow,
  };
}

export type GroceryPlan = ReturnType<typeof createGroceryPlan>;
