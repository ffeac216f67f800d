/*
 * Appends an event to the contract history of a trip's plan, after checking its kind, method, time
 * and files.
 */
import { randomUUID } from "node:crypto";
import type { ContractEvent } from "@shared/records/trip-operation-state";
import { insist } from "../refusal";
import { ACCOUNT } from "../service";
import { attachmentsOf } from "./attachments";
import { type TripAction, textOf } from "./trip-action";

const KINDS = ["sent", "signed", "note"];
const METHODS = ["email", "portal", "in_person", "other"];

/** Notes down what has happened to the contract. A signed one comes with its copy. */
export function recordContract(action: TripAction): void {
  const [kind, method, occurredAt] = ["kind", "method", "occurredAt"].map((key) => textOf(action, key));
  const attachments = attachmentsOf(action.workspace, action.values);
  insist(
    KINDS.includes(kind!) && METHODS.includes(method!) && !Number.isNaN(Date.parse(occurredAt!)),
    "invalid_event",
  );
  // Only a PDF or an image counts as a copy; other files may come along but don't satisfy
  // "signed".
  const hasCopy = attachments.some(({ mime }) => /^(application\/pdf|image\/)/.test(mime));
  insist(kind !== "signed" || hasCopy, "missing_copy");
  // `occurredAt` is the time that the advisor gives, `at` the time of recording.
  action.plan.contractEvents.push({
    id: `contract-${randomUUID().slice(0, 8)}`,
    kind,
    method,
    occurredAt,
    at: new Date().toISOString(),
    by: ACCOUNT.label,
    link: textOf(action, "link"),
    note: textOf(action, "note"),
    attachments,
  } as ContractEvent);
}
