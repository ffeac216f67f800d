import { Waiting } from "@renderer/kit/waiting";
import type { WidgetProps } from "@renderer/kit/widgets";
import { WidgetCard } from "@renderer/records/widget-card";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { ZolReference } from "@shared/content/workspace-references";
import type { TextKey } from "@shared/i18n/translate";
import type { TripPagePresentation } from "@shared/records/page-presentations";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolRecord } from "@shared/records/zol-record";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";

/** What all widgets of a trip's page share; only the page reads the trip. */
export interface TripPage {
  snapshot: ContentSnapshot;
  page: ContentPage;
  reference: ZolReference;
  model: ZolModel;
  cover: TripPagePresentation["cover"];
  /** Null until it is read, and after it couldn't be. */
  record: ZolRecord | null;
  state: TripOperationState | null;
  stateFailed: boolean;
  openTab(tab: string, bookingId?: string): void;
  selectPage(id: string): void;
}

export interface TripWidgetProps {
  trip: TripPage;
  span: WidgetProps["span"];
}

interface TripStateCardProps extends TripWidgetProps {
  title: TextKey;
  tab: string;
  /** Only called with a state. */
  children(state: TripOperationState): ReactNode;
}

/** A card about the state of the trip, which says so where there is none. */
export function TripStateCard({ trip, span, title, tab, children }: TripStateCardProps) {
  const { t } = useTranslation();
  const { state, stateFailed, openTab } = trip;
  return (
    <WidgetCard span={span} title={t(title)} onOpen={() => openTab(tab)}>
      {state && children(state)}
      {!state && stateFailed && <p className="quiet">{t("tripPage.unavailable")}</p>}
      {!state && !stateFailed && <Waiting>{t("workspaceHub.loading")}</Waiting>}
    </WidgetCard>
  );
}
