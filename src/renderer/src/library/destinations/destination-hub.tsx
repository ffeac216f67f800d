import { openWorkspacePage, openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { shownTitle } from "@shared/content/readable-title";
import type { ContentSnapshot } from "@shared/content/types";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { CurrentDestinations as CurrentReply } from "@shared/records/destinations";
import type { ZolModel } from "@shared/records/zol-model";
import { FileText, MapPin } from "lucide-react";
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { CurrentDestinations } from "../current-destinations";
import { PlaceSearch } from "../place-search";
import { pinnedPlaces, savedGuides } from "../places";

interface DestinationHubProps {
  snapshot: ContentSnapshot;
  model: ZolModel;
}

/** Finds a place, and lists those that the workspace works with. */
export function DestinationHub({ snapshot, model }: DestinationHubProps) {
  const { t } = useTranslation();
  const id = useId();
  const { workspaceId } = snapshot;
  const name = model.label ?? "";
  const pins = pinnedPlaces(snapshot, model);
  const guides = savedGuides(snapshot, model);
  const openPlace = (reference: ZolReference) =>
    void openWorkspaceRecord(workspaceId, name, reference, "overview");
  const title = t("destinations.explore");

  return (
    <section className="my-6 parts" aria-label={title}>
      <div>
        <Head title={title} line={t("destinations.intro")} />
        <PlaceSearch id={id} workspaceId={workspaceId} model={model} onChoose={openPlace} />
      </div>
      <div>
        <Head of="group" title={t("destinations.pinned")} />
        {pins.length > 0 ? (
          <Items>
            {pins.map(({ reference, title }) => (
              <Item
                key={zolIdentity(reference)}
                icon={MapPin}
                title={title}
                onOpen={() => openPlace(reference)}
              />
            ))}
          </Items>
        ) : (
          <p className="quiet">{t("destinations.noPins")}</p>
        )}
      </div>
      <div>
        <Head of="group" title={t("destinations.currentTrips")} />
        <CurrentDestinations workspaceId={workspaceId} model={model} readKey="destinations-current">
          {(destinations) => (
            <Items>
              {destinations.map(({ reference, title, trips }) => (
                <Item
                  key={zolIdentity(reference)}
                  icon={MapPin}
                  title={title}
                  onOpen={() => openPlace(reference)}
                >
                  <TripLine trips={trips} />
                </Item>
              ))}
            </Items>
          )}
        </CurrentDestinations>
      </div>
      <div>
        <Head of="group" title={t("destinations.savedGuides")} />
        {guides.length > 0 ? (
          <Items>
            {guides.map((page) => (
              <Item
                key={page.id}
                icon={FileText}
                title={page.title}
                onOpen={() => openWorkspacePage(workspaceId, name, page.id)}
              />
            ))}
          </Items>
        ) : (
          <p className="quiet">{t("destinations.noGuides")}</p>
        )}
      </div>
    </section>
  );
}

function TripLine({ trips }: Pick<CurrentReply["destinations"][number], "trips">) {
  const { t } = useTranslation();
  const [trip, ...others] = trips;
  return (
    <p className="small quiet">
      {trip && others.length === 0
        ? shownTitle(trip.title, trip.reference.recordId)
        : t("destinations.tripCount", { count: trips.length })}
    </p>
  );
}
