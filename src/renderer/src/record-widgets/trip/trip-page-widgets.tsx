import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { TripPagePresentation } from "@shared/records/page-presentations";
import type { ZolModel } from "@shared/records/zol-model";

export interface TripPageWidgetsProps {
  snapshot: ContentSnapshot;
  /** Bound to the trip. */
  page: ContentPage;
  model: ZolModel;
  presentation: TripPagePresentation;
  selectPage(id: string): void;
}

/** The live records of a trip, above what is written about it. */
export function TripPageWidgets(_props: TripPageWidgetsProps) {
  return null;
}
