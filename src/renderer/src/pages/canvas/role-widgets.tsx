import { onDemand } from "@renderer/kit/on-demand";
import { TravelMoney } from "@renderer/travel/panels";
import type { ContentPage } from "@shared/content/types";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import { Fragment } from "react";
import type { ContentProps } from "../snapshot-store";
import type { PageRole } from "./page-role";

const TripPageWidgets = onDemand(
  async () => (await import("@renderer/record-widgets/trip/trip-page-widgets")).TripPageWidgets,
);
const DestinationHub = onDemand(
  async () => (await import("@renderer/library/destinations/destination-hub")).DestinationHub,
);
const TravelLibraryHub = onDemand(
  async () => (await import("@renderer/library/travel-library-hub")).TravelLibraryHub,
);
const ClientPageWidgets = onDemand(
  async () => (await import("@renderer/record-widgets/client/client-page-widgets")).ClientPageWidgets,
);
const PersonPageWidgets = onDemand(
  async () => (await import("@renderer/people/person-page-widgets")).PersonPageWidgets,
);
const TravelCollectionPage = onDemand(
  async () => (await import("../travel/travel-collection-page")).TravelCollectionPage,
);
const TravelOperationalPage = onDemand(
  async () => (await import("../travel/travel-operational-page")).TravelOperationalPage,
);
const TravelPageUpgrade = onDemand(
  async () => (await import("../travel/travel-page-upgrade")).TravelPageUpgrade,
);

interface RoleWidgetsProps extends ContentProps {
  role: PageRole;
  page: ContentPage;
  selectPage(id: string): void;
  create(parentId: string): unknown;
  /** Leads to the writing of the page. */
  editNotes(): void;
}

/** The live records of a page that stands for a trip, a client, a place or a whole collection. */
export function RoleWidgets(props: RoleWidgetsProps & { model: ZolModel | null }) {
  const { snapshot, busy, canWrite, model, role, page, selectPage, create } = props;
  if (!model) return null;
  const { workspaceId } = snapshot;
  const { operational } = page;
  const hubKey = JSON.stringify([
    workspaceId,
    model.authorityId,
    model.workspaceId,
    model.modelDigest,
    page.id,
  ]);
  return (
    <>
      {role.collection && (
        <TravelCollectionPage snapshot={snapshot} page={page} model={model} selectPage={selectPage} />
      )}
      {operational && (
        <TravelOperationalPage
          key={zolIdentity(operational.reference)}
          workspaceId={workspaceId}
          model={model}
          operational={operational}
          title={page.title}
        />
      )}
      {page.recordBinding && <RecordWidgets {...props} model={model} reference={page.recordBinding} />}
      {role.isDestinationHub && <DestinationHub key={hubKey} snapshot={snapshot} model={model} />}
      {role.isLibraryHub && (
        <TravelLibraryHub
          key={hubKey}
          snapshot={snapshot}
          model={model}
          pageId={page.id}
          busy={busy || !canWrite}
          selectPage={selectPage}
          createNote={() => create(page.id)}
        />
      )}
    </>
  );
}

/** Those of the one record that the page is bound to. */
function RecordWidgets(props: RoleWidgetsProps & { model: ZolModel; reference: ZolReference }) {
  const { snapshot, busy, canWrite, command, model, reference, role, page, selectPage, editNotes } = props;
  const { workspaceId } = snapshot;
  const hasOperations = model.travelOperations === 1;
  const record = { snapshot, page, reference, model, selectPage };
  return (
    <Fragment key={zolIdentity(reference)}>
      {reference.entity === "trip" && hasOperations && (
        <TravelPageUpgrade snapshot={snapshot} page={page} busy={busy || !canWrite} command={command} />
      )}
      {role.trip && <TripPageWidgets {...record} presentation={role.trip} />}
      {role.client && <ClientPageWidgets {...record} presentation={role.client} editNotes={editNotes} />}
      {role.person && <PersonPageWidgets {...record} presentation={role.person} editNotes={editNotes} />}
      {role.client && hasOperations && (
        <TravelMoney workspaceId={workspaceId} model={model} reference={reference} view="billing" />
      )}
    </Fragment>
  );
}
