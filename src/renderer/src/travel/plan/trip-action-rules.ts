/** What can be recorded of a trip's plan and of its bookings. */
export type TripActionName =
  | "propose"
  | "remove-item"
  | "discard-change"
  | "approve"
  | "cancel"
  | "delivery"
  | "reconcile"
  | "evidence"
  | "confirm"
  | "attach-evidence"
  | "accept";
