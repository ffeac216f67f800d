import { NotBuilt } from "@renderer/kit/not-built";
import type { ContentPage } from "@shared/content/types";
import type { ZolModel } from "@shared/records/zol-model";
import type { PageRole } from "./page-role";

interface RoleWidgetsProps {
  model: ZolModel | null;
  role: PageRole;
  page: ContentPage;
}

/** The live records of a page that stands for a trip, a client, a place or a whole collection. */
export function RoleWidgets({ model, role, page }: RoleWidgetsProps) {
  const hasWidgets = role.isRich || role.isDestinationHub || role.isLibraryHub;
  return model && hasWidgets && <NotBuilt unbuilt="page-widgets" name={page.title} />;
}
