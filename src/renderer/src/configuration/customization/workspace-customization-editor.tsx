/*
 * Puts the four customization sections behind tabs and gives them one shared draft to work on. The
 * caller owns the customizations and the JSON text; this component builds the draft from those
 * props on each render, so a write goes up through change and comes back down as new values. As
 * soon as there is JSON text, the draft is paused and a notice says so. The chosen tab and page
 * type are the state it holds itself.
 */
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { ViewTabs } from "@renderer/kit/view-tabs";
import type { TextKey } from "@shared/i18n/translate";
import type { WorkspaceBlueprint } from "@shared/records/workspace-blueprint";
import type { ZolModel } from "@shared/records/zol-model";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { AdvancedSection } from "./advanced-section";
import type { BlueprintCustomizations, CustomizationDraft } from "./customization-draft";
import { DefaultsSection } from "./defaults-section";
import { LayoutsSection } from "./layouts-section";
import { SidebarSection } from "./sidebar-section";

const SECTIONS = {
  sidebar: { title: "customization.sidebar", hint: "customization.sidebarHint" },
  layouts: { title: "customization.layouts", hint: "customization.layoutsHint" },
  defaults: { title: "customization.defaults", hint: "customization.defaultsHint" },
  advanced: { title: "customization.advanced", hint: "customization.advancedHint" },
} as const satisfies Record<string, { title: TextKey; hint: TextKey }>;

type SectionId = keyof typeof SECTIONS;

/**
 * The tabs appear in the order in which the sections are written above.
 */
const SECTION_IDS = Object.keys(SECTIONS) as SectionId[];

interface WorkspaceCustomizationEditorProps {
  model: ZolModel;
  /** The blueprint in force. */
  current: WorkspaceBlueprint;
  customizations: BlueprintCustomizations;
  /**
   * Takes a function of the latest parts, not a finished value, so that an edit can build on the
   * one before it.
   */
  change(edit: (parts: BlueprintCustomizations) => BlueprintCustomizations): void;
  /** The customizations as the user writes them in JSON; null while the visual controls are in charge. */
  advanced: string | null;
  /**
   * Any string, even an empty one, pauses the visual controls; null gives them back control.
   */
  setAdvanced(text: string | null): void;
}

/** Changes what a workspace has of its own in its blueprint. It only prepares them: the dialog around it sends them. */
export function WorkspaceCustomizationEditor({
  model,
  current,
  customizations,
  change,
  advanced,
  setAdvanced,
}: WorkspaceCustomizationEditorProps) {
  const { t } = useTranslation();
  const [section, setSection] = useState<SectionId>("sidebar");
  const templates = Object.keys(current.pageTemplates);
  // Starts on the trip page if there is one, else on the first template: ["client", "trip"] gives
  // "trip", ["client"] gives "client", and no templates give "". It is held here because the
  // layouts section unmounts when another tab is chosen, which would lose the choice.
  const [pageType, setPageType] = useState(() =>
    templates.includes("trip") ? "trip" : (templates[0] ?? ""),
  );
  // Paths are flat keys: "operationalDefaults.time" is a single property with a dot in its name,
  // not a nested object. A null stored under a path reads as undefined, so the section falls back
  // to the blueprint.
  const draft: CustomizationDraft = {
    model,
    current,
    paused: advanced !== null,
    // Only what a review let through gets here, so each part has the blueprint's own shape.
    own: (path) => (customizations[path] ?? undefined) as never,
    // Replaces the one part and copies the others unchanged. The value is not merged with what was
    // there, so callers pass the part complete.
    write: (path, value) => change((parts) => ({ ...parts, [path]: value })),
  };

  // Just the chosen section is mounted, so what a section keeps for itself, such as an open picker
  // or a search text, is gone after a change of tab. Edits survive, since they live with the
  // caller.
  return (
    <div data-span="full">
      <ViewTabs<SectionId>
        label={t("customization.sections")}
        value={section}
        tabs={SECTION_IDS.map((id) => ({ value: id, label: t(SECTIONS[id].title) }))}
        onChange={setSection}
      />
      <div className="grid gap-4">
        {advanced !== null && <Notice variant="warn">{t("customization.jsonActive")}</Notice>}
        <Head of="tab" title={t(SECTIONS[section].title)} line={t(SECTIONS[section].hint)} className="mb-0" />
        {section === "sidebar" && <SidebarSection draft={draft} onAdvanced={() => setSection("advanced")} />}
        {section === "layouts" && (
          <LayoutsSection draft={draft} pageType={pageType} onPageType={setPageType} />
        )}
        {section === "defaults" && <DefaultsSection draft={draft} />}
        {section === "advanced" && (
          <AdvancedSection
            draft={draft}
            customizations={customizations}
            text={advanced}
            onText={setAdvanced}
          />
        )}
      </div>
    </div>
  );
}
