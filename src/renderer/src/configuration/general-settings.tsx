import { blueprintFacts } from "@renderer/content/blueprint-version-text";
import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { AdvisorBookingLink } from "@renderer/hosted/advisor-booking-link";
import { hostedLabel, useHostedConnection } from "@renderer/hosted/use-hosted-connection";
import { WorkspaceRenameDialog } from "@renderer/hosted/workspace-rename-dialog";
import { Button } from "@renderer/kit/button";
import { SettingRow } from "@renderer/kit/setting-row";
import { connectionLabel } from "@renderer/records/connection-label";
import { useAppStore } from "@renderer/store/app-store";
import { Pencil } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { BlueprintVersionBadge } from "./blueprint-version-badge";
import type { CategoryProps } from "./categories";

export function GeneralSettings({ workspaceId, name, state, show }: CategoryProps) {
  const { t } = useTranslation();
  const { connection } = useHostedConnection(workspaceId);
  // The personal space has no entry, and keeps its name.
  const entry = useAppStore(({ workspaces }) => workspaces.find(({ id }) => id === workspaceId));
  const [renaming, setRenaming] = useState(false);

  return (
    <>
      <p className="soft">{t("configuration.intro")}</p>
      <div className="mt-2 [&_.control]:w-auto">
        <SettingRow label={t("configuration.workspaceName")} hint={name}>
          {entry && (
            <Button icon={Pencil} onClick={() => setRenaming(true)}>
              {t("workspaceRename.title")}
            </Button>
          )}
        </SettingRow>
        <SettingRow label={t("schema.title")} hint={t("configuration.modelHint")}>
          <Button onClick={() => show("model")}>{t("configuration.viewModel")}</Button>
        </SettingRow>
        <SettingRow label={t("configuration.blueprint")} hint={t("configuration.blueprintHint")}>
          <Button onClick={() => show("blueprint")}>{t("configuration.customize")}</Button>
        </SettingRow>
        <SettingRow
          label={t("blueprint.releaseDetails")}
          hint={
            <BlueprintVersionBadge {...blueprintFacts(state.value, connection)} className="-mx-2 -my-1" />
          }
        >
          <Button onClick={() => show("blueprint")}>{t("blueprint.history")}</Button>
        </SettingRow>
        <SettingRow
          label={t("configuration.connections")}
          hint={
            connection ? hostedLabel(connection, t) : connectionLabel(state.error, state.value !== null, t)
          }
        >
          <Button onClick={() => show("connections")}>{t("configuration.manage")}</Button>
        </SettingRow>
        <SettingRow label={t("workspaceHub.localPresentation")} hint={t("workspaceHub.settingsPagesHint")}>
          <Button onClick={() => openWorkspaceSection(workspaceId, name, "pages")}>
            {t("workspaceHub.pages")}
          </Button>
        </SettingRow>
        <SettingRow label={t("advisorBooking.title")} hint={t("advisorBooking.intro")} stacked>
          <div>
            <AdvisorBookingLink />
          </div>
        </SettingRow>
      </div>
      {entry && renaming && <WorkspaceRenameDialog workspace={entry} onClose={() => setRenaming(false)} />}
    </>
  );
}
