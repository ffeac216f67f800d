/*
 * Lays out the settings page and joins the state behind it. The rules, the models draft and the
 * shortcuts are obtained here and handed to the sections that edit them; the form gets the rules
 * and the models too, so that one Save covers them all. When a save meets a problem, the form
 * names a section and the panel asks its parent to show it. Which section is visible depends on
 * the section prop alone.
 */
import { FaultGuard } from "@renderer/kit/fault-guard";
import { Section } from "@renderer/kit/tool-page";
import { useRuleScopes } from "@renderer/permissions/use-rule-scopes";
import { ShortcutSettings } from "@renderer/shortcuts/shortcut-settings";
import { VoiceSettings } from "@renderer/voice/voice-settings";
import type { TextKey } from "@shared/i18n/translate";
import { type ReactNode, useDeferredValue, useRef } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import { AgentSection } from "./agent-section";
import { AppearanceSection } from "./appearance/appearance-section";
import { BehaviorSection } from "./behavior-section";
import { CategoryPage } from "./category-page";
import { CouncilSection } from "./council-section";
import { DistributionBox } from "./distribution-box";
import { CustomModelsEditor } from "./models/custom-models-editor";
import { useModelsDraft } from "./models/use-models-draft";
import { SaveBar } from "./save-bar";
import { SECTION_LABELS, type SettingsSectionId } from "./sections";
import styles from "./settings.module.css";
import { TypeSafeSettings } from "./typesafe-settings";
import { useSetting } from "./use-setting";
import { useSettingsForm } from "./use-settings-form";

interface SettingsPanelProps {
  section: SettingsSectionId;
  onShowSection(section: SettingsSectionId): void;
}

/** The application's settings. Sections that don't show are only hidden, so their edits and scans live on. */
export function SettingsPanel({ section, onShowSection }: SettingsPanelProps) {
  const { t } = useTranslation();
  const rules = useRuleScopes();
  const models = useModelsDraft();
  // flushSync renders the switch before the call returns, so the section is already visible to
  // whatever runs next. A plain state update from the asynchronous save would be rendered later.
  const form = useSettingsForm(rules, models, (id) => flushSync(() => onShowSection(id)));
  const [shortcuts, draftShortcuts] = useSetting("shortcuts");
  // Filled by the key form further down, and null while that form isn't rendered, as when a key is
  // already saved.
  const keyForm = useRef<HTMLFormElement>(null);
  // The first frame has only the chosen section: the others are hidden or far below, and follow at once.
  const complete = useDeferredValue(true, false);

  // Each section is placed in the page, chosen or not, and differs only in being hidden, so
  // switching doesn't unmount it. In the first frame the others are empty shells, which the
  // deferred render then fills.
  const chosen = (id: SettingsSectionId, content: ReactNode) => (
    <Section
      title={t(SECTION_LABELS[id])}
      hideTitle
      hidden={id !== section}
      className={styles.categorySection}
    >
      <FaultGuard>{(complete || id === section) && content}</FaultGuard>
    </Section>
  );
  // For parts that show below whichever section is chosen. None of them is the chosen one, so
  // their content waits for the second frame.
  const always = (title: TextKey, content: ReactNode) => (
    <Section title={t(title)}>
      <FaultGuard>{complete && content}</FaultGuard>
    </Section>
  );

  // The key on AgentSection changes with each Reset, which makes React build that section anew and
  // drop its own state.
  return (
    <>
      <CategoryPage title={t(SECTION_LABELS[section])} line={t("configuration.thisDevice")}>
        <DistributionBox />
        {chosen(
          "appearance",
          <AppearanceSection unconfirmedSizes={form.unconfirmedSizes} onMoveSize={form.moveSize} />,
        )}

        {chosen("behavior", <BehaviorSection rules={rules} />)}
        {chosen("agent", <AgentSection key={form.resetCount} />)}
        {chosen("council", <CouncilSection />)}

        {chosen("models", <CustomModelsEditor draft={models} />)}

        {always(
          "settings.shortcuts.heading",
          <ShortcutSettings value={shortcuts} onChange={draftShortcuts} />,
        )}

        {always("settings.sections.voiceDictation", <VoiceSettings />)}
        {always("settings.sections.typesafe", <TypeSafeSettings keyForm={keyForm} />)}
      </CategoryPage>
      <SaveBar
        status={form.status}
        hasMovedSizes={Object.keys(form.unconfirmedSizes).length > 0}
        onSave={() => {
          // requestSubmit fires the submit event, as a click on the form's own button does;
          // submit() would skip the handler that saves the key. Without a form this does nothing.
          keyForm.current?.requestSubmit();
          // Doesn't wait for the key: the two saves run side by side, and each reports its failure
          // in its own place.
          void form.save();
        }}
        onReset={form.reset}
      />
    </>
  );
}
