/*
 * Offers to create, edit, import, export, install, browse and delete themes. Themes that arrive by
 * import, address or gallery pass through `adopt`, which registers and chooses them, while the
 * editor's result comes in by reloading the user themes. Failures of these actions share one error
 * notice, which the next success clears. The editor and the gallery open as dialogs from state
 * kept here.
 */
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { Notice } from "@renderer/kit/notice";
import { dialogOnDemand } from "@renderer/kit/on-demand";
import { SettingRow } from "@renderer/kit/setting-row";
import { useAppStore } from "@renderer/store/app-store";
import { resolveThemeId } from "@renderer/themes/apply-theme";
import {
  FALLBACK_THEME_ID,
  registeredOrFallback,
  themeFileOrFallback,
  useRegisteredThemes,
} from "@renderer/themes/theme-registry";
import { useAction } from "@renderer/util/use-action";
import { type DialogReply, replying } from "@shared/ipc/reply";
import { isBuiltinThemeId, SYSTEM_THEME_ID } from "@shared/themes/builtin-ids";
import type { ThemeEntry } from "@shared/themes/theme-file";
import { errorMessage } from "@shared/util/errors";
import { type FormEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import { useSetting } from "../use-setting";
import { adoptTheme, chooseTheme } from "./theme-choice";
import type { ThemeEditorRequest } from "./theme-editor";

/**
 * The import sits inside a function, so loading this module doesn't load the editor with it. The
 * same holds for the gallery below.
 */
const ThemeEditor = dialogOnDemand(async () => (await import("./theme-editor")).ThemeEditor);
const ThemeGallery = dialogOnDemand(async () => (await import("./theme-gallery")).ThemeGallery);

const EXAMPLE_ADDRESS = "https://example.com/theme.json";

/**
 * Calling it reads the state of that moment, so code after an await doesn't work with an old
 * snapshot. It doesn't subscribe the component to changes.
 */
const store = useAppStore.getState;

/** The rows that make, fetch and remove theme files. Files change at once; the choice of theme waits for Save. */
export function ThemeActions() {
  const { t } = useTranslation();
  const [themeId] = useSetting("theme");
  const themes = useRegisteredThemes();
  // One message for the whole group: a newer failure replaces an older one, and a success sets it
  // back to null.
  const [error, setError] = useState<string | null>(null);
  // The request doubles as the open state: null means closed, and otherwise it holds the props
  // that the editor starts with.
  const [editing, setEditing] = useState<ThemeEditorRequest | null>(null);
  const [galleryOpen, setGalleryOpen] = useState(false);
  // The system's file dialog is slow to appear, and doesn't lock the window.
  const fileDialog = useAction();
  // The system entry and the built-in themes have no user file behind them, so the buttons to edit
  // and delete are hidden for them.
  const isEditableUserTheme = themeId !== SYSTEM_THEME_ID && !isBuiltinThemeId(themeId);
  // Resolves the chosen id first, because the system entry has no file itself and stands for
  // another theme. The result is undefined if no registered theme has the resolved id, and callers
  // have to handle that.
  const fileInEffect = () => themes.find(({ id }) => id === resolveThemeId(themeId))?.file;

  function adopt(theme: ThemeEntry): void {
    adoptTheme(theme);
    setError(null);
  }

  /** Whether a theme came of it. */
  async function receive(call: Promise<DialogReply<{ theme: ThemeEntry }>>): Promise<boolean> {
    // There are three outcomes: a theme, an error to show, or neither, as when the user closes the
    // file dialog. The last one leaves an earlier message standing.
    const reply = await replying(call);
    if (reply.ok) adopt(reply.theme);
    else if (reply.error) setError(reply.error);
    // AddressForm uses this answer to decide whether to clear its field; the import button ignores
    // it.
    return reply.ok;
  }

  // Starts from the theme in effect, or from the fallback if that one isn't registered, so unlike
  // `edit` it needs no error path. `isUserTheme: false` marks the base as a mere starting point.
  function create(): void {
    const baseId = registeredOrFallback(resolveThemeId(themeId));
    setEditing({ baseTheme: themeFileOrFallback(baseId), baseId, isUserTheme: false });
  }

  // Offered for user themes alone, so `themeId` can serve as the base id unresolved. If the file
  // isn't registered, the editor stays closed and the notice says so.
  function edit(): void {
    const baseTheme = fileInEffect();
    if (baseTheme) setEditing({ baseTheme, baseId: themeId, isUserTheme: true });
    else setError(t("settings.theme.editNotFoundError"));
  }

  // Called after a save. A warning stays visible here once the editor has closed, and the reload
  // brings the saved file into the list without holding up the closing.
  function finishEditing(warning?: string): void {
    setError(warning ?? null);
    setEditing(null);
    void store().loadUserThemes();
  }

  async function exportTheme(): Promise<void> {
    const file = fileInEffect();
    // Checked before the dialog opens, so the user isn't asked for a place to save a theme that
    // can't be found.
    if (!file) return setError(t("settings.theme.exportNotFoundError"));
    const reply = await replying(oruDesktop.themes.export(file));
    if (reply.ok) setError(null);
    else if (reply.error) setError(reply.error);
  }

  async function deleteTheme(): Promise<void> {
    // The question names the theme, or shows its id if no file is registered for it. Nothing is
    // deleted before the answer.
    const confirmed = await store().requestConfirm({
      title: t("settings.theme.deleteConfirmTitle"),
      message: t("settings.theme.deleteConfirmMessage", { themeName: fileInEffect()?.name ?? themeId }),
      confirmLabel: t("common.delete"),
      danger: true,
    });
    if (!confirmed) return;
    try {
      // The file goes first, then the list is reloaded, and the fallback is chosen last. If the
      // deletion fails, the jump to `catch` leaves the choice of theme untouched.
      await oruDesktop.themes.delete(themeId);
      await store().loadUserThemes();
      chooseTheme({ theme: FALLBACK_THEME_ID });
      setError(null);
    } catch (failure) {
      setError(errorMessage(failure));
    }
  }

  // Import and export run through `fileDialog`, since both bring up the system's dialog; the other
  // buttons don't.
  return (
    <>
      <SettingRow label={t("settings.customTheme.label")} hint={t("settings.customTheme.description")}>
        <Button onClick={create}>{t("settings.customTheme.createButton")}</Button>
        {isEditableUserTheme && <Button onClick={edit}>{t("settings.customTheme.editButton")}</Button>}
      </SettingRow>
      <SettingRow
        stacked
        label={t("settings.themeActions.label")}
        hint={t("settings.themeActions.description")}
      >
        <div className="lineup wraps">
          <Button onClick={() => fileDialog.run(() => receive(oruDesktop.themes.import()))}>
            {t("common.import")}
          </Button>
          <Button onClick={() => fileDialog.run(exportTheme)}>{t("common.export")}</Button>
          <Button onClick={() => setGalleryOpen(true)}>
            {t("settings.themeActions.browseGalleryButton")}
          </Button>
          {isEditableUserTheme && <Button onClick={deleteTheme}>{t("common.delete")}</Button>}
          <AddressForm onInstall={(address) => receive(oruDesktop.themes.installFromUrl(address))} />
        </div>
        {error && (
          <Notice variant="bad" className="wrap-anywhere">
            {error}
          </Notice>
        )}
      </SettingRow>
      {editing && <ThemeEditor {...editing} onClose={() => setEditing(null)} onSaved={finishEditing} />}
      {galleryOpen && <ThemeGallery onClose={() => setGalleryOpen(false)} onInstalled={adopt} />}
    </>
  );
}

/**
 * Keeps the typed address and its own busy state, apart from the file dialog's. The caller does
 * the installing and shows errors; this form just learns whether it worked.
 */
function AddressForm({ onInstall }: { onInstall(address: string): Promise<boolean> }) {
  const { t } = useTranslation();
  const [address, setAddress] = useState("");
  const [busy, setBusy] = useState(false);

  async function install(event: FormEvent): Promise<void> {
    // Without this the browser would submit the form itself and load a new page.
    event.preventDefault();
    // Pressing Enter submits the form too, so a second submission during an installation is
    // dropped here, as is a blank address.
    if (busy || !address.trim()) return;
    // `address` below remains the text as it was at submission, spaces included. The field is
    // cleared if it still holds exactly that; after a failure the text stays so that it can be
    // corrected.
    setBusy(true);
    // The user may have typed the next address meanwhile.
    if (await onInstall(address.trim())) setAddress((typed) => (typed === address ? "" : typed));
    setBusy(false);
  }

  return (
    <form className="lineup grow basis-64" onSubmit={install}>
      <Field
        short
        className="fill"
        inputMode="url"
        spellCheck={false}
        aria-label={t("settings.themeActions.addressLabel")}
        placeholder={EXAMPLE_ADDRESS}
        value={address}
        onChange={(event) => setAddress(event.target.value)}
      />
      <Button type="submit" busy={busy}>
        {t("common.install")}
      </Button>
    </form>
  );
}
