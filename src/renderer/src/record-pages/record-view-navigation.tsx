import { ViewTabs } from "@renderer/kit/view-tabs";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";
import type { RecordSubject } from "./record-subject";
import type { RecordTab } from "./record-tabs";
import { type RecordViewGroup, recordViewGroups } from "./record-view-groups";

const GROUP_LABELS: Partial<Record<RecordViewGroup["id"], TextKey>> = {
  plan: "recordNavigation.plan",
  finance: "recordNavigation.finance",
  documents: "recordNotebook.documents",
};

interface RecordViewNavigationProps {
  tabs: readonly RecordTab[];
  selected: RecordTab;
  kind: RecordSubject["kind"];
  label(tab: RecordTab): string;
  navigate(tab: RecordTab): void;
}

/** The tabs of a record: its groups, and under them the views of the active one. */
export function RecordViewNavigation({ tabs, selected, kind, label, navigate }: RecordViewNavigationProps) {
  const { t } = useTranslation();
  const groups = recordViewGroups(tabs, kind);
  const active = groups.find((group) => group.tabs.includes(selected));

  function labelOf({ id, tabs: [first] }: RecordViewGroup): string {
    const key = GROUP_LABELS[id];
    return key ? t(key) : first ? label(first) : "";
  }

  function openGroup(id: RecordViewGroup["id"]) {
    const first = groups.find((group) => group.id === id)?.tabs[0];
    if (first) navigate(id === active?.id ? selected : first);
  }

  return (
    <>
      <ViewTabs
        label={t("workspaceHub.recordViews")}
        value={active?.id ?? ""}
        tabs={groups.map((group) => ({ value: group.id, label: labelOf(group) }))}
        onChange={(id) => openGroup(id as RecordViewGroup["id"])}
      />
      {active && active.tabs.length > 1 && (
        <ViewTabs
          plain
          label={t("recordNavigation.sectionViews")}
          value={selected}
          tabs={active.tabs.map((tab) => ({ value: tab, label: label(tab) }))}
          onChange={navigate}
        />
      )}
    </>
  );
}
