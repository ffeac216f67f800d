import { NotBuilt } from "@renderer/kit/not-built";
import { onDemand } from "@renderer/kit/on-demand";
import type { ContentPage } from "@shared/content/types";
import { zolIdentity } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import type { ContentProps } from "../content-loader";
import type { PageRole } from "./page-role";

const TravelMoney = onDemand(async () => (await import("@renderer/travel/money/travel-money")).TravelMoney);
const TripPageWidgets = onDemand(
  async () => (await import("@renderer/record-widgets/trip/trip-page-widgets")).TripPageWidgets,
);
const DestinationHub = onDemand(
  async () => (await import("@renderer/library/destinations/destination-hub")).DestinationHub,
);
const TravelLibraryHub = onDemand(
  async () => (await import("@renderer/library/travel-library-hub")).TravelLibraryHub,
);
const PersonPageWidgets = onDemand(
  async () => (await import("@renderer/people/person-page-widgets")).PersonPageWidgets,
);

interface RoleWidgetsProps extends ContentProps {
  model: ZolModel | null;
  role: PageRole;
  page: ContentPage;
  selectPage(id: string): void;
  create(parentId: string): unknown;
  /** Leads to the writing of the page. */
  editNotes(): void;
}

/** The live records of a page that stands for a trip, a client, a place or a whole collection. */
export function RoleWidgets({
  snapshot,
  busy,
  canWrite,
  model,
  role,
  page,
  selectPage,
  create,
  editNotes,
}: RoleWidgetsProps) {
  const { recordBinding } = page;
  if (!model) return null;
  if (role.trip && recordBinding)
    return (
      <TripPageWidgets
        key={zolIdentity(recordBinding)}
        snapshot={snapshot}
        page={page}
        reference={recordBinding}
        model={model}
        presentation={role.trip}
        selectPage={selectPage}
      />
    );
  if (role.person && recordBinding)
    return (
      <PersonPageWidgets
        key={zolIdentity(recordBinding)}
        snapshot={snapshot}
        page={page}
        reference={recordBinding}
        model={model}
        presentation={role.person}
        selectPage={selectPage}
        editNotes={editNotes}
      />
    );
  const { authorityId, workspaceId, modelDigest } = model;
  const hubKey = JSON.stringify([snapshot.workspaceId, authorityId, workspaceId, modelDigest, page.id]);
  if (role.isDestinationHub) return <DestinationHub key={hubKey} snapshot={snapshot} model={model} />;
  if (role.isLibraryHub)
    return (
      <TravelLibraryHub
        key={hubKey}
        snapshot={snapshot}
        model={model}
        pageId={page.id}
        busy={busy || !canWrite}
        selectPage={selectPage}
        createNote={() => create(page.id)}
      />
    );
  const hasMoney = role.client && model.travelOperations === 1;
  return (
    <>
      {role.isRich && <NotBuilt unbuilt="page-widgets" name={page.title} />}
      {hasMoney && recordBinding && (
        <TravelMoney
          workspaceId={snapshot.workspaceId}
          model={model}
          reference={recordBinding}
          view="billing"
        />
      )}
    </>
  );
}
