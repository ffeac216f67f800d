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

interface RoleWidgetsProps extends ContentProps {
  model: ZolModel | null;
  role: PageRole;
  page: ContentPage;
  selectPage(id: string): void;
}

/** The live records of a page that stands for a trip, a client, a place or a whole collection. */
export function RoleWidgets({ snapshot, model, role, page, selectPage }: RoleWidgetsProps) {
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
  const hasWidgets = role.isRich || role.isDestinationHub || role.isLibraryHub;
  const hasMoney = role.client && model.travelOperations === 1;
  return (
    <>
      {hasWidgets && <NotBuilt unbuilt="page-widgets" name={page.title} />}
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
