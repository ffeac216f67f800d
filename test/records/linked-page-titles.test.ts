import {
  linkedPageTitleKey,
  readLinkedPageTitles,
  withLinkedPageTitle,
} from "@renderer/records/linked-page-titles";
import type { ZolReference } from "@shared/content/workspace-references";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { RecordReply } from "@shared/records/record-replies";
import { RECORD_WORKSPACE, recordReference, tripRecord } from "@test/support/records/records";
import { expect, test } from "vitest";

const bind = (recordId: string) => ({ workspaceId: "w", reference: recordReference("trip", recordId) });
const answer = (reference: ZolReference, title = `Trip ${reference.recordId}`): IpcResult<RecordReply> => ({
  ok: true,
  value: {
    protocol: "zol-desktop/1",
    ...RECORD_WORKSPACE,
    record: tripRecord({ reference, title, references: {} }),
  },
});

test("four records are read at a time, and only the answer that was asked for gives a title", async () => {
  let underWay = 0;
  let most = 0;
  const others: Record<string, IpcResult<RecordReply>> = {
    "2": answer(recordReference("trip", "3")),
    "4": answer(recordReference("trip", "4"), "  "),
    "5": { ok: false, error: "unavailable" },
  };
  const titles = await readLinkedPageTitles(
    Array.from({ length: 9 }, (_, index) => bind(String(index))),
    async (_workspaceId, reference) => {
      most = Math.max(most, ++underWay);
      await new Promise(setImmediate);
      underWay--;
      return others[reference.recordId] ?? answer(reference);
    },
  );
  expect(most).toBe(4);
  expect(titles.ok && [...titles.value.values()].sort()).toEqual(
    ["0", "1", "3", "6", "7", "8"].map((id) => `Trip ${id}`),
  );
});

test("being offline for one record gives up the titles of all", async () => {
  const read = async (_workspaceId: string, reference: ZolReference) => {
    if (reference.recordId === "2") throw new Error("gone");
    return answer(reference);
  };
  expect(await readLinkedPageTitles(["1", "2", "3"].map(bind), read)).toEqual({
    ok: false,
    error: "offline",
  });
});

test("a page is shown under its record's title, unless it lies in the trash", () => {
  const recordBinding = recordReference("trip", "1");
  const page = { title: "Old", trashRootId: null, recordBinding };
  const titles = new Map([[linkedPageTitleKey("w", recordBinding), "New"]]);
  expect(withLinkedPageTitle("w", page, titles)).toEqual({ ...page, title: "New" });
  const trashed = { ...page, trashRootId: "p" };
  expect(withLinkedPageTitle("w", trashed, titles)).toBe(trashed);
  expect(withLinkedPageTitle("other", page, titles)).toBe(page);
});
