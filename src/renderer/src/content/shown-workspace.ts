import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { useTranslation } from "react-i18next";

export interface ShownWorkspace {
  id: string;
  name: string;
  /** Empty for the personal space. */
  path: string;
}

/** The hub can show another workspace than the active one; every other view shows the active one. */
export function useShownWorkspace(): ShownWorkspace {
  const { t } = useTranslation();
  const targetId = useContentNavigation((state) => state.target?.workspaceId);
  const id = useAppStore(
    ({ currentView, activeWorkspace }) =>
      (currentView === "project" ? targetId : undefined) ??
      activeWorkspace?.id ??
      PERSONAL_CONTENT_WORKSPACE_ID,
  );
  const record = useAppStore((state) => state.workspaces.find((workspace) => workspace.id === id));
  return { id, name: record?.name ?? t("contentLibrary.personal"), path: record?.path ?? "" };
}
