import { NotBuilt } from "@renderer/kit/not-built";
import { onDemand } from "@renderer/kit/on-demand";
import type { ContentPage } from "@shared/content/types";
import type { ZolModel } from "@shared/records/zol-model";
import type { PageRole } from "./page-role";

const TravelMoney = onDemand(async () => (await import("@renderer/travel/money/travel-money")).TravelMoney);

interface RoleWidgetsProps {
  workspaceId: string;
  model: ZolModel | null;
  role: PageRole;
  page: ContentPage;
}

/** The live records of a page that stands for a trip, a client, a place or a whole collection. */
export function RoleWidgets({ workspaceId, model, role, page }: RoleWidgetsProps) {
  const hasWidgets = role.isRich || role.isDestinationHub || role.isLibraryHub;
  const hasMoney = role.client && model?.travelOperations === 1;
  return (
    <>
      {model && hasWidgets && <NotBuilt unbuilt="page-widgets" name={page.title} />}
      {hasMoney && page.recordBinding && (
        <TravelMoney workspaceId={workspaceId} model={model} reference={page.recordBinding} view="billing" />
      )}
    </>
  );
}
