/*
 * Builds a fixed coverage report for a family workspace, in which only the workspace id, the time
 * of the check and the dates vary. Each source starts from the defaults of a healthy one and names
 * only what differs. A domain's status is written out by hand and not computed from its sources,
 * so the two have to be kept in step.
 */
import type { FamilyCoverage } from "@shared/records/family-overview";
import { day } from "../seeds/days";
import type { Workspace } from "../service";

type Source = FamilyCoverage["domains"][number]["sources"][number];

/**
 * The details are spread last and so win over the defaults: "orders" with a count of 38 stays
 * "current", with its range from day(-365) to day(0).
 */
const source = (sourceKey: string, details: Partial<Source> = {}): Source => ({
  sourceKey,
  ownerScope: "household",
  status: "current",
  rangeStart: day(-365),
  rangeEnd: day(0),
  lastSuccessAt: `${day(-1)}T06:00:00Z`,
  lastAttemptAt: `${day(-1)}T06:00:00Z`,
  itemCount: null,
  sourceHash: null,
  failureCode: null,
  ...details,
});

/**
 * Leaves `lastAttemptAt` alone, so a source with these details shows an attempt but no success.
 */
const NEVER_COLLECTED = { rangeStart: null, rangeEnd: null, lastSuccessAt: null };

/** A household whose sources are collected to every degree; of some, such as its photos, nothing is known. */
export const readCoverage = ({ recordsId }: Workspace): FamilyCoverage => ({
  format: "family-coverage/1",
  workspaceId: recordsId,
  checkedAt: new Date().toISOString(),
  domains: [
    {
      domain: "calendar",
      status: "current",
      sources: [source("shared_family_calendar", { itemCount: 214 })],
    },
    {
      domain: "reminders",
      status: "partial",
      sources: [
        source("groceries_list", { itemCount: 1 }),
        source("errands_list", { ...NEVER_COLLECTED, status: "failed", failureCode: "permission-denied" }),
      ],
    },
    { domain: "groceries", status: "current", sources: [source("orders", { itemCount: 38 })] },
    {
      domain: "finance",
      status: "partial",
      sources: [
        source("household_workbook", {
          status: "historical-snapshot",
          lastSuccessAt: `${day(-20)}T08:00:00Z`,
        }),
      ],
    },
    { domain: "messages", status: "not-imported", sources: [] },
    { domain: "documents", status: "partial", sources: [source("paper_archive", { status: "partial" })] },
    { domain: "health", status: "restricted", sources: [] },
  ],
});
