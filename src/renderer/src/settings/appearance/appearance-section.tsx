/*
 * Shows the appearance settings: language, theme, interface font, text sizes and chat width. Its
 * rows read their value through useSetting and write changes to the settings draft. They differ in
 * when the window follows: themes and the font are applied as soon as they are chosen, a size
 * waits for its confirm button, and language and chat width are just drafted here. Slider
 * positions that aren't confirmed yet belong to the parent, which passes them in and is told of
 * each move.
 */
import { loadedI18nEnvironment, loadI18nEnvironment } from "@renderer/i18n/language";
import { languagePickerOptions } from "@renderer/i18n/language-options";
import type { Choice } from "@renderer/kit/choice";
import { IconButton } from "@renderer/kit/icon-button";
import { Select } from "@renderer/kit/select";
import { SettingRow } from "@renderer/kit/setting-row";
import { Slider } from "@renderer/kit/slider";
import { quietly } from "@renderer/store/quietly";
import { themeDisplayName } from "@renderer/themes/builtin-themes";
import {
  registeredOrFallback,
  resolveSystemThemeSlot,
  useRegisteredThemes,
} from "@renderer/themes/theme-registry";
import { applyUiFont, applyUiFontSize } from "@renderer/themes/ui-font";
import { tEnglish } from "@shared/i18n/translate";
import { SYSTEM_THEME_ID } from "@shared/themes/builtin-ids";
import type { ThemeEntry, ThemeKind } from "@shared/themes/theme-file";
import { Check } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { useSetting } from "../use-setting";
import type { UnconfirmedSizes } from "../use-settings-form";
import { ThemeActions } from "./theme-actions";
import { chooseTheme } from "./theme-choice";

const UI_FONTS = [
  "Inter Variable",
  "Arial",
  "Helvetica Neue",
  "Segoe UI",
  "Verdana",
  "Georgia",
  "JetBrains Mono Variable",
];
/**
 * Shared by the three size sliders, so the interface, terminal and editor sizes have the same
 * limits.
 */
const FONT_SIZE_RANGE = { min: 10, max: 20 };
/**
 * `as const` keeps the values as literal setting names, which lets them serve both as the argument
 * of useSetting and as the key of a theme change.
 */
const SLOT_KEYS = { light: "systemLightTheme", dark: "systemDarkTheme" } as const;

/**
 * Positions of sliders that were moved but not confirmed, held by the parent and keyed by setting
 * name. A name without an entry falls back to the setting itself.
 */
interface SizeProps {
  unconfirmedSizes: UnconfirmedSizes;
  /**
   * Gets just the size that moved, such as { fontSize: 14 }, so the receiver has to merge it with
   * the others.
   */
  onMoveSize(change: UnconfirmedSizes): void;
}

export function AppearanceSection(sizes: SizeProps) {
  return (
    <>
      <LanguageSelect />
      <ThemeSelect />
      <ThemeActions />
      <FontSelect />
      <SizeSlider name="fontSize" {...sizes} />
      <SizeSlider name="terminalFontSize" {...sizes} />
      <SizeSlider name="codeEditorFontSize" {...sizes} />
      <ChatWidthSelect />
    </>
  );
}

/**
 * One type parameter ties value, options and onChange together, so a row over a fixed set of
 * strings can hand its draft function straight to onChange.
 */
interface SelectRowProps<Value extends string> {
  label: string;
  hint: string;
  value: Value;
  options: Choice<Value>[];
  onChange(value: Value): void;
}

/**
 * SettingRow supplies the attributes in `naming` that link its label to the control; without them
 * the drop-down would have no accessible name.
 */
function SelectRow<Value extends string>({ label, hint, ...select }: SelectRowProps<Value>) {
  return (
    <SettingRow label={label} hint={hint}>
      {(naming) => <Select short {...naming} {...select} />}
    </SettingRow>
  );
}

function LanguageSelect() {
  const { t, i18n } = useTranslation();
  const [language, draft] = useSetting("language");
  // The function itself is passed, so React calls it on the first render alone. If the environment
  // is already loaded, the options are there at once.
  const [environment, setEnvironment] = useState(loadedI18nEnvironment);
  // Until this load has finished the list of languages may be empty, but the row keeps its place.
  useEffect(() => void quietly(loadI18nEnvironment().then(setEnvironment)), []);

  // Whoever chose a language that they can't read must find the way back.
  const names = { label: t("settings.language.label"), english: tEnglish("settings.language.label") };
  // The test uses the language the interface is in, not the drafted one. In English the second
  // name would just repeat the label, so it is left out.
  return (
    <SelectRow
      label={i18n.language === "en" ? names.label : t("settings.language.labelWithEnglish", names)}
      hint={t("settings.language.description")}
      value={language}
      options={environment ? languagePickerOptions(environment) : []}
      onChange={draft}
    />
  );
}

