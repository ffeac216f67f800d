import type { TextKey, Translate } from "@shared/i18n/translate";
import type { PendingOperation } from "@shared/records/pending-writes";
import type { OperationAction } from "@shared/records/zol-operations";
import { minorText } from "@shared/travel/travel-values";
import { isObject } from "@shared/util/guards";

/** What the user did; the words are those of the dialogs. */
const ACTIONS: Record<OperationAction, TextKey> = {
  "define-obligation": "travelOps.defineCharge",
  "schedule-obligation": "travelOps.schedule",
  "record-payment": "travelOps.recordPayment",
  "confirm-payment": "travelOps.confirmRecordedPayment",
  "reverse-payment": "travelOps.reverse",
  "allocate-payment": "travelOps.allocate",
  "save-payment-reference": "financeDesign.newClientMethod",
  "save-billing-contact": "travelOps.billingContact",
  "prepare-invoice": "travelOps.prepareInvoice",
  "issue-invoice": "travelOps.recordIssuance",
  "adopt-legacy-invoice": "travelOps.prepareInvoice",
  "reconcile-opening": "travelOps.reconcileOpening",
  "record-adjustment": "travelOps.adjustment",
  "set-budget": "travelOps.setBudget",
  "start-timer": "travelTime.startTimer",
  "stop-timer": "travelTime.stopTimer",
  "save-time": "travelTime.enterTime",
  "save-week": "travelTime.reviewWeek",
  "bill-time": "travelOps.defineCharge",
  "save-decision": "travelDecisions.record",
  "save-travel-pack": "travelPack.saveVersion",
  "archive-trip": "travelOps.archiveTrip",
  "restore-trip": "travelOps.restoreTrip",
  evidence: "tripOps.recordEvidence",
  confirm: "tripOps.recordEvidence",
  "attach-evidence": "bookingHistory.addEvidence",
  "record-contract": "commercial.contract",
  save: "workspaceOps.save",
  "edit-setup": "tripFlow.editRoute",
  "save-fee": "commercial.saveFee",
  apply: "blueprint.apply",
  propose: "tripOps.propose",
  "start-draft": "tripDraft.newDraft",
  "add-item": "tripOps.addItem",
  "remove-item": "tripOps.removeItem",
  "discard-change": "tripDraft.removeChange",
  review: "blueprint.review",
  approve: "tripDraft.review",
  cancel: "tripDraft.discardAll",
  delivery: "tripOps.recordDelivery",
  reconcile: "tripOps.reconcile",
  "log-activity": "bookingActivity.title",
  accept: "tripOps.accept",
};

const EDITS = {
  update: "workspaceOps.edit",
  remove: "workspaceOps.removeLink",
  restore: "workspaceOps.restoreLink",
} as const;

/** Where an entry says in the user's own words what it is. */
const DETAILS = ["name", "title", "question", "number", "description", "note", "reason"];
const MAX_DETAIL = 80;

const clipped = (text: string) => (text.length > MAX_DETAIL ? `${text.slice(0, MAX_DETAIL)}…` : text);

function amountText(
  { amount_minor, currency }: Record<string, unknown>,
  language: string,
): string | undefined {
  if (typeof amount_minor !== "number" || typeof currency !== "string") return undefined;
  return minorText(amount_minor, currency, language);
}

/** Which entry of the user's a request carries, such as "Payment of €200.00 · Balance for the lodge". */
export function requestName({ kind, input }: PendingOperation, t: Translate, language: string): string {
  const { values } = input;
  if (kind === "edit") {
    const typed = Object.values(values).filter((value) => typeof value === "string" && value !== "");
    return clipped([t(EDITS[input.action]), ...typed].join(" · "));
  }
  const content = isObject(values.fee) ? values.fee : values;
  const amount = amountText(content, language);
  const detail = DETAILS.map((key) => content[key]).find((text) => typeof text === "string" && text !== "");
  const isPayment = input.action === "record-payment" && amount;
  const action = isPayment
    ? t(values.kind === "refund" ? "workspaceOps.refundOf" : "workspaceOps.paymentOf", { amount })
    : [t(ACTIONS[input.action]), amount].filter(Boolean).join(" · ");
  return [action, detail && clipped(String(detail))].filter(Boolean).join(" · ");
}
