import { setTimeout } from "node:timers/promises";
import { linkedTitle } from "@shared/content/readable-title";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import { belongsToModel, collectionEntity, readableTripTitle } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { mapWithConcurrency } from "@shared/util/concurrency";
import { ZolReadError } from "../zol-read-error";
import type { recordReads } from "./record-reads";
import type { ZolClient } from "./zol-client";

/** Colleagues change titles, too. So they are read for each search, unless that takes long: then once in so many times that. */
const REST_RATIO = 5;
const REQUESTS_AT_ONCE = 4;
const PAGE_SIZE = 100;

/** What a record is called where a text mentions it, and what its own page is called. */
interface RecordTitle {
  mentioned: string;
  page: string;
}

/** By the records' identities. */
export type RecordTitles = ReadonlyMap<string, RecordTitle>;

const NO_TITLES: RecordTitles = new Map();

interface Known {
  connection: number;
  key: string;
  /** In the time since the application's start. */
  freshUntil: number;
  titles: Promise<RecordTitles>;
}

const isOffline = (error: unknown) => error instanceof ZolReadError && error.code === "offline";

export function recordTitles(
  { model, generation, changeCount }: ZolClient,
  { query, record }: ReturnType<typeof recordReads>,
) {
  const known = new Map<string, Known>();

  /** A page of many at a time, as long as that takes fewer requests than the records themselves. */
  async function readEntity(
    workspaceId: string,
    current: ZolModel,
    entity: string,
    references: ZolReference[],
  ): Promise<[string, RecordTitle][]> {
    const titles = new Map<string, RecordTitle>();
    const keep = (row: ZolRecord) =>
      titles.set(zolIdentity(row.reference), { mentioned: linkedTitle(row), page: readableTripTitle(row) });
    const missing = () => references.filter((reference) => !titles.has(zolIdentity(reference)));

    async function readPage(offset: number): Promise<number> {
      const sort = { field: "id", direction: "asc" };
      const page = { queryId: `${entity}:all`, modelDigest: current.modelDigest, sort };
      const { rows, total } = await query(workspaceId, { ...page, offset, limit: PAGE_SIZE });
      rows.forEach(keep);
      return total;
    }

    const total = collectionEntity(current, entity) ? await readPage(0) : 0;
    const offsets: number[] = [];
    for (let offset = PAGE_SIZE; offset < total; offset += PAGE_SIZE) offsets.push(offset);
    if (offsets.length < missing().length) await mapWithConcurrency(offsets, REQUESTS_AT_ONCE, readPage);
    // An archived record is in no list, and a deleted one nowhere.
    await mapWithConcurrency(missing(), REQUESTS_AT_ONCE, async (reference) => {
      const reply = await record(workspaceId, reference).catch((error: unknown) => {
        if (isOffline(error)) throw error;
      });
      if (reply) keep(reply.record);
    });
    return [...titles];
  }

  async function readTitles(workspaceId: string, references: ZolReference[]): Promise<RecordTitles> {
    const current = await model(workspaceId);
    const own = references.filter((reference) => belongsToModel(current, reference));
    const entities = [...new Set(own.map(({ entity }) => entity))];
    const titles = await Promise.all(
      entities.map((entity) =>
        readEntity(
          workspaceId,
          current,
          entity,
          own.filter((reference) => reference.entity === entity),
        ),
      ),
    );
    return new Map(titles.flat());
  }

  async function presentTitles(workspaceId: string, references: ZolReference[]): Promise<RecordTitles> {
    const connection = generation(workspaceId);
    const wanted = new Map(references.map((reference) => [zolIdentity(reference), reference]));
    const key = JSON.stringify([changeCount(workspaceId), ...[...wanted.keys()].sort()]);
    const last = known.get(workspaceId);
    const before = last?.connection === connection ? last : undefined;
    const start = performance.now();
    if (before?.key === key && start < before.freshUntil) return before.titles;
    const titles = readTitles(workspaceId, [...wanted.values()]).catch(
      (error: unknown) => (isOffline(error) && before?.titles) || NO_TITLES,
    );
    const current = { connection, key, freshUntil: Infinity, titles };
    known.set(workspaceId, current);
    await titles;
    const end = performance.now();
    current.freshUntil = end + REST_RATIO * (end - start);
    return titles;
  }

  return {
    /**
     * What these records are called now, or were before an outage. Those that can't be read are left out, and so are all
     * if it takes longer than the caller can wait.
     */
    titles: (workspaceId: string, references: ZolReference[], patienceMs?: number): Promise<RecordTitles> => {
      const titles = presentTitles(workspaceId, references);
      return patienceMs === undefined
        ? titles
        : Promise.race([titles, setTimeout(patienceMs, NO_TITLES, { ref: false })]);
    },
  };
}