const themeOption = ({ id, file }: ThemeEntry) => ({ value: id, label: themeDisplayName(id, file.name) });

function ThemeSelect() {
  const { t } = useTranslation();
  const [theme] = useSetting("theme");
  const themes = useRegisteredThemes();
  // The system entry isn't a theme of its own. It opens two more rows, one for the light and one
  // for the dark theme that it switches between.
  const followsSystem = theme === SYSTEM_THEME_ID;
  // A chosen theme that isn't registered, for example because its file is gone, is shown as the
  // fallback. The system id skips that lookup, as it stands for no registered theme.
  return (
    <>
      <SelectRow
        label={t("settings.theme.label")}
        hint={t("settings.theme.description")}
        value={followsSystem ? theme : registeredOrFallback(theme)}
        options={[
          { value: SYSTEM_THEME_ID, label: t("settings.theme.systemOption") },
          ...themes.map(themeOption),
        ]}
        onChange={(id) => chooseTheme({ theme: id })}
      />
      {followsSystem && <SystemThemeSelect kind="light" themes={themes} />}
      {followsSystem && <SystemThemeSelect kind="dark" themes={themes} />}
    </>
  );
}

function SystemThemeSelect({ kind, themes }: { kind: ThemeKind; themes: readonly ThemeEntry[] }) {
  const { t } = useTranslation();
  const [slot] = useSetting(SLOT_KEYS[kind]);
  // Offers just the themes of this kind, so a dark theme can't land in the light slot. For "dark"
  // the change reads { systemDarkTheme: id }, and chooseTheme repaints with it.
  return (
    <SelectRow
      label={t(`settings.${kind}Theme.label`)}
      hint={t(`settings.${kind}Theme.description`)}
      value={resolveSystemThemeSlot(kind, slot)}
      options={themes.filter(({ file }) => file.kind === kind).map(themeOption)}
      onChange={(id) => chooseTheme({ [SLOT_KEYS[kind]]: id })}
    />
  );
}

function FontSelect() {
  const { t } = useTranslation();
  const [family, draft] = useSetting("uiFontFamily");
  // The current family joins the list so that a font from outside UI_FONTS still has an option to
  // show. The Set drops repeats: Georgia stays a single entry, while an unlisted family is added
  // at the end.
  return (
    <SelectRow
      label={t("settings.uiFontFamily.label")}
      hint={t("settings.uiFontFamily.description")}
      value={family}
      options={Array.from(new Set(["", ...UI_FONTS, family]), (value) => ({
        value,
        label: value || t("settings.uiFontFamily.placeholder"),
      }))}
      onChange={(chosen) => {
        // Drafted for Save and applied to the window straight away, so the user can judge the font
        // before saving.
        draft(chosen);
        applyUiFont(chosen);
      }}
    />
  );
}

/** Nothing follows the slider until it is confirmed: the page would move under the pointer. */
function SizeSlider({ name, unconfirmedSizes, onMoveSize }: SizeProps & { name: keyof UnconfirmedSizes }) {
  const { t } = useTranslation();
  const [confirmed, draft] = useSetting(name);
  // The unconfirmed position wins. With a setting of 14 and the slider moved to 17, the slider
  // shows 17 while the setting stays at 14 until confirm.
  const size = unconfirmedSizes[name] ?? confirmed;
  // The texts for the interface size are filed under another name than the setting; the other two
  // sizes share theirs.
  const texts = name === "fontSize" ? "uiFontSize" : name;

  // Takes over the size shown, even if the slider wasn't moved. The interface size is also applied
  // to the window here; the terminal and editor sizes are just drafted.
  function confirm(): void {
    draft(size);
    if (name === "fontSize") applyUiFontSize(size);
  }

  // The confirm buttons of the three rows have the same label, so each is described by the label
  // of its row to tell them apart for screen readers.
  return (
    <SettingRow label={t(`settings.${texts}.label`)} hint={t(`settings.${texts}.description`)}>
      {(naming) => (
        <>
          <Slider
            {...naming}
            {...FONT_SIZE_RANGE}
            value={size}
            onChange={(to) => onMoveSize({ [name]: to })}
          />
          <IconButton
            icon={Check}
            size="short"
            label={t("common.confirm")}
            aria-describedby={naming["aria-labelledby"]}
            onClick={confirm}
          />
        </>
      )}
    </SettingRow>
  );
}

/**
 * Drafts the choice without applying anything to the window from here.
 */
function ChatWidthSelect() {
  const { t } = useTranslation();
  const [width, draft] = useSetting("chatWidth");
  return (
    <SelectRow
      label={t("settings.chatWidth.label")}
      hint={t("settings.chatWidth.description")}
      value={width}
      options={[
        { value: "normal", label: t("settings.chatWidth.normalOption") },
        { value: "full", label: t("settings.chatWidth.fullOption") },
      ]}
      onChange={draft}
    />
  );
}
