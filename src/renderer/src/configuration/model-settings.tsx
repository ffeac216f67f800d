import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { onDemand } from "@renderer/kit/on-demand";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { Database } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { CategoryProps } from "./categories";

const WorkspaceSchemaPanel = onDemand(
  async () => (await import("@renderer/data-model/workspace-schema-panel")).WorkspaceSchemaPanel,
);
const ReadOnlyDataModel = onDemand(
  async () => (await import("@renderer/data-model/read-only-data-model")).ReadOnlyDataModel,
);

export function ModelSettings({ workspaceId, name, state, show }: CategoryProps) {
  const { t } = useTranslation();
  const { value: model, loading, error } = state;
  const unread = !model && loading && !error;
  return (
    <div className="grid gap-4">
      {model?.schemaManagement && <WorkspaceSchemaPanel key={workspaceId} workspaceId={workspaceId} />}
      {model && !model.schemaManagement && <ReadOnlyDataModel model={model} />}
      {unread && <Waiting>{t("common.loading")}</Waiting>}
      {!model && !unread && <ZolErrorMessage error={error ?? "disconnected"} />}
      <Toolbar>
        {!model && <Button onClick={() => show("connections")}>{t("configuration.connections")}</Button>}
        <Button icon={Database} onClick={() => openWorkspaceSection(workspaceId, name, "explorer")}>
          {t("workspaceHub.explorer")}
        </Button>
      </Toolbar>
    </div>
  );
}
