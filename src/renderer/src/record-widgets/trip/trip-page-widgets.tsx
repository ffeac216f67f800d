import { openWorkspaceRecord, openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { Widgets } from "@renderer/kit/widgets";
import { useZolRead } from "@renderer/records/use-zol-read";
import { zolErrorText } from "@renderer/records/zol-error-message";
import { TravelWorkspaceHighlights } from "@renderer/travel/forms/travel-workspace-highlights";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { TripPagePresentation } from "@shared/records/page-presentations";
import type { ZolModel } from "@shared/records/zol-model";
import { PanelsTopLeft } from "lucide-react";
import type { ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { BookingsCard } from "./bookings-card";
import { BriefCard } from "./brief-card";
import { CommercialCard } from "./commercial-card";
import { Cover } from "./cover";
import { DocumentsCard } from "./documents-card";
import { ItineraryCard } from "./itinerary-card";
import { PeopleWidget } from "./people-widget";
import { Route } from "./route";
import type { TripPage, TripWidgetProps } from "./trip-page";

const WIDGETS: Record<TripPagePresentation["widgets"][number]["kind"], ComponentType<TripWidgetProps>> = {
  cover: Cover,
  route: Route,
  itinerary: ItineraryCard,
  bookings: BookingsCard,
  brief: BriefCard,
  people: PeopleWidget,
  documents: DocumentsCard,
  commercial: CommercialCard,
};

interface TripPageWidgetsProps {
  snapshot: ContentSnapshot;
  page: ContentPage;
  /** The trip that the page is bound to. */
  reference: ZolReference;
  model: ZolModel;
  presentation: TripPagePresentation;
  selectPage(id: string): void;
}

/** The live records of a trip, above what is written about it. */
export function TripPageWidgets(props: TripPageWidgetsProps) {
  const { t } = useTranslation();
  const { snapshot, page, reference, model, presentation, selectPage } = props;
  const { workspaceId } = snapshot;
  const name = model.label ?? "";
  const scope = `${zolIdentity(reference)}:${model.modelDigest}`;
  const recordRead = useZolRead(workspaceId, `trip-page-record:${scope}`, () =>
    oruDesktop.zol.record(workspaceId, reference),
  );
  const stateRead = useZolRead(workspaceId, `trip-page:${scope}`, () =>
    oruDesktop.zol.operationRead(workspaceId, { kind: "trip", reference }),
  );
  const error = stateRead.error ?? recordRead.error;

  function refresh() {
    void recordRead.refresh();
    void stateRead.refresh();
  }

  const trip: TripPage = {
    snapshot,
    page,
    reference,
    model,
    cover: presentation.cover,
    record: recordRead.value?.record ?? null,
    state: stateRead.value?.kind === "trip" ? stateRead.value : null,
    stateFailed: stateRead.error !== null,
    openTab: (tab, bookingId) =>
      void openWorkspaceRecord(workspaceId, name, reference, tab, bookingId ? { bookingId } : undefined),
    selectPage,
  };

  return (
    <section
      className="mb-10 grid grid-cols-[minmax(0,1fr)] gap-4"
      aria-label={t("tripPage.title")}
      data-navigation-ready={!recordRead.loading && !stateRead.loading}
    >
      <div className="lineup wraps">
        <p className="fill small quiet">{t("tripPage.linkedWidgets")}</p>
        {model.blueprintManagement && (
          <Button
            variant="bare"
            size="short"
            icon={PanelsTopLeft}
            onClick={() => void openWorkspaceSection(workspaceId, name, "settings")}
          >
            {t("tripPage.templateTitle")}
          </Button>
        )}
      </div>
      {error && (
        <Notice
          variant="warn"
          action={
            <Button size="short" onClick={refresh}>
              {t("zol.refresh")}
            </Button>
          }
        >
          {t(zolErrorText(error))}
        </Notice>
      )}
      {model.travelOperations === 1 && (
        <div className="mb-4 grid grid-cols-[repeat(auto-fit,minmax(min(100%,18rem),1fr))] gap-x-10 gap-y-6 empty:hidden">
          <TravelWorkspaceHighlights workspaceId={workspaceId} model={model} reference={reference} />
        </div>
      )}
      <Widgets variant="roomy">
        {presentation.widgets.map(({ kind, span }) => {
          const TripWidget = WIDGETS[kind];
          return <TripWidget key={kind} trip={trip} span={span} />;
        })}
      </Widgets>
    </section>
  );
}
