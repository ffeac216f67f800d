import { useAppStore } from "@renderer/store/app-store";
import type { DraftedSettings } from "@renderer/store/settings/form-settings";
import { effectiveSetting } from "@renderer/store/settings/settings-slice";
import type { AppSettings } from "@shared/settings/default-settings";
import { errorMessage } from "@shared/util/errors";
import { useState } from "react";

/** The value in force, and a setter that puts a new one into the draft. */
export function useSetting<Key extends keyof DraftedSettings>(key: Key) {
  const value = useAppStore((state) => effectiveSetting(state, key));
  const draft = (next: DraftedSettings[Key]) => useAppStore.getState().setSettingsDraft({ [key]: next });
  return [value, draft] as const;
}

/** The same for a setting that doesn't wait for Save, with the reason why its last change was taken back. */
export function useImmediateSetting<Key extends keyof AppSettings>(key: Key) {
  const value = useAppStore((state) => effectiveSetting(state, key));
  const [error, setError] = useState<string | null>(null);
  function save(next: AppSettings[Key]): void {
    setError(null);
    useAppStore
      .getState()
      .saveSettingsAtOnce({ [key]: next })
      .catch((failure: unknown) => setError(errorMessage(failure)));
  }
  return [value, save, error] as const;
}
