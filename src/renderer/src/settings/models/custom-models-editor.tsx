/*
 * Edits the list of model providers in the engine's models file. The rows, their errors and the
 * saving state belong to the draft passed in by the parent, while the file's details and any load
 * error come from the store. Every change hands the draft a complete new list, so this component
 * keeps no state of its own. After a save it offers a restart, which runs only once the user has
 * confirmed it.
 */
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { onAdd } from "@renderer/kit/on-add";
import { useAppStore } from "@renderer/store/app-store";
import { agentEngineLabel } from "@shared/engine/agent-engine-label";
import { NEW_PROVIDER } from "@shared/models/provider-rows";
import { Plus, RotateCw, Save } from "lucide-react";
import { Trans, useTranslation } from "react-i18next";
import { ProviderBlock } from "./provider-block";
import type { ModelsDraft } from "./use-models-draft";

/** The providers and models in the engine's own models file. It can be saved by itself, or with the settings. */
export function CustomModelsEditor({ draft }: { draft: ModelsDraft }) {
  const { t } = useTranslation();
  const file = useAppStore((state) => state.customModelsFile);
  const loadError = useAppStore((state) => state.customModelsError);
  // Read without subscribing, because these are actions and not values to draw.
  const { loadCustomModels, restartOru, confirmSessionChange } = useAppStore.getState();
  const { rows, isEdited, errors, saved, saving, edit, save } = draft;
  // Stand in until the file's details are loaded, so that the texts below have a name to show.
  const engine = agentEngineLabel(file?.engine) ?? "Oru";
  const fileName = file?.name ?? t("customModels.defaultFileName");

  // A file that couldn't be loaded replaces the whole editor, so nothing can be edited or saved
  // over contents that were never read. Retry loads it again.
  if (loadError !== null) {
    return (
      <div className="grid gap-3">
        <Notice variant="warn">
          {t("customModels.loadError.message", { fileName })}
          <span className="code mt-2 block whitespace-pre-wrap wrap-anywhere">{loadError}</span>
        </Notice>
        <Button icon={RotateCw} className="justify-self-start" onClick={loadCustomModels}>
          {t("common.retry")}
        </Button>
      </div>
    );
  }

  // Rows are addressed by their position. with() and toSpliced() return new arrays and leave the
  // current rows alone: removing index 1 of three hands over the first and third. Passing null
  // instead of a list discards the edits.
  return (
    <div className="grid gap-3">
      <p>
        <Trans
          i18nKey="customModels.description"
          values={{ path: file?.file ?? fileName, engine }}
          components={{ code: <code className="code wrap-anywhere" /> }}
        />
      </p>
      <p className="small quiet">
        <Trans
          i18nKey="customModels.capabilityHint"
          values={{ engine }}
          components={{ reasoning: <strong className="strong" />, vision: <strong className="strong" /> }}
        />
      </p>
      {rows.map((row, index) => (
        <ProviderBlock
          key={index}
          row={row}
          onChange={(change) => edit(rows.with(index, { ...row, ...change }))}
          onRemove={() => edit(rows.toSpliced(index, 1))}
        />
      ))}
      <Button icon={Plus} className="justify-self-start" onClick={onAdd(() => edit([...rows, NEW_PROVIDER]))}>
        {t("customModels.addProviderButton")}
      </Button>
      {errors.length > 0 && (
        <div role="alert" className="bad">
          {errors.map((error, index) => (
            <p key={index}>• {error}</p>
          ))}
        </div>
      )}
      <div className="lineup wraps">
        <Button icon={Save} busy={saving} onClick={save}>
          {t("customModels.saveButton", { fileName })}
        </Button>
        {isEdited && (
          <Button variant="bare" disabled={saving} onClick={() => edit(null)}>
            {t("editorGuard.discardButton")}
          </Button>
        )}
        {saved && (
          <Button
            variant="bare"
            icon={RotateCw}
            onClick={async () => (await confirmSessionChange("restart")) && restartOru()}
          >
            {t("customModels.savedRestartButton", { engine })}
          </Button>
        )}
      </div>
    </div>
  );
}
