/*
 * Holds the grocery plan of a household as one state and changes it by commands. A command passes
 * the checks of household, shape and revision in that order, then alters the state in memory;
 * after that the revision goes up, the state is stored and the weeks are copied into the records.
 * Reads and commands answer with the same description of the whole state, so a sender learns the
 * revision that its next command has to name.
 */
import {
  addDays,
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
import { insist, insistCurrent, insistFound, Refusal } from "../refusal";
import { ACCOUNT, type Workspace } from "../service";
import { type GroceryCommand, groceryCommand } from "./grocery-command";
import { recordSources, recordWeeks } from "./grocery-records";

type Command<Type> = Extract<GroceryCommand, { type: Type }>;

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

/**
 * The copy matters because commands change the state in place. Without it the first command would
 * write into EMPTY, and other workspaces would start from that.
 */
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
  for (let ahead = 0; ahead < WEEKS_AHEAD; ahead++) {
    // Steps of 7 days from the start of a week keep the weeks aligned: ahead 0 is the week of the
    // given day, ahead 51 lies 357 days later.
    const first = addDays(weekStart(start), ahead * 7);
    if (state.weeks.some((week) => week.start === first)) continue;
    const context = { people: state.policy.people, awayDays: 0, guestMeals: 0, skip: false, reason: "" };
    const draft: GroceryDraft = { items: [], context, removed: [], notes: "" };
    const week: GroceryWeek = { start: first, merchant: "Corner Market", draft, versions: [] };
    state.weeks.push({ ...week, draft: proposeWeek(state, week) });
  }
  // Starts such as 2026-01-04 sort by date as plain text. The sort is needed when the new weeks
  // begin before those already there.
  state.weeks.sort((a, b) => (a.start < b.start ? -1 : 1));
}

/**
 * Versions are numbered from 1 by their place in the list, so none may be taken out. The draft is
 * copied to keep the accepted one apart from the week's own.
 */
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

/** The planner goes by the day that the text begins with, which has to be the household's. */
const householdTime = () =>
  new Date().toLocaleString("sv", { timeZone: "America/New_York" }).replace(" ", "T");

/**
 * Name and unit together are the key: a new count replaces the old one of the same pair, while the
 * same name in another unit stays as its own entry.
 */
function recordStock(state: GroceryState, { name, unit, onHand, inbound }: Command<"stock">): void {
  const others = state.stock.filter((entry) => entry.name !== name || entry.unit !== unit);
  state.stock = [{ name, unit, onHand, inbound, observedAt: householdTime() }, ...others];
}

/** A remark on an item keeps it as it was accepted. */
function remarkOf({ week, note, kind, itemId }: Command<"feedback">, planned: GroceryWeek): GroceryFeedback {
  if (!kind) return { week, note };
  // Looks in the last accepted version and not in the draft, so a remark on an item of a week that
  // was never accepted is refused.
  const item = insistFound(planned.versions.at(-1)?.draft.items.find(({ id }) => id === itemId));
  return { week, note, kind, itemId: item.id, item };
}

export function runGroceryCommand(workspace: Workspace, body: unknown) {
  insistHousehold(workspace);
  insist(groceryCommand.safeParse(body).success);
  const command = body as GroceryCommand;
  const state = readState(workspace);
  // The sender names the revision that it saw, which keeps it from writing over a later change.
  // For a workspace without a stored plan that is 1, from EMPTY.
  insistCurrent(command.expected === state.revision);
  const weekOf = (start: string) => insistFound(state.weeks.find((week) => week.start === start));

  if (command.type === "initialize") initialize(state, command.start);
  else if (command.type === "save-week") weekOf(command.week).draft = command.draft as GroceryDraft;
  else if (command.type === "accept-week") accept(state, weekOf(command.week));
  else if (command.type === "stock") recordStock(state, command);
  else if (command.type === "feedback") {
    state.feedback = [...(state.feedback ?? []), remarkOf(command, weekOf(command.week))];
  } else {
    state.sources = acceptSources(command.sources);
    recordSources(workspace, state.sources);
  }

  state.revision++;
  workspace.state.set("groceries", "all", state);
  // Runs after each command, whatever its type, since the status of a week is judged from the
  // whole state and not from its draft alone.
  recordWeeks(workspace, state);
  return describe(state);
}
