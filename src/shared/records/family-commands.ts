import { accepts, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";
import { dateText, familyInput, familyKey, familyReference, isOfWorkspace } from "./family-records";
import type { ZolWorkspace } from "./record-reference";

const envelope = {
  format: z.literal("family-command/1"),
  /** Chosen by the caller and kept when the command is sent again. */
  requestId: familyKey,
};

/** The revision that the command was written against. */
const existing = { ...envelope, expectedRevision: wholeFrom(1), recordId: familyKey };

const familyCommand = z.discriminatedUnion("type", [
  z.strictObject({
    ...envelope,
    type: z.literal("record.create"),
    expectedRevision: z.literal(0),
    record: familyInput,
  }),
  z.strictObject({ ...existing, type: z.literal("record.update"), record: familyInput }),
  z.strictObject({ ...existing, type: z.literal("record.archive") }),
  z.strictObject({ ...existing, type: z.literal("record.restore") }),
]);

export type FamilyCommand = z.infer<typeof familyCommand>;

export const validFamilyCommand = accepts(familyCommand);

/** What every receipt of the family area says. */
export const receiptFields = {
  format: z.literal("family-command-receipt/1"),
  requestId: familyKey,
  status: z.literal("committed"),
  /** Of the record, after the command. */
  revision: wholeFrom(1),
  auditId: familyKey,
  /** The service had carried out this request before. */
  replayed: z.boolean(),
};

const familyReceipt = z.object({
  ...receiptFields,
  commandType: z.enum(["record.create", "record.update", "record.archive", "record.restore"]),
  createdAt: dateText,
  reference: familyReference,
});

/** The service's word that a command was carried out. */
export type FamilyReceipt = z.infer<typeof familyReceipt>;

/** A command with an open outcome, of which the service may or may not have a receipt. */
export interface FamilyPendingRequest {
  requestId: string;
  createdAt: string;
}

export function validFamilyReceipt(
  value: unknown,
  requestId: string,
  workspace: ZolWorkspace,
): value is FamilyReceipt {
  const { data } = familyReceipt.safeParse(value);
  return data !== undefined && data.requestId === requestId && isOfWorkspace(data.reference, workspace);
}

/** Whether the receipt tells of the very thing that the command asked for. */
export function isReceiptOf(command: FamilyCommand, { commandType, revision, reference }: FamilyReceipt) {
  return (
    commandType === command.type &&
    revision === command.expectedRevision + 1 &&
    (command.type === "record.create"
      ? reference.entity === command.record.kind
      : reference.recordId === command.recordId)
  );
}
