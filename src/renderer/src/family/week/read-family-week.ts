import { addDays, dateValid } from "@morlex/planning";
import { isFamilyWorkspace } from "@renderer/content/family-workspace";
import { own, valueText } from "@renderer/records/display-value";
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { RecordQuery } from "@shared/records/record-query";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";

const PAGE_SIZE = 100;
const MAX_PAGES = 100;

/** What a household's records tell of one week. */
export interface FamilyWeek {
  model: ZolModel;
  household: ZolRecord;
  /** The record of its grocery plan. */
  week: ZolRecord | null;
  /** What the shared calendars have for it, the earliest first. */
  events: ZolRecord[];
  /** What somebody has asked to be bought. */
  requests: ZolRecord[];
  /** How the last collection of the sources went. */
  coverage: ZolRecord | null;
  groceriesVisible: boolean;
}

type ModelReads = Pick<OruDesktop["zol"], "model" | "query">;

const failed = (error: string) => ({ ok: false, error }) as const;

/** Reads the week that begins on this Sunday. One list that can't be read whole fails it all. */
export async function readFamilyWeek(
  zol: ModelReads,
  workspaceId: string,
  weekStart: string,
): Promise<IpcResult<FamilyWeek>> {
  if (!dateValid(weekStart)) return failed("invalid");
  const read = await zol.model(workspaceId);
  if (!read.ok) return read;
  const { value: model } = read;
  if (!isFamilyWorkspace(model)) return failed("unsupported");

  const { modelDigest } = model;
  const households = await zol.query(workspaceId, { queryId: "household:all", modelDigest, limit: 2 });
  if (!households.ok) return households;
  const [household] = households.value.rows;
  if (!household || households.value.total !== 1) return failed("unavailable");

  const listOf = async (
    entity: string,
    filters: RecordQuery["filters"] = {},
  ): Promise<IpcResult<ZolRecord[]>> => {
    const queryId = `household:related:${entity}`;
    if (!hasQuery(model, queryId)) return { ok: true, value: [] };
    const query = { queryId, modelDigest, context: household.reference, filters };
    return readAll((page) => zol.query(workspaceId, { ...query, ...page }));
  };
  const [weeks, events, requests, statuses] = await Promise.all([
    listOf("grocery_week", { starts_on: weekStart }),
    listOf("family_calendar_context", {
      starts_on: { op: "lte", value: addDays(weekStart, 6) },
      // The day after the last one.
      ends_before: { op: "gte", value: addDays(weekStart, 1) },
    }),
    listOf("grocery_request"),
    listOf("family_source_status"),
  ]);
  if (!weeks.ok) return weeks;
  if (!events.ok) return events;
  if (!requests.ok) return requests;
  if (!statuses.ok) return statuses;
  return {
    ok: true,
    value: {
      model,
      household,
      week: weeks.value[0] ?? null,
      events: events.value.toSorted((a, b) => dayOf(a).localeCompare(dayOf(b)) || timeOf(a) - timeOf(b)),
      requests: requests.value,
      coverage: statuses.value[0] ?? null,
      groceriesVisible: hasQuery(model, "grocery_week:all"),
    },
  };
}

const hasQuery = ({ queries }: ZolModel, queryId: string) => queries.some(({ id }) => id === queryId);

/** The household's: it can be another one in Greenwich. */
const dayOf = (event: ZolRecord) => valueText(event, "starts_on");

/** What takes the whole day goes first. */
const timeOf = (event: ZolRecord) =>
  own(event.values, "all_day") ? 0 : Date.parse(valueText(event, "starts_at")) || 0;

async function readAll(
  readPage: (page: { offset: number; limit: number }) => ReturnType<ModelReads["query"]>,
): Promise<IpcResult<ZolRecord[]>> {
  const rows: ZolRecord[] = [];
  for (let page = 0; page < MAX_PAGES; page++) {
    const reply = await readPage({ offset: page * PAGE_SIZE, limit: PAGE_SIZE });
    if (!reply.ok) return reply;
    rows.push(...reply.value.rows);
    if (rows.length >= reply.value.total) return { ok: true, value: rows };
    if (reply.value.rows.length === 0) break;
  }
  return failed("unavailable");
}
