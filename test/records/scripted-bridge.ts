/*
 * Replaces the global desktop bridge with scripted answers, so that components can be rendered
 * without a real one behind them. Each call to scriptRecords installs a whole new bridge and
 * returns handles to it: the query mock, the last query sent and a way to announce a change.
 * Replies are built by the small helpers, which tests also use for answers of their own.
 */
import type { ChangeReason } from "@renderer/util/read-lifecycle";
import type { OruDesktop } from "@shared/bridge/oru-desktop";
import type { RecordQuery } from "@shared/records/record-query";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { createEmitter } from "@shared/util/emitter";
import { contentSnapshot } from "@test/support/content";
import { RECORD_WORKSPACE } from "@test/support/records/records";
import { act } from "@testing-library/react";
import { vi } from "vitest";

type Zol = OruDesktop["zol"];

export const ok = <Value>(value: Value) => ({ ok: true as const, value });
export const refused = (error: string, definitive = false) => ({ ok: false as const, error, definitive });

const ENVELOPE = { protocol: "zol-desktop/1" as const, ...RECORD_WORKSPACE };

/**
 * The total can exceed the rows sent, which lets a test act out further pages with a single
 * record. The time has no zone and is read as local, so it is noon wherever the tests run.
 */
export const rowsReply = (rows: ZolRecord[], total = rows.length) =>
  ok({ ...ENVELOPE, rows, total, checkedAt: Date.parse("2027-01-01T12:00") });

/** A page whose workspace "ws" has these records; a test replaces the answers that it is about. */
export function scriptRecords(model: ZolModel, rows: ZolRecord[] = [], members: Partial<Zol> = {}) {
  const changed = createEmitter<[string, ChangeReason]>();
  const query = vi.fn<Zol["query"]>(async () => rowsReply(rows));
  // The members given by the test are spread last and so win over the defaults.
  vi.stubGlobal("oruDesktop", {
    system: { platform: "linux" },
    content: { get: async () => ok(contentSnapshot()), onChanged: () => () => {} },
    zol: {
      onChanged: changed.on,
      model: async () => ok(model),
      query,
      pendingOperations: async () => ok([]),
      pendingCreations: async () => ok([]),
      ...members,
    },
  });
  return {
    query,
    // The query is the second argument of the call; before the first call this is undefined.
    lastQuery: (): RecordQuery | undefined => query.mock.lastCall?.[1],
    change: (reason: ChangeReason) => act(async () => changed.emit("ws", reason)),
  };
}
