/*
 * Maps an order's status to a translation key; a status without a key fails to compile.
 */
import type { TextKey } from "@shared/i18n/translate";
import type { TripOrder } from "@shared/records/trip-operation-state";

export const ORDER_STATUS: Record<TripOrder["status"], TextKey> = {
  draft: "tripOps.draft",
  reviewed: "tripOps.reviewed",
  approved: "tripOps.approved",
  implemented: "tripOps.implemented",
  cancelled: "tripOps.cancelled",
};
