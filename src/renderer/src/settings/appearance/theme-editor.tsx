/*
 * Lets the user edit a theme in a dialog while the whole window shows the result. One draft in
 * state feeds everything: the text fields, the kind and the colours each replace it with a new
 * object, and usePreview paints that and hands back the variables in force for the colour rows.
 * Saving stores the draft through the host, adopts the stored theme, clears up after a rename and
 * only then tells the parent. A failed save leaves the dialog open with the draft intact. When the
 * editor unmounts, the preview gives way to the chosen theme.
 */
import { Field } from "@renderer/kit/field";
import { FormDialog } from "@renderer/kit/form-dialog";
import { Segments } from "@renderer/kit/segments";
import { effectiveThemeVars, endThemePreview, previewTheme } from "@renderer/themes/apply-theme";
import { themeDisplayName } from "@renderer/themes/builtin-themes";
import { useRegisteredThemes } from "@renderer/themes/theme-registry";
import type { ThemeVars } from "@renderer/themes/theme-vars";
import { isBuiltinThemeId } from "@shared/themes/builtin-ids";
import {
  isColorValue,
  MAX_DESCRIPTION_LENGTH,
  MAX_NAME_LENGTH,
  type ThemeFile,
} from "@shared/themes/theme-file";
import { errorMessage } from "@shared/util/errors";
import { type ChangeEvent, useLayoutEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { adoptTheme, applyChosenTheme, keepRenamedTheme } from "./theme-choice";
import { ThemeColors } from "./theme-colors";
import { forkTheme, withoutBlankTexts } from "./theme-draft";

const KINDS = ["dark", "light"] as const;
/** The figures in the rows wait until the picker rests, so that its colour never waits for them. */
const FIGURES_DELAY_MS = 100;

export interface ThemeEditorRequest {
  baseTheme: ThemeFile;
  baseId: string;
  /** Edit this theme in place, instead of forking it. */
  isUserTheme: boolean;
}

interface ThemeEditorProps extends ThemeEditorRequest {
  onClose(): void;
  /** The theme is stored and chosen. */
  onSaved(warning?: string): void;
}

/** Paints the whole window with the draft for as long as the editor is open. */
function usePreview(draft: ThemeFile): ThemeVars {
  // Empty until the first delay has passed, so the colour rows must cope with missing variables.
  const [effective, setEffective] = useState<ThemeVars>({});
  const seeds = useRef(draft.seeds);
  useLayoutEffect(() => {
    // A colour that is only half typed would leave the editor itself without a ground.
    const complete = Object.entries(draft.seeds).filter(([, value]) => isColorValue(value));
    // A seed that fails isColorValue keeps the last value that passed, or the one the editor
    // opened with. The ref holds these between drafts without causing another render.
    seeds.current = { ...seeds.current, ...Object.fromEntries(complete) };
    previewTheme({ ...draft, seeds: seeds.current });
    // Each new draft clears the timer of the one before. With changes every 30 ms during a drag,
    // the variables are read once, 100 ms after the last change.
    const timer = setTimeout(() => setEffective(effectiveThemeVars()), FIGURES_DELAY_MS);
    return () => clearTimeout(timer);
  }, [draft]);
  // The empty dependency list ties this cleanup to unmounting. Placed in the effect above, it
  // would end the preview at every change of the draft.
  useLayoutEffect(
    () => () => {
      endThemePreview();
      applyChosenTheme();
    },
    [],
  );
  return effective;
}

export function ThemeEditor({ baseTheme, baseId, isUserTheme, onClose, onSaved }: ThemeEditorProps) {
  const { t } = useTranslation();
  // Only the user's own themes count as taken, so a fork may share its name with a built-in one.
  const stored = useRegisteredThemes()
    .filter(({ id }) => !isBuiltinThemeId(id))
    .map(({ file }) => file);
  // The initializer runs for the first render only, so later changes to the props or the registry
  // don't touch a draft in progress. If the copy's name is taken, forkTheme tries the same name
  // with " 2", then " 3".
  const [draft, setDraft] = useState(() => {
    if (isUserTheme) return baseTheme;
    const name = t("themes.editor.copySuffix", { name: themeDisplayName(baseId, baseTheme.name) });
    return forkTheme(
      baseTheme,
      name,
      stored.map((file) => file.name),
    );
  });
  // Compared with the draft by identity. Typing a letter and deleting it again still counts as
  // unsaved, because each edit makes a new object.
  const [opened] = useState(draft);
  const [saving, setSaving] = useState(false);
  const [saveError, setSaveError] = useState<string | null>(null);
  const effective = usePreview(draft);
  const name = draft.name.trim();
  // Left out while saving, when the stored themes may come to include the draft itself and the
  // hint would warn of its own entry.
  const replaces =
    !isUserTheme && !saving && stored.some((file) => file.name === name && file.kind === draft.kind);

  /** A renamed theme has a new file. Returns a warning when the old one stays. */
  async function deleteOldFile(newId: string): Promise<string | undefined> {
    // The new theme is already stored here, so a failure becomes a warning and not a save error.
    // If keepRenamedTheme throws, the old file is not deleted.
    try {
      await keepRenamedTheme(baseId, newId);
      await oruDesktop.themes.delete(baseId);
    } catch {
      return t("themes.editor.renameCleanupWarning", { name });
    }
  }

  async function save(): Promise<void> {
    setSaving(true);
    setSaveError(null);
    try {
      const file = withoutBlankTexts(draft);
      // A user theme passes its own id so that the host knows which one is being edited; a fork
      // passes none. The id that comes back can differ from baseId, which is the sign of a rename.
      const { id } = await oruDesktop.themes.save(file, isUserTheme ? baseId : undefined);
      adoptTheme({ id, file });
      onSaved(isUserTheme && id !== baseId ? await deleteOldFile(id) : undefined);
    } catch (error) {
      // Only a failure clears saving. After a success the dialog stays busy until the parent
      // closes it, so the same draft can't be submitted twice.
      setSaveError(errorMessage(error));
      setSaving(false);
    }
  }

  // An absent author or description shows as an empty field. Clearing one leaves "" in the draft,
  // which withoutBlankTexts drops at save.
  const text = (key: "name" | "author" | "description", maxLength: number) => ({
    short: true,
    maxLength,
    label: t(`themes.editor.${key}Label`),
    value: draft[key] ?? "",
    onChange: (event: ChangeEvent<HTMLInputElement>) => setDraft({ ...draft, [key]: event.target.value }),
  });

  return (
    <FormDialog
      clear
      unsaved={draft !== opened}
      size="wide"
      title={t(isUserTheme ? "themes.editor.editTitle" : "themes.editor.createTitle")}
      onClose={() => saving || onClose()}
      submitLabel={t(saving ? "themes.editor.savingLabel" : "common.save")}
      onSubmit={save}
      busy={saving}
      invalid={!name}
      actions={
        saveError && (
          <p role="alert" className="small bad min-w-0 flex-1 self-center wrap-anywhere">
            {saveError}
          </p>
        )
      }
    >
      <div className="grid grid-cols-2 gap-x-8 gap-y-4">
        <Field
          data-autofocus
          {...text("name", MAX_NAME_LENGTH)}
          madeUp={!isUserTheme}
          hint={replaces ? t("themes.editor.replacesHint") : undefined}
        />
        <div>
          <span className="label" aria-hidden>
            {t("themes.editor.kindLabel")}
          </span>
          <Segments
            label={t("themes.editor.kindLabel")}
            value={draft.kind}
            options={KINDS.map((value) => ({ value, label: t(`themes.kind.${value}`) }))}
            onChange={(kind) => setDraft({ ...draft, kind })}
          />
        </div>
        <Field {...text("author", MAX_NAME_LENGTH)} placeholder={t("themes.editor.authorPlaceholder")} />
        <Field
          {...text("description", MAX_DESCRIPTION_LENGTH)}
          placeholder={t("themes.editor.descriptionPlaceholder")}
        />
      </div>
      <ThemeColors theme={draft} effective={effective} onChange={setDraft} />
    </FormDialog>
  );
}
