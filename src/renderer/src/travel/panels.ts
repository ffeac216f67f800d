// What records, pages and the workspace itself show of the work on trips. Each loads when it is first drawn.
import { onDemand } from "@renderer/kit/on-demand";

export const TripOperations = onDemand(async () => (await import("./plan/trip-operations")).TripOperations);
export const TravelMoney = onDemand(async () => (await import("./money/travel-money")).TravelMoney);
export const TripFees = onDemand(async () => (await import("./money/commercial/trip-fees")).TripFees);
export const TravelTime = onDemand(async () => (await import("./time/travel-time")).TravelTime);
export const TravelDecisions = onDemand(
  async () => (await import("./pack/travel-decisions")).TravelDecisions,
);
export const TravelPack = onDemand(async () => (await import("./pack/travel-pack")).TravelPack);
