import type { RuleScopes } from "@renderer/permissions/use-rule-scopes";
import { useAppStore } from "@renderer/store/app-store";
import { FORM_SETTINGS, type FormSettings } from "@renderer/store/settings/form-settings";
import { effectiveSetting } from "@renderer/store/settings/settings-slice";
import { DEFAULT_SETTINGS } from "@shared/settings/default-settings";
import { errorMessage } from "@shared/util/errors";
import { useEffect, useState } from "react";
import type { ModelsDraft } from "./models/use-models-draft";
import type { SettingsSectionId } from "./sections";

const SAVED_SHOWN_MS = 2000;

/** Where the sliders stand that were moved but not confirmed: nothing follows them yet, but Save writes them. */
export type UnconfirmedSizes = Partial<
  Pick<FormSettings, "fontSize" | "terminalFontSize" | "codeEditorFontSize">
>;

export type FormStatus = { kind: "idle" | "saving" | "saved" } | { kind: "failed"; error: string };

const store = useAppStore.getState;

function formValues(read: (key: keyof FormSettings) => unknown): FormSettings {
  return Object.fromEntries(FORM_SETTINGS.map((key) => [key, read(key)])) as FormSettings;
}

/** Save and Reset. `onProblem` must bring the section into sight that then says what is wrong. */
export function useSettingsForm(
  rules: RuleScopes,
  models: ModelsDraft,
  onProblem: (section: SettingsSectionId) => void,
) {
  const [status, setStatus] = useState<FormStatus>({ kind: "idle" });
  const [unconfirmedSizes, setUnconfirmedSizes] = useState<UnconfirmedSizes>({});
  const [resetCount, setResetCount] = useState(0);

  // Save waits for the stored settings, so a load that failed at the start gets another try.
  useEffect(() => {
    if (!store().settings) void store().loadSettings();
  }, []);

  useEffect(() => {
    if (status.kind !== "saved") return;
    const timer = setTimeout(setStatus, SAVED_SHOWN_MS, { kind: "idle" });
    return () => clearTimeout(timer);
  }, [status]);

  async function write(values: FormSettings): Promise<void> {
    await store().saveSettings(values);
    setUnconfirmedSizes({});
    await store().loadSettings();
  }

  async function save(): Promise<SettingsSectionId | null> {
    const writeRules = await rules.prepareSave();
    if (!writeRules) return "behavior";
    if (models.isEdited && !(await models.save())) return "models";
    const values = { ...formValues((key) => effectiveSetting(store(), key)), ...unconfirmedSizes };
    await write({ ...values, uiFontFamily: values.uiFontFamily.trim() });
    return (await writeRules()) ? null : "behavior";
  }

  async function reset(): Promise<null> {
    await write(formValues((key) => DEFAULT_SETTINGS[key]));
    store().clearSettingsDraft();
    rules.reload();
    setResetCount(resetCount + 1);
    return null;
  }

  /** The sequence gives the section that has a problem, if one has. */
  async function run(sequence: () => Promise<SettingsSectionId | null>): Promise<void> {
    if (status.kind === "saving") return;
    setStatus({ kind: "saving" });
    try {
      const problem = await sequence();
      setStatus({ kind: problem ? "idle" : "saved" });
      if (problem) onProblem(problem);
    } catch (error) {
      setStatus({ kind: "failed", error: errorMessage(error) });
    }
  }

  return {
    status,
    unconfirmedSizes,
    moveSize: (change: UnconfirmedSizes) => setUnconfirmedSizes((sizes) => ({ ...sizes, ...change })),
    /** A key for sections with state of their own that Reset must drop. */
    resetCount,
    save: () => run(save),
    reset: () => run(reset),
  };
}
