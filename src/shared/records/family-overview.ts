import { accepts, boundedList, boundedText, digest, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";
import { dateText, familyKinds } from "./family-records";

const MAX_KEY_LENGTH = 80;

const model = z.object({
  format: z.literal("family-model/1"),
  authorityId: z.string(),
  workspaceId: z.string(),
  kinds: boundedList(z.enum(familyKinds), 50),
  /** What the signed-in member may do, such as "family:write". */
  capabilities: boundedList(boundedText(100), 100),
});

export type FamilyRecordsModel = z.infer<typeof model>;

export const validFamilyRecordsModel = accepts(model);

const source = z.object({
  sourceKey: boundedText(MAX_KEY_LENGTH),
  ownerScope: boundedText(MAX_KEY_LENGTH),
  status: z.enum(["not-imported", "historical-snapshot", "partial", "current", "failed", "unknown"]),
  rangeStart: z.nullable(dateText),
  rangeEnd: z.nullable(dateText),
  lastSuccessAt: z.nullable(dateText),
  lastAttemptAt: z.nullable(dateText),
  itemCount: z.nullable(wholeFrom(0)),
  sourceHash: z.nullable(digest),
  failureCode: z.nullable(boundedText(MAX_KEY_LENGTH)),
});

const coverage = z.object({
  format: z.literal("family-coverage/1"),
  workspaceId: z.string(),
  checkedAt: dateText,
  domains: boundedList(
    z
      .object({
        domain: boundedText(MAX_KEY_LENGTH),
        status: z.enum(["restricted", "not-imported", "current", "partial"]),
        sources: boundedList(source, 100),
      })
      .check(z.refine(({ status, sources }) => status !== "restricted" || sources.length === 0)),
    30,
  ),
});

/** How much of the household's life the imported sources cover. */
export type FamilyCoverage = z.infer<typeof coverage>;

export const validFamilyCoverage = accepts(coverage);

const cashSnapshot = {
  format: z.literal("family-finance-cash-snapshot/1"),
  month: z.string(),
  entities: boundedList(
    z.object({
      entity: boundedText(100),
      scope: z.enum(["shared-household", "property", "work", "unresolved"]),
      allocationCount: wholeFrom(0),
      reviewCount: wholeFrom(0),
      cashUseCents: z.int(),
      incomeCents: z.int(),
      loanCents: z.int(),
      otherReceiptsCents: z.int(),
    }),
    50,
  ),
};

const familyCashSnapshot = z.discriminatedUnion("status", [
  z.object({ ...cashSnapshot, status: z.literal("not-imported") }),
  z.object({
    ...cashSnapshot,
    status: z.literal("historical-workbook-snapshot"),
    workbookDigest: digest,
    importedAt: z.string(),
    caveat: z.string(),
  }),
]);

/** The household's money of one month. */
export type FamilyCashSnapshot = z.infer<typeof familyCashSnapshot>;

/** What only this household can tell of its money; it stands in a file of the data folder. */
export interface HouseholdSettings {
  /** The entities that are properties; without it, those that the service calls so. */
  propertyEntities?: string[];
  /** What the figures leave out. */
  cashFootnote?: string;
}

export type FamilyCashReport = FamilyCashSnapshot & { household: HouseholdSettings };

export const validFamilyCashSnapshot = accepts(familyCashSnapshot);
