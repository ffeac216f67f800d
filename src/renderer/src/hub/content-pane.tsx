/*
 * Puts the content panel below what belongs above it in the pages mode: a connection section for
 * the personal space, and a notice for a family workspace. The other modes show the panel alone.
 * The panel is given the mode but no workspace id, so `workspaceId` decides here only about the
 * connection section.
 */
import { isFamilyWorkspace } from "@renderer/content/family-workspace";
import { Disclosure } from "@renderer/kit/disclosure";
import { Notice } from "@renderer/kit/notice";
import { onDemand } from "@renderer/kit/on-demand";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { ZolModel } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";
import type { HubProps } from "./hub-pane";

const ContentPanel = onDemand(
  async () => (await import("@renderer/pages/workspace-content-panel")).WorkspaceContentPanel,
);
/**
 * Made once, outside the component: a new component type on each render would mount the panel
 * afresh and lose its state.
 */
const ConnectionPanel = onDemand(
  async () => (await import("@renderer/hosted/hosted-connection-panel")).HostedConnectionPanel,
);

interface ContentPaneProps extends HubProps {
  mode: "pages" | "files" | "explorer";
  /**
   * While null, the family notice is left out, and the panel shows regardless.
   */
  model: ZolModel | null;
}

/** Pages, files and records, whose panel scrolls by itself. */
export function ContentPane({ workspaceId, mode, model }: ContentPaneProps) {
  const { t } = useTranslation();
  const isPersonal = workspaceId === PERSONAL_CONTENT_WORKSPACE_ID;
  return (
    <>
      {mode === "pages" && isPersonal && (
        <Disclosure
          title={t("configuration.connections")}
          variant="plain"
          className="scroll max-h-3/5 flex-none px-4 py-1"
        >
          <ConnectionPanel workspaceId={workspaceId} />
        </Disclosure>
      )}
      {mode === "pages" && model && isFamilyWorkspace(model) && (
        <Notice variant="plain" slim className="mx-4 mt-3">
          {t("family.pagesBoundary")}
        </Notice>
      )}
      <ContentPanel mode={mode} />
    </>
  );
}
