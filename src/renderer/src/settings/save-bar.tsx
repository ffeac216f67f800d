/*
 * Draws the bar with Save and Reset, and the notice for a save that failed. The bar keeps no state
 * of its own: the progress of the save and the moved sliders come in as props, the rest is read
 * from the store, and clicks go to the two callbacks.
 */
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { activeShortcuts } from "@renderer/shortcuts/active-shortcuts";
import { useAppStore } from "@renderer/store/app-store";
import { hasSettingsEdits } from "@renderer/store/settings/settings-slice";
import { shortcutProblem } from "@shared/shortcuts/keyboard-shortcuts";
import { Check, Save } from "lucide-react";
import { useTranslation } from "react-i18next";
import styles from "./settings.module.css";
import type { FormStatus } from "./use-settings-form";

interface SaveBarProps {
  status: FormStatus;
  /** A slider was moved and not confirmed. */
  hasMovedSizes: boolean;
  onSave(): void;
  onReset(): void;
}

export function SaveBar({ status, hasMovedSizes, onSave, onReset }: SaveBarProps) {
  const { t } = useTranslation();
  // Until the settings are loaded the controls show defaults, which must not replace what is stored.
  const loaded = useAppStore((state) => state.settings !== null);
  // Checks the combinations in force, unsaved ones included. A problem blocks Save but not Reset,
  // which stays available as a way out.
  const problem = shortcutProblem(useAppStore(activeShortcuts), oruDesktop.system.platform);
  // Unsaved work has three sources: the models' edits and the settings drafts, both in the store,
  // and the moved sliders, which the store doesn't know and which therefore come in as a prop.
  const edited = useAppStore((state) => state.customModelsEdited || hasSettingsEdits(state)) || hasMovedSizes;
  const saved = status.kind === "saved";
  return (
    <div className={styles.saveBar}>
      <div>
        <NotSaved error={status.kind === "failed" ? status.error : null} />
        <div className="lineup">
          <Button
            variant="primary"
            className="min-w-33"
            icon={saved ? Check : Save}
            disabled={!loaded || problem !== null}
            aria-live="polite"
            onClick={onSave}
          >
            {t(saved ? "settings.actions.saved" : "settings.actions.save")}
          </Button>
          <Button onClick={onReset}>{t("settings.actions.reset")}</Button>
          {edited && <span className="small warn">{t("editorGuard.title")}</span>}
        </div>
      </div>
    </div>
  );
}

/**
 * Null means that nothing failed and renders nothing; an empty string would still show the notice.
 */
export function NotSaved({ error }: { error: string | null }) {
  const { t } = useTranslation();
  return (
    error !== null && (
      <Notice variant="bad" slim>
        {t("settings.actions.notSaved", { error })}
      </Notice>
    )
  );
}
