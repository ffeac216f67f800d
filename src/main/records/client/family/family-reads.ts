/*
 * Reads the household's records, coverage and cash figures, one exchange per call. Arguments are
 * checked before the connection is opened, and a reply is returned only if it has the right shape
 * and answers what was asked. The opened connection supplies both `send` and the model against
 * which most replies are compared.
 */
import {
  type FamilyCashSnapshot,
  type FamilyCoverage,
  type FamilyRecordsModel,
  validFamilyCashSnapshot,
  validFamilyCoverage,
  validFamilyRecordsModel,
} from "@shared/records/family-overview";
import {
  type FamilyRecord,
  type FamilyRecordPage,
  isOfWorkspace,
  validFamilyKey,
  validFamilyListInput,
  validFamilyRecord,
  validFamilyRecordPage,
} from "@shared/records/family-records";
import { isString } from "@shared/util/guards";
import { ensure } from "../../zol-read-error";
import type { OpenFamily } from "./family-connection";

const DEFAULT_PAGE_SIZE = 50;

/**
 * "2024-09" matches, while "2024-9" and "2024-13" don't.
 */
const MONTH = /^\d{4}-(0[1-9]|1[0-2])$/;

/** The household's own records, and what is known of its sources and money. */
export function familyReads(open: OpenFamily) {
  return {
    async familyCashSnapshot(workspaceId: string, month: unknown): Promise<FamilyCashSnapshot> {
      ensure(isString(month) && MONTH.test(month));
      // The other reads here insist on a model with a writer; this one also works for a household
      // without it.
      const { send } = await open(workspaceId, { needsWriter: false });
      const snapshot = await send("/finance/cash-snapshot", { month });
      ensure(validFamilyCashSnapshot(snapshot) && snapshot.month === month);
      return snapshot;
    },

    async familyCoverage(workspaceId: string): Promise<FamilyCoverage> {
      const { model, send } = await open(workspaceId);
      const coverage = await send("/coverage", {});
      ensure(validFamilyCoverage(coverage) && coverage.workspaceId === model.workspaceId);
      return coverage;
    },

    async familyOwnedModel(workspaceId: string): Promise<FamilyRecordsModel> {
      const { model, send } = await open(workspaceId);
      const records = await send("/model", {});
      ensure(validFamilyRecordsModel(records) && isOfWorkspace(records, model));
      return records;
    },

    async familyOwnedList(workspaceId: string, input: unknown): Promise<FamilyRecordPage> {
      ensure(validFamilyListInput(input));
      const { kind, includeArchived = false, limit = DEFAULT_PAGE_SIZE, offset = 0 } = input;
      // The defaults are filled in before sending, so that the page can be checked against the
      // exact question. An input with only a kind asks for 50 records from offset 0, without
      // archived ones.
      const asked = { kind, includeArchived, limit, offset };
      const { model, send } = await open(workspaceId);
      const page = await send("/records/list", asked);
      ensure(validFamilyRecordPage(page, asked, model));
      return page;
    },

    async familyOwnedGet(workspaceId: string, id: unknown): Promise<FamilyRecord> {
      ensure(validFamilyKey(id));
      const { model, send } = await open(workspaceId);
      const record = await send("/records/get", { id });
      // A valid record with another id is refused, too, so the caller gets the one it named.
      ensure(validFamilyRecord(record, model) && record.reference.recordId === id);
      return record;
    },
  };
}
