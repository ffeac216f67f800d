/*
 * Settles which workspace to show content for and hands it to `ContentLoader`, or asks the user to
 * select one if neither store names any.
 */
import { EmptyState } from "@renderer/kit/empty-state";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import { useTranslation } from "react-i18next";
import { ContentLoader } from "./content-loader";
import type { PanelProps } from "./snapshot-store";

/** The pages, files or records of the workspace that the hub shows, or else of the active one. */
export function WorkspaceContentPanel({
  mode = "pages",
  embedded = false,
  pageId,
  action,
}: Partial<PanelProps>) {
  const { t } = useTranslation();
  const shown = useContentNavigation((state) => state.target?.workspaceId);
  const active = useAppStore((state) => state.activeWorkspace?.id);
  const workspaceId = shown ?? active;
  if (!workspaceId) {
    return <EmptyState className="m-auto">{t("workspaceContent.selectWorkspace")}</EmptyState>;
  }
  // The key makes React mount a new loader when the workspace changes; without it, state of the
  // former workspace would carry over into the next.
  return (
    <ContentLoader
      key={workspaceId}
      workspaceId={workspaceId}
      mode={mode}
      pageId={pageId}
      action={action}
      embedded={embedded}
    />
  );
}
