import type { CreationFlowState } from "@shared/records/pending-writes";
import type { CreationFlow, FlowDraft } from "@shared/records/zol-create-flow";
import type { ZolEntity } from "@shared/records/zol-model";
import { isCalendarDay } from "@shared/util/calendar-day";
import { routeLegsOf } from "./flow-validation";

const SHOWN_DESTINATIONS = 3;

/** What the user can go on with. */
export interface FlowDraftEntry {
  draft: FlowDraft;
  /** "pending" was submitted, with an open outcome; "pages" has its records, and only pages are missing. */
  status: "draft" | "pending" | "pages";
}

const newestFirst = <Item>(items: Item[], timeOf: (item: Item) => number) =>
  items.toSorted((left, right) => timeOf(right) - timeOf(left));

/** One entry for each request, submitted ones first. A submitted request stands above its last autosave. */
export function resumableFlowEntries(
  drafts: FlowDraft[],
  pending: CreationFlowState["pending"],
): FlowDraftEntry[] {
  const entries = new Map<string, FlowDraftEntry>();
  for (const draft of newestFirst(drafts, ({ updatedAt }) => updatedAt)) {
    const { requestId } = draft.input;
    if (!entries.has(requestId)) entries.set(requestId, { draft, status: "draft" });
  }
  for (const { input, saved } of pending) {
    const updatedAt = entries.get(input.requestId)?.draft.updatedAt ?? 0;
    entries.set(input.requestId, {
      draft: { input, step: 0, updatedAt },
      status: saved ? "pages" : "pending",
    });
  }
  const ordered = newestFirst([...entries.values()], ({ draft }) => draft.updatedAt);
  return [
    ...ordered.filter(({ status }) => status !== "draft"),
    ...ordered.filter(({ status }) => status === "draft"),
  ];
}

export interface DraftReference {
  entity: string;
  recordId: string;
}

export const draftReferenceKey = ({ entity, recordId }: DraftReference) => JSON.stringify([entity, recordId]);

/** What tells one draft from another. Only ids are stored, so titles have to be read. */
export interface FlowDraftContext {
  name: string;
  /** The client and the first destinations. */
  references: DraftReference[];
  moreDestinations: number;
  dates: string[];
}

const isDate = (value: unknown): value is string => typeof value === "string" && isCalendarDay(value);

export function flowDraftContext(
  { input }: FlowDraft,
  { fields, titleField }: ZolEntity,
  flow: CreationFlow,
): FlowDraftContext {
  const { values } = input;
  const { type, entity: clientEntity } = fields.client_id ?? {};
  const { client_id: clientId } = values;
  const client =
    type === "ref" && clientEntity && typeof clientId === "string" && clientId
      ? [{ entity: clientEntity, recordId: clientId }]
      : [];
  const destinations = routeLegsOf(flow, input)
    .map(({ destinationId }) => destinationId)
    .filter(Boolean);
  return {
    name: String(values[titleField ?? "name"] ?? "").trim(),
    references: [
      ...client,
      ...destinations.slice(0, SHOWN_DESTINATIONS).map((recordId) => ({ entity: "place", recordId })),
    ],
    moreDestinations: Math.max(0, destinations.length - SHOWN_DESTINATIONS),
    dates: [...new Set([values.start_date, values.end_date].filter(isDate))],
  };
}
