/*
 * Turns a workspace page into the view its role calls for: a record collection, the workspace
 * overview, the playbook panel, the destination hub or, for home, recent pages above the overview.
 * `TravelCollectionPage` gets the role from `operationalCollectionRole` and switches on it; a page
 * without such a role renders nothing. The views draw on the same snapshot and model, and only
 * `RecentPages` leads on to other pages, through `selectPage`.
 */
import { Collection } from "@renderer/collections/collection";
import { WorkspaceOverview } from "@renderer/collections/workspace-overview";
import { Head } from "@renderer/kit/head";
import { onDemand } from "@renderer/kit/on-demand";
import { Widgets } from "@renderer/kit/widgets";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { TextKey } from "@shared/i18n/translate";
import type { ZolModel } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";
import { operationalCollectionRole } from "./collection-role";

/**
 * The import sits inside the callback, so the panel's module isn't loaded together with this one;
 * a static import would undo that.
 */
const WorkspaceBlueprintPanel = onDemand(
  async () =>
    (await import("@renderer/configuration/blueprint/workspace-blueprint-panel")).WorkspaceBlueprintPanel,
);
const DestinationHub = onDemand(
  async () => (await import("@renderer/library/destinations/destination-hub")).DestinationHub,
);

const MAX_RECENT = 8;

/**
 * A role is not an entity key: "people" looks up the entity "traveler". Without an `intro`, the
 * paragraph above the collection is left out.
 */
const ENTITIES: Record<"trips" | "clients" | "people", { key: string; intro?: TextKey }> = {
  trips: { key: "trip", intro: "workspaceHub.tripsIntro" },
  clients: { key: "client", intro: "workspaceHub.clientsIntro" },
  people: { key: "traveler" },
};

interface TravelCollectionPageProps {
  snapshot: ContentSnapshot;
  page: ContentPage;
  model: ZolModel;
  selectPage(id: string): void;
}

/** The records that a page of the travel workspace leads to. */
export function TravelCollectionPage({ snapshot, page, model, selectPage }: TravelCollectionPageProps) {
  const { t } = useTranslation();
  const place = { workspaceId: snapshot.workspaceId, name: model.label ?? "", model };
  const role = operationalCollectionRole(page);
  switch (role) {
    case "trips":
    case "clients":
    case "people": {
      const { key, intro } = ENTITIES[role];
      // A model may lack the entity. `find` then gives undefined and nothing is drawn, not even
      // the intro.
      const entity = model.entities.find((each) => each.key === key);
      return (
        entity && (
          <>
            {intro && <p className="read soft mb-6">{t(intro)}</p>}
            <Collection {...place} entity={entity} />
          </>
        )
      );
    }
    case "workspace":
      return <WorkspaceOverview {...place} />;
    case "playbooks":
      return <WorkspaceBlueprintPanel workspaceId={snapshot.workspaceId} model={model} />;
    case "knowledge":
      return <DestinationHub snapshot={snapshot} model={model} />;
    case "home":
      return (
        <>
          <RecentPages pages={snapshot.pages} home={page} selectPage={selectPage} />
          <WorkspaceOverview {...place} />
        </>
      );
    case null:
      return null;
  }
}

interface RecentPagesProps {
  pages: ContentPage[];
  home: ContentPage;
  selectPage(id: string): void;
}

/** What the user worked on last. */
function RecentPages({ pages, home, selectPage }: RecentPagesProps) {
  const { t } = useTranslation();
  // `filter` makes a new array, so the in-place `sort` leaves the snapshot's own order alone.
  // Sorting has to come before the cut: of 12 pages that are neither home nor trashed, the 8
  // latest stay.
  const recent = pages
    .filter(({ id, trashRootId }) => !trashRootId && id !== home.id)
    .sort((one, other) => other.updatedAt - one.updatedAt)
    .slice(0, MAX_RECENT);
  if (recent.length === 0) return null;
  return (
    <section className="mb-10">
      <Head title={t("travelOps.resumeWork")} />
      <Widgets>
        {recent.map(({ id, title, updatedAt }) => (
          <button key={id} type="button" className="card" data-span="aside" onClick={() => selectPage(id)}>
            <strong className="strong wrap-anywhere">{title}</strong>
            <span className="small quiet">{new Date(updatedAt).toLocaleDateString()}</span>
          </button>
        ))}
      </Widgets>
    </section>
  );
}
