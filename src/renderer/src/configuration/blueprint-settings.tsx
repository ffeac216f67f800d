/*
 * Puts the blueprint category of the configuration together from the model read in `state` and the
 * hosted connection. The badge is there in each state, the management panel only when the model
 * offers it, and the brief defaults below it.
 */
import { blueprintFacts } from "@renderer/content/blueprint-version-text";
import { useHostedConnection } from "@renderer/hosted/use-hosted-connection";
import { Waiting } from "@renderer/kit/waiting";
import { WorkspaceBriefDefaults } from "@renderer/records/operations/workspace-brief-defaults";
import { useTranslation } from "react-i18next";
import { WorkspaceBlueprintPanel } from "./blueprint/workspace-blueprint-panel";
import { BlueprintVersionBadge } from "./blueprint-version-badge";
import type { CategoryProps } from "./categories";

export function BlueprintSettings({ workspaceId, state }: CategoryProps) {
  const { t } = useTranslation();
  const { connection } = useHostedConnection(workspaceId);
  const { value: model, loading, error } = state;
  // Loading counts only while there is no model and no error, so a reload keeps what is shown and
  // a failed read ends in the unavailable text.
  const unread = !model && loading && !error;
  // The brief defaults show only while the model has no blueprint.
  const hasBriefDefaults =
    model?.workspaceCommands && !model.blueprint && model.entities.some(({ brief }) => brief);

  return (
    <div className="grid gap-8">
      <div>
        <BlueprintVersionBadge {...blueprintFacts(model, connection)} className="-mx-2" />
        {unread && <Waiting>{t("common.loading")}</Waiting>}
        {!model?.blueprintManagement && !unread && (
          <p className="soft mt-2">{t("configuration.blueprintUnavailable")}</p>
        )}
      </div>
      {model?.blueprintManagement && <WorkspaceBlueprintPanel workspaceId={workspaceId} model={model} />}
      {hasBriefDefaults && <WorkspaceBriefDefaults workspaceId={workspaceId} model={model} />}
    </div>
  );
}
