import type { ZolModel } from "@shared/records/zol-model";

interface TravelTripArchiveProps {
  workspaceId: string;
  model: ZolModel;
}

export function TravelTripArchive(_: TravelTripArchiveProps) {
  return null;
}
