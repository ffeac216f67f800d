/*
 * Maps each path of the household's area to a handler, whose result is the reply. The path has to
 * match a key of the table exactly; an unknown one is refused as not found. The body goes through
 * Object() first, so null or a missing body becomes an empty object and a handler can take fields
 * from it without failing. What the fields hold is for the handlers to check.
 */
import type { FamilyCashSnapshot, FamilyRecordsModel } from "@shared/records/family-overview";
import { familyKinds } from "@shared/records/family-records";
import { insistFound } from "../refusal";
import { day } from "../seeds/days";
import type { Workspace } from "../service";
import { readCoverage } from "./coverage";
import { findReceipt, runFamilyCommand } from "./family-commands";
import { findFamilyRecord, listFamilyRecords } from "./family-records";
import { listFamilyPeople, listFamilyTrips, readFamilyTrip, readFamilyVersions } from "./family-trips";

/**
 * The kinds are copied into a new list, so a change to the reply can't reach the shared one.
 */
const describeModel = ({ authorityId, recordsId }: Workspace): FamilyRecordsModel => ({
  format: "family-model/1",
  authorityId,
  workspaceId: recordsId,
  kinds: [...familyKinds],
  capabilities: ["family:write", "personal:write"],
});

/**
 * The month is repeated from the request, and the sums stay the same whichever month is asked for.
 */
const readCash = (month: string): FamilyCashSnapshot => ({
  format: "family-finance-cash-snapshot/1",
  month,
  status: "historical-workbook-snapshot",
  workbookDigest: "a".repeat(64),
  importedAt: `${day(-20)}T08:00:00Z`,
  caveat: "Copied from a workbook; later corrections are missing.",
  entities: [
    {
      entity: "Household",
      scope: "shared-household",
      allocationCount: 12,
      reviewCount: 1,
      cashUseCents: 412_300,
      incomeCents: 650_000,
      loanCents: 0,
      otherReceiptsCents: 0,
    },
  ],
});

/**
 * Handlers that take the workspace and the whole body stand here by name; the others are wrapped
 * to pick out the one field that they need.
 */
const ROUTES: Record<string, (workspace: Workspace, body: Record<string, unknown>) => unknown> = {
  "/family/model": describeModel,
  "/family/coverage": readCoverage,
  "/family/finance/cash-snapshot": (_workspace, { month }) => readCash(String(month)),
  "/family/records/list": listFamilyRecords,
  "/family/records/get": (workspace, { id }) => findFamilyRecord(workspace, id),
  "/family/commands": runFamilyCommand,
  "/family/commands/receipt": (workspace, { requestId }) => findReceipt(workspace, requestId),
  "/family/travel/trips": listFamilyTrips,
  "/family/travel/trip": (workspace, { id }) => readFamilyTrip(workspace, id),
  "/family/travel/people": listFamilyPeople,
  "/family/travel/versions": (workspace, { id }) => readFamilyVersions(workspace, id),
};

/** The household's own area, whose replies stand without the envelope of the others. */
export const answerFamily = (workspace: Workspace, path: string, body: unknown) =>
  insistFound(ROUTES[path])(workspace, Object(body));
