/*
 * Builds the full operation state of a trip as test data, with versions, orders, tasks, evidence,
 * contract events and fees. Pieces that occur in several places are constants, so the dinner, the
 * approval and the times agree wherever they appear. Version 1 holds the dinner, order-1 is the
 * approved change that led to it, and order-2 would remove it again. The constants are shared
 * between calls, so a test has to work on a copy, such as changed makes, and not edit them in
 * place.
 */
import type { TripOperationState } from "@shared/records/zol-operations";
import { DIGEST, RECORD_WORKSPACE, recordReference } from "./records";

const AT = "2026-02-01T10:00:00Z";
/**
 * The dinner, its task, the evidence and both orders take their time from here, so they match
 * until a test changes one of them.
 */
const timing = { date: "2026-03-14", time: "19:30" };
/**
 * Used by version 1 and order-1 alike; its reviewDigest is the digest of the review on that order.
 */
const approval = {
  capacity: "staff_on_behalf" as const,
  by: "Ada",
  clientName: "Okafor",
  at: AT,
  reviewDigest: DIGEST,
  revision: "3",
  note: "",
};
const attachment = {
  reference: recordReference("file", "file-1"),
  name: "voucher.pdf",
  mime: "application/pdf",
  size: 1_200,
  digest: DIGEST,
};
const evidence = { attachments: [attachment], ...timing, reference: "ABC123", by: "Ada", at: AT };
/**
 * Version 1 and the observed items hold this same object, so what is observed equals what was
 * approved.
 */
const dinner = {
  reference: recordReference("trip_item", "dinner"),
  id: "dinner",
  title: "Dinner",
  revision: "1",
  status: "confirmed",
  ...timing,
  planning: { name: "Dinner", kind: "dining", legId: null },
  supplier: null,
  cost: 120.5,
};
/**
 * Makes the record id from the entity: trip_leg gives trip_leg-1, and fee gives fee-1, the id that
 * the fee history also uses.
 */
const setupRow = (entity: string) => ({
  reference: recordReference(entity, `${entity}-1`),
  title: entity,
  revision: "1",
  values: {},
  references: {},
});
const fee = { id: "fee-1", values: { amount: 300, notes: null }, installments: [] };

/** A trip whose one approved change is booked, with a second change in draft. */
export function tripOperationState(fields: Partial<TripOperationState> = {}): TripOperationState {
  // Overrides are shallow: passing data replaces versions, orders and histories together. In the
  // defaults, current 1 is a version number, which order-1 repeats as its version on top of
  // baseVersion 0.
  return {
    kind: "trip",
    reference: recordReference("trip", "trip-1"),
    ...RECORD_WORKSPACE,
    revision: "12",
    canManageDefaults: false,
    data: {
      versioning: "approval-v1",
      current: 1,
      versions: [
        { number: 0, kind: "observed", createdAt: AT, items: [] },
        { number: 1, kind: "approved", createdAt: AT, items: [dinner], approval },
      ],
      orders: [
        {
          id: "order-1",
          reason: "Book the dinner",
          workStart: null,
          workEnd: null,
          kind: "initial",
          number: 1,
          baseVersion: 0,
          version: 1,
          status: "approved",
          approvalDigest: DIGEST,
          changes: [
            {
              id: "dinner",
              title: "Dinner",
              operation: "add",
              before: null,
              after: timing,
              details: dinner.planning,
            },
          ],
          tasks: [
            {
              id: "task-1",
              itemId: "dinner",
              title: "Dinner",
              delivery: "sent",
              accepted: false,
              operation: "add",
              expected: timing,
              evidence,
              activities: [{ kind: "call", note: "Asked for the terrace", at: AT, by: "Ada" }],
            },
          ],
          review: { digest: DIGEST, by: "Ada", at: AT },
          approval,
        },
        {
          id: "order-2",
          reason: "Drop the dinner",
          workStart: "2026-02-02",
          workEnd: null,
          number: 2,
          status: "draft",
          changes: [{ id: "dinner", title: "Dinner", operation: "remove", before: timing, after: null }],
          tasks: [],
          review: null,
        },
      ],
      contractEvents: [
        {
          kind: "signed",
          method: "email",
          id: "contract-1",
          occurredAt: AT,
          at: AT,
          by: "Ada",
          link: "",
          note: "",
          attachments: [attachment],
        },
      ],
      feeHistory: [{ kind: "added", id: "h-1", at: AT, by: "Ada", reason: "", before: null, after: fee }],
    },
    setup: {
      revision: "4",
      canRoute: true,
      canFees: true,
      legs: [setupRow("trip_leg")],
      fees: [setupRow("fee")],
      installments: [],
    },
    tripDates: { start: "2026-03-14", end: null },
    bookingDetails: [{ id: "dinner", kind: "dining" }],
    observed: {
      items: [dinner],
      tripRevision: "7",
      client: { reference: recordReference("client", "client-1"), title: "Okafor" },
    },
    ...fields,
  };
}
