import {
  addDays,
  dateValid,
  type GroceryDraft,
  type GroceryFeedback,
  type GrocerySources,
  type GroceryState,
  type GroceryWeek,
  proposeWeek,
  relevantSource,
  validateSources,
  weekStart,
} from "@morlex/planning";
import { changeRow, rowsOf } from "../records/records";
import { insist, insistCurrent, insistFound, Refusal } from "../refusal";
import { ACCOUNT, type Workspace } from "../service";

const WEEKS_AHEAD = 52;

const EMPTY: GroceryState = {
  format: 1,
  revision: 1,
  weeks: [],
  stock: [],
  sources: { coverage: [], calendar: [], reminders: [], orders: [] },
  feedback: [],
  policy: { people: 4, anchor: "2026-01-04", capCents: 25_000 },
};

const readState = ({ state }: Workspace): GroceryState =>
  state.get("groceries", "all") ?? structuredClone(EMPTY);

const describe = (state: GroceryState) => ({ state, canWrite: true, canApprove: true, canImport: true });

/** Only a household has a plan. */
function insistHousehold({ profile }: Workspace): void {
  if (profile !== "family") throw new Refusal(403, "scope");
}

export function readGroceries(workspace: Workspace) {
  insistHousehold(workspace);
  return describe(readState(workspace));
}

/** Outlines for the year ahead; weeks that are there already stay. */
function initialize(state: GroceryState, start: string): void {
  insist(dateValid(start));
  for (let ahead = 0; ahead < WEEKS_AHEAD; ahead++) {
    const first = addDays(weekStart(start), ahead * 7);
    if (state.weeks.some((week) => week.start === first)) continue;
    const context = { people: state.policy.people, awayDays: 0, guestMeals: 0, skip: false, reason: "" };
    const draft: GroceryDraft = { items: [], context, removed: [], notes: "" };
    const week: GroceryWeek = { start: first, merchant: "Corner Market", draft, versions: [] };
    state.weeks.push({ ...week, draft: proposeWeek(state, week) });
  }
  state.weeks.sort((a, b) => (a.start < b.start ? -1 : 1));
}

function accept(state: GroceryState, week: GroceryWeek): void {
  week.versions.push({
    number: week.versions.length + 1,
    actor: ACCOUNT.label,
    acceptedAt: new Date().toISOString(),
    draft: structuredClone(week.draft),
    source: relevantSource(state, week),
  });
}

function acceptSources(sources: unknown): GrocerySources {
  try {
    validateSources(sources);
    return sources;
  } catch {
    throw new Refusal(422, "invalid_sources");
  }
}

/** What lists show of the week stands in its record. */
function mirror(workspace: Workspace, { start, versions, draft }: GroceryWeek): void {
  const row = rowsOf(workspace, "grocery_week").find(({ values }) => values.starts_on === start);
  if (!row) return;
  changeRow(workspace, row, {
    plan_status: versions.length > 0 ? "accepted" : "outline",
    accepted_versions: versions.length,
    item_count: draft.items.length,
  });
}

export function runGroceryCommand(workspace: Workspace, body: unknown) {
  insistHousehold(workspace);
  const { type, expected, requestId: _requestId, ...input } = Object(body);
  const state = readState(workspace);
  insistCurrent(expected === state.revision);
  const weekOf = () => insistFound(state.weeks.find(({ start }) => start === input.week));

  if (type === "initialize") initialize(state, input.start);
  else if (type === "save-week") weekOf().draft = input.draft;
  else if (type === "accept-week") accept(state, weekOf());
  else if (type === "sources") {
    state.sources = acceptSources(input.sources);
  } else if (type === "stock") {
    insist(typeof input.name === "string" && input.name.trim());
    state.stock = [
      { ...input, observedAt: new Date().toISOString() },
      ...state.stock.filter(({ name }) => name !== input.name),
    ];
  } else if (type === "feedback") {
    const item = input.kind && insistFound(weekOf().draft.items.find(({ id }) => id === input.itemId));
    const remark: GroceryFeedback = { ...input, ...(item && { item }) };
    state.feedback = [...(state.feedback ?? []), remark];
  } else throw new Refusal(422, "unsupported");

  state.revision++;
  workspace.state.set("groceries", "all", state);
  if (input.week) mirror(workspace, weekOf());
  return describe(state);
}
