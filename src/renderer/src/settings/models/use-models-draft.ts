import { useAppStore } from "@renderer/store/app-store";
import { formatIpcError } from "@renderer/util/ipc-error";
import { t } from "@shared/i18n/translate";
import { useEffect, useState } from "react";
import { configToRows, type ProviderRow, providerKeyProblems, rowsToConfig } from "./provider-rows";

const store = useAppStore.getState;

/** The reasons why the rows were not written; none when they were. */
async function writeRows(rows: ProviderRow[]): Promise<string[]> {
  const problems = providerKeyProblems(rows);
  if (problems.length > 0) return problems.map((problem) => t(`customModels.errors.${problem}`));
  try {
    const result = await store().saveCustomModels(rowsToConfig(rows));
    if (result.ok) return [];
    return result.errors.length > 0 ? result.errors : [t("customModels.errors.saveFailed")];
  } catch (error) {
    return [formatIpcError(error)];
  }
}

/** The rows on show: the user's edits while there are any, else the models file as the store holds it. */
export function useModelsDraft() {
  const config = useAppStore((state) => state.customModels);
  const [draft, setDraft] = useState<ProviderRow[] | null>(null);
  const [errors, setErrors] = useState<string[]>([]);
  const [saved, setSaved] = useState(false);
  const [saving, setSaving] = useState(false);
  const rows = draft ?? configToRows(config);

  useEffect(() => {
    void store().loadCustomModels();
    return () => store().setCustomModelsEdited(false);
  }, []);

  function edit(next: ProviderRow[]) {
    // A save ends by showing the file, so a change made meanwhile would be shown and then lost.
    if (saving) return;
    setDraft(next);
    setSaved(false);
    store().setCustomModelsEdited(true);
  }

  async function save() {
    setSaving(true);
    const refusals = await writeRows(rows);
    setSaving(false);
    setErrors(refusals);
    setSaved(refusals.length === 0);
    if (refusals.length === 0) setDraft(null);
  }

  return { rows, errors, saved, saving, edit, save };
}
