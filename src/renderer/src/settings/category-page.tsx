import { ToolPage } from "@renderer/kit/tool-page";
import { type ReactNode, useLayoutEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { CATEGORY_LABELS, type SettingsCategory } from "./categories";
import styles from "./settings.module.css";

/** The column beside the categories. It starts at its top with every category. */
export function CategoryPage({ category, children }: { category: SettingsCategory; children: ReactNode }) {
  const { t } = useTranslation();
  const scroller = useRef<HTMLDivElement>(null);
  const shown = useRef(category);
  useLayoutEffect(() => {
    if (shown.current !== category) scroller.current?.scrollTo({ top: 0 });
    shown.current = category;
  }, [category]);

  return (
    <ToolPage ref={scroller} className={styles.column}>
      <header className="mb-4">
        <p className="small quiet">{t("settings.page.onThisDevice")}</p>
        <h2 className="title">{t(CATEGORY_LABELS[category])}</h2>
      </header>
      {children}
    </ToolPage>
  );
}
