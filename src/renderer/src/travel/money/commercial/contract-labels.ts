/*
 * Maps the states, methods and event kinds of contracts and fees to the keys of their texts. Each
 * `Record` is keyed by the whole union, so a newly added member fails the type check until it has
 * a text here.
 */
import type { TextKey } from "@shared/i18n/translate";
import type { ContractEvent, FeeHistoryEvent } from "@shared/records/trip-operation-state";
import type { ContractStatus } from "@shared/travel/trip-commercial";

export const CONTRACT_STATUS: Record<ContractStatus, TextKey> = {
  signed: "commercial.signed",
  sent: "commercial.awaitingSignature",
  unknown: "commercial.notRecorded",
};

export const CONTRACT_METHODS: Record<ContractEvent["method"], TextKey> = {
  email: "commercial.email",
  portal: "commercial.portal",
  in_person: "commercial.inPerson",
  other: "commercial.other",
};

export const COMMERCIAL_EVENTS: Record<(ContractEvent | FeeHistoryEvent)["kind"], TextKey> = {
  sent: "commercial.sentEvent",
  signed: "commercial.signedEvent",
  note: "commercial.noteEvent",
  added: "commercial.feeAdded",
  updated: "commercial.feeUpdated",
  removed: "commercial.feeRemoved",
};
