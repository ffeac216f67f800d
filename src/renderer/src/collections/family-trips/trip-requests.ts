import { useFreshZolRead } from "@renderer/records/use-zol-read";

/** The request of this device whose outcome is open; until it is checked, no trip can be changed. */
export const usePendingTripRequest = (workspaceId: string) =>
  useFreshZolRead(workspaceId, "family-travel-pending", () =>
    oruDesktop.zol.familyTravelPending(workspaceId),
  );

/** What every command begins with. None is sent twice: the service is asked for its receipt instead. */
export const newRequest = () => ({
  format: "family-command/1" as const,
  requestId: crypto.randomUUID(),
});
