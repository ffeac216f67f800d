import { useWantedSettings } from "@renderer/content/guarded-navigation";
import type { ContentNavigationTarget } from "@renderer/navigation/navigation-target";
import { CategoryPage } from "@renderer/settings/category-page";
import { SettingsPanel } from "@renderer/settings/settings-panel";
import { useSetUpRequested } from "@renderer/voice/voice-status-store";
import { type ComponentType, useLayoutEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { BlueprintSettings } from "./blueprint-settings";
import {
  CATEGORY_LABELS,
  type CategoryProps,
  isApplicationSection,
  isWorkspaceCategory,
  type SettingsCategory,
  type WorkspaceSettingsProps,
} from "./categories";
import { ConnectionSettings } from "./connection-settings";
import { GeneralSettings } from "./general-settings";
import { ModelSettings } from "./model-settings";
import { SettingsNavigation } from "./settings-navigation";
import { ToolsSettings } from "./tools-settings";
import styles from "./workspace-settings.module.css";

const CATEGORIES: Partial<Record<SettingsCategory, ComponentType<CategoryProps>>> = {
  general: GeneralSettings,
  model: ModelSettings,
  blueprint: BlueprintSettings,
  connections: ConnectionSettings,
  tools: ToolsSettings,
};

/** The settings of one workspace, and those of the application on this device. */
export function WorkspaceSettings({
  visit,
  ...workspace
}: WorkspaceSettingsProps & { visit: ContentNavigationTarget | null }) {
  const { t } = useTranslation();
  const [tab, setTab] = useState<SettingsCategory>("general");
  const wanted = useWantedSettings();
  useLayoutEffect(() => {
    if (!wanted || wanted.visit !== visit) return;
    setTab(wanted.category);
    useWantedSettings.setState(null);
  }, [wanted, visit]);
  const Category = CATEGORIES[tab];
  const section = isApplicationSection(tab) ? tab : null;
  // Dictation is set up below each of the application's sections.
  if (useSetUpRequested() && !section) setTab("appearance");

  return (
    <div className={styles.page}>
      <SettingsNavigation tab={tab} onChoose={setTab} />
      {Category && (
        <CategoryPage
          key={workspace.workspaceId}
          title={t(CATEGORY_LABELS[tab])}
          line={isWorkspaceCategory(tab) ? workspace.name : t("configuration.thisDevice")}
        >
          <Category {...workspace} show={setTab} />
        </CategoryPage>
      )}
      {/* Only hidden: its editors hold unsaved work. */}
      <div className="contents" hidden={!section}>
        <SettingsPanel section={section ?? "appearance"} onShowSection={setTab} />
      </div>
    </div>
  );
}
