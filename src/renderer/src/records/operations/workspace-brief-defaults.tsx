import { Button } from "@renderer/kit/button";
import { Fact, Facts } from "@renderer/kit/facts";
import { Head } from "@renderer/kit/head";
import type { ZolModel } from "@shared/records/zol-model";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { ReadErrorMessage } from "../zol-error-message";
import type { DefaultsState } from "./brief-states";
import { DefaultsEditor, entityLabel } from "./defaults-editor";
import { OperationsRecovery } from "./operations-recovery";
import { useOperationState } from "./use-operation-state";

interface WorkspaceBriefDefaultsProps {
  workspaceId: string;
  model: ZolModel;
}

/** The headings that new briefs start with. */
export function WorkspaceBriefDefaults({ workspaceId, model }: WorkspaceBriefDefaultsProps) {
  const { t } = useTranslation();
  const { value: defaults, error } = useOperationState(workspaceId, "brief-defaults", {
    kind: "defaults",
    reference: null,
  });
  const [edited, setEdited] = useState<DefaultsState | null>(null);

  return (
    <section>
      <Head title={t("workspaceOps.defaults")} line={t("workspaceOps.defaultsHint")}>
        {defaults?.canManageDefaults && !error && (
          <Button variant="bare" onClick={() => setEdited(defaults)}>
            {t("workspaceOps.edit")}
          </Button>
        )}
      </Head>
      <div className="grid gap-3">
        <ReadErrorMessage error={error} value={defaults} />
        {defaults && (
          <Facts>
            {Object.entries(defaults.data.templates).map(([key, headings]) => (
              <Fact key={key} label={entityLabel(model, key)}>
                {headings.join(" · ")}
              </Fact>
            ))}
          </Facts>
        )}
        <OperationsRecovery workspaceId={workspaceId} />
      </div>
      {edited && (
        <DefaultsEditor
          workspaceId={workspaceId}
          model={model}
          initial={edited}
          close={() => setEdited(null)}
        />
      )}
    </section>
  );
}
