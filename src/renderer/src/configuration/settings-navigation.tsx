import { Field } from "@renderer/kit/field";
import { Row } from "@renderer/kit/row";
import { matchesTokens } from "@shared/util/token-search";
import { Search } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { CATEGORY_GROUPS, CATEGORY_LABELS, type SettingsCategory } from "./categories";
import styles from "./workspace-settings.module.css";

interface SettingsNavigationProps {
  tab: SettingsCategory;
  onChoose(tab: SettingsCategory): void;
}

/** The search only narrows the list; what is shown stays. */
export function SettingsNavigation({ tab, onChoose }: SettingsNavigationProps) {
  const { t } = useTranslation();
  const [query, setQuery] = useState("");
  const groups = CATEGORY_GROUPS.map(({ title, categories }) => ({
    title,
    matches: categories.filter((id) => matchesTokens(query, [t(CATEGORY_LABELS[id])])),
  }));

  return (
    <nav className="scroll" aria-label={t("configuration.navigation")}>
      <h1 className="read strong">{t("common.settings")}</h1>
      <Field
        short
        icon={Search}
        className={styles.search}
        aria-label={t("configuration.search")}
        placeholder={t("configuration.search")}
        value={query}
        onChange={(event) => setQuery(event.target.value)}
      />
      {groups.map(({ title, matches }) => (
        <div key={title} className={styles.categories}>
          <h2 className="caption">{t(title)}</h2>
          {matches.map((id) => (
            <Row key={id} label={t(CATEGORY_LABELS[id])} current={id === tab} onClick={() => onChoose(id)} />
          ))}
        </div>
      ))}
      <p className="small quiet" role="status">
        {groups.every(({ matches }) => matches.length === 0) && t("configuration.noResults")}
      </p>
    </nav>
  );
}
