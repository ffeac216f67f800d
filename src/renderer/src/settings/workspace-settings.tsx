/*
 * Holds the chosen category of the settings page and draws the navigation beside its content. The
 * choice changes through a click in Categories, or through SettingsPanel when a save finds a
 * problem in some section. The search only narrows the list and leaves the choice alone.
 */
import { Field } from "@renderer/kit/field";
import { Row } from "@renderer/kit/row";
import { Search } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { CATEGORIES, CATEGORY_LABELS, type SettingsCategory } from "./categories";
import styles from "./settings.module.css";
import { SettingsPanel } from "./settings-panel";
import { ToolsCategory } from "./tools-category";

/** The settings page: the categories, and beside them the chosen one. */
export function WorkspaceSettings() {
  const [tab, setTab] = useState<SettingsCategory>("appearance");
  // "tools" is no section of the panel, so the hidden panel gets "appearance" as a valid stand-by.
  // ToolsCategory has no state to lose and is mounted only while it shows.
  return (
    <div className={styles.page}>
      <Categories tab={tab} onChoose={setTab} />
      {tab === "tools" && <ToolsCategory />}
      {/* Only hidden: its editors hold unsaved work. */}
      <div className="contents" hidden={tab === "tools"}>
        <SettingsPanel section={tab === "tools" ? "appearance" : tab} onShowSection={setTab} />
      </div>
    </div>
  );
}

function Categories({ tab, onChoose }: { tab: SettingsCategory; onChoose(tab: SettingsCategory): void }) {
  const { t, i18n } = useTranslation();
  const [query, setQuery] = useState("");
  // Lowers by the rules of the chosen language: in Turkish "I" becomes a dotless "ı", which the
  // plain conversion would get wrong.
  const lower = (text: string) => text.toLocaleLowerCase(i18n.language);
  // The query may match anywhere in the translated label, and an empty one matches them all.
  const matches = CATEGORIES.filter((id) => lower(t(CATEGORY_LABELS[id])).includes(lower(query)));
  // The status paragraph stays in place while empty, because screen readers announce changes in a
  // live region that already exists.
  return (
    <nav className="scroll" aria-label={t("settings.page.categories")}>
      <h1 className="read strong">{t("common.settings")}</h1>
      <Field
        short
        icon={Search}
        className={styles.search}
        aria-label={t("settings.page.search")}
        placeholder={t("settings.page.search")}
        value={query}
        onChange={(event) => setQuery(event.target.value)}
      />
      <div className={styles.categories}>
        <h2 className="caption">{t("settings.page.application")}</h2>
        {matches.map((id) => (
          <Row key={id} label={t(CATEGORY_LABELS[id])} current={id === tab} onClick={() => onChoose(id)} />
        ))}
        <p className="small quiet px-2" role="status">
          {matches.length === 0 && t("settings.page.noMatches")}
        </p>
      </div>
    </nav>
  );
}
