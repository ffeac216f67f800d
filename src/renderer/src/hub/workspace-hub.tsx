/*
 * Finds out which workspace to show and under what name, then hands both to WorkspaceView. The
 * navigation target goes before the active workspace, except in `configuration`, which ignores the
 * target.
 */
import { EmptyState } from "@renderer/kit/empty-state";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { FolderOpen } from "lucide-react";
import { useTranslation } from "react-i18next";
import { WorkspaceView } from "./workspace-view";

/** One workspace: where the user is in it, or in `configuration` the active one's settings. */
export function WorkspaceHub({ configuration = false }: { configuration?: boolean }) {
  const { t } = useTranslation();
  const target = useContentNavigation((state) => (configuration ? null : state.target));
  const active = useAppStore((state) => state.activeWorkspace);
  // With a target in workspace "a" while "b" is active, the hub shows "a" and the configuration
  // shows "b". The personal workspace is the last resort of the configuration alone, so the empty
  // state below belongs to the hub.
  const id = target?.workspaceId ?? active?.id ?? (configuration ? PERSONAL_CONTENT_WORKSPACE_ID : undefined);
  const listed = useAppStore((state) => state.workspaces.find((workspace) => workspace.id === id));
  if (!id)
    return (
      <EmptyState icon={FolderOpen} title={t("workspaceHub.noWorkspace")} className="m-auto">
        {t("workspaceHub.noWorkspaceHint")}
      </EmptyState>
    );

  // The active name counts only if it is the workspace shown; otherwise "a" could carry the name
  // of "b".
  const activeName = active?.id === id ? active.name : "";
  // `||` passes over empty names too, down to the general text.
  const name = listed?.name || target?.workspaceName || activeName || t("contentLibrary.personal");
  // The key mounts a new view for another workspace, so state such as its breadcrumb element isn't
  // carried across.
  return <WorkspaceView key={id} workspaceId={id} name={name} configuration={configuration} />;
}

/** The settings of the active workspace, wherever the user is. */
export const WorkspaceConfiguration = () => <WorkspaceHub configuration />;
