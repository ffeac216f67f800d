import { t } from "@shared/i18n/translate";
import { type ModelsConfig, mergeModelsConfig, validateModelsConfig } from "@shared/models/models-config";
import type { ModelsFileInfo } from "@shared/models/models-file";
import { configToRows, type ProviderRow } from "@shared/models/provider-rows";
import { errorMessage } from "@shared/util/errors";
import { createStaleGuard } from "@shared/util/stale-guard";
import type { Store } from "../store";

interface LoadedModelsFile {
  /** Holds the providers' keys: it must never reach a log or a report. */
  customModels: ModelsConfig | null;
  customModelsError: string | null;
  customModelsFile: ModelsFileInfo | null;
}

type ModelsSaveResult = { ok: true } | { ok: false; errors: string[] };

/** The engine's file of custom providers and models. */
export interface ModelsFileSlice extends LoadedModelsFile {
  /** The models editor holds unsaved changes; no load replaces its rows meanwhile. */
  customModelsEdited: boolean;
  /** Those changes, until they are written. Never on the disk: they hold keys. */
  customModelsDraft: ProviderRow[] | null;

  loadCustomModels(): Promise<void>;
  /** Rejects only when the write call itself fails. */
  saveCustomModels(edited: ModelsConfig): Promise<ModelsSaveResult>;
  setCustomModelsEdited(edited: boolean): void;
  /** Null drops the changes; rows that are those of the file again are none. */
  setCustomModelsDraft(rows: ProviderRow[] | null): void;
}

export const createModelsFileSlice = (store: Store): ModelsFileSlice => {
  const { bridge, get, set } = store;
  const loads = createStaleGuard();
  return {
    customModels: null,
    customModelsError: null,
    customModelsFile: null,
    customModelsEdited: false,
    customModelsDraft: null,

    async loadCustomModels() {
      const isLatest = loads.begin();
      const loaded = await readModelsFile(store);
      // The chat's bubbles read model names from the file, so the same content keeps the same object.
      if (isLatest() && !get().customModelsEdited && !isSameFile(get(), loaded)) set(loaded);
    },

    async saveCustomModels(edited) {
      const { customModels, customModelsError, customModelsFile } = get();
      const errors = validateModelsConfig(edited);
      if (errors.length > 0) return { ok: false, errors };
      if (!customModelsFile) return { ok: false, errors: [t("store.messages.modelsFileNotLoaded")] };

      const loaded = customModels ?? { providers: {} };
      // Changes may wait for hours, while the engine or the user writes into the file.
      const now = await readModelsFile(store);
      const isSame = now.customModelsFile?.file === customModelsFile.file;
      if (isSame && now.customModelsError && !customModelsError)
        return { ok: false, errors: [now.customModelsError] };
      const newer = (isSame && now.customModels) || loaded;
      const { withNewer } = await import("@renderer/util/with-newer");
      const config = withNewer(loaded, mergeModelsConfig(loaded, edited), newer);
      // The file that was read is the file written, even when another engine is active by now.
      const reply = await bridge.models.write(config, customModelsFile.engine);
      if (!reply.success) return { ok: false, errors: [reply.error || t("store.messages.writeFailed")] };
      get().setCustomModelsDraft(null);
      await get().loadCustomModels();
      return { ok: true };
    },

    setCustomModelsEdited(customModelsEdited) {
      if (customModelsEdited !== get().customModelsEdited) set({ customModelsEdited });
    },

    setCustomModelsDraft(rows) {
      const isFile = JSON.stringify(rows) === JSON.stringify(configToRows(get().customModels));
      const customModelsDraft = isFile ? null : rows;
      set({ customModelsDraft, customModelsEdited: customModelsDraft !== null });
    },
  };
};

async function readModelsFile({ bridge }: Store): Promise<LoadedModelsFile> {
  try {
    const reply = await bridge.models.read();
    return "error" in reply
      ? { customModels: null, customModelsError: reply.error, customModelsFile: reply.location }
      : { customModels: reply.config, customModelsError: null, customModelsFile: reply.location };
  } catch (error) {
    return { customModels: null, customModelsError: errorMessage(error), customModelsFile: null };
  }
}

function isSameFile(held: LoadedModelsFile, loaded: LoadedModelsFile): boolean {
  return (
    held.customModelsError === loaded.customModelsError &&
    held.customModelsFile?.file === loaded.customModelsFile?.file &&
    JSON.stringify(held.customModels) === JSON.stringify(loaded.customModels)
  );
}
