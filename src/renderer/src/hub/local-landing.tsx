/*
 * Greets the user in a workspace whose record model isn't there, and leads on to its pages, its
 * files and, where it makes sense, the connection settings. ScrolledPane works out both flags, and
 * `open` does the moving.
 */
import { AssistantButton } from "@renderer/content/assistant-button";
import { Feature } from "@renderer/kit/feature";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { AGENT_LABEL } from "@shared/permissions/permission-gate";
import { Database, FileText, FolderOpen } from "lucide-react";
import { useTranslation } from "react-i18next";
import { ChangeList } from "./change-list";
import type { HubProps } from "./hub-pane";

interface LocalLandingProps extends HubProps {
  /**
   * Without a model the work section lands here too, and then the list of changes stands above the
   * greeting.
   */
  work: boolean;
  /** There are business records, which only can't be reached. */
  offline: boolean;
}

/** The home of a workspace without business records. */
export function LocalLanding({ workspaceId, name, open, work, offline }: LocalLandingProps) {
  const { t } = useTranslation();
  // The tile for connecting is left out for the personal workspace, and when `offline` says that
  // records exist already. The change list is keyed by workspace, so that nothing it holds carries
  // over to another one.
  return (
    <div className="mx-auto max-w-3xl">
      {work && <ChangeList key={workspaceId} workspaceId={workspaceId} />}
      <p className="small quiet mb-2">{t("workspaceHub.yourWorkspace")}</p>
      <h1 className="greeting wrap-anywhere">{name}</h1>
      <p className="read soft mt-1 mb-6">{t("workspaceHub.localIntro")}</p>
      <div className="grid gap-3">
        <div className="grid gap-3 @min-[34rem]/page:grid-cols-2">
          <Feature
            icon={FileText}
            title={t("workspaceHub.pages")}
            line={t("workspaceHub.pagesIntro")}
            onOpen={() => open("pages")}
          />
          <Feature
            icon={FolderOpen}
            title={t("workspaceHub.files")}
            line={t("workspaceHub.filesIntro")}
            onOpen={() => open("files")}
          />
        </div>
        {workspaceId !== PERSONAL_CONTENT_WORKSPACE_ID && !offline && (
          <Feature
            icon={Database}
            title={t("workspaceHub.connectTitle")}
            line={t("workspaceHub.connectIntro")}
            onOpen={() => open("settings")}
          />
        )}
      </div>
      <AssistantButton className="mt-6">{t("workspaceHub.discuss", { name: AGENT_LABEL })}</AssistantButton>
    </div>
  );
}
