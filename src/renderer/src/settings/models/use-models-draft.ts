import { useAppStore } from "@renderer/store/app-store";
import { formatIpcError } from "@renderer/util/ipc-error";
import { t } from "@shared/i18n/translate";
import {
  configToRows,
  type ProviderRow,
  providerKeyProblems,
  rowsToConfig,
} from "@shared/models/provider-rows";
import { useEffect, useState } from "react";

const store = useAppStore.getState;

/** The reasons why the rows were not written; none when they were. */
async function writeRows(rows: ProviderRow[]): Promise<string[]> {
  const problems = providerKeyProblems(rows);
  if (problems.length > 0) return problems.map((problem) => t(`customModels.errors.${problem}`));
  try {
    const result = await store().saveCustomModels(rowsToConfig(rows, store().customModels));
    if (result.ok) return [];
    return result.errors.length > 0 ? result.errors : [t("customModels.errors.saveFailed")];
  } catch (error) {
    return [formatIpcError(error)];
  }
}

export type ModelsDraft = ReturnType<typeof useModelsDraft>;

/** The rows on show: the user's edits while there are any, else the models file as the store holds it. */
export function useModelsDraft() {
  const config = useAppStore((state) => state.customModels);
  const draft = useAppStore((state) => state.customModelsDraft);
  const [errors, setErrors] = useState<string[]>([]);
  const [saved, setSaved] = useState(false);
  const [saving, setSaving] = useState(false);
  const rows = draft ?? configToRows(config);

  useEffect(() => {
    // Rows from before the file was read can't be written: they would replace what it holds.
    if (!store().customModelsFile) store().setCustomModelsDraft(null);
    void store().loadCustomModels();
  }, []);

  function edit(next: ProviderRow[] | null) {
    // A save ends by showing the file, so a change made meanwhile would be shown and then lost.
    if (saving) return;
    store().setCustomModelsDraft(next);
    setSaved(false);
    if (next) return;
    setErrors([]);
    // The file was not followed meanwhile.
    void store().loadCustomModels();
  }

  async function save(): Promise<boolean> {
    setSaving(true);
    const refusals = await writeRows(rows);
    setSaving(false);
    setErrors(refusals);
    setSaved(refusals.length === 0);
    return refusals.length === 0;
  }

  return { rows, isEdited: draft !== null, errors, saved, saving, edit, save };
}
