/*
 * Reads a trip's record and its operation state side by side and hands both, in one shared object,
 * to the widgets that the presentation lists. The widgets are drawn in the presentation's order,
 * inside a band that reports loading and errors for the two reads together. Either read may fail
 * alone, so widgets have to cope with a null record or a null state.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Widgets } from "@renderer/kit/widgets";
import { RecordBand } from "@renderer/records/record-band";
import { useZolRead } from "@renderer/records/use-zol-read";
import { TravelWorkspaceHighlights } from "@renderer/travel/forms/travel-workspace-highlights";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { TripPagePresentation } from "@shared/records/page-presentations";
import type { ZolModel } from "@shared/records/zol-model";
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

/**
 * The key type covers every widget kind of the presentation, so a kind added there fails to
 * compile until it has a component here.
 */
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
  // Both reads are keyed by the trip and the model's digest, so another trip or a changed model
  // asks under a new key. The prefixes keep the two apart, since their answers differ in shape.
  const scope = `${zolIdentity(reference)}:${model.modelDigest}`;
  const recordRead = useZolRead(workspaceId, `trip-page-record:${scope}`, () =>
    oruDesktop.zol.record(workspaceId, reference),
  );
  const stateRead = useZolRead(workspaceId, `trip-page:${scope}`, () =>
    oruDesktop.zol.operationRead(workspaceId, { kind: "trip", reference }),
  );

  // Starts both reads again without waiting for either.
  function refresh() {
    void recordRead.refresh();
    void stateRead.refresh();
  }

  // The object is built anew on each render, so a widget shouldn't use its identity as a
  // dependency. An operation state of another kind than "trip" becomes null, while `stateFailed`
  // follows the read's error alone.
  const trip: TripPage = {
    snapshot,
    page,
    reference,
    model,
    cover: presentation.cover,
    record: recordRead.value?.record ?? null,
    state: stateRead.value?.kind === "trip" ? stateRead.value : null,
    stateFailed: stateRead.error !== null,
    // The extra argument is passed only with a booking id; other tabs open without one.
    openTab: (tab, bookingId) =>
      void openWorkspaceRecord(
        workspaceId,
        model.label ?? "",
        reference,
        tab,
        bookingId ? { bookingId } : undefined,
      ),
    selectPage,
  };

  // If both reads failed, the band gets the state's error. It counts as loading until neither read
  // is under way.
  return (
    <RecordBand
      workspaceId={workspaceId}
      model={model}
      label={t("tripPage.title")}
      source={t("tripPage.linkedWidgets")}
      templateTitle={t("tripPage.templateTitle")}
      error={stateRead.error ?? recordRead.error}
      loading={recordRead.loading || stateRead.loading}
      refresh={refresh}
    >
      {model.travelOperations === 1 && (
        <div className="mb-4 grid grid-cols-[repeat(auto-fit,minmax(min(100%,18rem),1fr))] gap-x-10 gap-y-6 empty:hidden">
          <TravelWorkspaceHighlights workspaceId={workspaceId} model={model} reference={reference} />
        </div>
      )}
      <Widgets variant="roomy">
        {presentation.widgets.map(({ kind, span }) => {
          // The kind is also the React key, so a presentation must not name the same kind twice.
          const TripWidget = WIDGETS[kind];
          return <TripWidget key={kind} trip={trip} span={span} />;
        })}
      </Widgets>
    </RecordBand>
  );
}
