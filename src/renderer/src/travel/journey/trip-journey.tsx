/*
 * Shows whether a trip is linked to one of the platform and opens two dialogs over it. The link
 * dialog opens from the button here and is held in local state. The viewer appears as soon as the
 * journey state passed in has a manifest, which is requested outside this component. A saved
 * binding goes back through `journey.onBound` and updates the heading.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import type { TripArrangement } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { JourneyAtlasViewer } from "./journey-atlas-viewer";
import { JourneyLinkDialog } from "./journey-link-dialog";
import type { TripJourneyState } from "./use-trip-journey";

interface TripJourneyProps {
  workspaceId: string;
  state: TripOperationState;
  items: TripArrangement[];
  /**
   * Shared with the caller, whose `explore` fills the manifest that is shown here.
   */
  journey: TripJourneyState;
}

/** Which trip of the platform tells the journeys of this one, and the journey that is open. */
export function TripJourney({ workspaceId, state, items, journey }: TripJourneyProps) {
  const { t } = useTranslation();
  // Null while the dialog is closed. It holds the state as it was at the click, so a later refresh
  // of the trip doesn't change the revision that the links are saved against.
  const [linkedState, setLinkedState] = useState<TripOperationState | null>(null);
  const { binding, manifest, error } = journey;
  return (
    <section>
      <Head
        title={t("journeyAtlas.title")}
        line={
          binding
            ? t("journeyAtlas.linkedLegs", {
                tripId: binding.platformTripId,
                count: Object.keys(binding.itemLinks).length,
              })
            : undefined
        }
      >
        <Button onClick={() => setLinkedState(state)}>
          {t(binding ? "journeyAtlas.reviewLinks" : "journeyAtlas.linkPlatformTrip")}
        </Button>
      </Head>
      {error && <Notice variant="bad">{error}</Notice>}
      {linkedState && (
        <JourneyLinkDialog
          workspaceId={workspaceId}
          state={linkedState}
          items={items}
          binding={binding}
          onBound={journey.onBound}
          onClose={() => setLinkedState(null)}
        />
      )}
      {manifest && <JourneyAtlasViewer manifest={manifest} onClose={journey.close} />}
    </section>
  );
}
