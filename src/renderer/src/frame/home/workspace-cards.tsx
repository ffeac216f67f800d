/*
 * Shows the first few workspaces of the store as cards, in the order the store keeps them. Each
 * card has the name and a short hint of the place, and a click goes through openWorkspace, which
 * changes the view only if the activation succeeds.
 */
import { useAppStore } from "@renderer/store/app-store";
import type { Translate } from "@shared/i18n/translate";
import { isHostedWorkspace, type WorkspaceRecord } from "@shared/workspaces/workspace";
import { Folder } from "lucide-react";
import { useTranslation } from "react-i18next";
import { openWorkspace } from "./home-actions";

/**
 * Fewer workspaces give fewer cards, and none gives an empty grid.
 */
const CARD_COUNT = 3;

/** Where the work lies. The folder of a hosted workspace is the application's own, and tells the user nothing. */
function placeOf(workspace: WorkspaceRecord, t: Translate): string {
  // The last two parts are enough to tell folders apart at a glance: "/srv/work/site" becomes
  // "work/site", and "/site" stays "/site".
  if (!isHostedWorkspace(workspace)) return workspace.path.split("/").slice(-2).join("/");
  return t(workspace.hostedBinding?.visibility === "personal" ? "onboarding.onlyYou" : "onboarding.team");
}

export function WorkspaceCards() {
  const { t } = useTranslation();
  const workspaces = useAppStore((state) => state.workspaces);
  return (
    <div className="grid @max-md/main:grid-cols-1 grid-cols-3 @max-2xl/main:gap-2 gap-3">
      {workspaces.slice(0, CARD_COUNT).map((workspace) => (
        <button
          key={workspace.id}
          type="button"
          className="card flex items-center @max-2xl/main:gap-2 gap-3 @max-2xl/main:px-3"
          onClick={() => openWorkspace(workspace.id)}
        >
          <Folder className="icon text-dim" />
          <span className="grid min-w-0">
            <strong className="strong cut">{workspace.name}</strong>
            <span className="small quiet cut">{placeOf(workspace, t)}</span>
          </span>
        </button>
      ))}
    </div>
  );
}
