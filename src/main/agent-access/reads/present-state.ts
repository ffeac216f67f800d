import type { MoneyInvoice, MoneyObligation } from "@shared/records/travel-operations";
import type { TripArrangement, TripOrder } from "@shared/records/trip-operation-state";
import type {
  OperationState,
  TravelOperationsState,
  TripOperationState,
} from "@shared/records/zol-operations";
import { isTripDraft } from "@shared/travel/trip-presentation";

/** After every date. */
const NO_DATE = "9999";

// A state that is too long for an agent, without what is past and what it says twice. The end may still be cut off, so what
// is asked for most comes first.

export function presentState(state: OperationState): object {
  if (state.kind === "trip") return presentPlan(state);
  return state.kind === "travel-operations" ? openMoney(state) : state;
}

function presentPlan({ data, observed, ...state }: TripOperationState): object {
  const { current, versions, orders, ...others } = data;
  const plan = versions.find(({ number }) => number === current);
  const planned = new Map(plan?.items.map((item) => [item.id, item]));
  return {
    leftOut:
      "The trip is long. Earlier plans and the changes between them are left out: data.versions has the current plan alone. observed.items has only what the records of the bookings say otherwise than that plan.",
    data: { current, versions: plan ? [plan] : [], orders: orders.flatMap(openWork), ...others },
    observed: { ...observed, items: observed.items.flatMap((item) => unlike(planned.get(item.id), item)) },
    ...state,
  };
}

/** A draft, or what is known of the bookings that an approved order led to. */
function openWork(order: TripOrder): object | [] {
  if (isTripDraft(order)) return order;
  const { changes: _, ...others } = order;
  const tasks = order.tasks.filter(({ supersededBy }) => !supersededBy);
  return order.status === "cancelled" || tasks.length === 0 ? [] : { ...others, tasks };
}

/** What the record of a booking says otherwise than the plan. */
function unlike(planned: TripArrangement | undefined, item: TripArrangement): object | [] {
  if (!planned) return item;
  const said = new Map(Object.entries(planned).map(([key, value]) => [key, JSON.stringify(value)]));
  const others = Object.entries(item).filter(([key, value]) => JSON.stringify(value) !== said.get(key));
  return others.length > 0 ? { id: item.id, title: item.title, ...Object.fromEntries(others) } : [];
}

function openMoney({ data, ...state }: TravelOperationsState): object {
  const { records, money, ...others } = data.operations;
  const { money_obligation: _charges, invoice: _invoices, ...tables } = records;
  const { summaries, exceptions, obligations, invoices, ...payments } = money;
  return {
    leftOut:
      "There is much of it. Settled charges and invoices are left out; of the others, the next to fall due come first. Read the state of one trip, client or supplier for all that it has.",
    data: {
      operations: {
        money: {
          summaries,
          exceptions,
          obligations: obligations.filter(isOpen).sort(byDueDate),
          invoices: invoices.filter(isOpen),
          ...payments,
        },
        ...others,
        records: tables,
      },
    },
    ...state,
  };
}

const isOpen = (row: MoneyObligation | MoneyInvoice) =>
  row.remaining_minor !== 0 || Boolean(row.supplier_remaining_minor);

const byDueDate = (one: MoneyObligation, other: MoneyObligation) =>
  (one.next_due ?? NO_DATE).localeCompare(other.next_due ?? NO_DATE);
